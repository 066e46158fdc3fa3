/*
 * Drives the product form in a real page against a test shop and compares what is stored after a
 * save. Most cases go through openForm, which sets up the shop and opens one product beside a
 * second one, then fill fields, then call save, which waits for the dialog to close and hands back
 * the stored record. The wholesale cases check that a save writes what was typed and leaves the
 * other tiers and codes alone. Two cases go round the form and test the reading of older pack
 * prices and the picture compression directly.
 */
import { expect, test } from 'vitest'
import { chooseFile, pictureFile } from '../../../test/support/files.js'
import {
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { gula, kopi, mie, owner, stored, storeHead, testShop } from '../../../test/support/shop.js'
import { compressImageFile } from '../../shell/files/image_compression.js'
import { pos } from '../../store/state/pos.js'
import { openProductModal } from './product_form_dialog.js'
import { wholesaleOf } from './product_form_rules.js'

/**
 * The edited product replaces its namesake in the shop, so a case can vary it by spreading a
 * fixture. The second product, gula, is there to be told apart in save.
 */
async function openForm(edited = kopi, user = owner) {
  await testShop({ user, products: [edited, gula] })
  mountPage()
  openProductModal(edited.id)
}

/**
 * A refused save leaves the dialog open, so the poll fails here instead of returning an old
 * record. The record is found as the one that isn't gula, which also works for a new product whose
 * id isn't known beforehand.
 */
async function save() {
  click('btn-save-product')
  await expect.poll(() => isVisible('modal-product-form')).toBe(false)
  return (await stored('products')).find(({ id }) => id !== gula.id)
}

// The margin is a share of the price: 10,000 - 12,000 = -2,000, and -2,000 / 10,000 = -20%. The
// refusal keeps the typed fields, so a new code alone is enough for the second save.
test('a new product gets a code, shows its margin, refuses a code in use, and starts without stock', async () => {
  await testShop({ user: owner, products: [gula] })
  mountPage()
  openProductModal()
  expect(fieldValue('product-form-barcode')).toMatch(/^899\d{7}$/)
  const typed = { name: 'Teh', cost: 12_000, price: 10_000, barcode: gula.barcode }
  for (const [name, value] of Object.entries(typed)) fill(`product-form-${name}`, value)
  expect(textOf('product-margin-preview')).toBe('Laba: Rp -2.000 (-20%)')
  click('btn-save-product')
  await expect.poll(toastText).toContain('sudah digunakan oleh produk aktif "Gula B"')
  fill('product-form-barcode', '123')
  expect(await save()).toMatchObject({ name: 'Teh', barcode: '123', price: 10_000, stock: 0, unit: 'Pcs' })
})

// The mask changes the input's type, not its value, so 3500 is still read at saving. A stock of -2
// must not block the save either.
test('without the right to see costs, the cost is masked and still saved', async () => {
  await openForm({ ...kopi, stock: -2 }, storeHead)
  expect(element('product-form-cost')).toHaveProperty('type', 'password')
  expect(textOf('product-margin-preview')).toBe('Laba: 🔒 •••••• (••%)')
  expect(await save()).toMatchObject({ costPrice: 3500, stock: -2 })
})

// Both end with the switch off. Tier B is cleared where it belonged to the wholesale switch, and
// kept where the stored product had neither switch on.
test.each([
  ['switched off, an automatic tier B goes', { ...mie, wholesaleMinQty: 1 }, { priceB: 0, minQtyB: 0, priceC: 3000 }],
  ['left off, a manual tier B stays', { ...mie, hasWholesale: false, autoSwitchTier: false }, { priceB: 3200 }],
])('wholesale %s', async (_, edited, tiers) => {
  await openForm(edited)
  if (edited.hasWholesale) click('product-form-has-wholesale')
  expect(await save()).toMatchObject({ ...tiers, autoSwitchTier: false, hasWholesale: false })
})

// The name, synced and updatedAt are left out of the comparison; the remaining fields must come
// back as they were.
test.each([
  ['a wholesale price and a carton', { ...mie, barcodeDus: '18990', dusQty: 40 }],
  ['a price C only', { ...mie, priceB: 0, minQtyB: 0, hasWholesale: false, wholesalePrice: 0, wholesaleMinQty: 0 }],
])('a new name leaves %s as they are', async (_, edited) => {
  await openForm(edited)
  fill('product-form-name', 'Mie Baru')
  const { name, synced, updatedAt, ...rest } = edited
  expect(await save()).toMatchObject({ ...rest, name: 'Mie Baru' })
})

// The field shows the pack's code before the carton's. With 777 and 18990 the pack's goes; with
// 18990 on the carton alone the carton's goes; with 18990 on both, the pack's goes and the carton
// keeps its own.
test.each([
  ["the pack's", { wholesaleBarcode: '777' }, { wholesaleBarcode: '', barcodeDus: '18990' }],
  ["the carton's", {}, { wholesaleBarcode: '', barcodeDus: '' }],
  ['that of both', { wholesaleBarcode: '18990' }, { wholesaleBarcode: '', barcodeDus: '18990' }],
])('the code that the form shows is gone once it was emptied: %s', async (_, code, left) => {
  await openForm({ ...mie, barcodeDus: '18990', dusQty: 40, ...code })
  fill('product-form-wholesale-barcode', '')
  expect(await save()).toMatchObject(left)
})

// Tier B loses its price, but the code 777 still has to tell how many pieces a scan stands for.
test("a pack without a price of its own keeps its code's pieces", async () => {
  await openForm({ ...mie, wholesaleBarcode: '777' })
  fill('product-form-wholesale-price', 0)
  expect(await save()).toMatchObject({ priceB: 0, wholesaleBarcode: '777', wholesaleMinQty: mie.minQtyB })
})

// 57,000 / 12 = 4,750 a piece. The field shows the carton's code unchanged, so it isn't copied to
// the pack.
test('the pack price of an older version becomes a tier with any save, and the carton keeps its code', async () => {
  await openForm({ ...kopi, hasMultiUnit: true, lusinPrice: 57_000, barcodeDus: '18990', dusQty: 24 })
  expect(await save()).toMatchObject({ priceB: 4750, minQtyB: 12, autoSwitchTier: true, wholesaleBarcode: '' })
})

// The form was filled without a tier, so writing its whole content would wipe out the one saved
// meanwhile.
test('a new price keeps the wholesale price that has come behind the form', async () => {
  await openForm(kopi)
  const tier = { priceB: 4500, minQtyB: 6, hasWholesale: true, autoSwitchTier: true }
  await pos.saveRecords({ products: [{ ...kopi, ...tier }] })
  fill('product-form-price', 5500)
  expect(await save()).toMatchObject({ ...tier, priceA: 5500 })
})

// 120,000 / 12 = 10,000. A carton price alone gives no price per piece, so 90% of the product's
// own price is shown, whatever the carton costs.
test.each([
  [{ lusinPrice: 120_000 }, 10_000],
  [{ dusPrice: 99_000 }, 4500],
])('the older pack price %o shows as wholesale', (pack, price) => {
  const shown = wholesaleOf({ ...kopi, ...pack, hasMultiUnit: true, barcodeDus: '77' })
  expect(shown).toEqual({ isOn: true, minQty: 12, price, barcode: '77' })
})

// The form must be opened again for the reset, as the first save closed it. Afterwards the image
// is missing from the record, not stored as an empty text.
test('a broken picture keeps the earlier photo, and a reset removes it', async () => {
  await openForm()
  chooseFile('product-file-input', await pictureFile(800, 600))
  await expect.poll(() => textOf('image-compression-info')).toContain('Kompresi Selesai!')
  chooseFile('product-file-input', new File(['no picture'], 'foto.png'))
  await expect.poll(toastText).toBe('Gagal memproses gambar: Gagal memuat gambar')
  expect((await save())?.image).toMatch(/^data:image\/webp/)
  openProductModal(kopi.id)
  click('[data-pos-action="clear-product-image"]')
  expect(await save()).not.toHaveProperty('image')
})

// The longer side is brought down to 400: 2000 × 400 / 3000 = 266.7, stored as 267. A smaller
// picture isn't enlarged.
test.each([
  [3000, 2000, 400, 267],
  [500, 1000, 200, 400],
  [300, 200, 300, 200],
])('a transparent photo of %i × %i is stored at %i × %i on white', async (givenWidth, givenHeight, width, height) => {
  const { dataUrl } = await compressImageFile(await pictureFile(givenWidth, givenHeight))
  const image = Object.assign(new Image(), { src: dataUrl })
  await image.decode()
  const pen = new OffscreenCanvas(1, 1).getContext('2d')
  pen?.drawImage(image, 0, 0)
  expect(image).toMatchObject({ width, height })
  // The lowest of red, green, blue and alpha is tested, so one pixel shows both white and opaque.
  // Without a drawing context the fallback 0 fails the test.
  expect(Math.min(...(pen?.getImageData(0, 0, 1, 1).data ?? [0]))).toBeGreaterThan(250)
})

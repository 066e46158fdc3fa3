/*
 * Drives the product editor in a real page, from the list through the form to what is stored. A
 * test opens the editor with its own products and user, fills fields by name and saves, by button
 * or by calling saveVelProduct. It then compares the toast, the fields and the stored records.
 * Many tests change a product behind the open form, since the form keeps unfinished input while
 * stock, cost and price may move on.
 */
import { expect, test, vi } from 'vitest'
import { chooseFile, pictureFile } from '../../../test/support/files.js'
import { typeKeys } from '../../../test/support/keyboard.js'
import {
  answerConfirm,
  approveAs,
  click,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { sell, stockOf } from '../../../test/support/selling.js'
import {
  cashier,
  failNextWrite,
  gula,
  kopi,
  mie,
  owner,
  product,
  stored,
  storeHead,
  testShop,
} from '../../../test/support/shop.js'
import { STORAGE_KEYS } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import { byId, focusField } from '../../shell/page_elements.js'
import { refreshProductScreens } from '../../shell/product_screens.js'
import { pos } from '../../store/state/pos.js'
import { renderVelProductsModal } from './editor_list.js'
import { saveVelProduct } from './editor_save.js'

const SAVE = 'btn-vel-prod-save'

/** Without a line, so that nothing waits for what another till has sold. */
async function openEditor(products = [kopi, gula, mie], user = owner) {
  // Must come before the shop is set up, so that the shop finds itself offline from the start.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await testShop({ user, products })
  mountPage()
  openModal('vel-modal-products')
}

const edit = ({ id }: { id: string }) => click(`[data-pos-action="edit-vel-product"][data-product-id="${id}"]`)
const names = () => [...document.querySelectorAll('.master-card strong')].map(({ textContent }) => textContent)

/**
 * Fills in the order of the object's keys. This matters for cost, markup and price, where the
 * field typed last decides which of the others follows.
 */
function fillIn(fields: Record<string, string | number>) {
  for (const [name, value] of Object.entries(fields)) fill(`vel-prod-${name}`, value)
}

test('the list shows forty active products at a time, and names that begin with the query first', async () => {
  // With the two active products below this makes 41, one more than a page holds; the inactive one
  // must not be counted.
  const many = Array.from({ length: 39 }, (_, index) => product(`Z${index}`))
  await openEditor([...many, product('Kopi Susu'), product('Susu Kental'), product('Susu Basi', { isActive: false })])
  expect(textOf('#vel-products-load-more p')).toBe('Menampilkan 40 dari 41 produk (1 lainnya)')
  click('[data-increment="40"]')
  expect(names()).toHaveLength(41)
  renderVelProductsModal('susu')
  // Susu Kental begins with the query and so passes Kopi Susu, although the alphabet has them the
  // other way round.
  expect(names()).toEqual(['Susu Kental', 'Kopi Susu'])
  expect(textOf('vel-products-total-count')).toBe('2 dari 41 Produk')
})

test('the list and the form hide a stored cost from whoever may neither edit products nor see money', async () => {
  await openEditor([mie], storeHead)
  expect(textOf('.master-card footer small')).toBe('HPP Rp 2.400')
  await openEditor([mie], cashier)
  expect(textOf('.master-card footer small')).toBe('HPP ••••••')
  const hiding = (id: string) => getComputedStyle(byId(id)).getPropertyValue('-webkit-text-security')
  edit(mie)
  // The markup is hidden along with the cost, since the visible price and the markup together
  // would give the cost away.
  expect(['vel-prod-cost', 'vel-prod-markup-a', 'vel-prod-price-a'].map(hiding)).toEqual(['disc', 'disc', 'none'])
  click('prod-tab-btn-form')
  // A new product has no stored cost to hide, so whoever types one may see it.
  expect(hiding('vel-prod-cost')).toBe('none')
})

test('a save keeps the cost, the price and the carton that have changed since the form was filled', async () => {
  await openEditor([kopi])
  edit(kopi)
  const changed = { costPrice: 4000, price: 6000, priceA: 6000, barcodeDus: '18990', dusQty: 40 }
  // Changes the stored product behind the form, which still shows the old figures. Only the name
  // is typed, so only the name may be overwritten.
  await pos.saveRecords({ products: [{ ...kopi, ...changed }] })
  fillIn({ name: 'Kopi Baru' })
  click(SAVE)
  await expect.poll(toastText).toContain('berhasil disimpan')
  expect(await stored('products')).toMatchObject([{ name: 'Kopi Baru', ...changed }])
})

test('a carton is sold by its own code, which nothing else may have', async () => {
  await openEditor([kopi, gula])
  edit(kopi)
  // Both values are wrong here. The taken code is reported first, and the quantity only once the
  // code is free.
  fillIn({ 'carton-barcode': gula.barcode, 'carton-qty': 1 })
  click(SAVE)
  await expect.poll(toastText).toContain(`sudah digunakan oleh "${gula.name}"`)
  fillIn({ 'carton-barcode': '18990' })
  click(SAVE)
  await expect.poll(toastText).toContain('minimal 2')
  fillIn({ 'carton-qty': 40 })
  click(SAVE)
  await expect.poll(toastText).toContain('berhasil disimpan')
  expect((await stored('products')).find(({ id }) => id === kopi.id)).toMatchObject({ barcodeDus: '18990', dusQty: 40 })
  edit(kopi)
  expect([fieldValue('vel-prod-carton-barcode'), fieldValue('vel-prod-carton-qty')]).toEqual(['18990', '40'])
})

// The quote and the angle bracket in the name would end an attribute and begin an element if they
// were put into the page unescaped.
test('markup in a name is read as text on the card, in the form, the question and the toast', async () => {
  const name = '"><img src=x onerror=alert(1)>'
  await openEditor([{ ...mie, name, category: name, image: 'javascript:alert(1)' }])
  expect(textOf('.master-card')).toBe(
    `${name} 899003 · stok 100 pcs · ${name} A satuan Rp 3.500 B grosir (≥5) Rp 3.200 C pabrik (≥40) Rp 3.000 HPP Rp 2.400 Auto tier: ON`,
  )
  edit(mie)
  expect([textOf('vel-prod-form-heading'), fieldValue('vel-prod-category')]).toEqual([`Edit Produk: ${name}`, name])
  click('prod-tab-btn-list')
  click('[data-pos-action="delete-vel-product"]')
  expect(await answerConfirm('yes')).toContain(name)
  await expect.poll(toastText).toBe(`Produk "${name}" berhasil dihapus dari katalog.`)
  expect(document.querySelector('img[src="x"], img[src^="javascript"]')).toBeNull()
  // Deleting keeps the record with its stock. It only turns inactive, and unsynced so that the
  // change is still to be sent.
  expect(await stored('products')).toMatchObject([{ isActive: false, synced: false, stock: 100 }])
})

// Cost and markup give the price: 3000 plus 10% is 3300. Cost and price give the markup: 3400 over
// 3000 shows 13.3, and the typed price stays 3400 although 13.3% would give 3399. With rounding at
// 0, 10.050 plus 10% stays 11.055. Clearing a markup sets its price to 0.
test.each([
  [
    { cost: 3000, 'markup-a': 10 },
    { 'price-a': '3300', 'price-b': '0' },
  ],
  [
    { cost: 10_050, 'markup-a': 10, 'price-b': 10_555, 'markup-round': 0 },
    { 'price-a': '11055', 'price-b': '10555' },
  ],
  [
    { cost: 3000, 'price-a': 3400, 'price-c': 2700 },
    { 'markup-a': '13.3', 'markup-c': '-10', 'price-a': '3400' },
  ],
  [
    { 'price-a': 5000, cost: 4000 },
    { 'markup-a': '25', 'price-a': '5000', 'markup-b': '' },
  ],
  [{ 'markup-a': 25, cost: 4000 }, { 'price-a': '5000' }],
  [{ cost: 4000, 'price-b': 4400, 'markup-b': '' }, { 'price-b': '0' }],
])('typing %o shows %o', async (typed, shown) => {
  await openEditor()
  click('prod-tab-btn-form')
  fillIn(typed)
  expect(Object.keys(shown).map((name) => fieldValue(`vel-prod-${name}`))).toEqual(Object.values(shown))
})

// Keys are pressed one at a time, so a cost of 3000 passes through 3, 30 and 300. None of these
// may leave its mark on the price. A price follows the cost only after its markup was typed, 3000
// plus 30% being 3900; a price typed later ends that.
test.each([
  ['its cost comes later than its price', { costPrice: 0, price: 500 }, { cost: '400' }, 500],
  ['its cost is corrected', { costPrice: 3600, price: 4500 }, { cost: '3000' }, 4500],
  ['a markup is typed, and then its cost', { costPrice: 3600, price: 4500 }, { 'markup-a': '30', cost: '3000' }, 3900],
  [
    'a price is typed behind a markup',
    { costPrice: 3600 },
    { 'markup-a': '30', 'price-a': '4750', cost: '3000' },
    4750,
  ],
])('when %s, digit by digit, the price saved is the one that was meant', async (_, figures, typed, price) => {
  await openEditor([{ ...kopi, ...figures }])
  edit(kopi)
  for (const [field, digits] of Object.entries(typed)) {
    // Focusing the field first lets the digits replace the old figure instead of being added to
    // it.
    focusField(`vel-prod-${field}`)
    typeKeys(digits)
  }
  click(SAVE)
  await expect.poll(toastText).toContain('berhasil disimpan')
  expect(await stored('products')).toMatchObject([{ costPrice: Number(typed.cost), price, priceA: price }])
})

test.each([
  [{ barcode: ' ' }, 'Harap masukkan Barcode / SKU produk!'],
  [{ name: '' }, 'Harap masukkan Nama Produk!'],
  [{ 'price-a': 0 }, 'Harap masukkan Harga Eceran (Harga A) lebih dari 0!'],
  [{ barcode: gula.barcode }, 'Barcode 899002 sudah digunakan oleh "Gula B"!'],
  [{ 'stock-edit': -1 }, 'Stok baru tidak boleh kurang dari 0!'],
])('%o is refused', async (typed, refusal) => {
  await openEditor()
  edit(kopi)
  fillIn(typed)
  await saveVelProduct()
  // The first key of the typed values also names the field that must have the focus after the
  // refusal.
  expect([toastText(), document.activeElement?.id]).toEqual([refusal, `vel-prod-${Object.keys(typed)[0]}`])
  // A refused save leaves the stored product exactly as it was.
  expect(await stored('products')).toContainEqual(kopi)
})

test('a new product survives a refused write, is saved once for two presses, and goes on to its label', async () => {
  vi.spyOn(console, 'error').mockReturnValueOnce()
  // The inactive product has the barcode that the new one is given, so this also shows that a
  // deleted product does not block its code.
  await openEditor([{ ...kopi, isActive: false }])
  click('prod-tab-btn-form')
  fillIn({ barcode: kopi.barcode, name: 'Teh', 'price-a': 6000, 'price-b': 5000 })
  chooseFile('vel-prod-file-input', await pictureFile(720, 360))
  await expect.poll(() => textOf('vel-prod-image-info')).toContain('Tersimpan: ')
  // The first save fails on writing. The form must keep its input, as the next save succeeds
  // without anything being typed again.
  failNextWrite()
  await saveVelProduct()
  expect(toastText()).toContain('tidak tersimpan')

  // Both calls start before either has finished, and still only one active product may result.
  await Promise.all([saveVelProduct(true), saveVelProduct(true)])
  expect(toastText()).toBe('Produk "Teh" disimpan. Membuka cetak label...')
  const active = (await stored('products')).filter(({ isActive }) => isActive)
  const image = expect.stringMatching(/^data:image\/webp/)
  expect(active).toMatchObject([{ stock: 0, minStock: 5, priceB: 5000, hasWholesale: false, image }])
  // The new product alone is selected, ready for the label printing that the toast announces.
  expect([...(lookup('selectedInventoryIds') ?? [])]).toEqual([active[0]?.id])
  expect(isVisible('vel-modal-products')).toBe(false)
})

test('a changed stock needs the owner, and is booked as one correction in their name', async () => {
  await openEditor([kopi], storeHead)
  edit(kopi)
  // Approval is asked for before the number is checked, so the owner is needed once for this
  // refused half piece and again for the whole number.
  fillIn({ 'stock-edit': 12.5 })
  click(SAVE)
  await approveAs(owner)
  await expect.poll(toastText).toBe('Stok baru harus berupa angka bulat!')
  fillIn({ 'stock-edit': 10, 'stock-note': 'INV-7' })
  click(SAVE)
  expect(await approveAs(owner)).toContain('Koreksi Stok Manual')
  await expect.poll(toastText).toBe('Perubahan produk "Kopi A" & stok dikoreksi (12 → 10) berhasil disimpan!')
  expect(await stored('products')).toMatchObject([{ stock: 10, unit: 'pcs', category: 'Umum' }])
  // The booking holds the difference, 10 − 12 = −2, and its note joins the old and new stock, the
  // reason and the typed remark.
  expect(await stored('mutations')).toMatchObject([
    { type: 'ADJUST', qty: -2, operator: 'Budi', note: 'Koreksi Stok Manual (12 → 10): Salah input LPB — INV-7' },
  ])
})

// The typed 10 means two fewer than the 12 of that moment. After two are sold the stock is 10, so
// the same correction now leads to 8.
test('a corrected stock keeps its difference when goods are sold before it is saved', async () => {
  await openEditor([kopi])
  edit(kopi)
  fillIn({ 'stock-edit': 10 })
  press('Escape')
  await sell(kopi, 2)
  openModal('vel-modal-products')
  edit(kopi)
  click(SAVE)
  await expect.poll(toastText).toBe('Perubahan produk "Kopi A" & stok dikoreksi (10 → 8) berhasil disimpan!')
  expect(await stockOf(kopi)).toBe(8)
})

test('a corrected stock keeps its difference to a sale that is still being written', async () => {
  await openEditor([kopi])
  edit(kopi)
  fillIn({ 'stock-edit': 10 })
  // Neither waits for the other here. Had the typed 10 been written as it stands, the sale of two
  // would be lost; 12 − 2 − 2 gives 8.
  await Promise.all([sell(kopi, 2), saveVelProduct()])
  expect(await stockOf(kopi)).toBe(8)
})

test('the form shows the stock of now, which what is typed takes the place of', async () => {
  await openEditor([kopi])
  edit(kopi)
  focusField('vel-prod-stock-edit')
  // The stock changes while its field has the focus but nothing has been typed, so the field may
  // still follow.
  await pos.saveRecords({ products: [{ ...kopi, stock: 10 }] })
  refreshProductScreens()
  expect([textOf('vel-prod-current-stock-badge'), fieldValue('vel-prod-stock-edit')]).toEqual(['10 pcs', '10'])
  typeKeys('9')
  // The refresh must leave the field ready to be overtyped; otherwise the new digit would join the
  // 10.
  expect(fieldValue('vel-prod-stock-edit')).toBe('9')
  press('Escape')
  await sell(kopi, 2)
  openModal('vel-modal-products')
  edit(kopi)
  // Typing 9 over 10 meant one fewer, and so the 8 left after the sale become 7.
  expect([textOf('vel-prod-current-stock-badge'), fieldValue('vel-prod-stock-edit')]).toEqual(['8 pcs', '7'])
})

test('a price follows its typed markup also after the form was left, and the delivery that came meanwhile', async () => {
  await openEditor([{ ...kopi, costPrice: 3600, price: 4500 }])
  // Escape closes the editor without saving, and opening the same product again brings back what
  // was typed.
  const leaveAndReturn = () => {
    press('Escape')
    openModal('vel-modal-products')
    edit(kopi)
    return ['markup-a', 'price-a'].map((field) => fieldValue(`vel-prod-${field}`))
  }
  edit(kopi)
  fillIn({ 'markup-a': 30 })
  await pos.saveRecords({ products: [{ ...kopi, costPrice: 4000, price: 4500 }] })
  // The delivery raised the stored cost to 4000, and the typed markup of 30% turns that into 5200,
  // not the stored 4500.
  expect(leaveAndReturn()).toEqual(['30', '5200'])
  fillIn({ cost: 3000 })
  expect(leaveAndReturn()).toEqual(['30', '3900'])
  fillIn({ 'price-a': 4500, cost: 3600 })
  // A price typed after the markup takes over: 4500 stays, and the markup is worked out from it,
  // 900 on 3600 being 25%.
  expect(leaveAndReturn()).toEqual(['25', '4500'])
})

test('a price that waits in a form is shown, and undoes none that was set meanwhile', async () => {
  await openEditor([kopi])
  edit(kopi)
  fillIn({ 'price-a': 7000 })
  const leaveAndReturn = () => {
    press('Escape')
    openModal('vel-modal-products')
    edit(kopi)
    return [fieldValue('vel-prod-price-a'), document.activeElement?.id === 'vel-prod-price-a']
  }
  // The waiting price also gets the focus, so that whoever returns notices it.
  expect(leaveAndReturn()).toEqual(['7000', true])
  await pos.saveRecords({ products: [{ ...kopi, price: 6500, priceA: 6500 }] })
  // The stored price has changed since 7000 was typed, so the waiting one is dropped and its field
  // is no longer focused.
  expect(leaveAndReturn()).toEqual(['6500', false])
})

test('an article that was scanned anew goes on where it was left, and gives its name and code to no other', async () => {
  await openEditor()
  const scan = async (code: string) => {
    callGlobal('handleLogisticsScannedBarcode', code, 'products')
    await expect.poll(() => fieldValue('vel-prod-barcode')).toBe(code)
  }
  await scan('8991')
  fillIn({ name: 'Teh' })
  // The same code finds its unfinished article again, while another code starts with an empty
  // name.
  for (const [code, name] of [
    ['8991', 'Teh'],
    ['8992', ''],
  ] as const) {
    press('Escape')
    openModal('vel-modal-products')
    await scan(code)
    expect(fieldValue('vel-prod-name')).toBe(name)
  }
  press('Escape')
  openModal('vel-modal-products')
  click('prod-tab-btn-form')
  // A new article opened by hand takes over neither name nor code. It gets a code of its own: 899
  // and ten more digits, 13 in all.
  expect([fieldValue('vel-prod-name'), fieldValue('vel-prod-barcode')]).toEqual([
    '',
    expect.stringMatching(/^899\d{10}$/),
  ])
})

// The stock field is left alone, so the save must keep the stored stock and book no correction. A
// stock below zero is no obstacle either, though typing one is refused.
test.each([12, -3])('a sale behind the open form is not undone (stock %d)', async (stock) => {
  await openEditor([{ ...kopi, stock }], storeHead)
  edit(kopi)
  await pos.saveRecords({ products: [{ ...kopi, stock: stock - 2 }] })
  fillIn({ name: 'Kopi Baru' })
  await saveVelProduct()
  expect(await stored('products')).toMatchObject([{ name: 'Kopi Baru', stock: stock - 2 }])
  expect(await stored('mutations')).toEqual([])
})

test('the built-in catalog comes in, goes out without the shop’s own goods, and comes back as it was', async () => {
  await openEditor([kopi])
  const pull = async () => {
    click('btn-open-vel-master-data')
    click('btn-pull-fmcg-master')
    // The button already shows its busy text while the question is still open.
    expect(textOf('btn-pull-fmcg-master')).toBe('Menarik Katalog FMCG...')
    await answerConfirm('yes')
    await expect.poll(() => isVisible('vel-modal-master-data')).toBe(false)
  }
  await pull()
  expect(toastText()).toBe('Berhasil menambahkan 1060 produk FMCG ke toko! (0 barcode sudah ada sebelumnya)')
  expect(textOf('vel-cloud-fmcg-count')).toBe('1.060 produk Cloud')

  click('#vel-cloud-fmcg-strip button')
  await answerConfirm('yes')
  await expect.poll(toastText).toBe('1060 produk bawaan cloud berhasil dibersihkan!')
  // The shop's own product stays, and the flag notes that the clearing took place.
  expect([names(), localStorage.getItem(STORAGE_KEYS.CLEAR_FMCG_DIRTY)]).toEqual([['Kopi A'], 'true'])
  expect(isVisible('vel-cloud-fmcg-strip')).toBe(false)

  await pull()
  // The shop's own product and 1060 from the catalog: goods that were taken out come back without
  // a second record, and the flag is gone again.
  expect(await stored('products')).toHaveLength(1061)
  expect(localStorage.getItem(STORAGE_KEYS.CLEAR_FMCG_DIRTY)).toBeNull()
})

/*
 * Tests the product search of the logistics dialogs in a real page: what is listed, how the list
 * grows, and what keys, clicks and scans pick. Each test sets up a shop and mounts the page, then
 * works through its fields or calls the host widget directly. Results are read mainly from the
 * page's text, so the exact wording, stock labels and price format are part of what is checked.
 */
import { expect, test } from 'vitest'
import { scanKeys, typeKeys } from '../../../test/support/keyboard.js'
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
import { gula, kopi, mie, owner, product, testShop } from '../../../test/support/shop.js'
import { callGlobal, lookup } from '../../globals.js'
import { logisticsModalWidget as host } from '../host.js'

const LIST = 'lpb-search-dropdown'

/**
 * The shop is set up before the page is mounted and the dialog opened, so the products are there
 * from the start. It is returned for tests that change its state later.
 */
async function open(dialog: string, products = [kopi, gula, mie]) {
  const shop = await testShop({ user: owner, products })
  mountPage()
  callGlobal('openVelModal', dialog)
  return shop
}

/**
 * Reads the product names from the bold parts of the rows, and only in the list of the purchase
 * dialog.
 */
function listed(): string[] {
  return [...element(LIST).querySelectorAll('strong')].map(({ textContent }) => textContent)
}

test('typing lists the active products, first those whose name begins so', async () => {
  const names = ['Kopi Susu', 'susu Kental', 'Susu Lama', 'Teh']
  await open(
    'vel-modal-lpb',
    names.map((name, index) => product(`P${index}`, { name, isActive: name !== 'Susu Lama' })),
  )
  // Blanks and capitals in the query must not matter. The inactive product stays out, and "susu
  // Kental" comes before "Kopi Susu" because its name begins with the query.
  fill('lpb-product-search', ' SUSU ')
  // Typing is polled for, as its list may come later; the direct call on the host below is read at
  // once.
  await expect.poll(listed).toEqual(['susu Kental', 'Kopi Susu'])
  host.executeLogisticsSearch('tidak ada', 'lpb')
  expect(textOf(LIST)).toBe('Produk tidak ditemukan di database')
})

test('an article that comes in single packs is not called lost where only larger ones are on offer', async () => {
  await open('vel-modal-repack', [mie])
  // The product is counted in pcs, so it cannot be the origin of a repack. The message must name
  // the units that are needed instead of saying that nothing was found.
  host.executeLogisticsSearch('mie', 'repack-origin')
  expect(textOf('repack-origin-search-dropdown')).toMatch(/harus bersatuan Bal, Dus, atau Kg/)
})

test('a row tells code, stock and prices, and a click beside the list puts it away', async () => {
  // A stock of 0 has to read as "Habis", while the other row shows its amount and a second price.
  await open('vel-modal-lpb', [mie, { ...gula, stock: 0 }])
  click('[data-pos-action="toggle-logistics-catalog"]')
  expect(textOf(LIST)).toContain('Gula B 899002 · Habis Rp 15.000')
  expect(textOf(LIST)).toContain('Mie C 899003 · Stok 100 pcs Rp 3.500 B: Rp 3.200')
  click('lpb-invoice-no')
  expect(isVisible(LIST)).toBe(false)
})

test('a long list grows by forty rows where it is scrolled to', async () => {
  await open(
    'vel-modal-lpb',
    Array.from({ length: 95 }, (_, index) => product(`P${index}`)),
  )
  click('[data-pos-action="toggle-logistics-catalog"]')
  expect(textOf(LIST)).toContain('Menampilkan 40 dari 95 produk Muat 40 Produk Lagi Tampilkan Semua (95)')
  // Scrolled before more rows are loaded, to prove that the redraw keeps the place.
  element(LIST).scrollTop = 300
  element('[data-increment="40"][data-context]').click()
  expect([listed().length, element(LIST).scrollTop]).toEqual([80, 300])
  // An increment of 0 still adds one row, so 80 become 81.
  host.loadMoreLogisticsProducts('lpb', 0)
  expect(listed()).toHaveLength(81)
  click('[data-increment="all"][data-context]')
  expect([listed().length, textOf(LIST).includes('Menampilkan')]).toEqual([95, false])
})

test('the arrows and Enter pick a row; an unknown barcode picks nothing, even as part of a known one', async () => {
  await open('vel-modal-lpb', [kopi, product('KOPI2', { name: 'Kopi B', barcode: '1899000111', priceA: 5000 })])
  click('lpb-product-search')
  // The scanned digits lie inside 1899000111, so a search by part would find the second product. A
  // scan has to match a whole code.
  scanKeys('89900011')
  expect(toastText()).toBe('Barcode [89900011] terdeteksi, tetapi belum ada di katalog gudang.')
  // Both products match the typed word, and the keys must end on the second. The focus then moves
  // to the quantity, so entry can go on without the mouse.
  typeKeys('kopi', 'Enter', 'ArrowDown', 'Enter')
  expect([fieldValue('lpb-product-search'), fieldValue('lpb-cost-input')]).toEqual(['Kopi B (1899000111)', '5000'])
  expect(document.activeElement?.id).toBe('lpb-qty-input')
})

test('a repack opens only bulk goods, and an emptied search forgets its pick', async () => {
  // The unit counts as bulk in capitals too, and so does a weight such as "5kg" in a name, but the
  // word "Dus" in a name alone does not.
  const [dus, beras] = [product('A', { unit: 'DUS', stock: 3 }), product('B', { name: 'Beras 5kg' })]
  await open('vel-modal-repack', [dus, beras, product('C', { name: 'Mie Goreng Dus' })])
  expect(host.getLogisticsCatalog('repack-origin').map(({ id }) => id)).toEqual([dus.id, beras.id])
  // The id is given in lower case to show that a code is matched whatever its case.
  host.handleLogisticsScannedBarcode(dus.id.toLowerCase(), 'repack-origin')
  expect([lookup('selectedRepackOrigin')?.id, textOf('repack-origin-stock-val')]).toEqual([dus.id, '3 DUS'])
  // An empty search has to clear both the pick and the stock shown for it.
  host.executeLogisticsSearch('', 'repack-origin')
  expect([host.selectedRepackOrigin, textOf('repack-origin-stock-val')]).toEqual([null, '-'])
})

test('a pick is one value for the page and the host, and reads as the product is now', async () => {
  const { pos } = await open('vel-modal-lpb')
  // The pick is set as a page global and read through the host. The product list is then replaced
  // by a copy with another stock, so a pick that held on to the old object would fail.
  Object.assign(globalThis, { selectedWasteProduct: kopi })
  pos.products = [{ ...kopi, stock: 3 }]
  expect(host.selectedWasteProduct?.stock).toBe(3)
})

test('an unknown code in the product master prepares a new product; a taken one is warned of', async () => {
  await open('vel-modal-products')
  // One handler serves two contexts: in the product master an unknown code opens a new form with
  // the barcode filled in, while in the product form a known code only brings a warning.
  host.handleLogisticsScannedBarcode('123456', 'products')
  expect(toastText()).toBe('Barcode 123456 belum terdaftar. Menyiapkan form produk baru...')
  await expect.poll(() => isVisible('vel-prod-barcode') && fieldValue('vel-prod-barcode')).toBe('123456')
  host.handleLogisticsScannedBarcode(kopi.barcode, 'product-form')
  expect(toastText()).toBe('Barcode 899001 sudah terdaftar pada: Kopi A')
})

test('a promotion gets one option for a product, however often it is picked', async () => {
  await open('vel-modal-lpb')
  // Picked once by id and once by barcode, which must lead to the same option. The two children
  // expected below are this product and one other option.
  host.selectLogisticsProduct(kopi.id, 'item-promo')
  host.selectLogisticsProduct(kopi.barcode, 'item-promo')
  const options = document.querySelectorAll(`#vel-dt-promo-product-select [value="${kopi.id}"]:checked`)
  expect([...options].map(({ textContent }) => textContent)).toEqual(['Kopi A — Rp 5.000'])
  expect(element('vel-dt-promo-product-select').children).toHaveLength(2)
})

test("the label picker's Scan button finds a product through the camera sheet", async () => {
  await testShop({ user: owner })
  mountPage()
  callGlobal('openBatchPrintModal')
  callGlobal('toggleLabelProductPicker', true)
  click('[data-context="label"]')
  // The code goes into the manual field of the camera sheet, so the test needs no camera. Enter
  // must close the sheet and leave the product's name in the picker's search.
  fill('pos-manual-barcode-input', mie.barcode)
  typeKeys('', 'Enter')
  expect([fieldValue('label-picker-search'), isVisible('modal-pos-camera-scanner')]).toEqual(['Mie C', false])
})

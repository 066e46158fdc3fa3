/*
 * Drives the product search and the catalogue sheet on a mounted page, with real key presses and
 * clicks, and checks what the cashier sees. Tests begin with openTill, which fills a test shop and
 * resets the view that the shared grid object keeps from the test before. Expectations are read
 * from the drawn list, its heading and the cart. Where the grid waits for a pause or a download,
 * the tests poll instead of sleeping.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { scanKeys, typeAtOnce, typeKeys } from '../../../test/support/keyboard.js'
import {
  answerConfirm,
  approveAs,
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { cartLines, scan } from '../../../test/support/selling.js'
import { gula, kopi, mie, product, storeHead, testShop } from '../../../test/support/shop.js'
import type { ProductRecord } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import { productGrid } from './product_grid.js'

const [BOX, LIST, CATALOG] = ['pos-barcode-search', 'pos-live-search-dropdown', 'btn-pos-show-all-products']

const entryOf = ({ id }: ProductRecord) => `#${LIST} [data-product-id="${id}"]`
/**
 * The names in the order in which they are drawn, so comparing this array checks filter and
 * sorting at once.
 */
const listed = () => [...element(LIST).querySelectorAll('[data-product-id] strong')].map((name) => name.textContent)
const heading = () => textOf(`#${LIST} > header > div`)

async function openTill(products: ProductRecord[] = [kopi, gula, mie]) {
  const shop = await testShop({ products })
  mountPage()
  // Without this, the card view or the category chosen in one test would decide the order and
  // markup in the next.
  Object.assign(productGrid, { viewMode: 'list', sortKey: 'az', selectedCategory: 'all' })
  return shop
}

async function search(text: string): Promise<void> {
  fill(BOX, text)
  // The grid searches only after a typing pause. The quoted text in the heading shows that this
  // search has been drawn, and not an earlier list.
  await expect.poll(() => isVisible(LIST) && heading()).toContain(`"${text}"`)
}

// Takes back the stubbed sync function, which would otherwise stay in place for later tests.
afterEach(() => {
  vi.unstubAllGlobals()
})

// The inactive product is missing from the two results. One tap lands on the button inside the
// entry and one on the entry itself, and each must add exactly one piece: 2 × 5.000 gives Rp
// 10.000. The tap on the product without stock adds nothing.
test('a tap on a result sells it and leaves the list open; a refusal changes nothing', async () => {
  await openTill([kopi, { ...gula, name: 'Kopi Habis', stock: 0 }, { ...mie, name: 'Kopi Lama', isActive: false }])
  await search('kopi')
  expect([heading(), listed()]).toEqual(['Hasil pencarian: "kopi" 2 Produk', ['Kopi A', 'Kopi Habis']])
  click(`${entryOf(kopi)} button`)
  click(entryOf(kopi))
  click(entryOf(gula))
  expect(toastText()).toBe('⚠️ Stok "Kopi Habis" kosong (Sisa: 0)!')
  expect(textOf('btn-pos-catalog-cart-summary')).toBe('Keranjang: 1 item, 2 pcs Rp 10.000')
})

// Covers a scanner that ends with Enter, one that ends with nothing, and one that is slow and ends
// with Tab.
test.each([
  ['with Enter', () => scanKeys(kopi.barcode)],
  ['without Enter', () => typeAtOnce(kopi.barcode)],
  ['as slowly as from fingers, with a Tab', () => typeKeys(kopi.barcode, 'Tab')],
])('a code that comes into the box %s counts once, and leaves neither text nor list', async (_, scan) => {
  await openTill()
  press('F2')
  scan()
  await expect.poll(cartLines).toEqual(['1 Kopi A'])
  // A leftover code or marked entry would be sold a second time by this key.
  await userEvent.keyboard('{Enter}')
  expect([cartLines(), fieldValue(BOX), isVisible(LIST)]).toEqual([['1 Kopi A'], '', false])
})

// "kop" is part of a name, so Tab keeps its usual work and the text remains. "4711" finds nothing,
// so Tab acts like Enter: the box is emptied and the refusal names the code.
test('Tab leaves a search that has found something, and has what nobody knows refused', async () => {
  await openTill()
  press('F2')
  typeKeys('kop', 'Tab')
  expect([fieldValue(BOX), toastText()]).toEqual(['kop', ''])
  press('F2')
  typeKeys('4711', 'Tab')
  expect([fieldValue(BOX), toastText()]).toEqual(['', expect.stringContaining('4711')])
})

// Enter lists both products and marks the first, and the arrow moves the mark to Kopi B. Renaming
// Kopi A to Kopi Z then puts Kopi B on top. A mark kept by position would now add Kopi Z.
test('a marked result is the one that Enter adds, also when a sync has moved it between the two keys', async () => {
  const { pos } = await openTill([kopi, { ...mie, name: 'Kopi B' }])
  press('F2')
  typeKeys('kopi', 'Enter', 'ArrowDown')
  await pos.saveRecords({ products: [{ ...kopi, name: 'Kopi Z' }] })
  refreshScreens('renderTouchGrid')
  expect(listed()).toEqual(['Kopi B', 'Kopi Z'])
  typeKeys('', 'Enter')
  expect(cartLines()).toEqual(['1 Kopi B'])
})

// The search finds nothing on purpose: a list with only its message is open too, and has to close
// in the same ways.
test.each([
  ['"Selesai"', () => click('btn-close-pos-dropdown')],
  ['the sum of the cart', () => click('btn-pos-catalog-cart-summary')],
  ['the catalogue button', () => click(CATALOG)],
  ['a click elsewhere', () => click('pos-member-search-input')],
  ['Escape', () => press('Escape')],
  ['the checkout', () => openModal('modal-checkout')],
])('the results are closed by %s', async (_, close) => {
  await openTill()
  await search('zzz')
  expect(textOf('pos-live-scroll-container')).toBe('Tidak ada produk yang cocok dengan pencarian')
  close()
  expect(isVisible(LIST)).toBe(false)
})

// The sort list must keep the focus although choosing from it redraws the markup around it. Later
// the price of Gula B falls to 1.000, and the open list has to reorder itself by the key that is
// still chosen.
test('the catalogue is filtered, sorted and shown as cards, and follows a change of its products', async () => {
  const { pos } = await openTill([{ ...mie, category: 'Dapur' }, kopi, { ...gula, category: 'Dapur' }])
  click(CATALOG)
  expect(listed()).toEqual(['Gula B', 'Kopi A', 'Mie C'])
  fill('pos-catalog-category', 'Dapur')
  fill('pos-catalog-sort', 'priceAsc')
  expect(document.activeElement?.id).toBe('pos-catalog-sort')
  click('[data-view-mode="grid"]')
  expect([heading(), listed()]).toEqual(['Kategori: Dapur 2 Produk', ['Mie C', 'Gula B']])

  await pos.saveRecords({ products: [{ ...gula, category: 'Dapur', priceA: 1_000 }] })
  refreshScreens('renderTouchGrid')
  expect(listed()).toEqual(['Gula B', 'Mie C'])
  scan(mie)
  expect(textOf('pos-catalog-cart-count')).toBe('Keranjang: 1 item, 1 pcs')
})

// The steps are 40, then 80 by scrolling, 120 by the button and 135 by "all", after which the
// block with the buttons is gone. The scroll position is checked after the redraw, because a list
// that jumps to its top would lose the cashier's place.
test('a long list grows by its buttons and at its end, and stays where it was scrolled to', async () => {
  await openTill(Array.from({ length: 135 }, (_, at) => product(`P${at}`)))
  click(CATALOG)
  expect(element('#pos-catalog-load-more p').textContent).toBe('Menampilkan 40 dari 135 produk (95 produk lainnya)')
  const area = element('pos-live-scroll-container')
  area.scrollTop = area.scrollHeight
  await expect.poll(heading).toContain('80 dari 135 Produk')
  expect(area.scrollTop).toBeGreaterThan(1_000)
  element('[data-load-more="40"]').click()
  expect(heading()).toContain('120 dari 135 Produk')
  element('[data-load-more="all"]').click()
  expect([listed().length, document.getElementById('pos-catalog-load-more')]).toEqual([135, null])
})

// The download passes two questions, the approval and the confirmation, and the list has to be
// still open after both to show the result.
test('an empty shop shows the built-in catalog once a supervisor has let it in', async () => {
  await openTill([])
  click(CATALOG)
  click('btn-pos-pull-fmcg')
  await approveAs(storeHead)
  await answerConfirm('yes')
  await expect.poll(heading).toBe('Seluruh Katalog Toko (1060 Produk) 40 dari 1060 Produk')
})

// The stub stands in for the sync and saves one product. The button's waiting text is read right
// after the click, as it is written before the first wait.
test('an empty shop shows what the cloud has brought', async () => {
  const { pos } = await openTill([])
  vi.stubGlobal('syncToSupabase', () => pos.saveRecords({ products: [kopi] }))
  click(CATALOG)
  expect(textOf(LIST)).toContain('Katalog Toko Masih Kosong')
  click('btn-pos-pull-cloud')
  expect(textOf('btn-pos-pull-cloud')).toBe('Menarik Cloud...')
  await expect.poll(heading).toBe('Seluruh Katalog Toko (1 Produk) 1 Produk')
})

// A fixed discount of 1000 turns 5.000 into 4.000. The same text is expected in four places: the
// quick products, the F1 list, the search results and the cards.
test.each([
  ['running', null, 'Rp 5.000 Rp 4.000'],
  ['ended', '2025-01-01', 'Rp 5.000'],
])('with a promotion that is %s, every list names the price that the cart takes', async (_, promoEndDate, prices) => {
  await openTill([{ ...kopi, promoDiscountType: 'fixed', promoDiscountValue: 1000, promoEndDate }])
  const shown = [textOf('[data-quick-product-id] > :last-child')]
  press('F1')
  shown.push(textOf('#find-product-list output'))
  press('Escape')
  await search('kopi')
  shown.push(textOf(`${entryOf(kopi)} output`))
  click('[data-view-mode="grid"]')
  shown.push(textOf(`${entryOf(kopi)} b`))
  expect(shown).toEqual([prices, prices, prices, prices])
  click(entryOf(kopi))
  // A price such as "Rp 4.000" has eight characters, so this takes the last one named: the reduced
  // price while the promotion runs, otherwise the only one.
  expect(textOf('pos-catalog-cart-total')).toBe(prices.slice(-8))
})

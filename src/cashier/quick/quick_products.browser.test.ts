/*
 * Checks the quick buttons and the favourites picker in a mounted page, from the ticks to the
 * lines in the cart. Products named by single letters let one joined string such as 'BEACDF' state
 * both which rows are drawn and in what order. Most tests begin with `openPicker`; the last one
 * sets a phone's viewport before mounting and leaves the picker closed.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { click, element, fill, isVisible, mountPage, press, textOf, toastText } from '../../../test/support/page.js'
import { cartLines } from '../../../test/support/selling.js'
import { product, testShop } from '../../../test/support/shop.js'
import type { ProductRecord } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { posStore } from '../../store/live/cart_store.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { getQuickFavoriteIds, saveQuickFavoriteIds } from './quick_products.js'

/**
 * Six products, two more than there are buttons, so that a choice has to be made.
 */
const goods = [...'ABCDEF'].map((name) => product(name, { stock: 3, priceA: 1_500 }))
const idOf = (name: string) => product(name).id

const textsOf = (selector: string) => [...document.querySelectorAll(selector)].map((each) => each.textContent).join('')
/**
 * The first child of a button is its name; the price in the second is left out.
 */
const buttons = () => textsOf('#pos-quick-products-grid button > :first-child')
const offered = () => textsOf('#pos-quick-fav-list .choice-text > span')
/**
 * `:checked` follows the live state of a box, not its attribute, so a refused tick that stayed
 * visible would show up here.
 */
const ticked = () => textsOf('#pos-quick-fav-list :checked + .choice-text > span')
const tick = (name: string) => click(`[data-fav-toggle-id="${idOf(name)}"]`)

/**
 * Saving alone redraws nothing. Opening draws the picker with the given favourites, but the
 * buttons catch up only with the first change made in it.
 */
async function openPicker(products: ProductRecord[] = goods, favourites = '') {
  await testShop({ products })
  mountPage()
  saveQuickFavoriteIds([...favourites].map(idOf))
  click('#btn-toggle-quick-favs, #btn-toggle-quick-favs-mob')
}

test('the ticked products take the buttons in the order of the catalogue, and a tap sells one', async () => {
  await openPicker()
  // E is ticked before B, yet both the buttons and the picker show B first. In the picker the
  // unticked A, C, D and F follow.
  tick('E')
  tick('B')
  expect([buttons(), offered(), ticked()]).toEqual(['BE', 'BEACDF', 'BE'])
  expect(textOf('pos-quick-fav-count-badge')).toBe('2 / 4 dipilih')
  press('Escape')
  click(`[data-quick-product-id="${idOf('E')}"]`)
  expect(cartLines()).toEqual(['1 E'])
})

test('a fifth is refused until there is room; a deleted favourite keeps its place until the reset', async () => {
  // X is not among the goods and stands for a deleted favourite. It still fills the fourth place,
  // so F is refused; once A is gone, B, C and X are three and F fits.
  await openPicker(goods, 'ABCX')
  tick('F')
  expect(toastText()).toBe('Maksimal 4 produk favorit. Hapus 1 pilihan dulu untuk mengganti.')
  expect([ticked(), textOf('pos-quick-fav-count-badge')]).toEqual(['ABC', '3 / 4 dipilih'])
  tick('A')
  tick('F')
  expect([buttons(), ticked()]).toEqual(['BCF', 'BCF'])
  click('btn-reset-quick-favs')
  expect([buttons(), ticked(), getQuickFavoriteIds()]).toEqual(['ABCD', '', []])
})

test('a new article moves no button from under the finger', async () => {
  await openPicker()
  await saveStockDocument(({ upsert }) => {
    upsert({ name: 'Z' })
    return { skipCloudSync: true }
  })
  // Forces a redraw: Z now leads `pos.products`, and buttons that had merely not been drawn again
  // would prove nothing.
  refreshScreens('renderTouchGrid')
  expect([pos.products[0]?.name, buttons()]).toEqual(['Z', 'ABCD'])
})

test('the picker pages and searches, and opens afresh', async () => {
  // Only P90 is in the category 'Teh', and no name contains it, so the search below has to look at
  // categories too.
  await openPicker(Array.from({ length: 95 }, (_, at) => product(`P${at}`, { category: at === 90 ? 'Teh' : 'Umum' })))
  click('[data-quick-fav-load-more="40"]')
  expect(textOf('pos-quick-fav-load-more')).toBe(
    'Menampilkan 80 dari 95 produk (15 lainnya) Muat 15 Produk Lagi Semua (95)',
  )
  fill('pos-quick-fav-search', ' TEH ')
  expect(offered()).toBe('P90')
  fill('pos-quick-fav-search', 'ZZ')
  expect(textOf('pos-quick-fav-list')).toBe('Produk tidak ditemukan Tidak ada produk yang cocok dengan "zz".')
  element('pos-quick-fav-modal').click()
  click('#btn-toggle-quick-favs, #btn-toggle-quick-favs-mob')
  expect([textOf('#pos-quick-fav-load-more p'), isVisible('btn-clear-quick-fav-search')]).toEqual([
    'Menampilkan 40 dari 95 produk (55 lainnya)',
    false,
  ])
})

test('on a phone the buttons stay under the cart until its lines need their room', async () => {
  await page.viewport(390, 844)
  await testShop({ products: goods })
  mountPage()
  const strip = 'pos-quick-products-mob'
  const tap = (name: string) => click(`#${strip} [data-quick-product-id="${idOf(name)}"]`)
  // Taps letter by letter: A three times and B twice.
  for (const name of 'AABAB') tap(name)
  expect(cartLines()).toEqual(['3 A', '2 B'])

  // Adds one of each to the lines of A and B, which makes six lines.
  for (const each of goods) posStore.addItem(each)
  // Not under the finger that taps once more.
  tap('D')
  // The tap right after them still met its button and raised D from 1 to 2. The strip goes away
  // only later, hence the polling.
  expect(cartLines()).toContain('2 D')
  await expect.poll(() => isVisible(strip)).toBe(false)
  // The lines move up after each removal, so index 0 takes the first four of six and leaves two.
  for (const _ of 'ABCD') posStore.removeItem(0)
  await expect.poll(() => isVisible(strip)).toBe(true)
})

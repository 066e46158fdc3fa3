/*
 * Searches by keyboard in three product lists of a mounted page and checks which row Enter would
 * take. A helper reads the mark twice, once from the computed styles and once from what the search
 * field points a screen reader to, and both must name the same row. A last test follows the keys
 * through to the cart.
 */
import { beforeEach, expect, test } from 'vitest'
import { typeKeys } from '../../test/support/keyboard.js'
import { element, fieldValue, mountPage, press } from '../../test/support/page.js'
import { cartLines } from '../../test/support/selling.js'
import { kopi, mie, owner, testShop } from '../../test/support/shop.js'

beforeEach(async () => {
  // The third product needs an id of its own, because rows are told apart by product id.
  await testShop({ user: owner, products: [kopi, { ...mie, name: 'Kopi B' }, { ...mie, id: 'P-3', name: 'Kopi C' }] })
  mountPage()
})

/** How each row of the list looks, and what a screen reader is told of the search. */
function seenAndHeard(field: string, list: string) {
  const rows = [...element(list).querySelectorAll('[data-product-id]')]
  const looks = rows.map((row) => {
    const { backgroundColor, boxShadow } = getComputedStyle(row)
    return `${backgroundColor} ${boxShadow}`
  })
  const heard = document.getElementById(element(field).getAttribute('aria-activedescendant') ?? '')
  // The marked row is the one whose look occurs once. That takes three rows: with two, both looks
  // would be unique and the answer 0 whichever was marked.
  const different = looks.findIndex((look) => looks.indexOf(look) === looks.lastIndexOf(look))
  return [different, rows.findIndex((row) => row.contains(heard))]
}

test.each([
  ['the till', 'F2', 'pos-barcode-search', 'pos-live-scroll-container'],
  ['the finder', 'F1', 'find-product-query', 'find-product-list'],
  ['a goods receipt', 'F7', 'lpb-product-search', 'lpb-search-dropdown'],
])('the row that Enter will take can be seen and heard in the search of %s', async (_, key, field, list) => {
  press(key)
  element(field).focus()
  typeKeys('kopi', 'Enter')
  expect(seenAndHeard(field, list)).toEqual([0, 0])
  typeKeys('', 'ArrowDown', 'ArrowDown')
  expect(seenAndHeard(field, list)).toEqual([2, 2])
  typeKeys('', 'ArrowUp')
  expect(seenAndHeard(field, list)).toEqual([1, 1])
})

// The first Enter after a search marks a row and the further ones sell it, so three give 2 and two
// give 1.
test('the finder sells one name after the other by keys alone', async () => {
  press('F1')
  typeKeys('kopi b', 'Enter', 'Enter', 'Enter')
  typeKeys('kopi c', 'Enter', 'Enter')
  expect([fieldValue('find-product-query'), cartLines()]).toEqual(['kopi c', ['2 Kopi B', '1 Kopi C']])
})

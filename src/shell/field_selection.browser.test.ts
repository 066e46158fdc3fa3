/*
 * Presses, types and scans in a real browser page and judges the selection of a field's text by
 * what the field holds afterwards. A test leads to a field, by opening the dialog around it, by a
 * key or by a scan, then presses and types. If the old text was selected, the new text replaces
 * it; otherwise the two end up mixed, and the comparison shows it. The shop and the page are set
 * up anew before each test, so no cart line or open dialog carries over.
 */
import { beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { scanKeys, typeKeys } from '../../test/support/keyboard.js'
import { click, element, fieldValue, mountPage, press } from '../../test/support/page.js'
import { cartLines, scan } from '../../test/support/selling.js'
import { kopi, mie, owner, testShop } from '../../test/support/shop.js'
import { callGlobal } from '../globals.js'
import { closeTopLayer } from './dialogs/layers.js'
import { writeFields } from './page_elements.js'

beforeEach(async () => {
  await testShop({ user: owner, products: [kopi, mie] })
  mountPage()
})

/** Two presses near the left edge, too far apart in time for a double click. */
async function pressTwice(field: HTMLElement): Promise<void> {
  // The pause after the second press matters too: the listener selects once more in a timeout,
  // which has to be over before the caller types.
  for (const x of [13, 16]) {
    await userEvent.click(field, { position: { x, y: 12 } })
    await new Promise((resolve) => setTimeout(resolve, 600))
  }
}

// The name is the case that differs. Its second press drops the selection and puts the cursor at
// the left edge, so "K" lands before "opi" and gives "Kopi". In the other rows the old value must
// vanish whole.
test.each([
  ['a price', 'vel-prod-price-a', 0, '15000', '15000'],
  ['a barcode', 'vel-prod-barcode', '2345678901234', '899', '899'],
  ['a name, in which a letter can be mended,', 'vel-prod-name', 'opi', 'K', 'Kopi'],
  ['a cash amount', 'vel-cashdrop-amount', 70_000, '20000', '20.000'],
  ['a search', 'lpb-product-search', 'telur ayam', 'kopi', 'kopi'],
])('after two presses in %s, what is typed stands in its place', async (_, id, before, typed, after) => {
  callGlobal('openVelModal', element(id).closest('.overlay')?.id ?? '')
  if (id.startsWith('vel-prod')) click('prod-tab-btn-form')
  writeFields({ [id]: before })
  await pressTwice(element(id))
  typeKeys(typed)
  expect(fieldValue(id)).toBe(after)
})

test('a double press in a search of two words marks both', async () => {
  callGlobal('openVelModal', 'vel-modal-lpb')
  writeFields({ 'lpb-product-search': 'telur ayam' })
  // The browser marks one word on a double press. The click then arrives with a detail of 2, which
  // selects the whole text although a part is marked; otherwise one of the two words would survive
  // beside "kopi".
  await userEvent.dblClick(element('lpb-product-search'), { position: { x: 50, y: 12 } })
  typeKeys('kopi')
  expect(fieldValue('lpb-product-search')).toBe('kopi')
})

// The first key makes the field count as touched, so the second press selects nothing and "000" is
// added to "200". A renewed selection would leave the later digits alone.
test.each([
  ['an amount', 'vel-cashdrop-amount', '200', '000', '200.000'],
  ['a quantity', 'lpb-qty-input', '200', '000', '200000'],
  ['a search', 'lpb-product-search', '40000', '50000', '4000050000'],
])('%s that is being typed goes on where it was pressed once more', async (_, id, typed, more, after) => {
  callGlobal('openVelModal', element(id).closest('.overlay')?.id ?? '')
  await userEvent.click(element(id))
  typeKeys(typed)
  await userEvent.click(element(id))
  typeKeys(more)
  expect(fieldValue(id)).toBe(after)
})

// The cart starts at 1, "100" replaces it, and the press right of the last digit only places the
// cursor. One deletion then leaves 10, where a selected text would have been emptied. The scan
// that follows must neither undo the 10 nor add its digits to it.
test('a digit too many is taken off a quantity in the cart by one press behind it, also before the next scan', async () => {
  scan(mie)
  const quantity = element('#pos-items-table-body input')
  await userEvent.click(quantity)
  typeKeys('100')
  await userEvent.click(quantity, { position: { x: quantity.clientWidth - 4, y: 12 } })
  document.execCommand('delete')
  scanKeys(kopi.barcode)
  expect(cartLines()).toEqual(['10 Mie C', '1 Kopi A'])
})

test.each(['vel-cashdrop-amount', 'lpb-qty-input'])('digits that a mouse has marked in %s stay marked', async (id) => {
  callGlobal('openVelModal', element(id).closest('.overlay')?.id ?? '')
  writeFields({ [id]: 456 })
  element(id).focus()
  // Marks "56" of "456" from the right, so that "9" gives "49". Had the click selected everything,
  // "9" alone would remain.
  await userEvent.keyboard('{End}{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}')
  // A click by script moves no cursor, unlike a real press, and so leaves the marked digits for
  // the listener to judge.
  element(id).click()
  // This timeout is queued behind the listener's own, so its second attempt to select has run
  // before the key.
  await new Promise((resolve) => setTimeout(resolve))
  typeKeys('9')
  expect(fieldValue(id)).toBe('49')
})

test('a quantity in the cart is typed anew, however often it is pressed', async () => {
  scan(kopi)
  const quantity = element('#pos-items-table-body input')
  await pressTwice(quantity)
  await userEvent.keyboard('4{Enter}')
  // The field is looked up again, so the test holds whether or not Enter has redrawn the row.
  await pressTwice(element('#pos-items-table-body input'))
  await userEvent.keyboard('7{Enter}')
  expect(cartLines()).toEqual(['7 Kopi A'])
})

test.each([
  ['the till', 'F2', 'pos-barcode-search', '#pos-live-scroll-container [data-product-id] button'],
  ['the finder', 'F1', 'find-product-query', '#find-product-list [data-product-id]'],
])('a search on %s is over once a result was pressed', async (_, key, field, result) => {
  press(key)
  typeKeys('kopi')
  await expect.poll(() => document.querySelectorAll(result).length).toBe(1)
  await userEvent.click(element(result))
  // Nothing presses the search field again before these keys, so the press on the result must
  // itself leave the field ready for new words.
  typeKeys('mi')
  expect(fieldValue(field)).toBe('mi')
})

test.each([
  ['F2', 'pos-barcode-search', 'Escape'],
  ['F7', 'lpb-product-search', 'Escape'],
  ['F2', 'pos-barcode-search', 'Back'],
])('after %s, a search in %s is over once its list was closed by %s', async (key, field, way) => {
  press(key)
  await userEvent.click(element(field))
  typeKeys('kopi')
  const results = '#pos-live-scroll-container [data-product-id], .search-results:not(.hidden) [data-product-id]'
  // Lists that are not on show can stay in the document, so only visible results count.
  const shown = () => [...document.querySelectorAll(results)].filter((result) => result.checkVisibility())
  await expect.poll(() => shown().length).toBe(1)
  if (way === 'Escape') await userEvent.keyboard('{Escape}')
  else {
    // Closes the layer by a direct call. Here the field is pressed again before typing, while
    // after Escape the typing goes on at once.
    closeTopLayer()
    await userEvent.click(element(field))
  }
  typeKeys('mi')
  expect(fieldValue(field)).toBe('mi')
})

test('the "Rp" of a field leads into it', async () => {
  callGlobal('openVelModal', 'vel-modal-expense')
  // The focus starts in another field, so it has to move for the test to pass.
  element('vel-expense-notes').focus()
  await userEvent.click(element('#vel-modal-expense .affix'))
  expect(document.activeElement?.id).toBe('vel-expense-amount')
})

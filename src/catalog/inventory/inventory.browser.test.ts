/*
 * Drives the inventory page in a real browser, from clicks and keys to the drawn rows, the toasts
 * and the stored products. Tests of the table begin with openInventory, which sets up a shop,
 * mounts the page and puts sort, filter and selection into a known state. Deleting only makes a
 * product inactive, and several tests rest on that. Where a change takes effect later, expect.poll
 * waits for it before the next step.
 */
import { expect, test } from 'vitest'
import { typeKeys } from '../../../test/support/keyboard.js'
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
import { cartLines } from '../../../test/support/selling.js'
import { cashier, gula, kopi, mie, owner, product, stored, testShop } from '../../../test/support/shop.js'
import { switchTab } from '../../shell/frame/tabs.js'
import { InventoryStore } from '../../store/live/inventory_store.js'
import { pos } from '../../store/state/pos.js'
import { restoreProduct } from './inventory_delete.js'
import { InventoryScreen } from './inventory_screen.js'
import { clearInventorySelection } from './inventory_selection.js'
import { changeInventorySort, changeInventoryStatusFilter } from './inventory_table.js'

/**
 * Put into a page as markup, this name would create an image; a test can look for that element to
 * tell whether the name stayed text.
 */
const HOSTILE = '"><img src=x onerror=alert(1)>'

/**
 * The shop must exist before the page is mounted. Sort, filter and selection are set each time, so
 * that no test depends on what an earlier one left.
 */
async function openInventory(products = [mie, kopi, gula], user = owner) {
  await testShop({ user, products })
  mountPage()
  switchTab('tab-inventory')
  changeInventorySort('name-asc')
  changeInventoryStatusFilter('active')
  clearInventorySelection()
}

const names = () => [...document.querySelectorAll('.product-cell strong')].map(({ textContent }) => textContent)

// The percentage is the margin on the price: (15000 - 13000) / 15000 gives 13, where a markup on
// the cost would give 15.
test.each([
  [owner, 'Rp 13.000 Rp 15.000 +13%'],
  [cashier, '•••••• Rp 15.000'],
])('a row reads literally, and shows its cost only to who may see it', async (user, figures) => {
  await openInventory([{ ...gula, name: HOSTILE }], user)
  expect(textOf('inventory-table-body')).toContain(`1 ${HOSTILE} 899002 • Umum ${figures} 1 pcs`)
  expect(element('.stock-level').dataset.tone).toBe('warn')
  expect(getComputedStyle(element('.stock-level')).color).not.toBe(getComputedStyle(document.body).color)
  expect(document.querySelector('img[src="x"]')).toBeNull()
})

test('a head sorts figures from the highest, then turns round; a saved change shows by itself', async () => {
  await openInventory()
  click('[data-sort-col="price"]')
  expect([names(), textOf('sort-icon-price')]).toEqual([['Gula B', 'Kopi A', 'Mie C'], '▼'])
  click('[data-sort-col="price"]')
  // At 9000, "Mie C" moves from the first place to the second, between 5000 and 15000. Nothing
  // here asks for a redraw, so the table must follow the save by itself.
  await pos.saveRecords({ products: [{ ...mie, price: 9000, priceA: 9000 }] })
  expect([names(), fieldValue('inventory-sort-select')]).toEqual([['Kopi A', 'Mie C', 'Gula B'], 'price-asc'])
})

// Of 52 teas the first is inactive, which leaves 51 matches, one more than are drawn. Unticking
// the top row leaves 50 to delete; "Teh 1" and the coffee outside the search stay active.
test('select-all takes the matches below the drawn rows, and a cashier deletes them with a supervisor', async () => {
  const teas = Array.from({ length: 52 }, (_, index) => product(`Teh ${index}`, { isActive: index > 0 }))
  await openInventory([kopi, ...teas], cashier)
  fill('inventory-search-input', 'TEH')
  // Selecting before the search has taken effect would include the coffee.
  await expect.poll(() => textOf('#inventory-load-more-row p')).toBe('Menampilkan 50 dari 51 produk (1 produk lainnya)')
  click('inventory-select-all')
  click('.inventory-item-checkbox')
  expect(textOf('inventory-batch-count')).toBe('50 produk dipilih')
  expect(element('inventory-select-all')).toHaveProperty('indeterminate', true)

  click('[data-pos-action="execute-batch-delete-products"]')
  await approveAs(owner)
  await answerConfirm('yes')
  await expect.poll(toastText).toBe('50 produk berhasil dihapus dari katalog!')
  expect([names(), isVisible('inventory-batch-bar')]).toEqual([['Teh 1'], false])
  expect((await stored('products')).filter(({ isActive }) => isActive)).toHaveLength(2)
})

test('a deleted product waits among the inactive ones until it is restored', async () => {
  await openInventory()
  click('[data-pos-action="delete-product"]')
  expect(await answerConfirm('yes')).toContain('"Gula B" (PLU: 899002)')
  await expect.poll(names).toEqual(['Kopi A', 'Mie C'])
  changeInventoryStatusFilter('inactive')
  expect(names()).toEqual(['Gula B'])
  await restoreProduct(gula.id)
  expect([names(), toastText()]).toEqual([[], 'Produk "Gula B" berhasil diaktifkan kembali!'])
})

test('F1 finds a product, and a click sells it', async () => {
  await testShop({ products: [gula, { ...kopi, name: HOSTILE }] })
  mountPage()
  press('F1')
  // Typed without a click into a field, so F1 has to move the focus there too.
  typeKeys('899001')
  expect(textOf('find-product-list')).toBe(`${HOSTILE} 899001 • Umum Rp 5.000 12 pcs`)
  click('#find-product-list button')
  expect(cartLines()).toEqual([expect.stringContaining(HOSTILE)])
})

// The shop has three products and the new store two, so the 2 in the label can only come from the
// store that was passed in.
test('a screen follows the store that it was made for', async () => {
  await openInventory()
  const store = new InventoryStore()
  new InventoryScreen(store, undefined, undefined, { totalProductsLabelId: 'led-total-amount' })
  store.setProducts([kopi, mie])
  expect(element('led-total-amount').textContent).toBe('2')
})

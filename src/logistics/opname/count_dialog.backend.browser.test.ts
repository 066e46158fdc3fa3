/*
 * Checks that counts typed on one till come out right while stock also moves on another, through
 * sales, syncs, a double save and a reload. DIALOGS runs the same scenarios against three places
 * where a figure can be typed: the list, the sheet and the product form. Kopi starts at 12 and mie
 * at 100. A move made elsewhere is unknown here until this till pulls, and the two figures of
 * stocksOf have to agree at the end.
 */
import { afterEach, expect, test } from 'vitest'
import { typeKeys } from '../../../test/support/keyboard.js'
import { fieldValue, fill, mountPage, press } from '../../../test/support/page.js'
import { kopi, mie, owner, reloadShop } from '../../../test/support/shop.js'
import {
  holdAnswer,
  listedProduct,
  moveStock,
  sellPastScreens,
  syncedShop,
  syncNow,
} from '../../../test/support/sync.js'
import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { logisticsModalWidget as host } from '../host.js'
import { countedLines, dropLines } from './count_list.js'

// The list is kept in its module and would carry its lines into the next test.
afterEach(() => dropLines(countedLines))

test('a count stands as it is typed while the latest stock is still on its way', async () => {
  const shop = await syncedShop({ user: owner, products: [kopi, mie] })
  mountPage()
  await shop.moveElsewhere(kopi, -2)
  // The answer with the new stock is held back until the first digit is in, so the update falls
  // between the 1 and the 0.
  const { held, release } = holdAnswer('GET', 'products')
  press('F6')
  host.selectLogisticsProduct(kopi.id, 'so')
  typeKeys('1')
  await held
  release()
  await expect.poll(() => listedProduct(kopi)?.stock).toBe(10)
  typeKeys('0')
  expect(fieldValue('#so-items-list input')).toBe('10')
  // Its card takes the place of the one that was typed into.
  host.selectLogisticsProduct(mie.id, 'so')
  await shop.moveElsewhere(mie, -3)
  await syncNow()
  // Nobody typed into this line, so it follows the stock: 100 less 3.
  expect(fieldValue('#so-items-list input')).toBe('97')
  await host.saveVelSo()
  await syncNow()
  expect([await shop.stocksOf(kopi), await shop.stocksOf(mie)]).toEqual([
    [10, 10],
    [97, 97],
  ])
})

/** A count that agrees with the books corrects nothing. */
const corrections = () => pos.mutations.filter(({ qty }) => qty !== 0)

interface Dialog {
  open: () => unknown
  field: string
  save: () => unknown
  /** Where a draft comes back. */
  reopen?: () => unknown
}

const DIALOGS: [string, Dialog][] = [
  [
    'the list',
    {
      open() {
        press('F6')
        host.selectLogisticsProduct(kopi.id, 'so')
      },
      field: `#so-items-list input[data-product-id="${kopi.id}"]`,
      save: () => host.saveVelSo(),
      reopen: () => press('F6'),
    },
  ],
  [
    'the sheet',
    {
      open: () => callGlobal('openStockOpnameModal'),
      field: `#so-table-body input[data-product-id="${kopi.id}"]`,
      save: () => callGlobal('executeStockAdjustment'),
    },
  ],
  [
    'the product',
    {
      open() {
        callGlobal('openVelModal', 'vel-modal-products')
        callGlobal('editVelProduct', kopi.id)
      },
      field: 'vel-prod-stock-edit',
      save: () => callGlobal('saveVelProduct'),
      reopen() {
        callGlobal('openVelModal', 'vel-modal-products')
        callGlobal('editVelProduct', kopi.id)
      },
    },
  ],
]

// Kopi stands at 12 and 3 are sold elsewhere, so the count of 10 corrects 9 by +1. The 2 sold
// elsewhere and the 1 sold here come after it, which leaves 10 - 3 = 7.
test.each(DIALOGS)('in %s a figure is the stock of its moment, and only later sales come off', async (_, dialog) => {
  const shop = await syncedShop({ user: owner, products: [kopi, mie] })
  mountPage()
  await dialog.open()
  await freshStock()
  await shop.moveElsewhere(kopi, -3)
  // Nine by the books, and ten on the shelf.
  fill(dialog.field, 10)
  await expect.poll(() => listedProduct(kopi)?.stock).toBe(9)
  if (dialog.reopen) press('Escape')
  await shop.moveElsewhere(kopi, -2)
  await sellPastScreens(kopi, 1)
  await syncNow()
  await dialog.reopen?.()
  if (dialog.reopen) expect(fieldValue(dialog.field)).toBe('7')
  await dialog.save()
  await syncNow()
  expect(await shop.stocksOf(kopi)).toEqual([7, 7])
  // The type of the correction is left open; its quantity has to be 1.
  expect(pos.mutations.map(({ type, qty }) => `${type} ${qty}`)).toEqual([expect.stringMatching(/ 1$/), 'OUT_SALE -1'])
})

// The sale of 1 comes before the count and is already in it; those of 2, 3 and 4 come after: 30 -
// 2 - 3 - 4 = 21. A second booking or a lost sale would show in the sum.
test.each(DIALOGS)('in %s a count outlives sales around a double save, a sync and a reload', async (_, dialog) => {
  const shop = await syncedShop({ user: owner, products: [kopi, mie] })
  mountPage()
  await sellPastScreens(kopi, 1)
  await dialog.open()
  fill(dialog.field, 30)
  await sellPastScreens(kopi, 2)
  await Promise.all([dialog.save(), dialog.save(), syncNow(), sellPastScreens(kopi, 3)])
  await sellPastScreens(kopi, 4)
  await reloadShop()
  await syncNow()
  expect(await shop.stocksOf(kopi)).toEqual([21, 21])
})

// 12 less the 3 sold elsewhere is 9, just what is counted, so no movement may remain but one of 0.
test.each(DIALOGS)('in %s nothing is booked for what the other till had sold before', async (_, dialog) => {
  const shop = await syncedShop({ user: owner, products: [kopi, mie] })
  mountPage()
  await dialog.open()
  await freshStock()
  await shop.moveElsewhere(kopi, -3)
  fill(dialog.field, 9)
  await dialog.save()
  await syncNow()
  expect([await shop.stocksOf(kopi), corrections()]).toEqual([[9, 9], []])
})

// A count of 12 that agreed keeps its line in the list, and after 3 sold elsewhere it stands at 9.
// Saving it again must not undo the later count of 15, which moved the stock by 6.
test('a saved count that agreed with the books follows them, and overrules no later one', async () => {
  const shop = await syncedShop({ user: owner, products: [kopi, mie] })
  mountPage()
  press('F6')
  host.selectLogisticsProduct(kopi.id, 'so')
  typeKeys('12')
  await host.saveVelSo()
  await syncNow()
  await shop.moveElsewhere(kopi, -3)
  await syncNow()
  expect(fieldValue('#so-items-list input')).toBe('9')
  await moveStock({ type: 'ADJUST', productId: kopi.id, qty: 6, counted: 15, note: 'Koreksi stok manual' })
  await host.saveVelSo()
  await syncNow()
  expect([await shop.stocksOf(kopi), corrections()]).toMatchObject([[15, 15], [{ qty: 6 }]])
})

test.each(DIALOGS)("in %s another till's count of the same goods is no sale", async (_, dialog) => {
  const shop = await syncedShop({ user: owner, products: [kopi, mie] })
  mountPage()
  await dialog.open()
  await freshStock()
  fill(dialog.field, 9)
  await syncNow()
  const created_at = new Date().toISOString()
  const count = { id: 'MUT-K2', type: 'SO_MINUS', product_id: kopi.id, qty: -3, created_at }
  await shop.primary.insert('stock_mutations', [count])
  await shop.deliverElsewhere(kopi, -3)
  await freshStock()
  // Had the other till's -3 been taken for a sale, the field would show 6.
  expect([fieldValue(dialog.field), listedProduct(kopi)?.stock]).toEqual(['9', 9])
  await shop.moveElsewhere(kopi, -1)
  await dialog.save()
  await syncNow()
  expect([await shop.stocksOf(kopi), corrections()]).toEqual([[8, 8], []])
})

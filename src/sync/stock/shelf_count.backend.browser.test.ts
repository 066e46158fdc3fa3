/*
 * Checks that a figure typed for the shelf and the stock listed at the same till end up equal,
 * whether the other till's movements are heard late, without a line, or after more sales. Each
 * test opens a synced shop, makes a `ShelfCount` and moves stock here or elsewhere.
 */
import { expect, test, vi } from 'vitest'
import { kopi, owner } from '../../../test/support/shop.js'
import {
  holdAnswer,
  listedProduct,
  moveStock,
  sellPastScreens,
  syncedShop,
  syncNow,
} from '../../../test/support/sync.js'
import { receiptVoidNote } from '../../domain/index.js'
import { freshStock } from '../pull/other_tills.js'
import { ShelfCount } from './shelf_count.js'

test('what is sold here while the other till is being asked comes off the count, and its own sales don’t', async () => {
  const shop = await syncedShop({ user: owner, products: [kopi] })
  await shop.moveElsewhere(kopi, -3)
  // The answer is held before the count is made, since the constructor of `ShelfCount` already
  // asks for the others' stock.
  const { held, release } = holdAnswer('GET', 'products')
  const count = new ShelfCount(9, () => listedProduct(kopi))
  await held
  await sellPastScreens(kopi, 2)
  expect(count.now).toBe(7)
  release()
  await count.heard
  expect([count.now, listedProduct(kopi)?.stock]).toEqual([7, 7])
})

test('a count typed without a line stands, and what is sold after the line is back comes off', async () => {
  const shop = await syncedShop({ user: owner, products: [kopi] })
  await shop.moveElsewhere(kopi, -3)
  const line = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const count = new ShelfCount(9, () => listedProduct(kopi))
  await freshStock()
  line.mockRestore()
  await freshStock()
  // The 3 moved elsewhere come off the listed stock alone, as they had left the shelf before 9 was
  // typed.
  expect([count.now, listedProduct(kopi)?.stock]).toEqual([9, 9])
  await shop.moveElsewhere(kopi, -2)
  await syncNow()
  expect([count.now, listedProduct(kopi)?.stock]).toEqual([7, 7])
})

test('a correction of the books changes nothing on the shelf, nor does a delivery that was entered by mistake', async () => {
  await syncedShop({ user: owner, products: [kopi] })
  const count = new ShelfCount(10, () => listedProduct(kopi))
  await count.heard
  await moveStock({ type: 'ADJUST', productId: kopi.id, qty: -2 }, { type: 'IN_SUPPLIER', productId: kopi.id, qty: 5 })
  // Only the delivery lifts the figure, 10 + 5, while the listed stock takes both: 12 − 2 + 5.
  expect([count.now, listedProduct(kopi)?.stock]).toEqual([15, 15])
  await moveStock({ type: 'IN_SUPPLIER', productId: kopi.id, qty: 24 })
  await moveStock({ type: 'ADJUST', productId: kopi.id, qty: -24, note: receiptVoidNote('INV-1') })
  expect([count.now, listedProduct(kopi)?.stock]).toEqual([15, 15])
})

/*
 * Runs whole reconciliations against the test backend while requests or answers of the stock
 * parcels are lost, and compares the stocks afterwards. Sales are made first, then a fault is set,
 * and further reconciliations have to settle it. A parcel that is taken twice, or not at all,
 * shows in the final figures.
 */
import { expect, test } from 'vitest'
import { kopi, mie, product } from '../../../test/support/shop.js'
import {
  connectedShop,
  DELTAS,
  listedProduct,
  sellPastScreens as sell,
  syncedShop,
} from '../../../test/support/sync.js'
import { pos } from '../../store/state/pos.js'
import { isTally } from '../rows/product_rows.js'
import { reconcileStockWithCloud } from './reconcile.js'

test('a backend that refuses the tally gets the stock all the same, also when an answer is lost', async () => {
  const { primary, stocksOf } = await connectedShop()
  await primary.sql(`alter table products add constraint named check (name <> '')`)
  await sell(mie, 5)
  expect(await reconcileStockWithCloud()).toBe(true)
  await sell(mie, 2)
  await primary.loseAnswers({ ...DELTAS, times: 1 })
  // The first loses its answer, and the second has to find that the 2 have arrived. From 100, the
  // sales of 5 and 2 leave 93, but 91 if the 2 went off twice.
  for (const _ of [1, 2]) await reconcileStockWithCloud()
  await primary.sql('alter table products drop constraint named')
  expect(await stocksOf(mie)).toEqual([93, 93])
})

test('a pull of a large catalogue that is cut tells a lost answer from the sales of the other till', async () => {
  const goods = Array.from({ length: 1_100 }, (_, index) =>
    product(String(10_000 + index), { barcode: `899${index}`, stock: 10 }),
  )
  const { primary, stocksOf } = await syncedShop({ products: goods })
  // One product is from the start of the catalogue and one from beyond offset 1000, where the pull
  // is cut below.
  const sold = [goods[0], goods[1_050]].flatMap((each) => each ?? [])
  for (const each of sold) await sell(each, 8)
  await primary.loseAnswers({ ...DELTAS, times: 1 })
  await reconcileStockWithCloud()

  // Another till may have made its row, so all are read.
  await pos.saveRecords({ products: [product('TEH', { barcode: '777', stock: 0, synced: false })] })
  await primary.loseRequests({ method: 'GET', path: '/rest/v1/products', query: 'offset=1000' })
  await reconcileStockWithCloud()
  // Of 10 each, 8 were sold. Neither product may lose them again, whether the cut pull got to its
  // row or not.
  expect(sold.map((each) => listedProduct(each)?.stock)).toEqual([2, 2])
  await primary.recover()
  await reconcileStockWithCloud()
  expect(await Promise.all(sold.map(stocksOf))).toEqual([
    [2, 2],
    [2, 2],
  ])
})

test('where a copy of this device counts too, each has a tally of its own from then on', async () => {
  const { primary, moveElsewhere, stocksOf } = await syncedShop()
  const tallies = async () => (await primary.rows('products')).filter(isTally).map(({ id }) => id)
  await sell(mie, 5)
  await reconcileStockWithCloud()
  const [shared] = await tallies()
  await moveElsewhere(mie, -3)
  // A mark that this device didn't set, on its own tally and without any goods, is what a copy of
  // it would leave there.
  await primary.sql('update products set stock = stock + 4711, updated_at = now() where id = $1', [shared])
  for (const _ of [1, 2]) await reconcileStockWithCloud()
  expect(await stocksOf(mie)).toEqual([92, 92])

  await sell(mie, 4)
  await primary.loseAnswers({ ...DELTAS, times: 1 })
  await reconcileStockWithCloud()
  // The old tally moves again while an answer is missing. That must not decide whether the 4 have
  // arrived: 92 less 4 is 88, and a second parcel would make it 84.
  await primary.sql('update products set stock = stock + 4712, updated_at = now() where id = $1', [shared])
  await reconcileStockWithCloud()
  expect(await stocksOf(mie)).toEqual([88, 88])
})

test('what was sold after a lost request goes in one parcel with it, or a count elsewhere would miss the rest', async () => {
  const { primary, posted, stocksOf } = await syncedShop()
  await sell(kopi, 1)
  await reconcileStockWithCloud()
  await primary.loseRequests(DELTAS)
  await sell(kopi, 1)
  await reconcileStockWithCloud()
  await primary.recover()
  await sell(mie, 1)
  // Counted after the lost attempts, so that just the parcel with both products adds to it.
  const parcels = (await posted('rpc/apply_stock_delta')).length
  await reconcileStockWithCloud()
  expect(await posted('rpc/apply_stock_delta')).toHaveLength(parcels + 1)
  expect([await stocksOf(kopi), await stocksOf(mie)]).toEqual([
    [10, 10],
    [99, 99],
  ])
})

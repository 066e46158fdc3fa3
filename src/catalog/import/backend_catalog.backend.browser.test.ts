/*
 * Tests how catalog imports and the clearing of the catalogue work against a test backend in the
 * browser. A fresh backend, a one-product shop and a signed-in store stand before each test, and
 * the sync tests then open a synced shop of their own. They act through the import functions and
 * compare three places: the toast, the device's stored products and the backend's rows.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { TEST_STORE, testBackend } from '../../../test/support/backend.js'
import { mountPage, toastText } from '../../../test/support/page.js'
import { kopi, mie, owner, STORE_ID, stored, testShop } from '../../../test/support/shop.js'
import { holdAnswer, syncedShop, syncNow } from '../../../test/support/sync.js'
import { pos } from '../../store/state/pos.js'
import { readAnswerTime } from '../../sync/connection/server_clock.js'
import { storeAuthService } from '../../sync/connection/store_auth.js'
import { reconcileStockWithCloud } from '../../sync/stock/reconcile.js'
import { applyProductsToStore } from './apply_import.js'
import { clearAllStoreProducts } from './bulk_actions.js'
import { fetchAndApplyCloudCatalog } from './import_dialog.js'

let backend: Awaited<ReturnType<typeof testBackend>>

beforeEach(async () => {
  backend = await testBackend()
  await testShop({ user: owner, products: [mie] })
  mountPage()
  await storeAuthService.reauthenticateWithPin(TEST_STORE.id, TEST_STORE.pin)
  // The same barcode as the shop's own product but another id, so an import has to match by
  // barcode, and a push by id wouldn't reach this row. The FMCG prefix is what the catalog query
  // filters by.
  await backend.primary.insert('products', [
    { id: 'FMCG-0001', store_id: STORE_ID, barcode: mie.barcode, name: 'Mie Awan', cost_price: 2500, price: 3700 },
  ])
})

test('the backend’s copy of the catalog comes first, and leaves the shop’s tiers alone', async () => {
  await fetchAndApplyCloudCatalog('all')
  expect(toastText()).toContain('dari Katalog Master Lengkap (1 SKU): 0 SKU baru')
  // Name, cost and price A come from the backend's row; priceC is not in it and keeps the shop's
  // 3000.
  expect(await stored('products')).toMatchObject([{ name: 'Mie Awan', costPrice: 2500, priceA: 3700, priceC: 3000 }])
})

test('a backend that refuses leaves it to the built-in catalog', async () => {
  await backend.primary.refuse({}, 500)
  await fetchAndApplyCloudCatalog('fmcg_top')
  expect(toastText()).toContain('Top 100 Produk Terlaris Minimarket: 100 SKU baru')
})

test('an emptied catalogue is inactive here, and on the backend also where this device never had the row', async () => {
  vi.spyOn(window, 'confirm').mockReturnValue(true)
  await clearAllStoreProducts()
  expect(await stored('products')).toMatchObject([{ id: mie.id, isActive: false }])
  // This row has an id unknown to the device. It is reached because the update filters by store,
  // not by product.
  expect(await backend.primary.rows('products')).toMatchObject([{ is_active: false }])
})

test('a till whose clock is behind empties the catalogue at the server’s time, by which the other tills find it', async () => {
  vi.spyOn(window, 'confirm').mockReturnValue(true)
  const inAMinute = Date.now() + 60_000
  readAnswerTime(new Response('', { headers: { date: new Date(inAMinute).toUTCString() } }), Date.now())
  await clearAllStoreProducts()
  const [row] = await backend.primary.rows('products')
  // The HTTP date has whole seconds, so up to one is lost; two seconds of tolerance cover that.
  expect(Date.parse(String(row?.updated_at))).toBeGreaterThan(inAMinute - 2_000)
})

test('the price list that follows an emptied catalogue stays on offer with its costs, also before the backend was heard', async () => {
  vi.spyOn(window, 'confirm').mockReturnValue(true)
  const { primary } = await syncedShop({ user: owner, products: [kopi, mie] })
  await clearAllStoreProducts()
  // The list carries no costs, so those expected below must have outlived the clearing.
  await applyProductsToStore([kopi, mie].map(({ barcode, name, price }) => ({ barcode, name, price })))
  for (const _ of [1, 2]) await syncNow()
  expect(pos.products.map(({ isActive }) => isActive)).toEqual([true, true])
  const rows = (await primary.rows('products')).filter(({ name }) => name)
  expect(rows).toMatchObject([kopi, mie].map(({ costPrice }) => ({ is_active: true, cost_price: costPrice })))
})

test('a price list stays on offer though the one before was on its way when the catalogue was emptied', async () => {
  vi.spyOn(window, 'confirm').mockReturnValue(true)
  const { primary } = await syncedShop({ user: owner, products: [] })
  const list = [{ barcode: '899100', name: 'Teh', price: 4000 }]
  await applyProductsToStore(list)
  // Holds the answer to the first list's push, so that the clearing falls between the sending and
  // the answer.
  const { held, release } = holdAnswer('POST', 'products')
  const run = reconcileStockWithCloud()
  await held
  await clearAllStoreProducts()
  release()
  await run
  await applyProductsToStore(list)
  // Twice, since a wrong switch-off could also arrive with a later pull.
  for (const _ of [1, 2]) await syncNow()
  expect(pos.products).toMatchObject([{ name: 'Teh', isActive: true }])
  expect((await primary.rows('products')).filter(({ name }) => name)).toMatchObject([{ is_active: true }])
})

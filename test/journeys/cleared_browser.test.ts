/*
 * Clears the browser's stored data under a running till, and checks that the till says so, goes on
 * selling, and has its shop again after a reload. The picture taken before the clearing is
 * compared with the one after the reload, with the second sale added.
 */
import { expect } from 'vitest'
import { stopSyncingUnasked } from './support/counter.js'
import { inPage, kopi, sell, test, untilLoaded } from './support/fixture.js'

test('a till whose browser data are cleared under it says so, and has all of it at the next start', async ({
  openShop,
  backend,
  errors,
}) => {
  // A write that is under way at that moment fails.
  errors.allow(/status of 40[01]/, /Gagal menulis/)
  const till = await openShop({ products: [kopi], shift: { initialCash: 350_000 }, members: [{ id: 'MBR-1' }] })
  await sell(till, 'TRX-1', [kopi, 2])
  const shop = () =>
    inPage(till, ({ pos }) => ({
      store: [pos.settings.storeId, pos.settings.storeName],
      people: [pos.currentUser?.nik, pos.employees.length, pos.members.length],
      float: pos.activeShift?.initialCash,
      sales: pos.transactions.map(({ id }) => id).sort(),
      stock: pos.products.map(({ stock }) => stock),
    }))
  // One sale of 2 is already in this picture, so its stock is kopi.stock − 2.
  const before = await shop()
  // Nothing is written at that moment, or the write would find out.
  await stopSyncingUnasked(till)

  const session = await till.context().newCDPSession(till)
  await session.send('Storage.clearDataForOrigin', { origin: backend.address, storageTypes: 'all' })
  await till.getByText('Data browser dihapus saat kasir terbuka.').waitFor()
  expect(await sell(till, 'TRX-2', [kopi, 3])).toMatchObject({ success: true })
  await till.reload()
  await untilLoaded(till)
  // Both sales count: 2 + 3 = 5 off the first stock. The ids were sorted in shop, so their order
  // in the list doesn't matter.
  expect(await shop()).toEqual({ ...before, sales: ['TRX-1', 'TRX-2'], stock: [kopi.stock - 5] })
})

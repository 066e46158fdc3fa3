import { expect, test } from 'vitest'
import { mountPage } from '../../../test/support/page.js'
import { gula, kopi, owner, reloadShop, STORE_ID, withPowerCut } from '../../../test/support/shop.js'
import { syncedShop, syncNow } from '../../../test/support/sync.js'
import { hasPendingSyncChanges } from '../../sync/pending/pending_changes.js'
import { applySmartRestore } from './file_restore.js'

function backupOf(storeId: string) {
  const sent = { storeId, date: '2026-01-05', createdAt: '2026-01-05T03:00:00.000Z', synced: true, cloudSynced: true }
  return {
    settings: { storeId },
    products: [kopi, { ...gula, stock: 7 }],
    transactions: [{ ...sent, id: 'TRX-K1-1', klerkId: 'KLR-1', grandTotal: 5000 }],
    mutations: [{ ...sent, id: 'MUT-1', productId: gula.id, type: 'IN_SUPPLIER', qty: 7 }],
    expenses: [1, 2].map((number) => ({ ...sent, id: `EXP-${storeId}-K1-${number}`, amount: 500 })),
  }
}

test.for(['smart', 'full'])('a %s restore sends the documents that the backend lacks, and no other', async (mode) => {
  const { primary, stocksOf } = await syncedShop({ user: owner, products: [kopi] })
  const voided = { id: `EXP-${STORE_ID}-K1-1`, store_id: STORE_ID, date: '2026-01-05', amount: 500, status: 'VOID' }
  await primary.insert('expenses', [voided])
  mountPage()
  expect(await applySmartRestore(backupOf(STORE_ID), mode)).toBe(true)
  await primary.loseRequests({ method: 'GET', path: '/rest/v1/expenses' })
  await syncNow()
  await primary.recover()
  await reloadShop()
  await syncNow()

  expect(await primary.rows('transactions')).toMatchObject([{ id: 'TRX-K1-1', grand_total: 5000 }])
  expect(await primary.rows('expenses')).toMatchObject([voided, { id: `EXP-${STORE_ID}-K1-2` }])
  expect((await primary.rows('stock_mutations')).map(({ id }) => id)).toEqual(['MUT-1'])
  expect([await stocksOf(gula), hasPendingSyncChanges()]).toEqual([[7, 7], false])
})

test('a power cut right after the restore does not keep its documents from the backend', async () => {
  const { primary } = await syncedShop({ user: owner, products: [kopi] })
  mountPage()
  await withPowerCut(() => applySmartRestore(backupOf(STORE_ID), 'full'))
  await syncNow()
  expect(await primary.rows('transactions')).toMatchObject([{ id: 'TRX-K1-1' }])
})

test("another store's history stays on the device", async () => {
  const { primary } = await syncedShop({ user: owner, products: [kopi] })
  mountPage()
  expect(await applySmartRestore(backupOf('STR-OTHER'), 'full')).toBe(true)
  await syncNow()
  expect([await primary.rows('transactions'), hasPendingSyncChanges()]).toEqual([[], false])
})

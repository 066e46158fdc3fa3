/*
 * Checks how unsent work is counted and worded, from a shop set up in memory and storage to the
 * summary, the detail lines and the sync panel. The cases cover documents, master data flags,
 * stock deltas and records that come in through the repository. Expected texts are the Indonesian
 * ones that users read.
 */
import { expect, test } from 'vitest'
import { mountPage, textOf } from '../../../test/support/page.js'
import { gula, kopi, mie, product, STORE_ID, stored, testShop } from '../../../test/support/shop.js'
import { STORAGE_KEYS } from '../../domain/index.js'
import { collections, documentFields } from '../../store/disk/collections.js'
import { syncRepository } from '../cycle/sync_repository.js'
import { syncStore } from '../cycle/sync_store.js'
import { renderStoreAccountSyncPanel } from '../sign_in/sync_guard_dialog.js'
import { getPendingSyncDetails } from './pending_details.js'

const BASELINE = STORAGE_KEYS.STOCK_BASELINE_PREFIX + STORE_ID

test('what is unsent is counted, and told with who made it', async () => {
  const mutations = Array.from({ length: 10 }, (_, index) => ({
    id: `M${index}`,
    operator: 'Tamu',
    productName: 'Kopi A',
  }))
  // T2 is synced and stays out of the count. Four products have moved: three differ from their
  // baseline of 0, and TEH has no baseline but is unsent. GARAM has not, since 10.4 is compared as
  // 10.
  const { pos } = await testShop({
    transactions: [
      { id: 'T1', cashier: ' sari ', grandTotal: 12_500 },
      { id: 'T2', synced: true },
    ],
    mutations,
    products: [kopi, gula, mie, product('TEH', { synced: false }), product('GARAM', { stock: 10.4 })],
    storage: { [BASELINE]: { [kopi.id]: 0, [gula.id]: 0, [mie.id]: 0, [product('GARAM').id]: 10 } },
  })
  pos._membersDirty = true
  const { detailLines, summaryText } = getPendingSyncDetails()
  expect(summaryText).toBe('1 Transaksi Kasir, 10 Mutasi Stok')
  expect(detailLines[0]).toBe('Transaksi T1 · sari (NIK: 1001) · Rp 12.500')
  // One sale and ten mutations make eleven items. Eight are listed, so index 7 is the last of
  // them, followed by the line for the other three and the master data line.
  expect(detailLines.slice(7)).toEqual([
    expect.stringMatching(/^Mutasi Stok M\d · Tamu · Kopi A$/),
    '... dan 3 dokumen lainnya',
    'Perubahan lokal belum terkirim: Master Produk, Data Member, Delta Stok (4 produk) [Gula B, Kopi A, Mie C, ...]',
  ])
  mountPage()
  renderStoreAccountSyncPanel()
  // The panel is shorter than the detail lines: it shows three of the eleven items and sums up
  // eight.
  expect(textOf('sync-guard-pending-list')).toMatch(/M\d · Tamu · Kopi A\.\.\. dan 8 item lainnya$/)
})

// The last case has a baseline that can't be parsed, which must read as no delta instead of
// raising.
test.each([
  [{}, 'Semua data tersinkron'],
  [{ kasbonPayments: [{ id: 'P', amount: 50_000 }] }, '1 Pembayaran Kasbon'],
  [{ storage: { [STORAGE_KEYS.MEMBERS_DIRTY]: 'true' } }, 'Pembaruan lokal: Data Member'],
  [{ storage: { [BASELINE]: '{rusak' } }, 'Semua data tersinkron'],
])('a shop with %o says "%s"', async (shop, summary) => {
  await testShop(shop)
  expect(getPendingSyncDetails().summaryText).toBe(summary)
})

test('an enqueued record is pending once, whatever its kind is called', async () => {
  const { pos } = await testShop()
  // The second record with the same id replaces the first, and its synced mark is overruled, since
  // an enqueued record is unsent by definition.
  for (const grandTotal of [1000, 2000]) syncRepository.enqueue('TRANSACTION', { id: 'T1', grandTotal, synced: true })
  syncRepository.enqueue(' Stock_Mutations ', { id: 'M1' })
  syncRepository.enqueue('members', { id: 'X' })
  expect([pos.transactions, pos.mutations]).toMatchObject([
    [{ grandTotal: 2000, synced: false, storeId: STORE_ID }],
    [{ id: 'M1' }],
  ])
  expect(syncStore.pendingCount).toBe(1)
  // The write to disk ends later than the call that enqueues, so the test has to wait for it.
  await expect.poll(() => stored('mutations')).toHaveLength(1)
})

test.each(documentFields)('an unsent record of %s is counted and listed', async (field) => {
  await testShop({ [field]: [{ id: 'X1', synced: false }] })
  expect(getPendingSyncDetails()).toMatchObject({
    summaryText: `1 ${collections[field].label}`,
    items: [{ id: 'X1' }],
  })
})

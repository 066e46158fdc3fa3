/*
 * Restores backups into a shop that syncs with a test backend, then compares the backend's rows
 * and the device's lists. A test first puts the backend ahead of the file, behind it or out of
 * reach, then calls applySmartRestore, and only a later sync shows what was sent, withheld or
 * fetched. The rule behind the cases is that a file's `synced` mark proves nothing about what the
 * backend holds now, so restored documents must be compared with its rows first. Reloads, power
 * cuts and refused reads in between check that this knowledge isn't lost on the way.
 */
import { expect, test } from 'vitest'
import { mountPage } from '../../../test/support/page.js'
import { cashier, gula, kopi, member, owner, reloadShop, STORE_ID, withPowerCut } from '../../../test/support/shop.js'
import { holdAnswer, sellPastScreens, syncedShop, syncNow } from '../../../test/support/sync.js'
import { pos } from '../../store/state/pos.js'
import { syncToSupabase } from '../../sync/cycle/sync_cycle.js'
import { hasPendingSyncChanges } from '../../sync/pending/pending_changes.js'
import { applySmartRestore } from './file_restore.js'

/**
 * The documents all claim to be sent already, so a sync that believed the marks would send none of
 * them. Only the expense ids contain the store's id; the sale and the mutation have the same id
 * for whichever store is passed.
 */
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

// The first expense is already void on the backend while the file still has it open, so only the
// second may be sent. The first sync can't read the expenses, and the reload follows before a sync
// that can: what is still to be asked must outlast both.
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
  // The file has gula at 7 and also the mutation of 7 that brought it in. Both stocks must end at
  // 7: counting the mutation on top of the restored stock would give 14.
  expect([await stocksOf(gula), hasPendingSyncChanges()]).toEqual([[7, 7], false])
})

// The restored sale has klerkId KLR-1, for which this table has no column. The sale must arrive
// all the same.
test('a backend whose sales name no closing gets the restored ones too', async () => {
  const { primary } = await syncedShop({ user: owner, products: [kopi] })
  await primary.sql('alter table transactions drop column klerk_id')
  mountPage()
  expect(await applySmartRestore(backupOf(STORE_ID), 'full')).toBe(true)
  await syncNow()
  expect(await primary.rows('transactions')).toMatchObject([{ id: 'TRX-K1-1' }])
})

// The expenses stay unreadable to the end here. The device's own unsent sale and the file's kasbon
// payment must go out regardless, so one failing table may not stop the whole cycle.
test('a table that cannot be read holds back no other kind of document', async () => {
  const { primary } = await syncedShop({ user: owner, products: [kopi] })
  const id = await sellPastScreens(kopi, 1)
  const kasbonPayments = [{ id: 'KBP-1', storeId: STORE_ID, createdAt: '2026-01-05T03:00:00.000Z' }]
  await primary.refuse({ method: 'GET', path: '/rest/v1/expenses' }, 400)
  mountPage()
  expect(await applySmartRestore({ ...backupOf(STORE_ID), kasbonPayments })).toBe(true)
  await syncNow()
  expect(await primary.rows('transactions')).toContainEqual(expect.objectContaining({ id }))
  expect(await primary.rows('kasbon_payments')).toMatchObject([{ id: 'KBP-1' }])
})

// Since the file's documents claim to be sent, their marks can't tell the next sync to send them.
// That has to come from the note that planRestore hands over to be written together with the
// lists.
test('a power cut right after the restore does not keep its documents from the backend', async () => {
  const { primary } = await syncedShop({ user: owner, products: [kopi] })
  mountPage()
  await withPowerCut(() => applySmartRestore(backupOf(STORE_ID), 'full'))
  await syncNow()
  expect(await primary.rows('transactions')).toMatchObject([{ id: 'TRX-K1-1' }])
})

// applySmartRestore calls markDirty only once writeRestore has finished, so a cut can cost those
// flags. The new cashier and gula must still reach the backend, and gula's stock must be 7 there,
// not just its record.
test('a power cut right after the restore does not keep its staff and goods from the backend', async () => {
  const { primary, stocksOf } = await syncedShop({ user: owner, employees: [owner], products: [kopi] })
  mountPage()
  const backup = {
    settings: { storeId: STORE_ID },
    products: [kopi, { ...gula, stock: 7 }],
    employees: [owner, cashier],
  }
  await withPowerCut(() => applySmartRestore(backup, 'full'))
  await syncToSupabase()
  expect((await primary.rows('employees')).map(({ nik }) => nik).sort()).toEqual([owner.nik, cashier.nik].sort())
  expect([await stocksOf(gula), hasPendingSyncChanges()]).toEqual([[7, 7], false])
})

/**
 * Stands for a sale's points: each member gets them, with a fresh updatedAt so that the change
 * counts as the newest.
 */
async function earn(points: number): Promise<void> {
  const updatedAt = new Date().toISOString()
  await pos.saveRecords({ members: pos.members.map((each) => ({ ...each, points: each.points + points, updatedAt })) })
}

// The member starts at 100 and 80 points are redeemed on the backend after the backup. With
// nothing unsent that leaves 20, and the 2 of the next sale make 22. In the other rows 5 more
// points were earned before the backup, and they must count once, whether they were sent before
// the redemption (105 - 80 + 2) or are still owed after it (100 - 80 + 5 + 2): 27 both times.
test.for([
  { unsent: 0, isSentSince: false, points: 22 },
  { unsent: 5, isSentSince: true, points: 27 },
  { unsent: 5, isSentSince: false, points: 27 },
])(
  "a restored member's sale undoes no redemption that the file lacks (%o)",
  async ({ unsent, isSentSince, points }) => {
    const { primary } = await syncedShop({ user: owner, products: [kopi], members: [{ ...member, points: 100 }] })
    if (unsent) await earn(unsent)
    // Cloned at this moment, so that nothing the later sync does to the members can get into the
    // backup.
    const backup = structuredClone({ settings: { storeId: STORE_ID }, products: [kopi], members: pos.members })
    if (isSentSince) await syncNow()
    // Changes the row directly on the backend, so the device hears of the redemption only by
    // syncing. The row's time moves on too, which makes it newer than before.
    await primary.sql(`update members set points = points - 80, updated_at = updated_at + interval '1 second'`)
    mountPage()
    expect(await applySmartRestore(backup, 'full')).toBe(true)
    await earn(2)
    await syncNow()
    expect([await primary.rows('members'), pos.members]).toMatchObject([[{ points }], [{ points }]])
  },
)

/** What has become of each document since the backup: its list, its table and the row's columns. */
const LATER = [
  ['transactions', 'transactions', { klerk_id: 'KLR-1' }],
  ['expenses', 'expenses', { status: 'VOID', note: '[DIBATALKAN] salah', klerk_id: 'KLR-1' }],
  ['cashDrops', 'cash_drops', { klerk_id: 'KLR-1', klerked: true }],
  ['lpbRecords', 'lpb_records', { note: '[DIBATALKAN] Oleh Budi' }],
  [
    'supplierReturns',
    'supplier_returns',
    { status: 'COMPLETED', compensation_type: 'CASH_DRAWER', operator_in: 'Budi' },
  ],
  ['kasbonRecords', 'kasbon_records', { status: 'PAID' }],
  ['kasbonPayments', 'kasbon_payments', { klerk_id: 'KLR-1' }],
] as const

/**
 * Restores a file whose documents are behind the backend in seven tables: each row there has the
 * same id as the file's document, plus a void, closing or settlement that the file lacks. `synced`
 * is the mark that the file's documents have. `beforeRestore` runs once the page is mounted, just
 * ahead of the restore. The returned check can be repeated after each sync.
 */
async function restoreOvertakenBackup(synced: boolean, beforeRestore?: () => Promise<void>) {
  const { primary } = await syncedShop({ user: owner, products: [kopi] })
  const id = `INV-${STORE_ID}-K1-1`
  for (const [, table, columns] of LATER) await primary.insert(table, [{ id, ...columns }])
  const document = { id, storeId: STORE_ID, date: '2026-01-05', createdAt: '2026-01-05T03:00:00.000Z', synced }
  const lists = Object.fromEntries(LATER.map(([field]) => [field, [document]]))
  mountPage()
  await beforeRestore?.()
  expect(await applySmartRestore({ settings: { storeId: STORE_ID }, products: [kopi], ...lists }, 'full')).toBe(true)
  // Soft expectations go on after a failure, so one run names each table whose row was overwritten
  // instead of only the first.
  const expectRowsKept = async () => {
    for (const [, table, columns] of LATER)
      expect
        .soft(
          (await primary.rows(table)).find((row) => row.id === id),
          table,
        )
        .toMatchObject(columns)
  }
  return { primary, expectRowsKept }
}

// Both marks must end alike: an unsent document may not overwrite the newer row, and a sent one
// may not stay outdated on the device.
test.for([false, true])('restored documents (sent: %s) undo no later void, closing or settlement', async (synced) => {
  const { expectRowsKept } = await restoreOvertakenBackup(synced)
  await syncNow()
  await reloadShop()
  await syncToSupabase(false)
  await expectRowsKept()
  expect(hasPendingSyncChanges()).toBe(false)
  // The claim's cash was in the drawer of its own day.
  expect([pos.expenses, pos.supplierReturns]).toMatchObject([[{ status: 'VOID' }], [{ klerked: true }]])
})

// The backend's refund row names no closing itself; only the closing's return_ids lists it. The
// device must take the klerkId from there, or the refund of 5000 would look uncounted and be
// deducted again.
test('a refund that was counted after the backup is not counted by the next closing too', async () => {
  const { primary } = await syncedShop({ user: owner, products: [kopi] })
  const id = `RTR-${STORE_ID}-K1-1`
  await primary.insert('returns', [{ id, date: '2026-01-05' }])
  await primary.insert('klerk_records', [{ id: `KLR-${STORE_ID}-K1-1`, terminal_id: 'K1', return_ids: [id] }])
  const opened = { date: '2026-01-05', shiftOpenedAt: '2026-01-05T01:00:00.000Z', synced: true }
  const returns = [{ ...opened, id, storeId: STORE_ID, terminalId: 'K1', cashierNik: owner.nik, totalRefund: 5000 }]
  mountPage()
  await applySmartRestore({ settings: { storeId: STORE_ID }, products: [kopi], returns }, 'full')
  await syncNow()
  expect(pos.returns).toMatchObject([{ id, klerkId: `KLR-${STORE_ID}-K1-1` }])
})

// The refusal begins only after the restore, so its documents are already waiting when the first
// sync runs. A new sale must pass them, and they must settle once the expenses can be read again.
test('restored documents wait while the backend cannot be asked about them, and new ones go', async () => {
  const { primary, expectRowsKept } = await restoreOvertakenBackup(false)
  await primary.refuse({ method: 'GET', path: '/rest/v1/expenses' }, 400)
  const id = await sellPastScreens(kopi, 1)
  await syncToSupabase(false)
  await expectRowsKept()
  expect(await primary.rows('transactions')).toContainEqual(expect.objectContaining({ id }))
  await primary.recover()
  await syncNow()
  await expectRowsKept()
  expect(hasPendingSyncChanges()).toBe(false)
})

// Holds back the answer to the sale's POST, so that the restore writes its documents while a cycle
// is halfway through.
test('a cycle that is under way during the restore sends none of its documents unasked', async () => {
  let endCycle = async () => {}
  const { expectRowsKept } = await restoreOvertakenBackup(false, async () => {
    await sellPastScreens(kopi, 1)
    const { held, release } = holdAnswer('POST', 'transactions')
    const cycle = syncNow()
    await held
    // The cycle can end only after `release`, and that has to wait until the restore is done.
    // Awaiting the cycle inside the hook would therefore block the restore for good, so its end is
    // handed out to be called later.
    endCycle = async () => {
      release()
      await cycle
    }
  })
  await endCycle()
  await expectRowsKept()
})

// For a file of another store planRestore adds no restored-documents note. The history is then
// readable on the device, but it is neither sent nor counted as pending.
test("another store's history stays on the device", async () => {
  const { primary } = await syncedShop({ user: owner, products: [kopi] })
  mountPage()
  expect(await applySmartRestore(backupOf('STR-OTHER'), 'full')).toBe(true)
  await syncNow()
  expect([await primary.rows('transactions'), hasPendingSyncChanges()]).toEqual([[], false])
})

// The file knows neither sale. The unsent one exists only on the device and must survive the
// restore; the sent one may go, because the next sync fetches it again.
test('a full restore of a backup made in mid-shift takes away nothing that was sold since', async () => {
  const { primary, stocksOf } = await syncedShop({ user: owner, products: [kopi], supplierReturns: [{ id: 'SRT-1' }] })
  const backup = structuredClone({ settings: { storeId: STORE_ID }, products: [kopi], supplierReturns: [] })
  const sent = await sellPastScreens(kopi, 1)
  await syncNow()
  const unsent = await sellPastScreens(kopi, 2)
  mountPage()
  expect(await applySmartRestore(backup, 'full')).toBe(true)
  expect(pos.transactions.map(({ id }) => id)).toEqual([unsent])
  await syncNow()
  await reloadShop()
  expect(pos.transactions.map(({ id }) => id).sort()).toEqual([sent, unsent].sort())
  expect(pos.supplierReturns.map(({ id }) => id)).toEqual(['SRT-1'])
  expect((await primary.rows('transactions')).map(({ id }) => id)).toEqual([sent, unsent].sort())
  // The file's stock dates from before both sales. They took 1 and 2, so both stocks must end 3
  // lower even though a full restore replaces stock.
  expect(await stocksOf(kopi)).toEqual([kopi.stock - 3, kopi.stock - 3])
})

/*
 * Runs a till against a test backend and checks which rows it takes into `pos`, and what cash its
 * drawer is then expected to hold. Rows get to the backend by the till's own sync or by a direct
 * insert, and come here by a sync, a sign-in or a call that listens to the other tills. Whose a
 * row is shows in its `terminal_id` or in the slot within its id, such as K1 or K2, and the
 * expected sums depend on keeping these apart.
 */
import { expect, test } from 'vitest'
import { mountPage, signInAs } from '../../../test/support/page.js'
import { cashier, kopi, reloadShop, STORE_ID, withPowerCut } from '../../../test/support/shop.js'
import { connectedShop, holdAnswer, sellPastScreens, syncedShop, syncNow } from '../../../test/support/sync.js'
import {
  formatDateIsoLocal,
  normalizeExpenseRecord,
  normalizeKlerkRecord,
  normalizeRepackRecord,
  normalizeReturnRecord,
  normalizeSupplierReturnRecord,
  normalizeWasteRecord,
} from '../../domain/index.js'
import { floatLeft } from '../../store/closing/drawer_float.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { openSupplierCash } from '../../store/closing/open_records.js'
import { refundedCash } from '../../store/closing/shift_reconciliation.js'
import { resultOf } from '../../store/disk/database.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { pos } from '../../store/state/pos.js'
import { hearOfDrawer, hearOtherTills } from './other_tills.js'

const ids = (records: readonly { id: string }[]) => records.map(({ id }) => id)

test('a till whose database is lost says so, and has back what it had sent', async () => {
  const { primary, stocksOf } = await syncedShop({ products: [kopi] })
  const cashClaim = { status: 'COMPLETED', compensationType: 'CASH_DRAWER', totalClaim: 9000 }
  let sale = ''
  await withPowerCut(async () => {
    sale = await sellPastScreens(kopi, 2)
    const made = { synced: false, date: formatDateIsoLocal(), createdAt: new Date().toISOString() }
    const expense = normalizeExpenseRecord({ ...made, id: 'EXP-K1-1', amount: 5000 }, STORE_ID)
    const closing = { ...made, id: 'KLR-K1-1', returnIds: ['RTR-K1-1'], cashRefundShortfall: 30_000 }
    // The two expenses differ only in the slot that their ids name, so just one of them may come
    // back to K1. The return bears the id of its closing, which has to survive the way there and
    // back.
    await pos.saveRecords({
      klerkHistory: [normalizeKlerkRecord(closing, STORE_ID)],
      returns: [normalizeReturnRecord({ ...made, id: 'RTR-K1-1', klerkId: 'KLR-K1-1' }, STORE_ID)],
      expenses: [expense, { ...expense, id: 'EXP-K2-1' }],
      wasteRecords: [normalizeWasteRecord({ ...made, id: 'WST-1', productId: kopi.id, qty: 1 }, STORE_ID)],
      repackLogs: [normalizeRepackRecord({ ...made, id: 'RPK-K1-1', sourceProductId: kopi.id }, STORE_ID)],
      supplierReturns: [normalizeSupplierReturnRecord({ ...made, id: 'SRT-1', ...cashClaim }, STORE_ID)],
    })
    // The sync has to succeed before the database is deleted, since afterwards the backend is the
    // only place to get the records from.
    expect(await syncNow()).toMatchObject({ success: true })
    await resultOf(indexedDB.deleteDatabase(indexedDbHelper.dbName))
  })
  expect(document.querySelectorAll('#storage-lost-notice')).toHaveLength(1)
  expect(pos.transactions).toEqual([])

  expect(await syncNow()).toMatchObject({ success: true })
  expect([ids(pos.transactions), ids(pos.expenses)]).toEqual([[sale], ['EXP-K1-1']])
  expect(pos.returns).toMatchObject([{ id: 'RTR-K1-1', klerkId: 'KLR-K1-1', synced: true }])
  // The ids of the waste and of the claim name no slot. `ownRecords` also keeps rows that don't
  // tell their till, or these would be lost.
  expect([ids(pos.wasteRecords), ids(pos.repackLogs), ids(pos.supplierReturns)]).toEqual([
    ['WST-1'],
    ['RPK-K1-1'],
    ['SRT-1'],
  ])
  expect(pos.mutations).toMatchObject([{ productId: kopi.id, type: 'OUT_SALE', qty: -2, synced: true }])
  // Nobody knows whose drawer has the claim's cash, so no closing may count it again.
  expect(openSupplierCash(pos.supplierReturns, { activeUser: null, terminalSlot: 'K1' })).toEqual([])
  expect(pos.klerkHistory).toMatchObject([{ id: 'KLR-K1-1', cashRefundShortfall: 30_000 }])
  // The movement of -2 comes back as a record of what has happened. If it were applied again, the
  // stock would be down by 4.
  expect(await stocksOf(kopi)).toEqual([kopi.stock - 2, kopi.stock - 2])

  // With the log emptied, only the requests of the next sync are looked at. `noteRecordsFound` has
  // ended the search by then, so that sync must not ask for waste again.
  await primary.handle('DELETE /__test/log')
  await syncNow()
  expect((await primary.requests()).filter(({ path }) => path === '/rest/v1/waste_records')).toEqual([])
})

test('a new tablet in the place of a till goes on where that has stopped', async () => {
  const { primary } = await connectedShop({ user: cashier, shift: null })
  const closing = { store_id: STORE_ID, date: formatDateIsoLocal(), initial_cash: 200_000 }
  const taken = { denominations: { cashRefundShortfall: 60_000 } }
  await primary.insert('klerk_records', [
    { ...closing, id: 'KLR-K1-1', terminal_id: 'K1', created_at: new Date(Date.now() - 3_600_000).toISOString() },
    { ...closing, ...taken, id: 'KLR-K1-2', terminal_id: 'K1', created_at: new Date().toISOString() },
    { ...closing, id: 'KLR-K2-1', terminal_id: 'K2', initial_cash: 5_000, created_at: new Date().toISOString() },
  ])
  // A fixed day falls out of the 31 days of `madeLately` as time goes on, so a pull with that
  // limit would not bring this open claim.
  const longAgo = { date: '2026-01-05', created_at: '2026-01-05T03:00:00Z' }
  await primary.insert('supplier_returns', [
    { id: 'SRT-1', product_id: kopi.id, qty: 3, total_claim: 9000, status: 'PENDING', created_at: longAgo.created_at },
  ])
  const sale = { cashier_nik: cashier.nik, terminal_id: 'K1', payable_amount: 5000, payment_method: 'CASH' }
  const yesterday = new Date(Date.now() - 86_400_000)
  await primary.insert('transactions', [
    { ...sale, id: 'TRX-K1-1', date: formatDateIsoLocal(), created_at: new Date().toISOString() },
    { ...sale, id: 'TRX-K1-0', date: formatDateIsoLocal(yesterday), created_at: yesterday.toISOString() },
  ])
  // One refused table makes the first sync fail before `noteRecordsFound` is reached, so the next
  // sync searches again. What was stored until then is not doubled, because `addMissing` leaves
  // out known ids.
  await primary.refuse({ path: '/rest/v1/supplier_returns' }, 500)
  expect(await syncNow()).toMatchObject({ success: false })
  await primary.recover()
  expect(await syncNow()).toMatchObject({ success: true })
  expect(ids(pos.klerkHistory)).toEqual(['KLR-K1-2', 'KLR-K1-1'])
  // The newest closing of K1 counts: 200,000 less the 60,000 taken for refunds leaves 140,000. The
  // 5,000 of K2 belongs to another drawer.
  expect(floatLeft(pos, 'K1')).toBe(140_000)
  expect(pos.supplierReturns).toMatchObject([{ id: 'SRT-1', status: 'PENDING', totalClaim: 9000 }])
  expect(ids(klerkRepository.getReconciliationState().todayTrxs)).toEqual(['TRX-K1-1'])
})

test('who signs in at a new tablet before anything has come goes on with the drawer as it is', async () => {
  const { primary } = await connectedShop({ user: null })
  const today = { date: formatDateIsoLocal(), created_at: new Date().toISOString(), cashier: cashier.name }
  await primary.insert('transactions', [{ ...today, id: 'TRX-K1-1', payable_amount: 50_000, payment_method: 'CASH' }])
  await primary.insert('expenses', [{ ...today, id: 'EXP-K1-1', amount: 20_000, source: 'DRAWER' }])
  const closings = holdAnswer('GET', 'klerk_records')
  // Not awaited yet, as it can't end while the closings are held back. `pullOpenDrawer` asks for
  // them and for today's rows side by side, so the sale gets here first.
  const heard = hearOfDrawer()
  // On a slow line nobody waits for the closings of a month first.
  await expect.poll(() => ids(pos.transactions)).toEqual(['TRX-K1-1'])
  closings.release()
  await heard
  mountPage()
  await signInAs(cashier)
  expect(pos.activeShift).toMatchObject({ status: 'OPEN', cashierNik: cashier.nik })
  // 50,000 from the sale less 20,000 for the expense. No closing exists, so there is no float to
  // go on with.
  expect(klerkRepository.getReconciliationState().expectedCash).toBe(30_000)
})

test("a new tablet asks for the cash of yesterday's shift, which the one before it has left without a closing", async () => {
  const { primary } = await connectedShop({ user: null })
  // A negative hour counts back from today's midnight: 14 becomes -10, which is 14:00 yesterday in
  // local time.
  const yesterdayAt = (hour: number) => {
    const time = new Date()
    time.setHours(hour - 24, 0, 0, 0)
    return { date: formatDateIsoLocal(time), created_at: time.toISOString() }
  }
  await primary.insert('klerk_records', [
    { ...yesterdayAt(14), id: 'KLR-K1-1', terminal_id: 'K1', initial_cash: 150_000 },
  ])
  const sale = { cashier: cashier.name, cashier_nik: cashier.nik, terminal_id: 'K1', payment_method: 'CASH' }
  // The closing was at 14:00, so the sale of 12:00 lies before it and the other two are still to
  // be counted.
  await primary.insert('transactions', [
    { ...yesterdayAt(12), ...sale, id: 'TRX-K1-1', payable_amount: 7000 },
    { ...yesterdayAt(15), ...sale, id: 'TRX-K1-2', payable_amount: 50_000 },
    { ...yesterdayAt(20), ...sale, id: 'TRX-K1-3', payable_amount: 40_000 },
  ])
  await primary.insert('expenses', [{ ...yesterdayAt(16), id: 'EXP-K1-1', amount: 20_000, source: 'DRAWER' }])
  const due = () => klerkRepository.getReconciliationState()
  mountPage()
  await signInAs(cashier)
  // 50,000 + 40,000 - 20,000 = 70,000. The 7,000 from before the closing is left out, and the
  // float of 150,000 is told apart from the sum.
  expect(due()).toMatchObject({ expectedCash: 70_000, initialCash: 150_000 })
  // A full sync looks further back than the last closing, so the older sale may arrive now, and
  // the sum must not change by it.
  await syncNow()
  expect(due().expectedCash).toBe(70_000)
})

test('a claim that another till has settled is not settled here again', async () => {
  const { primary } = await syncedShop({ supplierReturns: [{ id: 'SRT-1' }, { id: 'SRT-2' }] })
  await primary.sql(`update supplier_returns set status = 'COMPLETED' where id = 'SRT-1'`)
  await syncNow()
  // `addMissing` passes over claims that are known here, so the new status can't come by that way.
  // Sorting makes the check independent of the order in the list.
  expect(pos.supplierReturns.map(({ id, status }) => [id, status]).sort()).toEqual([
    ['SRT-1', 'COMPLETED'],
    ['SRT-2', 'PENDING'],
  ])
})

test('what one tablet of a till has counted, another one of it does not count again', async () => {
  const date = formatDateIsoLocal()
  const made = { synced: false, date, terminalId: 'K1', createdAt: new Date().toISOString() }
  const { primary } = await syncedShop({
    transactions: [{ ...made, id: 'TRX-K1-1', payableAmount: 90_000, klerkId: null }],
    expenses: [{ ...made, id: 'EXP-K1-1', amount: 20_000 }],
    cashDrops: [{ ...made, id: 'CDR-K1-1', amount: 30_000 }],
    returns: [{ ...made, id: 'RTR-K1-1', totalRefund: 10_000 }],
    kasbonPayments: [{ ...made, id: 'KBP-K1-1', amount: 5000 }],
  })
  const due = () => klerkRepository.getReconciliationState().expectedCash
  // 90,000 - 20,000 - 30,000 - 10,000 + 5,000 = 35,000, with all five records still open.
  expect(due()).toBe(35_000)
  const id = 'KLR-K1-1'
  // The return gets no `klerk_id` of its own below. That it was counted is told only by
  // `return_ids` of the closing.
  await primary.insert('klerk_records', [{ id, terminal_id: 'K1', date, return_ids: ['RTR-K1-1'] }])
  for (const table of ['transactions', 'expenses', 'cash_drops', 'kasbon_payments'])
    await primary.sql(`update ${table} set klerk_id = $1`, [id])
  // Sold after the other tablet's closing, so this sale has to stay open while the older one gets
  // its stamp.
  await sellPastScreens(kopi, 1)
  await hearOtherTills()
  expect(due()).toBe(kopi.priceA)
  expect(pos.transactions).toMatchObject([{ klerkId: null }, { klerkId: id }])
})

test('a till that never closes a shift asks for its records once', async () => {
  const { primary } = await connectedShop({ user: cashier, shift: null })
  // The history is still empty after the first sync, which must not be taken for a loss again.
  // That the search is done has to outlast the reload.
  for (const _ of [1, 2]) {
    expect(await syncNow()).toMatchObject({ success: true })
    await reloadShop()
  }
  const asked = (await primary.requests()).filter(({ path }) => path === '/rest/v1/klerk_records')
  expect(asked).toHaveLength(1)
})

test("of another till's refund, only what didn't pay off a debt has left a drawer", async () => {
  const { primary } = await syncedShop()
  const [id, created_at] = ['RET-TOKO-K2-1', new Date().toISOString()]
  await primary.insert('returns', [{ id, original_trx_id: 'TRX-K2-1', total_refund: 9000, created_at }])
  // In the words that all tills have sent so far.
  const credit = { payment_method: 'retur_credit', note: `Potong piutang dari Retur ${id}` }
  // `withCredits` finds this payment by its note, which has to equal `creditNote` of the refund's
  // id. Without a match, the row would go on without its split into cash and credit.
  await primary.insert('kasbon_payments', [{ id: 'PAY-K2-1', kasbon_id: 'KBN-K2-1', amount: 7000, ...credit }])
  await syncNow()
  // 9,000 refunded less 7,000 set against the debt leaves 2,000 in cash.
  expect(pos.returns.map(refundedCash)).toEqual([2000])
})

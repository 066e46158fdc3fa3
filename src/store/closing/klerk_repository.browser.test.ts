/*
 * Runs whole shift closings against a test shop and compares the page's memory with what is on the
 * disk. Most tests start from the same night shift, change one thing about it and close it, either
 * through `saveClosing`, which waits for the write, or through `submitClosingKlerk`, which answers
 * at once. They cover the cash figures, the links from counted records to their closing, failed
 * writes, other tabs and data that is still loading.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import {
  cashier,
  failNextWrite,
  owner,
  reloadShop,
  STORE_ID,
  shiftOf,
  stored,
  testShop,
} from '../../../test/support/shop.js'
import {
  normalizeCashDropRecord,
  normalizeExpenseRecord,
  normalizeKasbonPaymentRecord,
  normalizeKlerkRecord,
  STORAGE_KEYS,
} from '../../domain/index.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { authStore } from '../live/auth_store.js'
import { transactionDao } from '../repositories/transaction_dao.js'
import { pos } from '../state/pos.js'
import { klerkRepository as repository } from './klerk_repository.js'

/**
 * Both sync flags start as true, so that a test can see the closing turn them back to false.
 */
const own = {
  date: '2026-07-04',
  cashierNik: cashier.nik,
  terminal: 'K2',
  terminalId: 'K2',
  synced: true,
  cloudSynced: true,
}
const sale = { ...own, id: 'TRX-1', payableAmount: 800_000 }

/** Sari's night shift on K2: 800.000 sold and 500.000 dropped before midnight, closed at two past seven. */
function nightShift(more: ShopOptions = {}) {
  // The shift opens at 16:05 UTC, which is 23:05 on 4 July at UTC+7, while the clock of the tests
  // stands on 5 July. Lists given in `more` replace the ones here and are not added to them.
  return testShop({
    storage: { [STORAGE_KEYS.TERMINAL_SLOT]: 'K2' },
    shift: { shift: '3', initialCash: 200_000, terminalSlot: 'K2', openedAt: '2026-07-04T16:05:00.000Z' },
    attendance: [{ id: 'ABS-1', date: '2026-07-04', time: '23.01', nik: cashier.nik, shift: 'Shift 3' }],
    transactions: [sale],
    cashDrops: [{ ...own, id: 'CDR-1', amount: 500_000, time: '23.40' }],
    ...more,
  })
}

/**
 * Throws the refusal, so a test that expects success fails with the cashier's message and can use
 * the figures without checking first.
 */
async function close(request: Parameters<typeof repository.saveClosing>[0]) {
  const closing = await repository.saveClosing(request)
  if (!closing.success) throw new Error(closing.error)
  return closing
}

// Only `Date` is faked; timers keep running, as loading and writing may need them.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-07-05T07:02:00+07:00'), toFake: ['Date'] })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

// Each kind of record moves the expected cash: 800.000 sold, less 500.000 dropped, 20.000 refunded
// and 30.000 spent, plus 40.000 of cash instalments and 10.000 from the supplier, makes 300.000.
// The QRIS instalment of 70.000 stays out of the drawer but is linked all the same.
test('closes a night shift and links all that it counted', async () => {
  await nightShift({
    returns: [{ ...own, id: 'RET-1', totalRefund: 20_000 }],
    expenses: [{ ...own, id: 'EXP-1', amount: 30_000 }],
    kasbonPayments: [
      { ...own, id: 'KBP-1', amount: 40_000 },
      { ...own, id: 'KBP-2', amount: 70_000, paymentMethod: 'qris' },
    ],
    supplierReturns: [
      { ...own, id: 'SRT-1', status: 'COMPLETED', compensationType: 'CASH_DRAWER', totalClaim: 10_000 },
    ],
  })

  const { record, targetCash, diff } = await close({ physicalCash: '295000', notes: ' sobek ' })

  // The opening cash of 200.000 is not part of the target. The count comes as text, and 295.000
  // against 300.000 is 5000 short, hence the status KURANG below.
  expect([targetCash, diff]).toEqual([300_000, -5000])
  expect([pos.klerkHistory, await stored('klerkHistory')]).toEqual([[record], [record]])
  expect(record).toMatchObject({
    storeId: STORE_ID,
    date: '2026-07-05',
    time: '07.02',
    shift: 'Shift 3',
    terminalSlot: 'K2',
    initialCash: 200_000,
    totalTrxCount: 1,
    status: 'KURANG',
    notes: 'sobek',
    supervisor: 'Setoran Mandiri',
    returnIds: ['RET-1'],
    synced: false,
  })
  const lists = ['transactions', 'returns', 'cashDrops', 'expenses', 'kasbonPayments', 'supplierReturns'] as const
  const linked = (await Promise.all(lists.map(stored))).flat()
  // One sale, return, drop, expense and supplier return each, and two instalments.
  expect(linked).toHaveLength(7)
  for (const each of linked) expect(each).toMatchObject({ klerkId: record.id, synced: false, cloudSynced: false })
  // The clock-out carries the day on which the shift began, though its time is that of the next
  // morning.
  expect(await stored('attendance')).toContainEqual(
    expect.objectContaining({ type: 'PULANG', date: '2026-07-04', time: '07.02', terminalId: 'K2' }),
  )
  expect([pos.activeShift, authStore.activeShift, localStorage.getItem(STORAGE_KEYS.ACTIVE_SHIFT)]).toEqual([
    null,
    null,
    null,
  ])
  expect(repository.getReconciliationState()).toMatchObject({ expectedCash: 0, todayTrxs: [], isAlreadyClosed: true })
})

// The last closing is from 1 May, so its date alone would not keep the June records out. Counting
// the June expense without its sale would give 300.000 - 650.000 = -350.000, and counting both
// would give 550.000.
test('counts no cash of an older version from days whose sales it has given up', async () => {
  const june = { ...own, date: '2026-06-20', createdAt: '2026-06-20T08:00:00.000Z' }
  await nightShift({
    klerkHistory: [{ id: 'KLR-1', terminal: 'K2', createdAt: '2026-05-01T14:00:00.000Z' }],
    transactions: [sale, { ...june, id: 'TRX-0', payableAmount: 900_000 }],
    expenses: [{ ...june, id: 'EXP-1', timestamp: '2026-06-20T09:00:00.000Z', amount: 650_000 }],
  })
  expect((await close(300_000)).diff).toBe(0)
})

// The dao is called directly, with the same closing twice. The newest entry stands first, so the
// single PULANG comes before the MASUK of the evening.
test('clocks the cashier out once for a shift', async () => {
  await nightShift()
  const closing = { date: '2026-07-05', time: '07.02', cashierNik: cashier.nik, shift: 'Shift 3', terminal: 'K2' }
  repository.dao.saveKlerkRecord(normalizeKlerkRecord(closing))
  repository.dao.saveKlerkRecord(normalizeKlerkRecord(closing))
  expect(pos.attendance.map(({ type }) => type)).toEqual(['PULANG', 'MASUK'])
})

test('refuses a second closing, also while the first is being written', async () => {
  await nightShift()
  const request = { physicalCash: 300_000, stateOverride: repository.getReconciliationState() }
  const { record, saved } = repository.submitClosingKlerk(request)
  // Checked before `saved` is awaited: history, links and the cleared shift must be in memory as
  // soon as the call returns, for that is what stops a second click.
  expect([pos.klerkHistory, pos.transactions[0]?.klerkId, pos.activeShift]).toEqual([[record], record.id, null])
  expect(() => repository.submitClosingKlerk(request)).toThrow('Sesi shift kasir sudah ditutup sebelumnya.')
  expect(await saved).toEqual({ success: true })
})

// The failure hits just one of the lists that a closing writes, so this shows that the others are
// not left half done.
test('leaves the shift open and nothing linked when the write fails', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  await nightShift()
  const { activeShift } = pos
  failNextWrite('cashDrops')
  expect(await repository.saveClosing(300_000)).toEqual({ success: false, error: expect.stringContaining('penuh') })

  // Looks twice, first at the memory as the failure left it and then at what a reload brings back
  // from the disk. The one attendance entry shows that the clock-out is gone too.
  for (const look of [async () => {}, reloadShop]) {
    await look()
    expect([pos.activeShift, pos.klerkHistory, pos.attendance.length]).toEqual([activeShift, [], 1])
    expect(repository.getReconciliationState()).toMatchObject({ trxCount: 1, expectedCash: 300_000 })
  }
  // The failure must not block the next attempt, which counts the same 300.000.
  expect((await close(300_000)).diff).toBe(0)
})

test('refuses sales that another tab has closed', async () => {
  await nightShift()
  // Changed copies go straight to the disk, so this page still takes its sale for open and only
  // the write can notice the conflict.
  const closed = (await stored('transactions')).map((each) => ({ ...each, klerkId: 'KLR-OTHER-TAB' }))
  await indexedDbHelper.putMany('transactions', closed)
  expect(await repository.saveClosing(300_000)).toEqual({ success: false, error: expect.stringContaining('tab lain') })
  expect([await stored('klerkHistory'), await stored('transactions')]).toEqual([[], closed])
})

test.each([
  ['its open shift', {}],
  ['a drawer without a shift', { shift: null }],
])('refuses %s that another tab has closed with nothing to count', async (_what, options) => {
  await nightShift({ transactions: [], cashDrops: [], ...options })
  const { activeShift } = pos
  await close(0)
  // Puts the page back to where it was before the closing, while the disk keeps it, as in a tab
  // that has heard nothing of the other. No linked record can give the conflict away here, as
  // there are none.
  Object.assign(pos, { activeShift, klerkHistory: [] })
  expect(await repository.saveClosing(0)).toEqual({ success: false, error: expect.stringContaining('tab lain') })
  expect(await stored('klerkHistory')).toHaveLength(1)

  // A new shift is no repetition, so it may be closed with nothing to count as well.
  pos.activeShift = shiftOf(cashier)
  await close(0)
  expect(await stored('klerkHistory')).toHaveLength(2)
})

// The new closing expects 50.000 - 20.000 = 30.000, and the 150.000 left by the earlier one
// carries over as opening cash.
test('closes once more what an owner has taken and spent without a shift since the last closing', async () => {
  const klerkHistory = [{ id: 'KLR-1', date: '2026-07-04', terminal: 'K2', initialCash: 150_000 }]
  await nightShift({ user: owner, shift: null, transactions: [], cashDrops: [], klerkHistory })
  await close(0)
  const byOwner = { date: '2026-07-05', cashierNik: owner.nik, terminalId: 'K2' }
  await pos.saveRecords({
    kasbonPayments: [normalizeKasbonPaymentRecord({ ...byOwner, id: 'KBP-1', amount: 50_000 }, STORE_ID)],
    expenses: [normalizeExpenseRecord({ ...byOwner, id: 'EXP-1', amount: 20_000 }, STORE_ID)],
  })
  // This question and the lock on a second closing use different selections: nothing here keeps
  // the owner at the till, yet the closing below goes through.
  expect(repository.hasAnythingToClose(owner)).toBe(false)
  expect(await close(30_000)).toMatchObject({ targetCash: 30_000, diff: 0, record: { initialCash: 150_000 } })
  expect(await repository.saveClosing(0)).toMatchObject({ error: expect.stringContaining('sudah ditutup') })
})

test('counts the sales that are still being loaded', async () => {
  await nightShift()
  // Empties the memory and the mirror, so the sale can only come back from the database that
  // `start` reads.
  pos.transactions = []
  localStorage.removeItem(STORAGE_KEYS.TRANSACTIONS)
  indexedDbHelper.close()
  pos.start()
  expect(() => repository.submitClosingKlerk(300_000)).toThrow('masih dimuat')
  // `saveClosing` waits for the sales, where the direct call above had to refuse.
  expect((await close(300_000)).targetCash).toBe(300_000)
  // Lets the rest of the loading end inside this test.
  await pos.loaded.all
})

test('counts what left the drawer after the dialog was opened', async () => {
  await nightShift()
  // This state still expects 300.000. Only its user is taken over by the closing, so the drop of
  // 100.000 made afterwards brings the target to 200.000.
  const stateOverride = repository.getReconciliationState()
  await pos.saveRecords({ cashDrops: [normalizeCashDropRecord({ ...own, id: 'CDR-2', amount: 100_000 }, STORE_ID)] })
  expect(await close({ physicalCash: 200_000, stateOverride })).toMatchObject({ targetCash: 200_000, diff: 0 })
})

// Counting the foreign drop would give 540.000.
test("leaves out another store's cash drop that is left in the mirror", async () => {
  await nightShift()
  const foreign = { ...own, id: 'CDR-9', storeId: 'STR-LAIN', amount: 40_000 }
  localStorage.setItem(STORAGE_KEYS.CASH_DROPS, JSON.stringify([foreign]))
  expect(repository.getReconciliationState().cashDropAmount).toBe(500_000)
})

// The backend acknowledged the sale before it had a `klerkId`, so the mark has to reset `synced`
// for the link to be sent.
test('has a sale sent again that was acknowledged before its closing', async () => {
  await nightShift({ transactions: [{ ...sale, synced: false }] })
  await transactionDao.markSynced([sale.id])
  repository.dao.markTransactionsKlerked(pos.transactions, 'KLR-1')
  expect(await stored('transactions')).toMatchObject([{ klerkId: 'KLR-1', synced: false }])
})

// Text without digits and negative numbers are refused, while zero is a valid count. Fractions are
// cut off, not rounded: 900.9 becomes 900, which leaves a difference of -299.100.
test.each([
  ['', undefined],
  ['lima', undefined],
  [-1, undefined],
  [0, 0],
  [900.9, 900],
  ['1500', 1500],
])('takes a count of %o as %o', async (physicalCash, counted) => {
  await nightShift()
  expect(await repository.saveClosing({ physicalCash })).toMatchObject(
    counted === undefined
      ? { error: 'Mohon input total uang fisik kasir terlebih dahulu!' }
      : { inputCash: counted, diff: counted - 300_000 },
  )
  expect(pos.klerkHistory).toHaveLength(counted === undefined ? 0 : 1)
})

test('refuses to close over a cart that only the device remembers', async () => {
  await nightShift()
  // Written to storage only; the page's own state is not told of a cart.
  localStorage.setItem(STORAGE_KEYS.ACTIVE_CART, JSON.stringify({ cart: [{ id: 'P1' }, { id: 'P2' }] }))
  expect(() => repository.submitClosingKlerk(300_000)).toThrow(
    'Tidak dapat tutup shift! Masih ada keranjang kasir aktif berisi 2 item yang belum diselesaikan atau dibatalkan.',
  )
  expect(pos.klerkHistory).toEqual([])
})

test('names the official who approved the closing', async () => {
  await nightShift()
  const supervisor = { nik: '1000', name: 'Budi', role: 'OWNER' }
  expect((await close({ physicalCash: 0, supervisor })).record.supervisor).toBe('OWNER Budi (1000)')
})

// Each drop has its date as its id, so the ids show which day was answered for: without a date 5
// July, then 4 July when asked. The closing state takes both, 2 x 1000.
test('answers for one day, by default today, while a closing takes what is left of earlier ones too', async () => {
  const days = ['2026-07-05', '2026-07-04']
  await nightShift({ cashDrops: days.map((date) => ({ ...own, id: date, date, amount: 1000 })) })
  const idsOf = (date?: string) => repository.dao.getUnklerkedCashDrops(date).map(({ id }) => id)
  expect([...idsOf(), ...idsOf(days[1])]).toEqual(days)
  expect(repository.getReconciliationState().cashDropAmount).toBe(2000)
})

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  normalizeAttendanceRecord,
  normalizeCashDropRecord,
  normalizeEmployeeRecord,
  normalizeExpenseRecord,
  normalizeKasbonPaymentRecord,
  normalizeKlerkRecord,
  normalizeReturnRecord,
  normalizeSupplierReturnRecord,
  normalizeTransactionRecord,
} from '../../domain/index.js'
import { IndexedDbHelper } from '../disk/object_store.js'
import { POSStore } from '../state/pos_state.js'
import { KlerkDao } from './klerk_dao.js'
import { KlerkRepository } from './klerk_repository.js'

const own = { date: '2026-07-04', cashierNik: '1002', terminal: 'K2', synced: true, cloudSynced: true }
const sale = (id: string, payableAmount: number) => normalizeTransactionRecord({ ...own, id, payableAmount })

let db: IndexedDbHelper
let pos: POSStore
let repository: KlerkRepository

/** Sari's night shift on K2: 800.000 sold and 500.000 dropped before midnight, closed at two past seven. */
beforeEach(async () => {
  vi.useFakeTimers({ now: new Date('2026-07-05T07:02:00+07:00'), toFake: ['Date', 'setTimeout'] })
  localStorage.clear()
  localStorage.setItem('drovi_pos_terminal_slot', 'K2')
  db = new IndexedDbHelper(`klerk_${crypto.randomUUID()}`)
  await db.init()
  pos = new POSStore()
  pos._idbHydrated = true
  pos.settings = { storeId: 'TOKO1' }
  pos.currentUser = normalizeEmployeeRecord({ nik: '1002', name: 'Sari' })
  pos.attendance = [normalizeAttendanceRecord({ date: '2026-07-04', time: '23.01', nik: '1002', shift: 'Shift 3' })]
  openShift('2026-07-04T23:05:00+07:00')
  pos.transactions = [sale('TRX-1', 800_000)]
  pos.cashDrops = [normalizeCashDropRecord({ ...own, id: 'CDR-1', amount: 500_000, time: '23.40' })]
  vi.stubGlobal('posDB', db)
  vi.stubGlobal('pos', pos)
  repository = new KlerkRepository(new KlerkDao())
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function openShift(openedAt: string): void {
  pos.activeShift = {
    status: 'OPEN',
    shift: '3',
    initialCash: 200_000,
    cashierNik: '1002',
    cashierName: 'Sari',
    cashierRole: 'KASIR',
    terminalSlot: 'K2',
    openedAt,
  }
}

test('closes a night shift and links all that it counted', async () => {
  pos.returns = [normalizeReturnRecord({ ...own, id: 'RET-1', totalRefund: 20_000 })]
  pos.expenses = [normalizeExpenseRecord({ ...own, id: 'EXP-1', amount: 30_000 })]
  pos.kasbonPayments = [
    normalizeKasbonPaymentRecord({ ...own, id: 'KBP-1', amount: 40_000 }),
    normalizeKasbonPaymentRecord({ ...own, id: 'KBP-2', amount: 70_000, paymentMethod: 'qris' }),
  ]
  const claim = {
    ...own,
    id: 'SRT-1',
    terminalId: 'K2',
    status: 'COMPLETED',
    compensationType: 'CASH_DRAWER',
    totalClaim: 10_000,
  }
  pos.supplierReturns = [normalizeSupplierReturnRecord(claim)]

  const { record, targetCash, diff } = repository.submitClosingKlerk({ physicalCash: '295000', notes: ' sobek ' })

  expect([targetCash, diff]).toEqual([300_000, -5000])
  expect(pos.klerkHistory).toEqual([record])
  expect(record).toMatchObject({
    storeId: 'TOKO1',
    date: '2026-07-05',
    time: '07.02',
    shift: 'Shift 3',
    terminalSlot: 'K2',
    initialCash: 200_000,
    totalTrxCount: 1,
    status: 'KURANG',
    notes: 'sobek',
    supervisor: 'Setoran Mandiri',
    synced: false,
  })
  const stores = ['transactions', 'returns', 'cashdrops', 'expenses', 'kasbon_payments', 'supplier_returns'] as const
  const stored = await Promise.all(stores.map((store) => db.getAll(store)))
  expect(stored.flat()).toHaveLength(7)
  for (const linked of stored.flat()) {
    expect(linked).toMatchObject({ klerkId: record.id, synced: false, cloudSynced: false })
  }
  expect(repository.getReconciliationState()).toMatchObject({ expectedCash: 0, todayTrxs: [], isAlreadyClosed: true })
})

test('clocks the cashier out once, under the day of the clock-in', () => {
  const closing = { date: '2026-07-05', time: '07.02', cashierNik: '1002', shift: 'Shift 3', terminal: 'K2' }
  const dao = new KlerkDao()
  dao.saveKlerkRecord(normalizeKlerkRecord(closing))
  dao.saveKlerkRecord(normalizeKlerkRecord(closing))
  expect(pos.attendance).toHaveLength(2)
  expect(pos.attendance[0]).toMatchObject({
    date: '2026-07-04',
    time: '07.02',
    nik: '1002',
    shift: 'Shift 3',
    type: 'PULANG',
    terminalId: 'K2',
  })
})

test('never counts the same money in two closings', () => {
  const shown = repository.getReconciliationState()
  repository.submitClosingKlerk({ physicalCash: 300_000, stateOverride: shown })
  const again = { physicalCash: 300_000, stateOverride: shown }
  expect(() => repository.submitClosingKlerk(again)).toThrow('Sesi shift kasir sudah ditutup sebelumnya.')

  openShift('2026-07-05T07:01:00+07:00')
  expect(repository.submitClosingKlerk(again)).toMatchObject({ targetCash: 0, diff: 300_000 })
})

test('links the sales of a state whose records a pull has replaced since', () => {
  const stateOverride = repository.getReconciliationState()
  pos.transactions = [sale('TRX-1', 800_000), sale('TRX-2', 5000)]
  const { record } = repository.submitClosingKlerk({ physicalCash: 300_000, stateOverride })
  expect(pos.transactions.map(({ klerkId }) => klerkId)).toEqual([record.id, undefined])
})

test.each([
  ['', undefined],
  ['lima', undefined],
  [-1, undefined],
  [0, 0],
  [900.9, 900],
  ['1500', 1500],
])('takes a count of %o as %o', (physicalCash, counted) => {
  if (counted === undefined) {
    expect(() => repository.submitClosingKlerk({ physicalCash })).toThrow('Mohon input total uang fisik kasir')
    expect([pos.klerkHistory, pos.transactions[0]?.klerkId]).toEqual([[], undefined])
  } else {
    expect(repository.submitClosingKlerk({ physicalCash })).toMatchObject({
      inputCash: counted,
      diff: counted - 300_000,
    })
  }
})

test('refuses to close over a cart that only the device remembers', () => {
  localStorage.setItem('drovi_pos_active_cart', JSON.stringify({ cart: [{ id: 'P1' }, { id: 'P2' }] }))
  expect(() => repository.submitClosingKlerk(300_000)).toThrow(
    'Tidak dapat tutup shift! Masih ada keranjang kasir aktif berisi 2 item yang belum diselesaikan atau dibatalkan.',
  )
  expect(pos.klerkHistory).toEqual([])
})

test('names the official who approved the closing', () => {
  const supervisor = { nik: '1000', name: 'Budi', role: 'OWNER' }
  expect(repository.submitClosingKlerk({ physicalCash: 0, supervisor }).record.supervisor).toBe('OWNER Budi (1000)')
})

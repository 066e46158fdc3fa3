/*
 * Checks which records a closing of till K1 counts and how they add up to the expected cash. Small
 * builders make normalized records with defaults that a case can override, reconcile fills in the
 * lists that a case leaves out, and the table of cases compares the totals with those of
 * computeReconciliation. A second, shorter table checks the range of days that closingDays gives
 * for a shift.
 */
import { expect, test } from 'vitest'
import {
  normalizeCashDropRecord,
  normalizeExpenseRecord,
  normalizeKasbonPaymentRecord,
  normalizeKlerkRecord,
  normalizeReturnRecord,
  normalizeSupplierReturnRecord,
  normalizeTransactionRecord,
} from '../../domain/index.js'
import { BETWEEN_SHIFTS, closingDays } from '../disk/session_records.js'
import { computeReconciliation, type ShiftRecords } from './shift_reconciliation.js'

const date = '2026-07-05'
const own = { date, cashierNik: '1002', terminalId: 'K1' }

/**
 * Sales with the same payment method share an id within a case. That does no harm while
 * openRecords filters without comparing ids, but floatTest goes by id, so listing such an id in
 * inFloat would put all of them into the float.
 */
const sale = (paymentMethod: string, payableAmount: number, fields = {}) =>
  normalizeTransactionRecord({ ...own, id: `TRX-${paymentMethod}`, paymentMethod, payableAmount, ...fields })
const drop = (amount: number, fields = {}) => normalizeCashDropRecord({ ...own, id: 'CDR-1', amount, ...fields })
const expense = (amount: number, fields = {}) => normalizeExpenseRecord({ ...own, id: 'EXP-1', amount, ...fields })
const refund = (totalRefund: number, fields = {}) =>
  normalizeReturnRecord({ ...own, id: 'RET-1', totalRefund, ...fields })
const instalment = (amount: number, fields = {}) =>
  normalizeKasbonPaymentRecord({ ...own, id: 'KBP-1', amount, ...fields })
/**
 * The defaults meet every condition of openSupplierCash, so a case overrides a single field to
 * show that it alone keeps a claim out.
 */
const claim = (totalClaim: number, fields = {}) =>
  normalizeSupplierReturnRecord({
    id: 'SRT-1',
    terminalId: 'K1',
    status: 'COMPLETED',
    compensationType: 'CASH_DRAWER',
    totalClaim,
    ...fields,
  })

/**
 * Its time is the limit that countedUntil finds for K1. Returns, drops, expenses and instalments
 * that name no shift count only from then on, or when they have no readable time, because a
 * comparison with NaN is false.
 */
const lastClosing = normalizeKlerkRecord({ id: 'KLR-0', terminal: 'K1', createdAt: '2026-07-01T15:00:00.000Z' })

/**
 * The opening cash of 200,000 appears in none of the expected totals, since expectedCash is what
 * the drawer holds besides it. Without inFloat this shift puts nothing into the float, so the
 * cases that need it add their own.
 */
const shift = {
  status: 'OPEN',
  openedAt: '2026-07-04T16:05:00.000Z',
  shift: '3',
  initialCash: 200_000,
  cashierNik: '1002',
  cashierName: 'Sari',
  cashierRole: 'KASIR',
  terminalSlot: 'K1',
}

/** Closes K1's drawer, which was closed on the first of July at ten in the evening. */
function reconcile(records: Partial<ShiftRecords>) {
  // With no active shift, floatTest matches nothing and cashInFloat stays 0.
  const none: ShiftRecords = {
    transactions: [],
    returns: [],
    cashDrops: [],
    expenses: [],
    kasbonRecords: [],
    kasbonPayments: [],
    supplierReturns: [],
    klerkHistory: [lastClosing],
    activeShift: null,
  }
  // Only the till is passed on. computeReconciliation names no cashier, which is why the sale of
  // 32,000 by cashier 1003 counts along with the 1,000 of cashier 1002.
  return computeReconciliation({ ...none, ...records }, 'K1')
}

/**
 * These lie on either side of the last closing. Of the records that name no shift only the later
 * ones count: 800,000 - 500,000 - 20,000 - 30,000 = 250,000. A drop marked BETWEEN_SHIFTS counts
 * even with the earlier time, because isDue accepts a mark before it looks at the clock.
 */
const [EARLIER, NEXT_DAY] = ['2026-06-30T05:00:00.000Z', '2026-07-02T05:00:00.000Z']
/**
 * These lie on either side of the shift's opening at 16:05 UTC. The unmarked sale of 100,000 from
 * before it belongs to the float; the 3,000 doesn't, as it names the shift, nor does the claim of
 * 400, which was settled during it. So 123,400 came in and 123,400 - 100,000 = 23,400 is expected.
 */
const [BEFORE_SHIFT, IN_SHIFT] = ['2026-07-04T15:00:00.000Z', '2026-07-04T18:00:00.000Z']

/**
 * Many amounts are chosen so that their sum tells which records were counted: instalments of
 * 10,000, 2,000 and 16 give 12,016, and any other record would show in the digits. Credit sales of
 * 100,000 with 30,000 paid down and of 50,000 with nothing paid leave 70,000 + 50,000 = 120,000 of
 * debt, while the down payment's own instalment record adds no second 30,000. When 15,000 + 1,000
 * go out and 10,000 come in, the shortfall is 6,000 and the expected cash stops at 0.
 */
const cases: [string, Partial<ShiftRecords>, Partial<ReturnType<typeof reconcile>>][] = [
  [
    'sales by where their money went',
    {
      transactions: [
        sale('CASH', 10_000, { cashTendered: 50_000 }),
        sale('tunai', 2000),
        sale('CASH+POIN', 300, { grandTotal: 1300, pointDiscount: 1000 }),
        sale('QRIS', 20_000),
        sale('QRIS+POIN', 4000),
        sale('DEBIT', 30_000),
        sale('TRANSFER', 5000),
        sale('POIN', 0, { grandTotal: 7000, pointDiscount: 7000 }),
      ],
    },
    { cashSales: 12_300, qrisSales: 24_000, edcSales: 35_000, kasbonSales: 0, expectedCash: 12_300 },
  ],
  [
    'sales whoever made them and whatever their day, but none that is closed, cancelled or of another till',
    {
      transactions: [
        sale('CASH', 1000, { date: '2026-06-01' }),
        sale('CASH', 2000, { klerkId: 'KLR-1' }),
        sale('CASH', 4000, { klerked: true }),
        Object.assign(sale('CASH', 8000), { status: 'void' }),
        sale('CASH', 16_000, { terminalId: 'K2' }),
        sale('CASH', 32_000, { cashierNik: '1003' }),
      ],
    },
    { cashSales: 33_000, expectedCash: 33_000 },
  ],
  [
    'the down payment of a credit sale as cash, and the rest as debt',
    {
      transactions: [
        sale('KASBON', 100_000, { cashTendered: 30_000 }),
        sale('KASBON+POIN', 50_000, { cashTendered: 0 }),
      ],
      kasbonPayments: [instalment(30_000, { isDp: true })],
    },
    { cashSales: 30_000, kasbonSales: 120_000, kasbonCashIn: 0, expectedCash: 30_000 },
  ],
  [
    'instalments that were taken in cash at this till',
    {
      kasbonPayments: [
        instalment(10_000, { date: '2026-06-01' }),
        instalment(2000, { paymentMethod: 'tunai', cashierNik: '' }),
        instalment(400, { paymentMethod: 'qris' }),
        instalment(80, { paymentMethod: 'retur_credit' }),
        instalment(16, { cashierNik: '1003' }),
        instalment(7, { terminalId: 'K2' }),
        instalment(3, { klerkId: 'KLR-1' }),
      ],
    },
    { kasbonCashIn: 12_016, kasbonBankIn: 400, expectedCash: 12_016 },
  ],
  [
    'cash that suppliers paid into this drawer',
    {
      supplierReturns: [
        claim(10_000),
        claim(2000, { terminalId: '' }),
        claim(400, { terminalId: 'K2' }),
        claim(80, { compensationType: 'CREDIT_NOTE' }),
        claim(16, { status: 'PENDING' }),
        claim(3, { klerkId: 'KLR-1' }),
      ],
    },
    { supplierReturnCashIn: 12_000, expectedCash: 12_000 },
  ],
  [
    'the cash part of refunds',
    {
      transactions: [sale('CASH', 100_000)],
      returns: [
        refund(10_000),
        refund(30_000, { cashRefundAmount: 2000 }),
        refund(40_000, { cashRefundAmount: 0, refundMethod: 'KASBON_CREDIT' }),
        refund(50_000, { klerkId: 'KLR-1' }),
      ],
    },
    { cashRefunds: 12_000, expectedCash: 88_000 },
  ],
  [
    'expenses that the drawer paid',
    {
      transactions: [sale('CASH', 100_000)],
      expenses: [
        expense(25_000),
        expense(10_000, { source: 'OWNER' }),
        expense(20_000, { status: 'VOID' }),
        expense(30_000, { note: '[DIBATALKAN] galon' }),
      ],
    },
    { drawerExpenseAmount: 25_000, expectedCash: 75_000 },
  ],
  [
    'what left the drawer since its last closing, also without a shift, but nothing that older closings passed over',
    {
      transactions: [sale('CASH', 800_000)],
      cashDrops: [drop(500_000, { timestamp: NEXT_DAY }), drop(1000, { timestamp: EARLIER })],
      expenses: [expense(20_000, { timestamp: NEXT_DAY }), expense(1000, { timestamp: EARLIER })],
      returns: [refund(30_000, { createdAt: NEXT_DAY }), refund(1000, { createdAt: EARLIER })],
    },
    { cashDropAmount: 500_000, drawerExpenseAmount: 20_000, cashRefunds: 30_000, expectedCash: 250_000 },
  ],
  [
    'by its mark what an owner took after a closing whose clock was ahead',
    { cashDrops: [drop(500_000, { timestamp: EARLIER, shiftOpenedAt: BETWEEN_SHIFTS })] },
    { cashDropAmount: 500_000, cashRefundShortfall: 500_000 },
  ],
  [
    'nothing twice that lay in the drawer when the float was typed',
    {
      transactions: [sale('CASH', 100_000)],
      kasbonPayments: [instalment(60_000)],
      activeShift: { ...shift, inFloat: { ids: ['KBP-1'] } },
    },
    { kasbonCashIn: 60_000, cashInFloat: 60_000, expectedCash: 100_000 },
  ],
  [
    'as part of the float what came back to a new tablet after it was typed',
    {
      transactions: [
        sale('CASH', 100_000, { createdAt: BEFORE_SHIFT }),
        sale('CASH', 20_000, { createdAt: IN_SHIFT }),
        { ...sale('CASH', 3000, { createdAt: BEFORE_SHIFT }), shiftOpenedAt: shift.openedAt },
      ],
      supplierReturns: [claim(400, { createdAt: BEFORE_SHIFT, resolvedAt: IN_SHIFT })],
      activeShift: { ...shift, inFloat: { ids: [] } },
    },
    { cashSales: 123_000, cashInFloat: 100_000, expectedCash: 23_400 },
  ],
  [
    'nothing of a mistyped expense that was cancelled after the next float had been counted',
    {
      transactions: [sale('CASH', 100_000)],
      expenses: [expense(450_000, { status: 'VOID' })],
      activeShift: { ...shift, inFloat: { ids: ['EXP-1'] } },
    },
    { cashInFloat: 0, expectedCash: 100_000 },
  ],
  [
    'a shortfall when more went out than came in',
    { transactions: [sale('CASH', 10_000)], returns: [refund(15_000)], cashDrops: [drop(1000)] },
    { cashRefundShortfall: 6000, expectedCash: 0 },
  ],
]

// toMatchObject compares just the totals that a case names; the others may have any value.
test.each(cases)('counts %s', (_, records, expected) => {
  expect(reconcile(records)).toMatchObject(expected)
})

// The expected days hold in a time zone seven hours ahead of UTC: there 16:05 UTC is 23:05 on the
// fourth, but 17:30 UTC is already 00:30 on the fifth.
test.each([
  ['the day of an open shift until today', 'OPEN', '2026-07-04T16:05:00.000Z', '2026-07-04'],
  ['the local day of a shift opened in the small hours', 'OPEN', '2026-07-04T17:30:00.000Z', '2026-07-05'],
  ['today without an open shift', 'CLOSED', '2026-07-01T01:00:00.000Z', '2026-07-05'],
])('a closing covers %s', (_, status, openedAt, first) => {
  expect(closingDays({ ...shift, status, openedAt }, date)).toEqual({ first, last: date })
})

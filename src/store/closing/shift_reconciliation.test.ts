import { expect, test } from 'vitest'
import {
  normalizeCashDropRecord,
  normalizeExpenseRecord,
  normalizeKasbonPaymentRecord,
  normalizeReturnRecord,
  normalizeSupplierReturnRecord,
  normalizeTransactionRecord,
} from '../../domain/index.js'
import { closingDays } from '../disk/session_records.js'
import { computeReconciliation, type ShiftRecords } from './shift_reconciliation.js'

const date = '2026-07-05'
const own = { date, cashierNik: '1002', terminalId: 'K1' }

const sale = (paymentMethod: string, payableAmount: number, fields = {}) =>
  normalizeTransactionRecord({ ...own, id: `TRX-${paymentMethod}`, paymentMethod, payableAmount, ...fields })
const drop = (amount: number, fields = {}) => normalizeCashDropRecord({ ...own, id: 'CDR-1', amount, ...fields })
const expense = (amount: number, fields = {}) => normalizeExpenseRecord({ ...own, id: 'EXP-1', amount, ...fields })
const refund = (totalRefund: number, fields = {}) =>
  normalizeReturnRecord({ ...own, id: 'RET-1', totalRefund, ...fields })
const instalment = (amount: number, fields = {}) =>
  normalizeKasbonPaymentRecord({ ...own, id: 'KBP-1', amount, ...fields })
const claim = (totalClaim: number, fields = {}) =>
  normalizeSupplierReturnRecord({
    id: 'SRT-1',
    terminalId: 'K1',
    status: 'COMPLETED',
    compensationType: 'CASH_DRAWER',
    totalClaim,
    ...fields,
  })

/** Sari closes at 7 in the morning what she opened at five past eleven in the evening. */
function reconcile(records: Partial<ShiftRecords>) {
  const none: ShiftRecords = {
    transactions: [],
    returns: [],
    cashDrops: [],
    expenses: [],
    kasbonRecords: [],
    kasbonPayments: [],
    supplierReturns: [],
  }
  const scope = { activeUser: { nik: '1002', name: 'Sari' }, terminalSlot: 'K1' }
  return computeReconciliation({ ...none, ...records }, scope, { first: '2026-07-04', last: date })
}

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
    'sales whatever their day, but none that is closed, cancelled or of another till',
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
    { cashSales: 1000, expectedCash: 1000 },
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
    'instalments that this cashier took in cash at this till',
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
    { kasbonCashIn: 12_000, kasbonBankIn: 400, expectedCash: 12_000 },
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
    'what left the drawer before midnight, but nothing of the day before the shift',
    {
      transactions: [sale('CASH', 800_000, { date: '2026-07-04' })],
      cashDrops: [drop(500_000, { date: '2026-07-04', time: '23.40' }), drop(1000, { date: '2026-07-03' })],
      expenses: [expense(20_000, { date: '2026-07-04' }), expense(1000, { date: '2026-07-03' })],
      returns: [refund(30_000, { date: '2026-07-04' }), refund(1000, { date: '2026-07-03' })],
    },
    { cashDropAmount: 500_000, drawerExpenseAmount: 20_000, cashRefunds: 30_000, expectedCash: 250_000 },
  ],
  [
    'a shortfall when more went out than came in',
    { transactions: [sale('CASH', 10_000)], returns: [refund(15_000)], cashDrops: [drop(1000)] },
    { cashRefundShortfall: 6000, expectedCash: 0 },
  ],
]

test.each(cases)('counts %s', (_, records, expected) => {
  expect(reconcile(records)).toMatchObject(expected)
})

test.each([
  ['the day of an open shift until today', 'OPEN', '2026-07-04T16:05:00.000Z', '2026-07-04'],
  ['the local day of a shift opened in the small hours', 'OPEN', '2026-07-04T17:30:00.000Z', '2026-07-05'],
  ['today without an open shift', 'CLOSED', '2026-07-01T01:00:00.000Z', '2026-07-05'],
])('a closing covers %s', (_, status, openedAt, first) => {
  const shift = {
    status,
    openedAt,
    shift: '3',
    initialCash: 200_000,
    cashierNik: '1002',
    cashierName: 'Sari',
    cashierRole: 'KASIR',
    terminalSlot: 'K1',
  }
  expect(closingDays(shift, date)).toEqual({ first, last: date })
})

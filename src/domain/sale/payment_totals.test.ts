/*
 * Checks which heading each spelling of a payment method falls under, then runs a mixed list of
 * sales through totalsByPayment and compares the whole result.
 */
import { expect, test } from 'vitest'
import { kindOfPayment } from './payment_kinds.js'
import { totalsByPayment } from './payment_totals.js'

// CASHLESS shows that "cash" must be followed by a plus sign or the end.
test.each([
  ['cash', ['CASH', ' tunai ', 'CASH+POIN', '', undefined]],
  ['kasbon', ['KASBON', 'kasbon+poin']],
  ['points', ['POIN', 'point']],
  ['qris', ['QRIS', 'QRIS+POIN']],
  ['transfer', ['TRANSFER', 'transfer+poin', 'EDC BCA', 'DEBIT', 'CASHLESS', 'VOUCHER']],
])('%s: %j', (kind, methods) => {
  expect(methods.map(kindOfPayment)).toEqual(methods.map(() => kind))
})

test('adds up what was paid, and divides a credit sale into cash and debt', () => {
  // Cash is 10_000 plus the 30_000 paid down. The second KASBON tendered its full total, which
  // isn't taken as a down payment, so the debts are 70_000 + 5_000. The one with nothing payable
  // isn't counted.
  expect(
    totalsByPayment([
      { paymentMethod: 'CASH+POIN', grandTotal: 12_000, payableAmount: 10_000 },
      { paymentMethod: 'KASBON', grandTotal: 100_000, cashTendered: 30_000 },
      { paymentMethod: 'KASBON', grandTotal: 5_000, cashTendered: 5_000 },
      { paymentMethod: 'KASBON+POIN', grandTotal: 700, payableAmount: 0 },
      { paymentMethod: 'POIN', grandTotal: 900, payableAmount: 0 },
      { paymentMethod: 'QRIS', grandTotal: 2_000 },
      { paymentMethod: 'EDC', grandTotal: 3_000 },
      { paymentMethod: 'DEBIT', grandTotal: 4_000 },
    ]),
  ).toEqual({
    cash: { amount: 40_000, count: 1 },
    kasbon: { amount: 75_000, count: 2 },
    points: { amount: 0, count: 1 },
    qris: { amount: 2_000, count: 1 },
    transfer: { amount: 7_000, count: 2 },
    downPayments: 30_000,
    turnover: 124_000,
  })
})

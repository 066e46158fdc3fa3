/*
 * Checks how debts on store credit and their payments are read, sent, identified and added up.
 * Records make the round trip through database rows, sales are split into down payment and debt,
 * and balances are worked out from accounts with different payments. A fixed clock makes default
 * dates, ids and overdue checks predictable.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import {
  calculateKasbonBalance,
  generateKasbonId,
  normalizeKasbonPaymentRecord,
  normalizeKasbonRecord,
  resolveKasbonDownPayment,
  toKasbonDatabaseRow,
  toKasbonPaymentDatabaseRow,
} from './kasbon.js'
import { isKasbonPaymentMethod } from './payment_kinds.js'

beforeEach(() => {
  vi.useFakeTimers()
  // In UTC this is still 4 July, 19:15:30. A date taken from UTC instead of the local calendar
  // would therefore fail the tests below.
  vi.setSystemTime('2026-07-05T02:15:30+07:00')
})
afterEach(() => vi.useRealTimers())

describe('records', () => {
  test('an account survives the way to the backend and back', () => {
    // Loose input on purpose: the amount is a text with decimals, the down payment of 130,000
    // exceeds the debt and is cut to 100,000, and the status is in Indonesian.
    const account = normalizeKasbonRecord({
      id: 'KBN-1',
      storeId: 'str-ab12',
      trxId: 'TRX-1',
      memberName: ' ',
      memberPhone: '+62 857-901',
      principalAmount: '100000.4',
      dpAmount: 130_000,
      dueDate: '2026-07-20',
      status: 'Cicil',
      terminalId: 'k2',
      date: '2026-07-01',
      time: '10:00:00',
      createdAt: '2026-07-01T03:00:00.000Z',
      cloudSynced: true,
    })
    expect(account).toMatchObject({
      storeId: 'STR-AB12',
      memberName: 'Pelanggan',
      memberPhone: '0857901',
      principalAmount: 100_000,
      dpAmount: 100_000,
      status: 'PARTIAL',
      terminalId: 'K2',
      synced: false,
      cloudSynced: true,
    })
    // The database row has no cloudSynced, so it is set aside before comparing. The row lacks
    // synced too, but that reads back as false, which it was.
    const { cloudSynced, ...sent } = account
    expect(normalizeKasbonRecord(toKasbonDatabaseRow(account))).toEqual(sent)
  })

  test('a payment survives the way to the backend and back', () => {
    const payment = normalizeKasbonPaymentRecord(
      { id: 'KBP-1', kasbonId: 'KBN-1', amount: 20_000, isDp: true, paymentMethod: 'QRIS', cashierNik: '1002' },
      'STR-AB12',
    )
    expect(payment).toMatchObject({ paymentMethod: 'qris', isDp: true, klerkId: null, date: '2026-07-05' })
    expect(normalizeKasbonPaymentRecord(toKasbonPaymentDatabaseRow(payment))).toEqual(payment)
  })

  // Only a plain date with two-digit month and day counts as a due date; one with a time is not
  // shortened but dropped.
  test.each(['2026-7-20', '2026-07-20T00:00:00', '', null])('the due date %o is none', (dueDate) => {
    expect(normalizeKasbonRecord({ dueDate }).dueDate).toBeNull()
  })

  test('ids name the store, the slot and the local day', () => {
    expect(generateKasbonId('str-ab 12', 'k2')).toMatch(/^KBN-STR-AB12-K2-20260705-[A-Z0-9]{8}$/)
    // Without a store its place in the id stays empty, hence the two hyphens. "kasir" is no slot
    // and becomes K1.
    expect(generateKasbonId('', 'kasir', '2026-07-01')).toMatch(/^KBN--K1-20260701-[A-Z0-9]{8}$/)
  })
})

// Money for the whole sale leaves a down payment of 0. An empty kasbonDp is passed over for
// cash_amount. TRX-1 names no money itself, so the 20,000 come from its account, which TRX-2
// doesn't have.
test.each([
  [
    { payableAmount: 100_000, kasbonDp: 30_000 },
    { payable: 100_000, dp: 30_000, remaining: 70_000 },
  ],
  [
    { payableAmount: 100_000, kasbonDp: 100_000 },
    { payable: 100_000, dp: 0, remaining: 100_000 },
  ],
  [
    { payable_amount: '100000', kasbonDp: '', cash_amount: '5000' },
    { payable: 100_000, dp: 5000, remaining: 95_000 },
  ],
  [
    { id: 'TRX-1', grandTotal: 110_000, pointDiscount: 10_000 },
    { payable: 100_000, dp: 20_000, remaining: 80_000 },
  ],
  [
    { id: 'TRX-2', grandTotal: 110_000 },
    { payable: 110_000, dp: 0, remaining: 110_000 },
  ],
  [undefined, { payable: 0, dp: 0, remaining: 0 }],
])('the sale %o divides into %o', (sale, expected) => {
  expect(resolveKasbonDownPayment(sale, [{ trxId: 'TRX-1', dpAmount: 20_000 }])).toEqual(expected)
})

describe('calculateKasbonBalance', () => {
  // Records the same 30,000 that the account carries as dpAmount. With a further 20,000 the total
  // must be 50,000, not 80,000.
  const dp = { amount: 30_000, isDp: true }

  test.each([
    ['the down payment of the account', {}, [], { paidTotal: 30_000, remaining: 70_000, status: 'PARTIAL' }],
    ['its record once', {}, [dp, { amount: 20_000 }], { paidTotal: 50_000, remaining: 50_000, status: 'PARTIAL' }],
    ['no more than is owed', {}, [dp, { amount: 100_000 }], { paidTotal: 100_000, remaining: 0, status: 'PAID' }],
    ['nothing', { dpAmount: 0 }, [], { paidTotal: 0, remaining: 100_000, status: 'OPEN' }],
    ['a voided account as void', { status: 'VOID', dueDate: '2026-07-01' }, [], { status: 'VOID', isOverdue: false }],
    ['no other account', {}, [{ amount: 5000, kasbonId: 'KBN-2' }], { paidTotal: 30_000, paymentsCount: 0 }],
  ])('counts %s', (_, account, payments, expected) => {
    const balance = calculateKasbonBalance(
      normalizeKasbonRecord({ id: 'KBN-1', principalAmount: 100_000, dpAmount: 30_000, ...account }),
      payments.map((payment) => normalizeKasbonPaymentRecord({ kasbonId: 'KBN-1', ...payment })),
    )
    expect(balance).toMatchObject(expected)
  })

  test('is overdue from the day after the due date, by the local calendar', () => {
    // On 5 July a debt due on the 4th is late and one due on the 5th is not. By the UTC date
    // neither would be.
    const due = (dueDate: string) => normalizeKasbonRecord({ principalAmount: 100_000, dueDate })
    expect(calculateKasbonBalance(due('2026-07-04')).isOverdue).toBe(true)
    expect(calculateKasbonBalance(due('2026-07-05')).isOverdue).toBe(false)
  })
})

// Credit has to be the first part of the method, whatever its case or outer spaces; a part after
// the plus sign doesn't matter.
test.each([
  ['KASBON+POIN', true],
  [' kasbon ', true],
  ['kasbonx', false],
  ['cash+kasbon', false],
])('%s is store credit: %s', (method, expected) => {
  expect(isKasbonPaymentMethod(method)).toBe(expected)
})

/*
 * Checks with worked amounts what planReturn makes of a sale of ten pieces at 10.000: the refund,
 * the restocking, the points and the debt. takeBack plans a return and puts it into the shop, so
 * the next one in the same test sees it as an earlier return. As that changes the shop, each test
 * case builds its own with shopWith. The last tests call the sale search and the quantity clamp
 * directly.
 */
import { expect, test } from 'vitest'
import { cashier, kopi, member, mie, STORE_ID, shiftOf } from '../../../test/support/samples.js'
import {
  normalizeKasbonRecord,
  normalizeTransactionRecord,
  refundWithoutTax,
  sumBy,
  type TransactionRecord,
} from '../../domain/index.js'
import { planReturn, type ReturnPlan, type ReturnShop } from './return_plan.js'
import { clampQuantity, findTransactionForRetur, type ReturnItem } from './return_rules.js'

/**
 * Half past midnight at +07:00 is still 4 July in UTC, so a date taken from UTC would fail the
 * expected 5 July.
 */
const NOW = new Date('2026-07-05T00:30:00+07:00')
const line = { productId: kopi.id, barcode: kopi.barcode, name: kopi.name, price: 10_000, costPrice: 3000, qty: 10 }
/**
 * The given fields come last and win, so a test that changes the discount must give the matching
 * grand total too.
 */
const sale = (fields: Partial<TransactionRecord> = {}) =>
  normalizeTransactionRecord({ id: 'TRX-1', items: [line], subtotal: 100_000, grandTotal: 100_000, ...fields })
const back = (qty: number): ReturnItem => ({ productId: kopi.id, qty })

/**
 * A list in more replaces the default one whole. The default lists are new on each call, so what
 * takeBack adds to returns doesn't reach another shop.
 */
function shopWith(sold: TransactionRecord, more: Partial<ReturnShop> = {}): ReturnShop {
  return {
    ...{ transactions: [sold], returns: [], products: [kopi, mie], members: [], kasbonRecords: [], kasbonPayments: [] },
    ...{ settings: { storeId: STORE_ID }, currentUser: cashier, activeShift: shiftOf(cashier, { shift: '3' }) },
    ...more,
  }
}

/** Plans a return and lets the shop know of it, as its save would. */
function takeBack(shop: ReturnShop, ...items: ReturnItem[]): ReturnPlan {
  // The lower-case number also shows that the search ignores case.
  const plan = planReturn({ invoiceNumber: 'trx-1', items }, shop, 'K2', NOW)
  // Turns a refusal into an exception, so that tests can match part of its text with toThrow.
  if ('error' in plan) throw new Error(plan.error)
  // Newest first. Without this step each return would be planned as the first of its sale.
  shop.returns.unshift(plan.record)
  // Replaces the whole list with the changed members, which is enough while a test shop holds one
  // member at most.
  if (plan.records.members?.length) shop.members = [...plan.records.members]
  return plan
}

// The item is named by barcode and returnQty instead of productId and qty, which covers the other
// way to name goods. Two pieces at 10.000 make 20.000.
test('a return names its sale, its cashier and the local day, and restocks at the cost of the sale', () => {
  const { record, requests } = takeBack(shopWith(sale({ paymentMethod: 'QRIS' })), {
    barcode: kopi.barcode,
    returnQty: 2,
  })
  expect(record).toMatchObject({
    id: expect.stringMatching(`^RET-${STORE_ID}-K2-`),
    ...{ originalTrxId: 'TRX-1', date: '2026-07-05', time: '00.30', shift: '3', terminal: 'K2', synced: false },
    ...{ cashierNik: '1001', authorizedBy: 'Sari', totalRefund: 20_000, refundMethod: 'TUNAI' },
  })
  expect(requests).toMatchObject([
    { productId: kopi.id, qty: 2, costPrice: 3000, sellPrice: 10_000, note: 'Retur Konsumen #TRX-1 (QRIS -> TUNAI)' },
  ])
})

test('goods of a product that has been replaced since go to its successor', () => {
  const products = [
    { ...kopi, isActive: false },
    { ...kopi, id: 'KOPI-BARU' },
  ]
  // The record keeps the product that was sold, while the stock goes to the active one.
  const { record, requests } = takeBack(shopWith(sale(), { products }), back(2))
  expect([record.items[0]?.productId, requests[0]?.productId]).toEqual([kopi.id, 'KOPI-BARU'])
})

// Three pieces remain. The item with the id of another product isn't saved by its matching name,
// as names count only where one side has no id. In the last case two and two add up to four, since
// the second item has no id and matches by its folded name.
test.each<[ReturnItem[], string]>([
  [[], 'Pilih minimal 1 item barang yang diretur!'],
  [[{ name: 'Kopi A', qty: Number.NaN }], 'Jumlah retur "Kopi A" harus lebih dari 0.'],
  [[{ id: mie.id, name: 'Kopi A', qty: 1 }], 'Item "Kopi A" tidak ditemukan pada transaksi #TRX-1.'],
  [[back(4)], 'melebihi sisa item yang dapat diretur (sisa: 3 pcs).'],
  [[back(2), { name: ' kopi a', qty: 2 }], 'Jumlah retur "Kopi A" melebihi'],
])('with seven of ten returned, %j is refused', (items, error) => {
  const shop = shopWith(sale())
  takeBack(shop, back(7))
  expect(() => takeBack(shop, ...items)).toThrow(error)
})

// With 10.001 off, 89.999 was paid. One piece is worth 8.999,9 and gives 9.000, so the last eight
// bring 89.999 - 18.000 = 71.999 instead of a rounded share.
test.each([
  [10_001, [1, 1, 8], [9000, 9000, 71_999]],
  [10_005, [1, 1, 1, 7], [8999, 8999, 8999, 62_998]],
])('of a discount of %i, returns of %j get their share, and together what was paid', (discount, returns, refunds) => {
  const shop = shopWith(sale({ discountAmount: discount, grandTotal: 100_000 - discount }))
  expect(returns.map((qty) => takeBack(shop, back(qty)).record.totalRefund)).toEqual(refunds)
})

// A quarter is worth 2.500,25 and gives 2.500; the second quarter brings the rest of 5.001, which
// is 2.501.
test('weighed goods that come back in parts bring all that was paid', () => {
  const rice = { ...line, id: kopi.id, price: 10_001, qty: 0.5, subtotal: 5001 }
  const shop = shopWith(sale({ items: [rice], subtotal: 5001, grandTotal: 5001 }))
  expect([0.25, 0.25].map((qty) => takeBack(shop, back(qty)).record.totalRefund)).toEqual([2500, 2501])
})

// The sale holds 89.999 for the goods and 9.900 of tax.
test('what the refunds of a taxed sale take from the profit is what was paid without the tax', () => {
  const shop = shopWith(sale({ discountAmount: 10_001, grandTotal: 99_899 }))
  const records = [1, 1, 8].map((qty) => takeBack(shop, back(qty)).record)
  expect([sumBy(records, ({ totalRefund }) => totalRefund), sumBy(records, refundWithoutTax)]).toEqual([99_899, 89_999])
})

// Four of ten pieces take back 4 of 10 points; a member who holds 3 ends at zero, not below. In
// the last row each half of one point rounds up to one, yet just one point is taken in total.
test.each([
  [10, 50, [4], 46],
  [10, 3, [4], 0],
  [1, 50, [5, 5], 49],
])('of %i points earned and %i held, returning %j leaves %i', (memberPoints, points, returns, left) => {
  const shop = shopWith(sale({ memberId: member.id, memberPoints }), { members: [{ ...member, points }] })
  for (const qty of returns) takeBack(shop, back(qty))
  expect(shop.members[0]?.points).toBe(left)
})

test.each([
  [50_000, { kasbonCreditAmount: 30_000, cashRefundAmount: 0, refundMethod: 'KASBON_CREDIT' }, 'PARTIAL'],
  [10_000, { kasbonCreditAmount: 10_000, cashRefundAmount: 20_000, refundMethod: 'TUNAI' }, 'PAID'],
])('with %i still owed, a refund of 30.000 pays the debt first', (owed, parts, status) => {
  // The down payment is chosen so that exactly the wanted sum is still owed.
  const debt = normalizeKasbonRecord({ trxId: 'TRX-1', principalAmount: 100_000, dpAmount: 100_000 - owed }, STORE_ID)
  const { record, records } = takeBack(shopWith(sale(), { kasbonRecords: [debt] }), back(3))
  expect(record).toMatchObject(parts)
  expect(records).toMatchObject({
    kasbonRecords: [{ id: debt.id, status }],
    kasbonPayments: [{ kasbonId: debt.id, amount: parts.kasbonCreditAmount, paymentMethod: 'retur_credit' }],
  })
})

test('a whole number finds its sale before a newer one that contains it', () => {
  // The newer sale stands first and contains "trx-1", so a search by part alone would pick it.
  // "-1" is no whole number and falls to that first hit.
  const sales = [sale({ id: 'TRX-12' }), sale()]
  expect([' trx-1 ', '-1', ''].map((query) => findTransactionForRetur(query, sales)?.id)).toEqual([
    'TRX-1',
    'TRX-12',
    undefined,
  ])
})

// Zero becomes one piece, a typed part stays, and what remains caps both, even below one.
test.each([
  [0, 3, 1],
  [2.7, 3, 2.7],
  [9, 3, 3],
  [2, 1.5, 1.5],
  [1, 0.25, 0.25],
])('%d of a remaining %d is %d', (wanted, remaining, qty) => {
  expect(clampQuantity(wanted, remaining)).toBe(qty)
})

/*
 * Makes sales, debts and payments for the owner's tests, filled with defaults that the caller's
 * `fields` override. The raw values go through the domain's normalizers with the sample store's
 * id, and dates come from `daysAgo`. Sale numbers run on from test to test.
 */
import {
  formatLocalIsoDate,
  type KasbonPaymentRecord,
  type KasbonRecord,
  normalizeKasbonPaymentRecord,
  normalizeKasbonRecord,
  normalizeTransactionRecord,
  type ProductRecord,
  type TransactionRecord,
} from '../../src/domain/index.js'
import { STORE_ID } from './samples.js'

export * from './samples.js'

let salesMade = 0

export function daysAgo(days: number): string {
  // Counts in local calendar days, and `setDate` rolls over months: one day before 1 March is the
  // last of February.
  const day = new Date()
  day.setDate(day.getDate() - days)
  return formatLocalIsoDate(day)
}

/** A cash sale of today at the first till, of so many pieces of one product. */
export function saleOf(
  product: ProductRecord,
  qty: number,
  fields: Partial<TransactionRecord> = {},
): TransactionRecord {
  const { id, name, barcode, priceA: price, costPrice } = product
  const items = [{ id, name, barcode, price, costPrice, qty }]
  const sale = { id: `TRX-${++salesMade}`, date: daysAgo(0), time: '10.00.00', paymentMethod: 'CASH', items }
  // The price is `priceA` at any quantity, so 5 `mie` come to 17,500. Totals aren't worked out
  // again from `items` given in `fields`.
  return normalizeTransactionRecord({ ...sale, subtotal: price * qty, grandTotal: price * qty, ...fields }, STORE_ID)
}

/** A debt of Rp 100.000 that Bu Ani made today. */
export function debtOf(id: string, fields: Partial<KasbonRecord> = {}): KasbonRecord {
  const debt = { id, trxId: `TRX-${id}`, memberName: 'Bu Ani', memberPhone: '081234567890', principalAmount: 100_000 }
  return normalizeKasbonRecord({ ...debt, date: daysAgo(0), ...fields }, STORE_ID)
}

export function paymentOf(
  kasbonId: string,
  amount: number,
  fields: Partial<KasbonPaymentRecord> = {},
): KasbonPaymentRecord {
  return normalizeKasbonPaymentRecord({ kasbonId, amount, date: daysAgo(0), time: '10.00', ...fields }, STORE_ID)
}

import {
  formatLocalIsoDate,
  normalizeTransactionRecord,
  type ProductRecord,
  type TransactionRecord,
} from '../../src/domain/index.js'
import { STORE_ID } from './samples.js'

export * from './samples.js'

let salesMade = 0

export function daysAgo(days: number): string {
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
  return normalizeTransactionRecord({ ...sale, subtotal: price * qty, grandTotal: price * qty, ...fields }, STORE_ID)
}

import {
  amountOf,
  fieldsOf,
  filledText,
  firstNonBlankText,
  kindOfPayment,
  optionalAmount,
  type PlainRecord,
  type ProductRecord,
  parseRecordList,
  sumBy,
  toTrimmedText,
} from '../../domain/index.js'
import { dashboardData } from '../data/state.js'

/* What one sale brought. These read a record and a backend's row alike: the figures are published, and take either. */

/** A product's cost under its id, its barcode and its name. */
export type ProductCostMap = ReadonlyMap<string, number>

export function buildProductCostMap(products: readonly ProductRecord[]): ProductCostMap {
  const costs = new Map<string, number>()
  for (const product of products) {
    const cost = amountOf(fieldsOf(product), ['costPrice', 'cost_price', 'cost', 'buyPrice'])
    for (const key of [product.id, product.barcode, product.name]) if (key) costs.set(key, cost)
  }
  return costs
}

export function grandTotalOf(sale: unknown): number {
  return amountOf(fieldsOf(sale), ['grandTotal', 'grand_total', 'payableAmount', 'payable_amount'])
}

/** The part of a sale that was paid with points; older records only show it by what was left to pay. */
export function getTrxPointDiscount(sale: unknown): number {
  const record = fieldsOf(sale)
  const total = grandTotalOf(record)
  const method = filledText(record, ['paymentMethod', 'payment_method'], '')
  if (kindOfPayment(method) === 'points') return total

  const stated = amountOf(record, ['pointDiscount', 'point_discount'])
  if (stated > 0) return Math.min(total, stated)
  const payable = optionalAmount(record, 'payableAmount', 'payable_amount') ?? total
  if (payable >= 0 && payable < total) return total - payable
  if (!/poin/i.test(method)) return 0
  const paid = amountOf(record, ['cashTendered']) - amountOf(record, ['changeAmount'])
  return paid > 0 && paid < total ? total - paid : 0
}

/** What the customer paid, before any later return. */
export function getTrxPayable(sale: unknown): number {
  return Math.max(0, grandTotalOf(sale) - getTrxPointDiscount(sale))
}

/** Whoever prices many sales hands in one map for all of them. */
export function getTrxNetProfit(sale: unknown, costs = buildProductCostMap(dashboardData.products)): number {
  const record = fieldsOf(sale)
  const lines = linesOf(record).map((line) => ({
    price: priceOf(line),
    cost: unitCostOfLine(line, costs),
    qty: qtyOf(line),
  }))
  if (!lines.some(({ price, cost }) => price > 0 || cost > 0)) return amountOf(record, ['profit', 'gross_profit'])
  const margin = sumBy(lines, ({ price, cost, qty }) => (price - cost) * qty)
  return margin - amountOf(record, ['discountAmount', 'discount_amount']) - getTrxPointDiscount(record)
}

/** The lines of a sale or a return, also where they are held as JSON text. */
export function linesOf(record: unknown): PlainRecord[] {
  return parseRecordList(fieldsOf(record).items)
}

export function qtyOf(line: PlainRecord): number {
  return amountOf(line, ['qty'])
}

export function priceOf(line: PlainRecord): number {
  return amountOf(line, ['price', 'priceA', 'price_a'])
}

export function piecesSold(sales: readonly unknown[]): number {
  return sumBy(sales, (sale) => sumBy(linesOf(sale), qtyOf))
}

/** The line's own cost; today's cost only for a line that recorded none. */
export function unitCostOfLine(line: PlainRecord, costs: ProductCostMap): number {
  const recorded = amountOf(line, ['costPrice', 'cost_price'])
  if (recorded !== 0) return recorded
  const id = firstNonBlankText(line, 'productId', 'product_id', 'id') ?? ''
  return costs.get(id) ?? costs.get(toTrimmedText(line.barcode)) ?? costs.get(toTrimmedText(line.name)) ?? 0
}

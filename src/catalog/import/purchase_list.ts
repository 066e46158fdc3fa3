import type { ProductRecord } from '../../domain/index.js'
import { reviewRows } from './import_review.js'
import type { ProductImportRow } from './import_row.js'

/** A supplier's "Harga" is what the shop pays: most goods that the shop knows then lie nearer to their cost than to their price. */
export function seemsPurchaseList(rows: readonly ProductImportRow[], products: readonly ProductRecord[]): boolean {
  if (rows.some(({ cost }) => cost > 0)) return false
  const lieAtCost = reviewRows(rows, products).flatMap(({ product, position }) => {
    const { price = 0 } = rows[position - 1] ?? {}
    const { costPrice = 0, priceA = 0 } = product ?? {}
    return price > 0 && costPrice > 0 && priceA > costPrice ? [price * price < costPrice * priceA] : []
  })
  return lieAtCost.filter(Boolean).length * 2 > lieAtCost.length
}

/** The same list with its prices as costs. Its tiers are what the shop pays, too. */
export function asPurchases(rows: readonly ProductImportRow[]): ProductImportRow[] {
  return rows.map(({ priceB, minQtyB, priceC, minQtyC, price, ...row }) => ({
    ...row,
    cost: price,
    costPrice: price,
    price: 0,
    priceA: 0,
    autoSwitchTier: false,
  }))
}

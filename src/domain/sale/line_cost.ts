import { sumBy } from '../base/sum_by.js'
import type { ProductRecord } from '../goods/product_record.js'

/** A sold or returned line, or a stock movement. */
export interface CostedLine {
  id?: string
  productId?: string
  barcode?: string
  name?: string
  costPrice?: number
  qty: number
}

/** The unit cost of a line's product; 0 for a product that isn't known. */
export type CostLookup = (line: CostedLine) => number

/** Finds a line's product by id, else by barcode. Make one lookup for a whole report: this walks the catalogue. */
export function catalogCosts(products: readonly Pick<ProductRecord, 'id' | 'barcode' | 'costPrice'>[]): CostLookup {
  const byId = new Map<string | undefined, number>()
  const byBarcode = new Map<string | undefined, number>()
  for (const { id, barcode, costPrice } of products) {
    if (id && !byId.has(id)) byId.set(id, costPrice)
    if (barcode && !byBarcode.has(barcode)) byBarcode.set(barcode, costPrice)
  }
  return (line) => byId.get(line.productId) ?? byId.get(line.id) ?? byBarcode.get(line.barcode) ?? 0
}

/** What the goods cost when they were sold; today's cost only for a line that recorded none. */
export function unitCostOf(line: CostedLine, lookup?: CostLookup): number {
  return line.costPrice || (lookup?.(line) ?? 0)
}

export function costOfLines(lines: readonly CostedLine[], lookup?: CostLookup): number {
  return sumBy(lines, (line) => unitCostOf(line, lookup) * line.qty)
}

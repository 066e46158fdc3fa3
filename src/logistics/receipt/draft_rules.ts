import { getEffectiveUnitCost, type LpbLine, type ProductRecord, sumBy } from '../../domain/index.js'
import type { LpbDraftLine } from '../shared_fields.js'

export function draftLineOf(product: ProductRecord, qty: number, typedCost: number): LpbDraftLine {
  const { id, barcode, name, unit } = product
  return { id, barcode, name, unit: unit || 'Bks', qty, cost: getEffectiveUnitCost(product, typedCost) }
}

export function isSameProduct(a: LpbDraftLine, b: LpbDraftLine): boolean {
  return a.id === b.id || (a.barcode !== '' && a.barcode === b.barcode)
}

/** More of a listed product joins its line, at the later cost. */
export function withLine(draft: readonly LpbDraftLine[], added: LpbDraftLine): LpbDraftLine[] {
  const listed = draft.find((line) => isSameProduct(line, added))
  if (!listed) return [...draft, added]
  // The later pick names the product: the line's own may have been deleted and succeeded since.
  const joined = { ...added, qty: listed.qty + added.qty, cost: added.cost || listed.cost }
  return draft.map((line) => (line === listed ? joined : line))
}

/** The draft less its saved lines: what was added to it while they were being saved. */
export function withoutLines(draft: readonly LpbDraftLine[], saved: readonly LpbDraftLine[]): LpbDraftLine[] {
  return draft
    .map((line) => ({ ...line, qty: line.qty - (saved.find((each) => isSameProduct(each, line))?.qty ?? 0) }))
    .filter(({ qty }) => qty > 0)
}

export function draftTotals(draft: readonly LpbDraftLine[]): { qty: number; value: number } {
  return { qty: sumBy(draft, ({ qty }) => qty), value: sumBy(draft, ({ qty, cost }) => qty * cost) }
}

export function itemOf({ id, name, barcode, unit, qty, cost }: LpbDraftLine): LpbLine {
  return priced({ productId: id, name, barcode, unit: unit || 'pcs' }, Math.max(1, qty || 1), cost)
}

export function priced(item: Omit<LpbLine, 'qty' | 'costPrice' | 'subtotal'>, qty: number, costPrice: number): LpbLine {
  return { ...item, qty, costPrice, subtotal: qty * costPrice }
}

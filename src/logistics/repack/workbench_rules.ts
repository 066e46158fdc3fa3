import { marginPercent, type ProductRecord } from '../../domain/index.js'
import { mentions, preferActive } from '../search/search_rules.js'
import { type Batch, repackCosts } from './repack_rules.js'

/** A batch while it is being entered. */
export interface BatchDraft extends Omit<Batch, 'source' | 'target'> {
  source: ProductRecord | undefined
  target: ProductRecord | undefined
}

/** The products that a filter leaves in a list, and which of them is chosen then. */
export function filteredChoice(products: readonly ProductRecord[], query: string, chosenId: string) {
  const text = query.trim().toLowerCase()
  const matches = products.filter((product) => mentions(product, text))
  const hasCode = ({ barcode, id }: ProductRecord) =>
    text !== '' && [barcode.trim(), id].some((code) => code.toLowerCase() === text)
  const chosen =
    preferActive(matches.filter(hasCode)) ??
    matches.find(({ id }) => id === chosenId) ??
    (matches.length === 1 && text.length >= 2 ? matches[0] : undefined)
  return { matches, chosenId: chosen?.id ?? '' }
}

export function warningOf({ source, target, sourceQty, targetQty }: BatchDraft): string {
  if (source && source.id === target?.id) return '⚠️ Produk Asal dan Produk Tujuan tidak boleh sama!'
  if (source && sourceQty > source.stock) {
    const { stock, unit } = source
    return `⚠️ Stok produk asal tidak mencukupi! (Tersedia: ${stock} ${unit}, Diminta: ${sourceQty} ${unit})`
  }
  if (source && sourceQty <= 0) return '⚠️ Jumlah asal yang di-repack harus lebih dari 0!'
  if (target && targetQty <= 0) return '⚠️ Jumlah hasil kemasan (Pcs) harus lebih dari 0!'
  return ''
}

export function isComplete(draft: BatchDraft): draft is Batch {
  return Boolean(draft.source && draft.target) && draft.sourceQty > 0 && draft.targetQty > 0
}

/** What the packs would bring at their selling price; the margin is in per cent of that. */
export function prospectOf(batch: Batch) {
  const { totalCost, unitHpp } = repackCosts(batch)
  const revenue = batch.targetQty * batch.target.price
  return { totalCost, unitHpp, revenue, margin: marginPercent(totalCost, revenue) }
}

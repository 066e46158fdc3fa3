/*
 * Plain functions over the lists they are given: they find a product by typed or scanned text,
 * offer suggestions, join a line to a receipt and filter saved receipts. The three product lookups
 * narrow the list and leave the pick between several matches to preferActive. Nothing here changes
 * the caller's list; a changed or narrowed list comes back as a new array.
 */
import type { LpbLine, LpbRecord, ProductRecord } from '../../domain/index.js'
import { priced } from '../receipt/draft_rules.js'
import { mentions, preferActive, sortedByName } from '../search/search_rules.js'

const MOST_SUGGESTIONS = 15

type Products = readonly ProductRecord[]

export interface HistoryFilter {
  /** In lower case. */
  supplier: string
  /**
   * Both ends count as inside and are compared as text, so they must be written like the receipt's
   * own date; an empty end leaves that side open.
   */
  from: string
  to: string
}

export function productByCode(products: Products, code: string): ProductRecord | undefined {
  return withText(products, code, ({ barcode, id, wholesaleBarcode }) => [barcode, id, wholesaleBarcode])
}

export function productByCodeOrName(products: Products, text: string): ProductRecord | undefined {
  return withText(products, text, ({ barcode, id, name }) => [barcode, id, name])
}

export function productByPartOfName(products: Products, text: string): ProductRecord | undefined {
  return preferActive(products.filter(({ name }) => name.toLowerCase().includes(text.toLowerCase())))
}

export function suggestionsFor(products: Products, typed: string): ProductRecord[] {
  const text = typed.toLowerCase()
  const found = products.filter((product) => mentions(product, text) || product.category.toLowerCase().includes(text))
  return sortedByName(found).slice(0, MOST_SUGGESTIONS)
}

/** More of a listed product joins its line, at the later cost. */
export function withItem(items: readonly LpbLine[], added: LpbLine): LpbLine[] {
  const listed = items.find(({ productId }) => productId === added.productId)
  if (!listed) return [...items, added]
  // A cost of 0 counts as not given: 5 at 3,000 joined by 2 at 0 become 7 at 3,000.
  const joined = priced(listed, listed.qty + added.qty, added.costPrice || listed.costPrice)
  return items.map((item) => (item === listed ? joined : item))
}

export function filterReceipts(receipts: readonly LpbRecord[], { supplier, from, to }: HistoryFilter): LpbRecord[] {
  return receipts.filter(
    ({ supplierName, date }) => supplierName.toLowerCase().includes(supplier) && date >= from && (!to || date <= to),
  )
}

function withText(products: Products, text: string, textsOf: (product: ProductRecord) => string[]) {
  const wanted = text.toLowerCase()
  // Without this, empty text would match a product whose barcode is empty.
  if (!wanted) return undefined
  return preferActive(products.filter((product) => textsOf(product).some((each) => each.toLowerCase() === wanted)))
}

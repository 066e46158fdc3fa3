import type { ProductRecord } from '../../domain/index.js'
import { ShelfCount } from '../../sync/stock/shelf_count.js'
import { leadingNumber } from '../common/stock_text.js'

/** What was entered for a product: `null` for a figure that was emptied, and nothing while it follows the stock. */
export type Entry = ShelfCount | null | undefined

/**
 * A figure that agrees with the stock is none: it may come from a scan that has run through the field, and follows the
 * stock like one that nobody has touched.
 */
export function entryOf(typed: string | number, productOf: () => ProductRecord | undefined): Entry {
  if (typed === '') return null
  const figure = leadingNumber(typed)
  return figure === productOf()?.stock ? undefined : new ShelfCount(figure, productOf)
}

export function figureOf(entry: Entry, { stock }: ProductRecord): number | undefined {
  return entry === undefined ? stock : entry?.now
}

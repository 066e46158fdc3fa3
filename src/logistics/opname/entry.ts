import type { ProductRecord } from '../../domain/index.js'
import { ShelfCount } from '../../sync/stock/shelf_count.js'
import { leadingNumber } from '../common/stock_text.js'

/** What was entered for a product: `null` for a figure that was emptied, and nothing while it follows the stock. */
export type Entry = ShelfCount | null | undefined

/** What somebody has typed is counted, also where it agrees with the stock. */
export function entryOf(typed: string | number, productOf: () => ProductRecord | undefined): Entry {
  return typed === '' ? null : new ShelfCount(leadingNumber(typed), productOf)
}

export function figureOf(entry: Entry, { stock }: ProductRecord): number | undefined {
  return entry === undefined || entry?.isOver ? stock : entry?.now
}

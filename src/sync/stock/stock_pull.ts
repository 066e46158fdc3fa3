import { normalizeStockMutationRecord, type PlainRecord, toTrimmedText } from '../../domain/index.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { findRecords } from '../pending/unsent.js'
import { type PulledRows, readPages } from '../pull/read_pages.js'
import { isMissingTableError } from '../rows/backend_errors.js'
import { wholeStock } from '../rows/product_rows.js'
import type { Agreement, SentDeltas } from './agreement.js'
import { netMovements, wasApplied } from './stock_rules.js'
import { ownProducts, takeStockRows } from './take_rows.js'

const NO_SESSION = 'Sesi toko tidak tersedia [401].'

/** The columns to ask for, and fewer of them for older backends. */
const COLUMN_LISTS = [
  'id,barcode,name,category,unit,cost_price,price,min_stock,description,stock,is_active,updated_at',
  'id,barcode,name,category,unit,cost_price,price,min_stock,description,stock,updated_at',
  'id,stock,updated_at',
]

export interface StockPull {
  agreement: Agreement
  wasFull: boolean
}

/** Takes in what has changed on the primary, and first finds out what became of deltas without an answer. */
export async function pullStock(
  link: SyncLink,
  { baseline, cursor, unanswered, rowIds }: Agreement,
): Promise<StockPull> {
  const wasFull = cursor === '' || unanswered !== undefined || ownProducts(link).some(({ id }) => !baseline.has(id))
  const pulled = await fetchStoreProductsPaged(link, wasFull ? '' : cursor)
  const applied = unanswered && (await appliedDeltas(link, unanswered, pulled, { baseline, rowIds }))
  const agreement = await takeStockRows(link, pulled, wasFull, (stored) => {
    if (applied && stored.unanswered) confirmDeltas(stored, applied)
  })
  return { agreement, wasFull }
}

/** Ends the doubt about the batch that was sent: these of its deltas are the primary's now, the others go again. */
export function confirmDeltas(agreement: Agreement, applied: Iterable<[id: string, delta: number]>): void {
  for (const [id, delta] of applied) agreement.baseline.set(id, (agreement.baseline.get(id) ?? 0) + delta)
  agreement.unanswered = undefined
}

async function fetchStoreProductsPaged(link: SyncLink, since: string, columnLists = COLUMN_LISTS): Promise<PulledRows> {
  const [select = '*', ...fewer] = columnLists
  const pulled = await readPages(link, 'products', { select, filters: since ? { updated_at: `gte.${since}` } : {} })
  const isAboutColumns = pulled.error?.message.includes('[400]') && fewer.length > 0
  return isAboutColumns ? fetchStoreProductsPaged(link, since, fewer) : trusted(pulled)
}

async function appliedDeltas(
  link: SyncLink,
  { deltas, sentAt }: SentDeltas,
  { rows, truncated }: PulledRows,
  { baseline, rowIds }: Pick<Agreement, 'baseline' | 'rowIds'>,
): Promise<[string, number][]> {
  const rowsById = new Map<string, PlainRecord>(rows.map((row) => [toTrimmedText(row.id), row]))
  const byOthers = await movedByOtherTills(link, sentAt)
  const outcomes = [...deltas].flatMap(([id, delta]) => {
    const rowId = rowIds.get(id) ?? id
    const row = rowsById.get(rowId)
    return row ? [{ id, delta, moved: wholeStock(row) - (baseline.get(id) ?? 0) - (byOthers.get(rowId) ?? 0) }] : []
  })
  if (!wasApplied(outcomes)) return []
  return truncated ? [...deltas] : outcomes.map(({ id, delta }) => [id, delta])
}

async function movedByOtherTills(link: SyncLink, since: string): Promise<Map<string, number>> {
  const query = { select: 'id,product_id,type,qty', filters: { created_at: `gte.${since}` } }
  const pulled = await readPages(link, 'stock_mutations', query)
  if (pulled.error && isMissingTableError(pulled.error)) return new Map()
  const movements = trusted(pulled).rows.map((row) => normalizeStockMutationRecord(row))
  const own = new Set(findRecords('mutations', new Set(movements.map(({ id }) => id))).map(({ id }) => id))
  return netMovements(movements.filter(({ id }) => !own.has(id)))
}

function trusted(pulled: PulledRows): PulledRows {
  if (pulled.error) throw pulled.error
  if (!pulled.hadToken) throw new Error(NO_SESSION)
  return pulled
}

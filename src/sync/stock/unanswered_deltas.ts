import { inChunks, normalizeStockMutationRecord, type PlainRecord, toTrimmedText } from '../../domain/index.js'
import { inFilter } from '../connection/rest_request.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { findRecords } from '../pending/unsent.js'
import { type PulledRows, readPages, trusted } from '../pull/read_pages.js'
import { isMissingTableError } from '../rows/backend_errors.js'
import { wholeStock } from '../rows/product_rows.js'
import { type Agreement, amendAgreement, type SentDeltas } from './agreement.js'
import { isExplained, netMovements, wasApplied } from './stock_rules.js'

/* A delta has no id. What became of one without an answer is read from the stock and the other tills' movements. */

type Delta = [id: string, delta: number]

/** Longer than a till takes from its delta to its movements, and than a slow backend keeps at a request. */
const PATIENCE_MS = 45_000
const IDS_A_REQUEST = 50

/** The deltas of the batch that the primary has added. Raises while waiting may still bring the proof. */
export async function appliedDeltas(
  link: SyncLink,
  { baseline, rowIds, othersHeardAt }: Agreement,
  batch: SentDeltas,
  { rows, truncated }: PulledRows,
): Promise<Delta[]> {
  const rowIdOf = (id: string) => rowIds.get(id) ?? id
  const stocks = new Map(rows.map((row) => [toTrimmedText(row.id), wholeStock(row)]))
  const byOthers = await movedByOtherTills(link, [...batch.deltas.keys()].map(rowIdOf), othersHeardAt || batch.sentAt)
  const outcomes = [...batch.deltas].flatMap(([id, delta]) => {
    const stock = stocks.get(rowIdOf(id))
    if (stock === undefined) return []
    return { id, delta, moved: stock - (baseline.get(id) ?? 0) - (byOthers.get(rowIdOf(id)) ?? 0) }
  })
  const isApplied = wasApplied(outcomes)
  const isProven = isExplained(outcomes) && (isApplied || !batch.hasTimedOut)
  if (!isProven && (await isWorthWaiting(link, batch))) throw new Error('Menunggu kepastian delta stok dari server.')
  if (!isApplied) return []
  return truncated ? [...batch.deltas] : outcomes.map(({ id, delta }) => [id, delta])
}

/** Ends the doubt about the batch that was sent: these of its deltas are the primary's now, the others go again. */
export function confirmDeltas(agreement: Agreement, applied: Iterable<Delta>): void {
  for (const [id, delta] of applied) agreement.baseline.set(id, (agreement.baseline.get(id) ?? 0) + delta)
  agreement.unanswered = undefined
}

export async function noteOnBatch(link: SyncLink, note: Partial<SentDeltas>): Promise<void> {
  await amendAgreement(link, ({ unanswered }) => {
    if (unanswered) Object.assign(unanswered, note)
    return []
  })
}

async function isWorthWaiting(link: SyncLink, { doubtedAt }: SentDeltas): Promise<boolean> {
  if (doubtedAt !== undefined) return Math.abs(Date.now() - doubtedAt) < PATIENCE_MS
  await noteOnBatch(link, { doubtedAt: Date.now() })
  return true
}

async function movedByOtherTills(link: SyncLink, rowIds: readonly string[], since: string) {
  const rows: PlainRecord[] = []
  for (const ids of inChunks(rowIds, IDS_A_REQUEST)) {
    const filters = { product_id: inFilter(ids), created_at: `gt.${since}` }
    const query = { select: 'id,product_id,type,qty', filters, order: 'created_at.desc,id.desc' }
    const pulled = await readPages(link, 'stock_mutations', query)
    if (pulled.error && isMissingTableError(pulled.error)) break
    rows.push(...trusted(pulled).rows)
  }
  const movements = rows.map((row) => normalizeStockMutationRecord(row))
  const own = new Set(findRecords('mutations', new Set(movements.map(({ id }) => id))).map(({ id }) => id))
  return netMovements(movements.filter(({ id }) => !own.has(id)))
}

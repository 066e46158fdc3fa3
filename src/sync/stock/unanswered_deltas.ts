import { toTrimmedText } from '../../domain/index.js'
import type { SyncLink } from '../cycle/sync_link.js'
import type { PulledRows } from '../pull/read_pages.js'
import { wholeStock } from '../rows/product_rows.js'
import { type Agreement, amendAgreement, type SentDeltas } from './agreement.js'
import { othersMovements } from './others_movements.js'
import { isExplained, netMovements, wasApplied } from './stock_rules.js'

/* A delta has no id. What became of one without an answer is read from the stock and the other tills' movements. */

type Delta = [id: string, delta: number]

/** Longer than a till takes from its delta to its movements, and than a slow backend keeps at a request. */
const PATIENCE_MS = 45_000

/** The deltas of the batch that the primary has added. Raises while waiting may still bring the proof. */
export async function appliedDeltas(
  link: SyncLink,
  { baseline, rowIds, othersHeardAt }: Agreement,
  batch: SentDeltas,
  { rows, truncated }: PulledRows,
): Promise<Delta[]> {
  const rowIdOf = (id: string) => rowIds.get(id) ?? id
  const stocks = new Map(rows.map((row) => [toTrimmedText(row.id), wholeStock(row)]))
  const since = othersHeardAt || batch.sentAt
  const byOthers = netMovements(await othersMovements(link, [...batch.deltas.keys()].map(rowIdOf), since))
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

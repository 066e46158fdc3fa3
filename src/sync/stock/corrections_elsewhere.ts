import { inFilter } from '../connection/rest_request.js'
import { keptForSignIn, type SyncLink } from '../cycle/sync_link.js'
import { daysAgo } from '../pull/late_rows.js'
import type { PulledRows } from '../pull/read_pages.js'
import type { Agreement } from './agreement.js'
import { othersMovements } from './others_movements.js'
import { netMovements } from './stock_rules.js'

/* Two people may count the same goods at two tills. What the other one finds missing has not been sold. */

const CORRECTIONS = { type: inFilter(['SO_PLUS', 'SO_MINUS', 'SO_ADJUSTMENT', 'ADJUST']) }

const counting = keptForSignIn(() => ({
  since: daysAgo(1),
  /** By product, what the other tills have corrected since then. Nothing before they were asked. */
  corrected: new Map<string, number | undefined>(),
}))

/** From now on, a pull tells what of this product's news is a correction. */
export function listenToCorrections(productId = ''): void {
  const { corrected } = counting()
  if (!corrected.has(productId)) corrected.set(productId, undefined)
}

export function correctedElsewhere(productId: string): number {
  return counting().corrected.get(productId) ?? 0
}

/** Before the pulled stock is taken, so that no count is ever shown without them. */
export async function hearOfCorrections(link: SyncLink, { rowIds }: Agreement, { rows }: PulledRows): Promise<void> {
  const { since, corrected } = counting()
  const pulled = new Set(rows.map(({ id }) => id))
  const asked = [...corrected].flatMap(([id, known]) => {
    const rowId = rowIds.get(id) ?? id
    return known === undefined || pulled.has(rowId) ? [{ id, rowId }] : []
  })
  const rowIdsAsked = asked.map(({ rowId }) => rowId)
  const sums = netMovements(await othersMovements(link, rowIdsAsked, since, CORRECTIONS))
  for (const { id, rowId } of asked) corrected.set(id, sums.get(rowId) ?? 0)
}

import type { PlainRecord, StockMutationRecord } from '../../domain/index.js'
import { inServerTime } from '../connection/server_clock.js'
import { keptForSignIn, type SyncLink } from '../cycle/sync_link.js'
import { daysAgo } from '../pull/late_rows.js'
import { timeOf } from '../rows/row_context.js'
import type { Agreement } from './agreement.js'
import { othersMovements } from './others_movements.js'

/** What the other tills have moved of the products that are being counted here. */
const counting = keptForSignIn(() => ({ since: daysAgo(1), moved: new Map<string, StockMutationRecord[]>() }))

/** From now on, each pull tells what its news of this product are. */
export function listenToMovements(productId = ''): void {
  const { moved } = counting()
  if (!moved.has(productId)) moved.set(productId, [])
}

/** Since a moment of this device's clock, as far as it is in the stock. */
export function movedElsewhere(productId: string, since: string): StockMutationRecord[] {
  const from = timeOf(inServerTime(since))
  return (counting().moved.get(productId) ?? []).filter(({ createdAt }) => timeOf(createdAt) > from)
}

/** Before the pulled stock is taken, so that no count is ever shown without them. */
export async function hearOfMovements(
  link: SyncLink,
  { rowIds, heardUntil }: Agreement,
  rows: readonly PlainRecord[],
  arrivedUntil: string,
): Promise<void> {
  const { since, moved } = counting()
  const pulled = new Set(rows.map(({ id }) => id))
  const asked = [...moved.keys()]
    .map((id) => ({ id, rowId: rowIds.get(id) ?? id }))
    .filter(({ rowId }) => pulled.has(rowId))
  const rowIdsAsked = asked.map(({ rowId }) => rowId)
  const told = await othersMovements(link, since, rowIdsAsked)
  // Movements are told before their stock, which may not have come.
  const until = timeOf(arrivedUntil || heardUntil) || Number.POSITIVE_INFINITY
  const arrived = told.filter(({ createdAt }) => timeOf(createdAt) <= until)
  for (const { id, rowId } of asked) {
    const movements = arrived.filter(({ productId }) => productId === rowId)
    moved.set(
      id,
      movements.map((movement) => ({ ...movement, productId: id })),
    )
  }
}

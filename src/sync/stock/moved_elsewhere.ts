import type { PlainRecord, StockMutationRecord } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { inServerTime } from '../connection/server_clock.js'
import { keptForSignIn, type SyncLink } from '../cycle/sync_link.js'
import { daysAgo } from '../pull/late_rows.js'
import type { Agreement } from './agreement.js'
import { isInStock, othersMovements } from './others_movements.js'
import { isCount } from './shelf_stock.js'

interface Counting {
  /** By this device's clock. */
  since: string
  moved: readonly StockMutationRecord[]
}

/** What the other tills have moved of the products that are being counted here, by their ids. */
const counting = keptForSignIn(() => new Map<string, Counting>())

/** From now on, each pull tells what its news of this product are, until a count of it is saved. */
export function listenToMovements(productId = ''): void {
  if (!counting().has(productId)) counting().set(productId, { since: new Date().toISOString(), moved: [] })
}

/** As far as it is in the stock. */
export function movedElsewhere(productId: string): readonly StockMutationRecord[] {
  return counting().get(productId)?.moved ?? []
}

/** Answers what shows them. That has its moment with the pulled stock, or a count would take off a sale twice. */
export async function hearOfMovements(
  link: SyncLink,
  agreement: Agreement,
  rows: readonly PlainRecord[],
  heardUntil: string | undefined,
): Promise<() => void> {
  endListening()
  const pulled = new Set(rows.map(({ id }) => id))
  const asked = [...counting()]
    .map(([id, { since }]) => ({ id, since, rowId: agreement.rowIds.get(id) ?? id }))
    .filter(({ rowId }) => pulled.has(rowId))
  if (asked.length === 0) return () => {}
  const [begin = ''] = asked.map(({ since }) => since).sort()
  const rowIds = asked.map(({ rowId }) => rowId)
  const told = await othersMovements(link, inServerTime(begin), rowIds)
  const arrived = told.filter((each) => isInStock(each, heardUntil))
  return () => {
    for (const { id, since, rowId } of asked)
      counting().set(id, { since, moved: arrived.filter(({ productId }) => productId === rowId) })
  }
}

function endListening(): void {
  const open = counting()
  // A figure that nobody has saved by then is no count.
  for (const [id, { since }] of open) if (since < daysAgo(1)) open.delete(id)
  if (open.size === 0) return
  const [begin = ''] = Array.from(open.values(), ({ since }) => since).sort()
  for (const movement of pos.mutations) {
    if (movement.createdAt < begin) break
    const { since = '' } = open.get(movement.productId) ?? {}
    if (isCount(movement) && movement.timestamp >= since) open.delete(movement.productId)
  }
}

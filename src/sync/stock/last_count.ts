import { type StockMutationRecord, signedQuantity, sumBy } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import type { StockMutationRequest } from '../../store/stock/move_stock.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { inServerTime } from '../connection/server_clock.js'
import { STORE_CHANGED, type SyncLink } from '../cycle/sync_link.js'
import { findRecords, unsentRecords } from '../pending/unsent.js'
import { pushDocuments, selectDocuments, withoutEarlyMovements } from '../push/document_push.js'
import { restoredAt } from '../push/restored_documents.js'
import { movedAt } from '../rows/goods_rows.js'
import { timeOf } from '../rows/row_context.js'
import type { Agreement } from './agreement.js'
import { othersMovements } from './others_movements.js'
import { isCorrection, isMovement } from './stock_rules.js'

/** The other tills know the correction by this note. */
const HELD_BY_COUNT = 'Stock Opname: sudah tercatat di kasir lain'

/** Before their stock, all of these products: who hears of a change later has to know what was counted and what was sold. */
export async function tellOfMovements(link: SyncLink, productIds: readonly string[]): Promise<void> {
  const [moved, restored] = [new Set(productIds), await restoredAt(link)]
  const isDue = ({ productId, createdAt }: StockMutationRecord) => moved.has(productId) && timeOf(createdAt) > restored
  const due = unsentRecords('mutations').filter(isDue)
  const ids = new Set([...selectDocuments(link, 'mutations', false, restored), ...due.map(({ id }) => id)])
  await pushDocuments(link, 'mutations', withoutEarlyMovements(link, [...ids]))
}

/**
 * What was counted last is the stock. What the other tills had moved by then, and this one hears of now, had left the shelf:
 * it was no loss, and must not come off once more. A later count of theirs sees to that itself.
 */
export async function settleCounts(link: SyncLink, agreement: Agreement, heardUntil: string): Promise<void> {
  const { rowIds, baseline, heardUntil: since = '' } = agreement
  const counts = since && timeOf(heardUntil) > timeOf(since) ? countsSince(since) : []
  if (counts.length === 0) return
  // Movements are told before their stock. What is newer than that comes with the next parcel.
  const told = (await othersMovements(link, since)).filter(({ createdAt }) => timeOf(createdAt) <= timeOf(heardUntil))
  const corrections = counts.flatMap((count): StockMutationRequest[] => {
    const { productId, operator } = count
    const rowId = rowIds.get(productId) ?? productId
    const theirs = told.filter((movement) => movement.productId === rowId)
    const held = -heldByCount(timeOf(movedAt(count)), theirs)
    // A till that has heard of the count takes its stock down to 0 at most, whatever it has sold.
    const qty = Math.min(held, Math.max(0, baseline.get(productId) ?? 0))
    const type = qty > 0 ? 'SO_PLUS' : 'SO_MINUS'
    const id = `${count.id}-${timeOf(since)}`
    return qty === 0 ? [] : [{ id, productId, type, qty, note: HELD_BY_COUNT, operator, allowNegative: true }]
  })
  // Should the pull fail after this, the next one finds them booked.
  const booked = new Set(findRecords('mutations', new Set(corrections.map(({ id }) => id))).map(({ id }) => id))
  const requests = corrections.filter(({ id = '' }) => !booked.has(id))
  if (requests.length === 0) return
  const correction = { requests, allowUnknownProducts: true, skipCloudSync: true }
  const saved = await saveStockDocument(() => (link.isCurrent ? correction : { error: STORE_CHANGED }))
  if (!saved.success) throw new Error(saved.error)
}

/** The last count here of each product, if it is newer than that time of the server's. */
function countsSince(since: string): StockMutationRecord[] {
  const counts = new Map<string, StockMutationRecord>()
  // Histories are newest first.
  for (const movement of pos.mutations) {
    if (timeOf(inServerTime(movement.createdAt)) <= timeOf(since)) break
    if (!isCount(movement) || timeOf(movedAt(movement)) <= timeOf(since)) continue
    const later = counts.get(movement.productId)
    if (!later || movedAt(movement) > movedAt(later)) counts.set(movement.productId, movement)
  }
  return [...counts.values()]
}

/** How much of the other tills' movements a count has in it. */
function heldByCount(countedAt: number, theirs: readonly StockMutationRecord[]): number {
  const isLater = ({ createdAt }: StockMutationRecord) => timeOf(createdAt) > countedAt
  if (theirs.some((movement) => isLater(movement) && isCount(movement))) return 0
  // What only corrects the books moves nothing on the shelf, whenever it is made.
  const isHeld = (movement: StockMutationRecord) => !isLater(movement) || isCorrection(movement)
  return sumBy(theirs.filter(isHeld), ({ type, qty }) => (isMovement(type) ? signedQuantity(type, qty) : 0))
}

/** Somebody has been at the shelf, unlike for a delivery that is taken back. */
function isCount({ type, note }: StockMutationRecord): boolean {
  return (/^SO_/.test(type) && note !== HELD_BY_COUNT) || /^koreksi stok manual/i.test(note)
}

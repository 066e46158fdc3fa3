import { resolveActiveTerminalSlot, STORAGE_KEYS } from '../../../domain/index.js'
import { writeStorageItem } from '../../disk/key_value.js'
import type { RecordKey } from '../../disk/schema.js'
import { readActiveCart } from '../../live/cart_persistence.js'
import { clearActiveShift } from '../active_shift.js'
import type { POSStore } from '../pos_state.js'

/*
 * Browsers write the key-value store up to a minute late. After a power cut it may still hold the shift that has just
 * been closed, and the cart that has just been sold. The proof is a record that its mirror has forgotten as well.
 */

export function dropClosedShift(pos: POSStore, mirroredClosings: ReadonlySet<RecordKey>): void {
  const openedAt = pos.activeShift?.openedAt
  if (!openedAt) return
  const slot = resolveActiveTerminalSlot(pos)
  const isClosed = pos.klerkHistory.some(
    ({ id, terminalSlot, createdAt }) => !mirroredClosings.has(id) && terminalSlot === slot && createdAt > openedAt,
  )
  if (isClosed) clearActiveShift(pos)
}

/** The points of a forgotten sale are stored, but the mark that they have to be sent was lost with the mirror. */
export function markMembersUnsent(pos: POSStore, mirroredSales: ReadonlySet<RecordKey>): void {
  if (!pos.transactions.some(({ id, synced, memberId }) => !synced && memberId && !mirroredSales.has(id))) return
  pos._membersDirty = true
  writeStorageItem(STORAGE_KEYS.MEMBERS_DIRTY, 'true')
}

export function dropSoldCart(pos: POSStore, mirroredSales: ReadonlySet<RecordKey>): void {
  const lines = pos.posStore?.items ?? []
  const { updatedAt } = readActiveCart()
  if (lines.length === 0 || typeof updatedAt !== 'number') return
  const slot = resolveActiveTerminalSlot(pos)
  const sales = pos.transactions.filter(({ terminalId }) => terminalId === slot)
  // The mirror lacks old sales too, and after the clock was set back they look later than the cart.
  const lastMirrored = sales.reduce(
    (last, { id, createdAt }) => (mirroredSales.has(id) ? Math.max(last, Date.parse(createdAt) || 0) : last),
    updatedAt,
  )
  const isSold = sales.some(
    ({ id, createdAt, items }) =>
      !mirroredSales.has(id) &&
      Date.parse(createdAt) >= lastMirrored &&
      lines.every((line) => items.some((sold) => sold.productId === line.productId && sold.qty >= line.qty)),
  )
  if (!isSold) return
  pos.clearActiveCart()
  pos.posStore?.clearCart()
}

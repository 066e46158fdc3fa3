import { resolveActiveTerminalSlot } from '../../domain/index.js'
import { KlerkDao } from '../closing/klerk_dao.js'
import { readActiveCart } from '../live/cart_persistence.js'
import type { POSStore } from './pos_state.js'

/**
 * Browsers write the key-value store up to a minute late. After a power cut it may still hold the shift that has just
 * been closed, and the cart that has just been sold: the cashier would sell it again.
 */
export function dropFinishedWork(pos: POSStore, mirroredClosings: ReadonlySet<string>): void {
  const slot = resolveActiveTerminalSlot(pos)
  const openedAt = pos.activeShift?.openedAt
  const isClosed = pos.klerkHistory.some(
    ({ id, terminalSlot, createdAt }) =>
      openedAt && !mirroredClosings.has(id) && terminalSlot === slot && createdAt > openedAt,
  )
  if (isClosed) new KlerkDao(null, pos).clearActiveShift()
  if (isCartSold(pos, slot)) {
    pos.clearActiveCart()
    pos.posStore?.clearCart()
  }
}

function isCartSold({ posStore, transactions }: POSStore, slot: string): boolean {
  const lines = posStore?.items ?? []
  const { updatedAt } = readActiveCart()
  if (lines.length === 0 || typeof updatedAt !== 'number') return false
  return transactions.some(
    ({ terminalId, createdAt, items }) =>
      terminalId === slot &&
      Date.parse(createdAt) > updatedAt &&
      lines.every((line) => items.some((sold) => sold.productId === line.productId && sold.qty >= line.qty)),
  )
}

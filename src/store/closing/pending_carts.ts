/*
 * Finds the carts that are still unfinished and words the message that names them.
 * getPendingTransactionsInfo gathers the figures from the page's cart store, the POS state and the
 * key-value storage, preferring what is in memory. describePendingCarts turns these figures into a
 * count and a sentence and reads nothing itself, so it can be tested without a store.
 */
import { STORAGE_KEYS, toPlainRecord } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import type { KeyValueStore } from '../disk/key_value.js'
import type { POSStore } from '../state/pos_state.js'
import { readStored } from './klerk_dao.js'

export interface PendingTransactionsInfo {
  hasPending: boolean
  /** Carts, not lines. */
  count: number
  message: string
  details: {
    hasParkedCart: boolean
    parkedItemsCount: number
    holdCount: number
    activeCartCount: number
  }
}

/** The carts that must be sold or emptied before a shift can close. */
export function getPendingTransactionsInfo(pos: POSStore, storage: KeyValueStore): PendingTransactionsInfo {
  const cartStore = lookup('posStore')
  const parked = cartStore?.pendingCart ?? pos.pendingCart
  // Storage is asked just when neither the cart store nor the POS state has a parked cart, so a
  // live one wins over its stored copy.
  const storedParked = parked ? undefined : readStored(storage, STORAGE_KEYS.PENDING_CART)
  const hasStoredParked = typeof storedParked === 'object'
  // Below, a length of zero falls through to the next source, so held or active lines that are
  // only in storage still count while memory is empty.
  return describePendingCarts({
    hasParkedCart: Boolean(parked) || hasStoredParked,
    // A stored cart that can't be read may still hold something.
    parkedItemsCount: hasStoredParked ? linesOf(storedParked).length || 1 : linesOf(parked).length,
    holdCount: pos.holdCarts.length || linesOf(readStored(storage, STORAGE_KEYS.HOLD_CARTS)).length,
    activeCartCount:
      cartStore?.items.length || pos.cart.length || linesOf(readStored(storage, STORAGE_KEYS.ACTIVE_CART)).length,
  })
}

export function describePendingCarts(details: PendingTransactionsInfo['details']): PendingTransactionsInfo {
  const { hasParkedCart, parkedItemsCount, holdCount, activeCartCount } = details
  const parts: string[] = []
  if (hasParkedCart) {
    parts.push(`1 transaksi tertunda (pending/parkir)${parkedItemsCount > 0 ? ` berisi ${parkedItemsCount} item` : ''}`)
  }
  if (holdCount > 0) parts.push(`${holdCount} transaksi ditahan (hold)`)
  if (activeCartCount > 0) parts.push(`keranjang kasir aktif berisi ${activeCartCount} item`)
  // A parked cart of 3 lines, none held and 2 active lines give 1 + 0 + 1 = 2.
  return {
    hasPending: parts.length > 0,
    count: Number(hasParkedCart) + holdCount + Number(activeCartCount > 0),
    message: parts.length > 0 ? `Masih ada ${parts.join(' dan ')} yang belum diselesaikan atau dibatalkan.` : '',
    details,
  }
}

/** The lines of a cart, which older versions stored as a bare list. */
function linesOf(cart: unknown): unknown[] {
  const { cart: lines, items } = toPlainRecord(cart)
  return [cart, lines, items].find(Array.isArray) ?? []
}

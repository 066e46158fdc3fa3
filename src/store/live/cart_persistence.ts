/*
 * Writes the active and the parked cart to the key-value store and reads them back in a form that
 * the cart store can check line by line. The parked cart is stored twice, inside the active one
 * and under its own key, so it survives when the active entry can't be read. Readers log
 * unreadable data and return an empty record instead of throwing, so a damaged entry doesn't stop
 * the start-up.
 */
import {
  type CartItemData,
  isPlainObject,
  type MemberRecord,
  type PlainRecord,
  STORAGE_KEYS,
  sumBy,
  toFiniteNumber,
  toPlainRecord,
} from '../../domain/index.js'
import { readStorageItem, removeStorageItem, writeStorageItem } from '../disk/key_value.js'
import type { PendingCart } from '../disk/session_records.js'

/**
 * Stored totals are used when all of these are finite numbers; otherwise they are added up anew.
 */
const TOTALS = ['subtotal', 'totalQty', 'totalItems', 'discountAmount', 'grandTotal', 'finalTotal']

/** The cart as a reload finds it. */
export interface ActiveCartState {
  cart: CartItemData[]
  pendingCart: PendingCart | null
  activeDiscount: { type: string; value: number }
  /**
   * Left out when `pos` isn't there, and then the stored member stays. Null, in contrast,
   * overwrites it.
   */
  activeMember?: MemberRecord | null
}

export function writeActiveCart(state: ActiveCartState): void {
  const { cart, pendingCart, activeMember } = state
  // A discount by itself isn't worth an entry: it goes with the last line, parked cart and member.
  if (cart.length === 0 && !pendingCart && !activeMember) {
    removeStorageItem(STORAGE_KEYS.ACTIVE_CART)
    removeStorageItem(STORAGE_KEYS.PENDING_CART)
    return
  }
  // The order of the spreads matters: fields that others stored survive, the current state
  // overrides its own, and the time is fresh.
  writeCart(STORAGE_KEYS.ACTIVE_CART, { ...readStoredFields(), ...state, updatedAt: Date.now() })
  // The separate entry has to go as well. `readPendingCart` turns to it when the stored cart says
  // null, so a cart that is no longer parked would come back.
  if (pendingCart) writeCart(STORAGE_KEYS.PENDING_CART, pendingCart)
  else removeStorageItem(STORAGE_KEYS.PENDING_CART)
}

function writeCart(key: string, cart: object): void {
  if (!writeStorageItem(key, JSON.stringify(cart))) console.error('[PosStore] Gagal menyimpan keranjang aktif:', key)
}

/**
 * A missing entry is an empty cart and no error. Valid JSON of the wrong kind, such as a list, is
 * logged and dropped like broken JSON.
 */
export function readActiveCart(): PlainRecord {
  try {
    const state: unknown = JSON.parse(readStorageItem(STORAGE_KEYS.ACTIVE_CART) ?? '{}')
    if (isPlainObject(state)) return state
    throw new Error('Format keranjang tersimpan tidak valid.')
  } catch (error) {
    console.error('[PosStore] Gagal memulihkan keranjang tersimpan:', error)
    return {}
  }
}

/** The parked cart that stands in the stored one, or by itself; earlier versions kept only its lines. */
export function readPendingCart(pendingCart: unknown): PlainRecord {
  const value = pendingCart ?? readStorageItem(STORAGE_KEYS.PENDING_CART)
  try {
    // The separate entry arrives as text, the nested cart as an object already.
    const parked: unknown = typeof value === 'string' ? JSON.parse(value) : value
    return Array.isArray(parked) ? { cart: parked } : toPlainRecord(parked)
  } catch (error) {
    console.error('[PosStore] Gagal memulihkan keranjang tersimpan:', error)
    return {}
  }
}

/**
 * Expects `cart` to be checked lines, while `parked` is still raw. Without a usable line there is
 * no parked cart, whatever else was stored.
 */
export function restorePendingCart(parked: PlainRecord, cart: CartItemData[]): PendingCart | null {
  if (cart.length === 0) return null
  return {
    time: typeof parked.time === 'string' ? parked.time : '',
    timestamp: toFiniteNumber(parked.timestamp, Date.now()),
    cart,
    ...(typeof parked.memberId === 'string' && { memberId: parked.memberId }),
    totals: areTotals(parked.totals) ? parked.totals : sumUp(cart),
  }
}

/** Whether a stored line can be sold; a line without a quantity counts as one piece. */
export function isCartItemData(value: unknown): boolean {
  if (!isPlainObject(value)) return false
  const { productId, id, name, qty } = value
  // Either id will do. A quantity of 0 fails, a missing one passes.
  const hasId = typeof productId === 'string' || typeof id === 'string'
  return hasId && typeof name === 'string' && (qty === undefined || toFiniteNumber(qty) > 0)
}

/** Start-up and other versions keep fields of their own in the stored cart. */
function readStoredFields(): PlainRecord {
  try {
    return toPlainRecord(JSON.parse(readStorageItem(STORAGE_KEYS.ACTIVE_CART) ?? '{}'))
  } catch (error) {
    console.warn('[PosStore] Data keranjang lama tidak dapat dipertahankan:', error)
    return {}
  }
}

function areTotals(value: unknown): value is PendingCart['totals'] {
  // `Number.isFinite` doesn't convert, so an amount stored as text fails too.
  return isPlainObject(value) && TOTALS.every((field) => Number.isFinite(value[field]))
}

function sumUp(cart: readonly CartItemData[]): PendingCart['totals'] {
  // Without a discount the three amounts are equal: 2 pieces at 5000 give 10,000 for each.
  const subtotal = sumBy(cart, (line) => line.subtotal)
  return {
    subtotal,
    totalQty: sumBy(cart, (line) => line.qty),
    totalItems: cart.length,
    discountAmount: 0,
    grandTotal: subtotal,
    finalTotal: subtotal,
  }
}

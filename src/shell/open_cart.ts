import { posStore } from '../store/live/cart_store.js'
import { pos } from '../store/state/pos.js'

export const EMPTY_CART = 'Keranjang belanja masih kosong! Silakan pilih produk terlebih dahulu.'

/** Whether a sale has been begun at this till. */
export function hasOpenCart(): boolean {
  return posStore.items.length > 0 || pos.cart.length > 0
}

import { formatDottedTime } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { toast } from '../../shell/notices/toast.js'
import { passesShiftGate } from '../../staff/session/shift_gate.js'
import type { PendingCart } from '../../store/disk/session_records.js'
import type { PosStore } from '../../store/live/cart_store.js'
import { pos } from '../../store/state/pos.js'
import { attachedMember, detachMemberFromCart, selectMemberForCart } from '../members/cart_member.js'
import { endTyping } from './cart_row_controls.js'
import { drawCart, drawParkedState } from './cart_view.js'

/** Sets the sale aside with its member, so that the next customer's points don't go to them. */
export function parkCart(cart: PosStore): void {
  if (cart.items.length === 0) {
    toast('Keranjang kosong, tidak ada transaksi untuk dipending.', 'warning')
    return
  }
  if (cart.pendingCart) {
    toast('Hanya 1 transaksi yang bisa dipending! Silakan Unpending terlebih dahulu.', 'warning')
    return
  }
  // After a power cut the cart may be one that was sold already, and only the active one is checked for that.
  if (cart.restored && !pos.loaded.has('sales')) {
    toast('Data penjualan masih dimuat. Coba pending lagi sebentar.', 'warning')
    return
  }
  if (!endTyping()) return
  const now = new Date()
  const member = attachedMember()
  setParked(cart, {
    time: formatDottedTime(now),
    timestamp: now.getTime(),
    cart: [...cart.items],
    totals: cart.getTotals(),
    ...(member && { memberId: member.id }),
  })
  cart.clearCart()
  detachMemberFromCart()
  drawCart(cart)
  toast('Transaksi berhasil dipending / diparkir.', 'info')
}

/** The lines come back whatever the stock is by now; the sale itself refuses what is no longer there. */
export function recallCart(cart: PosStore): void {
  const parked = cart.pendingCart ?? pos.pendingCart
  if (!parked) {
    toast('Tidak ada transaksi yang sedang dipending.', 'warning')
    return
  }
  if (cart.items.length > 0) {
    toast('Keranjang aktif harus di-void terlebih dahulu sebelum transaksi pending dikembalikan.', 'warning')
    return
  }
  if (!passesShiftGate()) return

  setParked(cart, null)
  cart.replaceItems(parked.cart)
  drawCart(cart)
  callGlobal('playBeepSfx')
  toast('Transaksi dipending berhasil dikembalikan ke keranjang.', 'info')
  // Last, so that the warning about a member who was switched off meanwhile stays on the screen.
  if (parked.memberId) selectMemberForCart(parked.memberId)
}

/** Only in memory: the parked cart is stored with the next change of the cart. */
function setParked(cart: PosStore, parked: PendingCart | null): void {
  cart.pendingCart = parked
  pos.pendingCart = parked
  drawParkedState(parked !== null)
}

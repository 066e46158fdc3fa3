import { formatRupiah, type SafeHtml } from '../../domain/index.js'
import { debounce } from '../../shell/debounce.js'
import { optional, setShown, setTone, writeText } from '../../shell/page_elements.js'
import { redrawRows } from '../../shell/redraw.js'
import { EMPTY_CART_HINTS } from '../../staff/session/till_state.js'
import { authStore } from '../../store/live/auth_store.js'
import { type PosStore, posStore } from '../../store/live/cart_store.js'
import { pos } from '../../store/state/pos.js'
import { emptyCart, renderCartRowsSafeHtml } from './cart_rows.js'

export const CART_BODY = 'pos-items-table-body'
export const PAY_BUTTONS = ['btn-main-pay-desktop', 'btn-main-pay-mobile']
export const PARK_BUTTONS = ['f4-pending-btn', 'f4-pending-btn-mob']

/** Who taps a product several times must not lose it under the finger, nor press what takes its place. */
const fitQuickProductsSoon = debounce(fitQuickProducts, 700)

/** Brings the whole till in line with the cart. Only what differs is touched, so a second call costs next to nothing. */
export function drawCart(cart: PosStore = posStore): void {
  const { items, selectedIndex } = cart
  drawTotals(cart)
  for (const button of PAY_BUTTONS.map(optional)) {
    // Without a shift the button is the way to one, and the shift's own code keeps its look.
    if (button && !button.classList.contains('btn-shift-closed')) button.dataset.state = items.length ? 'ready' : 'idle'
  }
  const body = optional(CART_BODY)
  if (body)
    redrawRows(body, items.length > 0 ? renderCartRowsSafeHtml(items, selectedIndex) : [renderEmptyCartSafeHtml()])
  if (items.length === 0) fitQuickProducts(cart)
  else fitQuickProductsSoon(cart)
}

/** Under the cart of a narrow screen, the quick products stay for as long as its lines leave them room. */
function fitQuickProducts({ items }: PosStore): void {
  const [tiles, body] = [optional('pos-quick-products-mob'), optional(CART_BODY)]
  if (!tiles || !body || matchMedia('(width >= 1024px)').matches) return
  setShown(tiles, true)
  setShown(tiles, items.length === 0 || body.scrollHeight <= body.clientHeight)
}

export function renderEmptyCartSafeHtml(): SafeHtml {
  const sessions = [pos, authStore]
  if (sessions.some(({ activeShift }) => activeShift?.status === 'OPEN')) return emptyCart(EMPTY_CART_HINTS.open)
  const isSignedIn = sessions.some(({ currentUser }) => currentUser?.nik || currentUser?.name)
  return emptyCart(EMPTY_CART_HINTS[isSignedIn ? 'shift-closed' : 'signed-out'])
}

/** In a long cart the line that was just scanned may lie out of sight. The page stays where it is beneath the finger. */
export function revealRow(index: number): void {
  const body = optional(CART_BODY)
  const row = body?.children[index]
  if (!body || !row) return
  const [frame, line] = [body.getBoundingClientRect(), row.getBoundingClientRect()]
  body.scrollTop += Math.max(0, line.bottom - frame.bottom) - Math.max(0, frame.top - line.top)
}

export function drawParkedState(isParked: boolean): void {
  for (const badge of ['pending-cart-badge', 'pending-cart-badge-desktop']) setShown(optional(badge), isParked)
  for (const button of PARK_BUTTONS) setTone(optional(button), isParked ? 'warn' : 'plain')
  writeText(optional('f4-pending-label'), isParked ? 'Unpending' : 'Pending')
  writeText(optional('f4-pending-label-mob'), isParked ? 'UNPENDING' : 'PENDING')
}

/** The wide and the narrow layout each have some of these places. */
function drawTotals(cart: PosStore): void {
  const { subtotal, discountAmount, itemPromoDiscount, taxAmount, grandTotal, totalItems, totalQty } = cart.getTotals()
  const write = (text: string | number, ...ids: string[]) => {
    for (const id of ids) writeText(optional(id), text)
  }
  // The lines cost their promotions less, and the discount beside it has those too.
  write(formatRupiah(subtotal + itemPromoDiscount), 'cart-subtotal-val', 'led-subtotal-amount')
  write(
    formatRupiah(discountAmount + itemPromoDiscount),
    'cart-discount-val',
    'led-discount-amount',
    'mobile-cart-discount-val',
  )
  write(formatRupiah(taxAmount), 'led-tax-amount')
  write(
    formatRupiah(grandTotal),
    'cart-grand-total-val',
    'led-total-amount',
    'pay-btn-total-desktop',
    'pay-btn-total-mobile',
  )
  write(totalQty, 'cart-item-count-badge')
  write(`${totalItems} item · ${totalQty} pcs`, 'led-items-count', 'mobile-cart-count-label')
  write(`· ${totalItems} item`, 'mobile-cart-header-count')
}

import { payButton } from '../cashier/cart/cart_cockpit_markup.js'
import { safeHtml } from '../domain/index.js'
import { button } from '../markup/controls.js'
import { badge } from '../markup/records.js'

/** What the cockpit beside the cart does on a wide screen, at the lower edge of a narrow one. */
export const tillBar = safeHtml`<div id="pos-mobile-bottom-bar">
  <div class="till-bar-figures">
    <output id="mobile-cart-count-label">0 item · 0 pcs</output>
    <output id="cart-grand-total-val" class="hidden">Rp 0</output>
    <span>Diskon <output id="mobile-cart-discount-val">Rp 0</output></span>
  </div>
  ${button(
    safeHtml`<span id="f4-pending-icon-mob" class="hidden"></span><span id="f4-pending-label-mob">Pending</span>
      ${badge('1', { id: 'pending-cart-badge', tone: 'warn', hidden: true })}`,
    { id: 'f4-pending-btn-mob', icon: 'pause', once: true },
  )}
  ${payButton('btn-main-pay-mobile')}
</div>`

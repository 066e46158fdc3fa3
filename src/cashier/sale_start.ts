/*
 * Connects checkout, store credit and members to the events that drive them. startSale belongs to
 * the start of the program and runs once, since each call subscribes to the cart anew.
 */
import { registerDialogOpener } from '../shell/dialog_openers.js'
import { onOverlayHidden } from '../shell/overlays.js'
import { ignoreDoublePress } from '../shell/page_elements.js'
import { posStore } from '../store/live/cart_store.js'
import { CHECKOUT } from './checkout/checkout_view.js'
import { checkoutModalWidget } from './checkout/checkout_widget.js'
import { payOnEnter } from './checkout/pay.js'
import { velKasbonModalWidget } from './kasbon/kasbon_dialog.js'
import { checkMemberUrlHash } from './members/member_dialog.js'

/** The listeners and openers of checkout, store credit and members. */
export function startSale(): void {
  payOnEnter()
  ignoreDoublePress('modal-receipt')
  posStore.subscribe(() => checkoutModalWidget.followCart())
  // Tied to the hiding of the overlay and not to a button, so the approval ends whichever way the
  // checkout closes.
  onOverlayHidden(CHECKOUT, () => checkoutModalWidget.endKasbonApproval())
  registerDialogOpener('vel-modal-kasbon', (supervisorAuthorized) =>
    velKasbonModalWidget.openModal({ supervisorAuthorized }),
  )
  window.addEventListener('hashchange', checkMemberUrlHash)
}

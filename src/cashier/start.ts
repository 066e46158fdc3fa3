import { registerDialogOpener } from '../shell/dialogs/dialog_openers.js'
import { closeModal, isShown, onOverlayHidden, onOverlayOpened } from '../shell/dialogs/overlays.js'
import { posStore } from '../store/live/cart_store.js'
import { cartCockpit } from './cart/cart_cockpit.js'
import { posScreen } from './cart/pos_screen.js'
import { CHECKOUT } from './checkout/checkout_view.js'
import { checkoutModalWidget } from './checkout/checkout_widget.js'
import { ignoreClicksWhileSaving, payOnEnter } from './checkout/pay.js'
import { velKasbonModalWidget } from './kasbon/kasbon_dialog.js'
import { MEMBER_DIALOG, onMemberChanged } from './members/cart_member.js'
import { checkMemberUrlHash, emptyMemberLists } from './members/member_dialog.js'
import { scannerModalWidget } from './scanner/scanner_widget.js'
import { productGrid } from './search/product_grid.js'

/**
 * What was looked up for the cart, and the closing that it held up. Below its payment they would cover the till when the
 * next customer's goods are scanned.
 */
const ENDED_BY_PAYMENT = ['modal-find-product', 'pos-quick-fav-modal', MEMBER_DIALOG, 'vel-modal-klerk']

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startCashier(): void {
  productGrid.mount()
  cartCockpit.mount()
  scannerModalWidget.mount()
  posScreen.mount()

  payOnEnter()
  ignoreClicksWhileSaving()
  posStore.subscribe(() => checkoutModalWidget.followCart())
  onMemberChanged(() => checkoutModalWidget.followMember())
  onOverlayOpened(CHECKOUT, () => ENDED_BY_PAYMENT.filter(isShown).forEach(closeModal))
  const followPayment = () => {
    posStore.isBeingPaid = isShown(CHECKOUT)
  }
  onOverlayOpened(CHECKOUT, followPayment)
  onOverlayHidden(CHECKOUT, followPayment)
  onOverlayHidden(CHECKOUT, () => checkoutModalWidget.endKasbonApproval())
  onOverlayHidden(MEMBER_DIALOG, emptyMemberLists)
  onOverlayHidden('vel-modal-kasbon', () => velKasbonModalWidget.leavePayPanel())
  registerDialogOpener('vel-modal-kasbon', (supervisorAuthorized) =>
    velKasbonModalWidget.openModal({ supervisorAuthorized }),
  )
  window.addEventListener('hashchange', checkMemberUrlHash)
}

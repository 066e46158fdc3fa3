/*
 * Gathers the checkout's functions under the names by which they are called globally. Most entries
 * pass their argument on to the one shared widget, so fields and buttons act on the same payment.
 */
import { readText } from '../../shell/page_elements.js'
import { CheckoutModalWidget, checkoutModalWidget as checkout } from './checkout_widget.js'
import { closeCheckoutModal, copyTransferAccount, openCheckoutModal, processPayment } from './pay.js'

export const checkoutGlobals = {
  CheckoutModalWidget,
  checkoutModalWidget: checkout,
  openCheckoutModal,
  closeCheckoutModal,
  processPayment,
  copyTransferAccount,
  // Wrapped in arrow functions so that the method is called on the widget and keeps its `this`.
  onCashInputChange: (value: string) => checkout.setTender(value),
  setQuickCash: (key: string | number) => checkout.setQuickCash(key),
  updateChangeDisplay: () => checkout.updateChangeDisplay(),
  selectPaymentMethod: (method: string) => checkout.setPaymentMethod(method),
  setKasbonDueDays: (days: number) => checkout.setKasbonDueDays(days),
  onKasbonDpChange: (value: string) => checkout.setKasbonDp(value),
  selectEdcBank: (bank: string) => checkout.selectEdcBank(bank),
  switchEdcTransferMode: (mode: string) => checkout.switchEdcTransferMode(mode),
  setQuickRedeemPoints: (points: string | number) => checkout.setQuickRedeemPoints(points),
  // Takes either the field or a plain value; called without an argument, it redeems 0 points.
  onPointsRedeemChange: (points: HTMLElement | string | number = 0) =>
    checkout.setQuickRedeemPoints(points instanceof HTMLElement ? readText(points) : points),
  // Sets the widget's property directly, with no further method call here.
  onCustomEdcBankInput(field: HTMLElement): void {
    checkout.customEdcBank = readText(field)
  },
  onEdcRefInput(field: HTMLElement): void {
    checkout.edcRefNumber = readText(field)
  },
}

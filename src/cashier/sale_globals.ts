/*
 * Maps flat names to the code of checkout, receipts, store credit and members. The entries hold
 * next to no logic: they pass their arguments on, and a few read the text of a field first. What a
 * sale or a payment is made of stays in the checkout and store-credit widgets. The receipt entries
 * are the same functions as in receiptGlobals, so a renamed one concerns both objects.
 */
import { readText } from '../shell/page_elements.js'
import { CheckoutModalWidget, checkoutModalWidget as checkout } from './checkout/checkout_widget.js'
import { closeCheckoutModal, copyTransferAccount, openCheckoutModal, processPayment } from './checkout/pay.js'
import { velKasbonModalWidget as ledger, VelKasbonModalWidget } from './kasbon/kasbon_dialog.js'
import { detachMemberFromCart, selectMemberForCart } from './members/cart_member.js'
import { syncSingleMemberToCloud } from './members/member_cloud.js'
import * as members from './members/member_dialog.js'
import * as receipts from './receipt/receipt_dialog.js'
import { buildWhatsAppReceiptText, sendReceiptToWhatsApp } from './receipt/whatsapp_receipt.js'
import { normalizeWhatsAppPhone } from './receipt/whatsapp_text.js'

/** The published names from the pay button on: checkout, receipt, store credit and members. */
export const saleGlobals = {
  CheckoutModalWidget,
  checkoutModalWidget: checkout,
  openCheckoutModal,
  closeCheckoutModal,
  processPayment,
  copyTransferAccount,
  // This arrow and those below call the method on its widget. A bare reference such as
  // checkout.setTender would lose its this.
  onCashInputChange: (value: string) => checkout.setTender(value),
  setQuickCash: (key: string | number) => checkout.setQuickCash(key),
  updateChangeDisplay: () => checkout.updateChangeDisplay(),
  selectPaymentMethod: (method: string) => checkout.setPaymentMethod(method),
  setKasbonDueDays: (days: number) => checkout.setKasbonDueDays(days),
  onKasbonDpChange: (value: string) => checkout.setKasbonDp(value),
  selectEdcBank: (bank: string) => checkout.selectEdcBank(bank),
  switchEdcTransferMode: (mode: string) => checkout.switchEdcTransferMode(mode),
  // Ends in the same method as onPointsRedeemChange, so a quick choice and a typed number are
  // treated alike.
  setQuickRedeemPoints: (points: string | number) => checkout.setQuickRedeemPoints(points),
  // Takes the field itself or a ready value. An element is read first, and a call without an
  // argument passes 0 points.
  onPointsRedeemChange: (points: HTMLElement | string | number = 0) =>
    checkout.setQuickRedeemPoints(points instanceof HTMLElement ? readText(points) : points),
  // Expects the element and not its value, and stores the text that it holds at the time of the
  // call.
  onCustomEdcBankInput(field: HTMLElement): void {
    checkout.customEdcBank = readText(field)
  },
  onEdcRefInput(field: HTMLElement): void {
    checkout.edcRefNumber = readText(field)
  },

  openReceiptModal: receipts.openReceiptModal,
  openReceiptModalById: receipts.openReceiptModalById,
  reprintTransactionById: receipts.reprintTransactionById,
  renderReceiptHtml: receipts.renderReceiptHtml,
  preparePrintableReceipt: receipts.preparePrintableReceipt,
  printReceipt: receipts.printReceipt,
  printReceiptSystem: receipts.printReceiptSystem,
  findTransactionFlexible: receipts.findTransactionFlexible,
  buildWhatsAppReceiptText,
  normalizeWhatsAppPhone,
  sendReceiptToWhatsApp,

  VelKasbonModalWidget,
  velKasbonModalWidget: ledger,
  // startSale registers an opener for the same dialog, which passes supervisorAuthorized in the
  // same form.
  openVelKasbonModal: (options?: { supervisorAuthorized?: boolean }) => ledger.openModal(options),
  setVelKasbonFilter: (filter: string) => ledger.setFilter(filter),
  setVelKasbonSearch: (text: string) => ledger.setSearch(text),
  renderVelKasbonModal: () => ledger.render(),
  openVelKasbonPayPanel: (kasbonId: string) => ledger.openPayPanel(kasbonId),
  closeVelKasbonPayPanel: () => ledger.closePayPanel(),
  setVelKasbonPayFull: () => ledger.setPayFullAmount(),
  // Takes no id, so the debt has to be chosen beforehand with openVelKasbonPayPanel.
  submitVelKasbonPayment: () => ledger.submitPayment(),
  sendVelKasbonWhatsApp: (kasbonId: string) => ledger.sendWhatsApp(kasbonId),
  // Takes the id of the sale, while the pay panel and the WhatsApp message take that of the debt.
  printVelKasbonReceipt: (saleId: string) => ledger.printReceipt(saleId),

  MemberModalWidget: members.MemberModalWidget,
  memberModalWidget: members.memberModalWidget,
  openMemberModal: members.openMemberModal,
  switchMemberTab: members.switchMemberTab,
  renderMemberSearchResults: members.renderMemberSearchResults,
  renderAllMembersTable: members.renderAllMembersTable,
  handleRegisterMember: members.handleRegisterMember,
  fetchMembersFromCloud: members.fetchMembersFromCloud,
  checkMemberUrlHash: members.checkMemberUrlHash,
  selectMemberForCart,
  detachMemberFromCart,
  syncSingleMemberToCloud,
}

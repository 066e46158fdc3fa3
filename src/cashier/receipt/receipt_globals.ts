/*
 * Gathers the functions of the receipt dialog and of WhatsApp sending in one object. The entries
 * are direct references, so a call through the object is the same as a call of the imported
 * function.
 */
import * as receipts from './receipt_dialog.js'
import { buildWhatsAppReceiptText, sendReceiptToWhatsApp } from './whatsapp_receipt.js'
import { normalizeWhatsAppPhone } from './whatsapp_text.js'

export const receiptGlobals = {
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
}

/*
 * Shows a sale as a receipt in a dialog, hands it to the printer and looks up stored sales by
 * number. A sale to be shown goes through completeReceipt before it becomes markup, and that one
 * markup fills both the paper on the screen and the print page. The functions share
 * pos.lastCompletedTransaction: opening a receipt sets it, and printing without an argument reads
 * it.
 */
import { attempt } from '../../attempt.js'
import { type SafeHtml, safeHtml, type TransactionRecord } from '../../domain/index.js'
import { fillPrintPage, openPrintPage } from '../../printing/print_page.js'
import { printerService } from '../../printing/printer_service.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import { byId, renderInto, setShown, writeFields, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { completeReceipt } from './complete_receipt.js'
import { type ReceiptData, toTransactionReceiptData } from './receipt_data.js'
import { receiptMarkup } from './receipt_markup.js'

/** Receipt data, a stored sale, or the sample of a preview. */
type Sale = object | null | undefined

export function renderReceiptSafeHtml(sale?: Sale): SafeHtml {
  return sale ? receiptMarkup(completeReceipt(sale)) : safeHtml``
}

export function renderReceiptHtml(sale?: Sale): string {
  return renderReceiptSafeHtml(sale).html
}

export function openReceiptModal(given?: Sale): void {
  // Without an argument the last completed sale comes first, then the first entry of
  // pos.transactions. With neither, nothing is opened or changed.
  const sale = given ?? pos.lastCompletedTransaction ?? pos.transactions[0]
  if (!sale) return
  // The buttons below the paper act on the last sale.
  pos.lastCompletedTransaction = sale
  const receipt = completeReceipt(sale)
  const markup = receiptMarkup(receipt)
  const paper = byId('thermal-receipt-content')
  paper.className = `thermal-receipt ${pos.settings.paperWidth === '80mm' ? 'width-80' : 'width-58'}`
  renderInto(paper, markup)
  // With the print page filled here, printReceiptSystem can be called without a sale and still
  // print this receipt.
  fillPrintPage(markup)
  showRecipient(receipt)
  openModal('modal-receipt')
  // An element without layout can't be scrolled, so this waits until the dialog is open.
  byId('modal-receipt-scroll').scrollTop = 0
}

export function openReceiptModalById(id: string): void {
  const sale = findSale(id)
  if (sale) openReceiptModal(sale)
}

export function reprintTransactionById(id: string): void {
  const sale = findSale(id)
  if (sale) printReceipt(sale)
}

/** Prints the sale, by default the one on the screen. Doesn't wait: the print job tells its own outcome. */
export function printReceipt(given?: Sale, isAuto = false): boolean {
  const last = pos.lastCompletedTransaction
  const sale = given ?? (last && toTransactionReceiptData(last))
  if (!sale) return false
  void attempt('[Print] printerService.printReceiptUniversal error:', () =>
    printerService.printReceiptUniversal(sale, isAuto),
  )
  // True means that a sale was found and handed over, not that it has been printed.
  return true
}

export function preparePrintableReceipt(sale?: Sale): void {
  if (sale) fillPrintPage(renderReceiptSafeHtml(sale))
}

export function printReceiptSystem(sale?: Sale): void {
  preparePrintableReceipt(sale)
  openPrintPage()
}

export function findSale(key: string): TransactionRecord | undefined {
  // Without the check for an empty key, a sale with an empty invoiceNumber would match it.
  return key ? pos.transactions.find(({ id, invoiceNumber }) => id === key || invoiceNumber === key) : undefined
}

/** The first sale with this text in its number. */
export function findTransactionFlexible(query: string): TransactionRecord | null {
  const part = query.trim().toLowerCase()
  const hasPart = (number: string) => number !== '' && number.toLowerCase().includes(part)
  return pos.transactions.find(({ id, invoiceNumber }) => hasPart(id) || hasPart(invoiceNumber)) ?? null
}

/**
 * Prefills the number that sendReceiptToWhatsApp falls back to. Without a member's phone the field
 * is emptied, so the previous customer's number doesn't stay there.
 */
function showRecipient({ memberName, memberPhone }: ReceiptData): void {
  const owner = memberName ? `Member: ${memberName}` : 'Otomatis Nomor Member'
  writeFields({ 'receipt-wa-phone': memberPhone ?? '' })
  writeText('receipt-wa-member-badge', memberPhone ? owner : '')
  setShown('receipt-wa-member-badge', memberPhone !== null)
}

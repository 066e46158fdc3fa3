/*
 * Sends the chosen labels to the thermal printer or to the system's print dialog.
 * `executePrintLabels` and `executePrintLabelsBluetooth` choose between the two, by driver mode
 * and connection, and the system and native functions do the work. Products, copies and mode are
 * read from the selection and the dialog at the time of the call. With nothing selected, either
 * way ends in a warning.
 */
import { sanitizeStoreName } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import { whileBusy } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { fillPrintPage, openPrintPage } from '../print_page.js'
import { printerService } from '../printer_service.js'
import { labelChoice, readLabelCopies } from './label_dialog.js'
import { getSelectedProductsList } from './label_selection.js'
import { labelMarkup, labelSheet } from './label_sheet.js'

const NOTHING_CHOSEN =
  'Harap pilih minimal 1 produk untuk dicetak!\n\nAnda dapat mencentang produk pada tabel katalog atau klik Pilih Semua.'

/** Lets the page lay the sheet out before the dialog takes its picture. */
const LAYOUT_MS = 50

export function generateSingleLabelHtml(product: object | null | undefined, mode: string = labelChoice.mode): string {
  // Without a product the result is an empty string; any mode but 'sticker' gives a shelf label.
  return product ? labelMarkup(product, mode === 'sticker' ? 'sticker' : 'shelf', storeName()).html : ''
}

export function preparePrintableLabels(): void {
  const products = getSelectedProductsList()
  // Leaves the print page as it was instead of filling it with an empty sheet.
  if (products.length === 0) return
  const sheet = labelSheet(products, { ...labelChoice, copies: readLabelCopies(), storeName: storeName() })
  // The second class carries the format, for example `print-format-a4-grid`, so the styles can fit
  // the paper.
  fillPrintPage(sheet, ['print-label-mode', `print-format-${labelChoice.format}`])
}

export function executePrintLabelsSystem(): void {
  if (!requireSelection()) return
  preparePrintableLabels()
  setTimeout(openPrintPage, LAYOUT_MS)
}

/** Straight to the thermal printer, on the paper of its settings: the sheet's format plays no part. */
export async function executePrintLabelsNativeFast(): Promise<void> {
  if (!requireSelection()) return
  // While the button is busy a second press is dropped, so the labels aren't printed twice.
  await whileBusy('btn-print-labels-bluetooth', 'Mencetak...', () =>
    printerService.printLabelsNativeFast(getSelectedProductsList(), readLabelCopies(), labelChoice.mode),
  )
}

export async function executePrintLabelsBluetooth(): Promise<void> {
  // Only the 'system' mode leads to the dialog here; every other mode goes to the printer,
  // connected or not.
  if (printerService.getDriverMode() === 'system') executePrintLabelsSystem()
  else await executePrintLabelsNativeFast()
}

export async function executePrintLabels(): Promise<void> {
  // These two modes go to the printer without a look at the connection. In other modes a
  // connection decides, yet 'system' still ends in the dialog, since the function called next
  // checks for it again.
  const isDirect = ['webusb', 'bluetooth'].includes(printerService.getDriverMode())
  if (isDirect || printerService.isBluetoothConnected() || printerService.isUsbConnected())
    await executePrintLabelsBluetooth()
  else executePrintLabelsSystem()
}

function requireSelection(): boolean {
  const hasProducts = getSelectedProductsList().length > 0
  if (!hasProducts) toast(NOTHING_CHOSEN, 'warning')
  return hasProducts
}

function storeName(): string {
  return sanitizeStoreName(pos.settings.storeName, 'TOKO KASIR')
}

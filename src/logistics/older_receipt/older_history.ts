/*
 * Lists the saved receipts, shows one in detail and prints it. The list is filtered from
 * pos.lpbRecords on each drawing, and the detail remembers its receipt's id so that a later print
 * without an id can find it. Printing goes either to a browser window or to the printer service,
 * depending on the shop's printer setting.
 */
import type { LpbRecord } from '../../domain/index.js'
import { printerService } from '../../printing/printer_service.js'
import { closeModal, isShown, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, readText, renderInto, writeText } from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import { withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { printSlip } from '../common/slip_window.js'
import { PRINT_COSTS } from '../receipt/receipt_history.js'
import { receiptDetail, receiptProof, receivedAt } from './detail_markup.js'
import { historyRows } from './older_markup.js'
import { filterReceipts } from './older_rules.js'

const DETAIL_DIALOG = 'modal-lpb-detail'

/**
 * Stays set after the detail is closed, so printing without an id still means the receipt shown
 * last.
 */
export let currentLpbDetailId: string | null = null

export function renderLpbHistoryTable(): void {
  // Lower-cased here for the comparison, which is why the message for an empty list also quotes
  // the name in small letters.
  const supplier = readText('lpb-filter-supplier').toLowerCase()
  const filter = { supplier, from: readText('lpb-filter-date-from'), to: readText('lpb-filter-date-to') }
  const receipts = filterReceipts(pos.lpbRecords, filter)
  drawInPortions(byId('lpb-history-table-body'), receipts, (portion) => historyRows(portion, supplier))
}

export function showLpbDetailModal(lpbId: string): void {
  const receipt = pos.lpbRecords.find(({ id }) => id === lpbId)
  // An unknown id changes nothing: a detail that is already open keeps its content and its
  // remembered id.
  if (!receipt) return
  currentLpbDetailId = lpbId
  writeText('lpb-detail-title', `Detail LPB: ${lpbId}`)
  writeText(
    'lpb-detail-subtitle',
    [receipt.supplierName, receivedAt(receipt), receipt.paymentType || 'TUNAI'].join(' | '),
  )
  renderInto('lpb-detail-body', receiptDetail(receipt))
  openModal(DETAIL_DIALOG)
}

export function closeLpbDetailModal(): void {
  // Makes closing harmless when the detail isn't open.
  if (isShown(DETAIL_DIALOG)) closeModal(DETAIL_DIALOG)
}

export async function printLpbDocument(lpbId: string | null = null): Promise<void> {
  // An id passed in wins over the remembered one. With neither, nothing matches and the warning
  // appears.
  const receipt = pos.lpbRecords.find(({ id }) => id === (lpbId || currentLpbDetailId))
  if (!receipt) toast('Data dokumen LPB tidak ditemukan untuk dicetak!', 'warning')
  else await withRight(PRINT_COSTS, () => printProof(receipt))
}

/**
 * Asks for no right itself, although both ways print costs. printLpbDocument asks through
 * PRINT_COSTS, and a save has passed its own check before it prints.
 */
export function printProof(receipt: LpbRecord): void {
  const storeName = pos.settings.storeName || 'VELMORAN DUZUD'
  if (pos.settings.printerDriverMode === 'system') {
    printSlip({ title: `LPB - ${receipt.id}`, body: receiptProof(receipt, storeName), failure: 'Gagal cetak LPB' })
  } else {
    // Not awaited, so the caller goes on before the slip is out. The status falls back to the
    // payment type and then to LUNAS.
    void printerService.printLpbReceiptUniversal({
      storeName,
      invoiceNumber: receipt.id,
      date: receivedAt(receipt),
      supplierName: receipt.supplierName,
      receivedBy: receipt.operator || 'Admin',
      items: receipt.items,
      totalValue: receipt.totalValue,
      paymentStatus: receipt.paymentStatus || receipt.paymentType || 'LUNAS',
      note: receipt.note,
    })
  }
}

/*
 * Runs the goods receipt dialog from opening to saving or cancelling. Lines gather in
 * shared.velLpbDraft, while the header stays in the page fields until a save reads it. A save
 * first closes the pending line, then hands header and lines to saveReceipt, and clears the form,
 * prints and shows the history after that has succeeded. The draft has to be changed before
 * beginReceipt, which redraws the table but leaves the lines alone.
 */
import {
  formatDateIso,
  formatDottedTime,
  generateScopedDocumentId,
  isCancelledRecord,
  resolveActiveTerminalSlot,
  resolveCurrentStoreId,
  TERMINAL_SLOTS,
} from '../../domain/index.js'
import { printerService } from '../../printing/printer_service.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { closeVelModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { readText, selectTab, writeFields } from '../../shell/page_elements.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { ensureStoreScopedId } from '../../store/state/scoped_ids.js'
import { refreshVelSupplierDatalist } from '../common/suppliers.js'
import { closeSearch, isSearchSettled } from '../search/catalog_search.js'
import { shared, withSharedFields } from '../shared_fields.js'
import { addLpbItemFromSearch, clearPendingLine, removeVelLpbItem, renderVelLpbDraftTable } from './draft_form.js'
import { itemOf, withoutLines } from './draft_rules.js'
import { hearOfVoids } from './goods_origin.js'
import { printVelLpbReceiptById, RECEIPT_DIALOG, renderVelLpbHistory, toggleVelLpbDetail } from './receipt_history.js'
import { COUNTED_SINCE, isSameInvoice, type ReceiptHeader, UNNAMED_SUPPLIER, unusedId } from './receipt_rules.js'
import { executeVoidVelLpb, voidVelLpb } from './receipt_void.js'
import { receiptSave, saveReceipt } from './save_receipt.js'

export const RECEIVE_GOODS: Guard = {
  action: 'STOCK_MUTATION',
  prompt: 'Otorisasi Penerimaan Barang (LPB Faktur Supplier)',
  refusal: 'Akses ditolak: penerimaan barang (LPB) memerlukan otorisasi Pejabat Toko.',
}

/** An unsaved receipt stays as it was left. */
export function initVelLpbModal(): void {
  hearOfVoids()
  switchVelLpbTab('form')
  closeSearch('lpb')
  refreshVelSupplierDatalist()
  renderVelLpbDraftTable()
}

/** "Batal" ends the receipt, with all that was entered for it. */
async function cancelVelLpb(): Promise<void> {
  const { length } = shared.velLpbDraft
  // An empty draft is dropped without a question, even if header fields have been filled in; those
  // are cleared all the same.
  const isMeant =
    length === 0 ||
    (await showAppConfirmDialog({
      title: 'Buang faktur ini?',
      message: `${length} produk yang sudah dimasukkan akan dihapus dari faktur.`,
      confirmLabel: 'Ya, buang',
      variant: 'danger',
    }))
  if (!isMeant) return
  shared.velLpbDraft = []
  beginReceipt()
  closeVelModal(RECEIPT_DIALOG)
}

/**
 * Resets the header fields and the pending line but not shared.velLpbDraft, so a caller settles
 * the draft first.
 */
function beginReceipt(): void {
  writeFields({ 'lpb-invoice-no': '', 'lpb-supplier-name': '', 'lpb-note-input': '', 'lpb-payment-type': 'TUNAI' })
  clearPendingLine()
  renderVelLpbDraftTable()
}

/**
 * A tab name other than 'form' opens the history. The tab is selected first because
 * renderVelLpbHistory returns early unless the history is the selected one.
 */
function switchVelLpbTab(tab = 'form'): void {
  selectTab('lpb', tab === 'form' ? 'form' : 'history')
  renderVelLpbHistory()
}

/**
 * While the product search is unsettled the press does nothing, and no authorisation is asked for.
 */
export async function saveVelLpb(): Promise<void> {
  if (isSearchSettled('lpb')) await withRight(RECEIVE_GOODS, executeSaveVelLpb)
}

async function executeSaveVelLpb(): Promise<void> {
  // This stands before the pending line is added, so a second press during a save cannot change
  // the draft.
  if (receiptSave.isRunning) return
  // Saved without a line that was picked and refused, the receipt would lack goods that have come.
  if (shared.selectedLpbProduct && !addLpbItemFromSearch()) return
  // Kept for the whole save: the same lines are booked and later taken out of the draft.
  const lines = shared.velLpbDraft
  if (lines.length === 0) return toast('Faktur penerimaan masih kosong! Tambahkan minimal 1 produk.', 'warning')

  // One Date serves date, time and createdAt, so the three cannot fall on different sides of
  // midnight.
  const header = readHeader(new Date())
  const { invoiceNo, supplierName, paymentType, note } = header
  const saved = await saveReceipt({
    header,
    items: lines.map(itemOf),
    movementNote: `LPB Faktur #${invoiceNo} (${supplierName}) [${note ? `${paymentType} - ${note}` : paymentType}]`,
    // saveReceipt calls this before asking about the origin and again while booking, so it reads
    // pos.lpbRecords afresh both times. Undefined means the invoice is already entered; an id held
    // by a different invoice gets a number behind it, "-2" first.
    freeId: () => (isInvoiceEntered(header) ? undefined : unusedId(header.id, pos.lpbRecords)),
  })
  // After a refusal the draft and the fields stay, so the user can correct them and save again.
  if (!saved) return

  const { receipt, isCounted } = saved
  const stock = isCounted ? COUNTED_SINCE : `Stok +${receipt.totalQty} item bertambah.`
  const tell = (done: string) => toast(`Faktur LPB #${invoiceNo} (${paymentType}) ${done}! ${stock}`, 'success', 3000)
  tell('Disimpan')
  // Printing is not awaited: the receipt is already stored, and a slow printer must not hold up
  // the next one. The second notice comes when the print reports success.
  void printerService.printLpbReceiptUniversal(receipt, true).then((isSent) => isSent && tell('Disimpan & Dicetak'))
  // Reads the draft anew instead of emptying it, as lines may have been added while the save was
  // awaited.
  shared.velLpbDraft = withoutLines(shared.velLpbDraft, lines)
  beginReceipt()
  switchVelLpbTab('history')
}

function readHeader(now: Date): ReceiptHeader {
  const storeId = resolveCurrentStoreId(pos.settings.storeId)
  const typed = readText('lpb-invoice-no')
  const slot = resolveActiveTerminalSlot(pos)
  // A typed "inv-77" and a typed "77" both become "INV-77". An empty field gets a generated
  // number, which is already made with the terminal slot.
  const invoiceNo = typed ? `INV-${typed.replace(/^INV-/i, '')}` : generateScopedDocumentId('INV', storeId, slot)
  const key = ensureStoreScopedId(pos, invoiceNo, 'INV', storeId)
  return {
    // Two tills may enter one number before they hear of each other, and one id would be one row in the backend.
    id: typed && slot !== TERMINAL_SLOTS.K1 ? key.replace(`${storeId}-`, `${storeId}-${slot}-`) : key,
    invoiceNo,
    storeId,
    supplierName: readText('lpb-supplier-name') || UNNAMED_SUPPLIER,
    date: formatDateIso(now),
    time: formatDottedTime(now),
    operator: pos.currentUser?.name || 'Admin Toko',
    paymentType: readText('lpb-payment-type').toUpperCase() || 'TUNAI',
    note: readText('lpb-note-input'),
    createdAt: now.toISOString(),
  }
}

/** A cancelled receipt gives its number back, so that the delivery can be entered anew. */
function isInvoiceEntered(header: ReceiptHeader): boolean {
  const { storeId } = header
  // A stored receipt without a store counts as one of this store, so it still blocks a second
  // entry of its number.
  return pos.lpbRecords.some(
    (stored) => !isCancelledRecord(stored) && (stored.storeId || storeId) === storeId && isSameInvoice(stored, header),
  )
}

export const receiptOperations = {
  initVelLpbModal,
  cancelVelLpb,
  renderVelLpbDraftTable,
  addLpbItemFromSearch,
  removeVelLpbItem,
  switchVelLpbTab,
  renderVelLpbHistory,
  toggleVelLpbDetail,
  printVelLpbReceiptById,
  voidVelLpb,
  saveVelLpb,
  executeSaveVelLpb,
}

/** The goods receipt as one object. */
export class LpbReceivingManager {
  readonly executeVoidVelLpb = executeVoidVelLpb

  constructor() {
    withSharedFields(Object.assign(this, receiptOperations))
  }
}

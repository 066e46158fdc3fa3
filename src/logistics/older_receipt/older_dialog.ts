/*
 * Runs the older goods receipt dialog: opening it, its three tabs, its scans and the save. The
 * draft lines live in older_draft, the chosen article in the form's own fields, and the receipts
 * in pos; this module ties them together. A save reads the header, adds a line that is still
 * pending, hands everything to saveReceipt and, once that succeeds, clears the form and shows the
 * history. startOlderReceipt has to run once before scans and the registered openers work.
 */
import {
  type EmployeeRecord,
  formatRupiah,
  generateScopedDocumentId,
  resolveActiveTerminalSlot,
} from '../../domain/index.js'
import { registerDialogOpener } from '../../shell/dialogs/dialog_openers.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { focusOnOpening, readText, selectedTab, selectTab, warn, writeFields } from '../../shell/page_elements.js'
import { hasRight, withRight } from '../../shell/rights.js'
import { onScan } from '../../shell/scans/enter_code.js'
import { pos } from '../../store/state/pos.js'
import { type DocumentStamp, olderStamp } from '../common/document_stamp.js'
import { suggestSuppliers } from '../common/suppliers.js'
import { hearOfVoids } from '../receipt/goods_origin.js'
import { RECEIVE_GOODS } from '../receipt/receipt_dialog.js'
import type { ReceiptHeader } from '../receipt/receipt_rules.js'
import { receiptSave, saveReceipt } from '../receipt/save_receipt.js'
import { populateMutationProductSelect, renderMutationHistoryTable } from '../waste/older_damage_form.js'
import { activeLpbDraft, addLpbDraftItem, emptyDraft, removeLpbDraftItem, renderLpbDraftTable } from './older_draft.js'
import {
  closeLpbDetailModal,
  printLpbDocument,
  printProof,
  renderLpbHistoryTable,
  showLpbDetailModal,
} from './older_history.js'
import {
  CHOSEN_ID,
  clearLpbProductSelection,
  handleLpbBarcodeDetected,
  handleLpbProductSearchInput,
  handleLpbProductSearchKeyDown,
  handleLpbShowAllProducts,
  hideSuggestionsOnClickBeside,
  renderLpbProductSuggestions,
  SEARCH,
  selectLpbProduct,
} from './product_choice.js'

export const MUTATION_DIALOG = 'modal-mutations'
const SUPPLIER = 'legacy-lpb-supplier-name'
const NOT_ALLOWED = 'Akses ditolak: penyimpanan LPB memerlukan otorisasi Pejabat Toko.'
/**
 * These numbers are passed to selectTab as text, so they have to match the tab names in the page.
 */
const [FORM_TAB, HISTORY_TAB, DAMAGE_TAB] = [1, 2, 3]

export function startOlderReceipt(): void {
  registerDialogOpener(MUTATION_DIALOG, executeOpenMutationModal)
  registerDialogOpener(`${MUTATION_DIALOG}-waste`, () => {
    executeOpenMutationModal()
    // Must come after the opening, which selects the form tab itself.
    switchLpbTab(DAMAGE_TAB)
  })
  hideSuggestionsOnClickBeside()
  // Scans count on the form tab alone. With an article already chosen, its line is added first and
  // the new code is taken afterwards; if that line is refused, the new code is dropped, so the
  // user can correct the entry without losing it.
  onScan(MUTATION_DIALOG, (code) => {
    const isFormShown = selectedTab('older-lpb') === String(FORM_TAB)
    if (isFormShown && (!readText(CHOSEN_ID) || addLpbDraftItem())) handleLpbBarcodeDetected(code)
  })
}

/**
 * Asks for the right and then opens. executeOpenMutationModal holds no check of its own.
 */
function openMutationModal(): Promise<void> {
  const prompt = 'Otorisasi Penerimaan Barang (LPB) / Mutasi Stok (Khusus Pejabat Toko)'
  return withRight({ action: 'STOCK_MUTATION', prompt }, executeOpenMutationModal)
}

/**
 * Starts from a blank form each time: the draft and the chosen article are cleared and the lists
 * refilled before the dialog shows. Lines that weren't saved are lost on reopening. The focus is
 * requested last, when the dialog is open.
 */
function executeOpenMutationModal(): void {
  hearOfVoids()
  emptyDraft()
  clearLpbProductSelection()
  refreshLpbSupplierList()
  populateMutationProductSelect()
  renderMutationHistoryTable()
  switchLpbTab(FORM_TAB)
  openModal(MUTATION_DIALOG)
  focusOnOpening(SEARCH)
}

/**
 * The history is drawn when its tab is selected, so it includes receipts added since the last
 * visit.
 */
function switchLpbTab(tab: number): void {
  selectTab('older-lpb', String(tab))
  if (tab === HISTORY_TAB) renderLpbHistoryTable()
}

function refreshLpbSupplierList(): void {
  suggestSuppliers('lpb-suppliers-list', pos.lpbRecords)
}

/**
 * Passes the approver on, so that the receipt can carry that person's name instead of the
 * signed-in user's.
 */
function processSaveLpbDocument(print = false): Promise<void> {
  return withRight({ ...RECEIVE_GOODS, refusal: NOT_ALLOWED }, (approver) => executeSaveLpbDocument(print, approver))
}

async function executeSaveLpbDocument(print = false, approver: EmployeeRecord | null = null): Promise<void> {
  // Checked again here because this function is itself a global and can be called without
  // processSaveLpbDocument.
  if (!approver && !hasRight('STOCK_MUTATION')) return toast(NOT_ALLOWED, 'error')
  // A second click while a save is under way ends here, so the same draft isn't booked twice.
  if (receiptSave.isRunning) return
  const header = readHeader(olderStamp(approver))
  if (!header.supplierName) return warn('Nama Supplier wajib diisi!', SUPPLIER)
  const text = readText(SEARCH)
  // Typed text without a chosen article stops the save; otherwise the user might believe that the
  // article was on the receipt.
  if (text && !readText(CHOSEN_ID)) return warn(`"${text}" belum dipilih dari daftar produk.`, SEARCH)
  // An article chosen but not yet added joins the draft now. If it is refused, addLpbDraftItem has
  // already dealt with the message, so nothing more is said.
  if (text && !addLpbDraftItem()) return
  // Read after the pending line was added, because that step assigns the draft's items anew.
  const { items } = activeLpbDraft
  if (items.length === 0) return toast('Keranjang LPB masih kosong! Tambahkan produk terlebih dahulu.', 'warning')

  const movementNote = `LPB ${header.invoiceNo} | ${header.supplierName}`
  const saved = await saveReceipt({ header, items, movementNote, skipCloudSync: true })
  // The draft and the fields are left as they are, so the user can try again.
  if (!saved) return

  const { receipt } = saved
  const { id, totalItems, totalQty, totalValue } = receipt
  // Replaces the draft object instead of emptying its array, so the saved lines aren't touched.
  emptyDraft()
  writeFields({ [SUPPLIER]: '', 'legacy-lpb-invoice-no': '', 'lpb-note': '' })
  refreshLpbSupplierList()
  switchLpbTab(HISTORY_TAB)
  toast(`LPB ${id} berhasil disimpan! ${totalItems} SKU | Qty: ${totalQty} | ${formatRupiah(totalValue)}`)
  // Last, so that the news of a failed print is the toast that stays.
  if (print) printProof(receipt)
}

/**
 * Each attempt gets a new id, which also serves as invoice number when the field is blank. Only
 * TUNAI counts as paid: TRANSFER, for example, becomes TEMPO/KREDIT.
 */
function readHeader({ now, date, time, storeId, operator }: DocumentStamp): ReceiptHeader {
  const id = generateScopedDocumentId('INV', storeId, resolveActiveTerminalSlot(pos))
  const paymentType = readText('legacy-lpb-payment-type') || 'KREDIT'
  return {
    id,
    storeId,
    date,
    time,
    supplierName: readText(SUPPLIER),
    invoiceNo: readText('legacy-lpb-invoice-no') || id,
    paymentType,
    paymentStatus: paymentType === 'TUNAI' ? 'LUNAS' : 'TEMPO/KREDIT',
    note: readText('lpb-note'),
    operator,
    createdAt: now.toISOString(),
  }
}

/**
 * The functions offered under global names. Those starting with "execute" go on without asking for
 * an approval themselves.
 */
export const olderReceiptGlobals = {
  openMutationModal,
  executeOpenMutationModal,
  closeMutationModal: () => closeModal(MUTATION_DIALOG),
  switchLpbTab,
  handleLpbProductSearchInput,
  renderLpbProductSuggestions,
  handleLpbShowAllProducts,
  selectLpbProduct,
  clearLpbProductSelection,
  handleLpbProductSearchKeyDown,
  handleLpbBarcodeDetected,
  /** Embedders may still call it; the search has taken the place of the list that it filled. */
  populateLpbProductSelect: () => {},
  refreshLpbSupplierList,
  addLpbDraftItem,
  removeLpbDraftItem,
  renderLpbDraftTable,
  processSaveLpbDocument,
  executeSaveLpbDocument,
  renderLpbHistoryTable,
  showLpbDetailModal,
  closeLpbDetailModal,
  printLpbDocument,
}

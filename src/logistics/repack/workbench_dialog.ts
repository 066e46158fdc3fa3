/*
 * Runs the repack dialog from opening to the success card: scans are led to the right list, the
 * draft is checked and saved, and the result offers a proof and stickers. The entered values stay
 * in the page's fields and are read when needed; the one state kept here is the running save.
 * startWorkbench has to be called once before the dialog can be opened by its name or take scans.
 */
import { type EmployeeRecord, type RepackRecord, safeHtml } from '../../domain/index.js'
import { registerDialogOpener } from '../../shell/dialogs/dialog_openers.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import {
  byId,
  focusOnOpening,
  readChoice,
  readText,
  refuse,
  renderInto,
  selectTab,
  setShown,
  warn,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { onScan } from '../../shell/scans/enter_code.js'
import { SingleSave } from '../../shell/single_save.js'
import { actingCashier } from '../../store/state/acting_cashier.js'
import { pos } from '../../store/state/pos.js'
import { ensureStoreScopedId } from '../../store/state/scoped_ids.js'
import { type DocumentStamp, olderStamp } from '../common/document_stamp.js'
import { whereMounted } from '../common/where_mounted.js'
import { costOf } from './repack_markup.js'
import { type Batch, workbenchNumber, workbenchRepack } from './repack_rules.js'
import { RepackService, repackService } from './repack_service.js'
import { STILL_SAVING, saveRepack } from './save_repack.js'
import {
  calculateRepackPreview,
  filterRepackProducts,
  onRepackSourceChange,
  onRepackTargetChange,
  populateRepackDropdowns,
  readDraft,
  resetRepackForm,
} from './workbench_form.js'
import {
  printProof,
  printRepackReceipt,
  printRepackTargetStickers,
  renderRepackHistoryTable,
} from './workbench_history.js'
import { isComplete } from './workbench_rules.js'

const WORKBENCH = 'modal-repack'
/**
 * Asked for when the dialog is opened through openRepackModal, and again when the repack is
 * carried out.
 */
const REPACK: Guard = { action: 'MANAGE_PRODUCTS', prompt: 'Otorisasi Repacking / Mutasi Stok (Khusus Pejabat Toko)' }

/**
 * Shared by all runs of the final step, so a second press during a save finds it running and is
 * turned away.
 */
const workbenchSave = new SingleSave()

export function startWorkbench(): void {
  registerDialogOpener(WORKBENCH, () => executeOpenRepackModal())
  onScan(WORKBENCH, takeScan)
}

/** The bale is scanned first, then the pack. */
function takeScan(code: string): void {
  // The source list decides: while it is empty a code is searched there, afterwards in the target
  // list. A first code that leaves no source chosen is therefore followed by another try at the
  // source, and a third scan replaces the target.
  const isTarget = readText('repack-source-select') !== ''
  writeFields({ [isTarget ? 'legacy-repack-target-search' : 'repack-source-search']: code })
  filterRepackProducts(isTarget ? 'target' : 'source', code)
}

function openRepackModal(sourceId?: string): Promise<void> {
  return withRight(REPACK, () => executeOpenRepackModal(sourceId))
}

function executeOpenRepackModal(sourceId?: string): void {
  // The form is put in order before the dialog shows, so the success card of the last repack is
  // gone by then.
  switchRepackTab('form')
  resetRepackForm(sourceId)
  openModal(WORKBENCH)
  if (sourceId) focusOnOpening('repack-source-qty')
}

function closeRepackModal(): void {
  closeModal(WORKBENCH)
}

function switchRepackTab(tab: string): void {
  selectTab('older-repack', tab)
  // The history is drawn when its tab is opened, so it shows the logs as they stand at that
  // moment.
  if (tab === 'history') renderRepackHistoryTable()
  else calculateRepackPreview()
}

function executeRepacking(): Promise<void> {
  return withRight(REPACK, executeFinalRepacking)
}

/**
 * The checks go from selection to quantities to stock, and the first that fails ends the call. The
 * draft is read only here, after any approval, and so holds the fields as they are then.
 */
async function executeFinalRepacking(approver?: EmployeeRecord | null): Promise<void> {
  if (workbenchSave.isRunning) return warn(STILL_SAVING)
  const [sourceId, targetId] = [readText('repack-source-select'), readText('repack-target-select')]
  if (!sourceId || !targetId) return warn('Silakan pilih Produk Asal dan Produk Tujuan!')
  if (sourceId === targetId) return refuse('Produk Asal dan Produk Tujuan tidak boleh sama!')
  const batch = readDraft()
  if (batch.sourceQty <= 0 || batch.targetQty <= 0) return warn('Jumlah Qty Asal dan Qty Hasil harus lebih dari 0!')
  // Also narrows the draft to a full batch. With the quantities already checked, it fails where a
  // chosen id no longer leads to a product.
  if (!isComplete(batch)) return refuse('Data produk tidak ditemukan!')
  if (!mayGoBelowZero(batch)) return

  // Read before the save begins, so a change in the form during the save cannot alter the plan.
  const choices = {
    hppMode: readChoice('repack-hpp-mode') || 'new',
    notes: readText('repack-note') || 'Repacking Kemasan Toko',
  }
  const stamp = olderStamp(approver)
  // The id is picked when the plan runs, not when the button is pressed, so repacks logged in
  // between are taken into account.
  const plan = (current: Batch) => workbenchRepack(current, { ...stamp, id: freeId(stamp) }, choices)
  // Without a record the form stays as it was filled in, ready for another try.
  const record = await workbenchSave.run(() => saveRepack(batch, stamp, plan))
  if (record) showRepackSuccessModal(record)
}

/**
 * A shortage is left to the user's decision here, while the ratio service refuses it outright.
 * Taking exactly the whole stock raises no question.
 */
function mayGoBelowZero({ source: { name, stock, unit }, sourceQty }: Batch): boolean {
  if (sourceQty <= stock) return true
  const question = 'Apakah Anda tetap ingin melanjutkan repacking? (Stok akan menjadi minus)'
  return globalThis.confirm(`Stok ${name} hanya tersedia ${stock} ${unit}.\n${question}`)
}

/** After a restore the list may be shorter than its highest number. */
function freeId({ date, storeId }: DocumentStamp): string {
  const taken = new Set(pos.repackLogs.map(({ id }) => id))
  // Counting starts one past the length of the list and goes up to the first free id: with 12
  // logs, and the ids for 13 and 14 taken, the result is the one for 15.
  for (let count = pos.repackLogs.length + 1; ; count++) {
    const id = ensureStoreScopedId(pos, workbenchNumber(date, actingCashier().slot, count), 'RPK', storeId)
    if (!taken.has(id)) return id
  }
}

/**
 * The card takes the place of the form within the same dialog; resetRepackForm swaps them back.
 */
function showRepackSuccessModal(record: RepackRecord): void {
  const { id, sourceQty, targetQty, targetProductId } = record
  const targetUnit = record.targetUnit || 'Pcs'
  writeText('repack-succ-id', id)
  writeText('repack-succ-source-info', `${record.sourceProductName} (${sourceQty} ${record.sourceUnit || 'Bal'})`)
  writeText('repack-succ-target-info', `${record.targetProductName} (${targetQty} ${targetUnit})`)
  const hpp = costOf(record.appliedCostPrice)
  renderInto('repack-succ-hpp-info', safeHtml`${hpp} / ${targetUnit}`)
  writeText('repack-succ-target-barcode', record.targetBarcode || '-')
  // Assigned as onclick and not added as listeners, so each repack replaces the handlers of the
  // one before and the buttons print only the record on show.
  byId('btn-repack-succ-print-receipt').onclick = () => printProof(record)
  byId('btn-repack-succ-print-sticker').onclick = () => {
    // The dialog makes way first, since the stickers open a dialog of their own.
    closeRepackModal()
    printRepackTargetStickers(targetProductId, targetQty)
  }
  setShown('repack-main-form-card', false)
  setShown('repack-success-card', true)
}

const inWorkbench = whereMounted(WORKBENCH)

/**
 * printRepackReceipt needs just an id and the stored logs, none of the dialog's fields, and is
 * handed out without the inWorkbench wrapper.
 */
export const workbenchGlobals = {
  RepackService,
  repackService,
  activeRepackTab: 'form',
  openRepackModal: inWorkbench(openRepackModal),
  executeOpenRepackModal: inWorkbench(executeOpenRepackModal),
  closeRepackModal: inWorkbench(closeRepackModal),
  switchRepackTab: inWorkbench(switchRepackTab),
  populateRepackDropdowns: inWorkbench(populateRepackDropdowns),
  filterRepackProducts: inWorkbench(filterRepackProducts),
  onRepackSourceChange: inWorkbench(onRepackSourceChange),
  onRepackTargetChange: inWorkbench(onRepackTargetChange),
  calculateRepackPreview: inWorkbench(calculateRepackPreview),
  executeRepacking: inWorkbench(executeRepacking),
  executeFinalRepacking: inWorkbench(executeFinalRepacking),
  showRepackSuccessModal: inWorkbench(showRepackSuccessModal),
  resetRepackForm: inWorkbench(resetRepackForm),
  printRepackTargetStickers: inWorkbench(printRepackTargetStickers),
  renderRepackHistoryTable: inWorkbench(renderRepackHistoryTable),
  printRepackReceipt,
}

/*
 * Moves stock from a bulk product to a retail one through the menu's dialog. Opening it keeps a
 * half-typed form and otherwise empties it, then shows the form tab. A submission settles both
 * product searches, asks for the right, checks products and quantities against the shelf, and only
 * then hands a Batch to book, which saves it and switches to the history. The chosen products live
 * in the shared fields, and repackSave is the one record of whether a save is running.
 */
import { formatRupiah, generateScopedDocumentId } from '../../domain/index.js'
import { costRight } from '../../markup/masked_money.js'
import { registerDialogOpener } from '../../shell/dialogs/dialog_openers.js'
import { beginDraft, isTypedIn } from '../../shell/dialogs/drafts.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, refuse, selectTab, warn, writeFields } from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import { type Guard, hasRight, withRight } from '../../shell/rights.js'
import { SingleSave } from '../../shell/single_save.js'
import { areWholePieces } from '../../shell/whole_pieces.js'
import { actingCashier } from '../../store/state/acting_cashier.js'
import { pos } from '../../store/state/pos.js'
import { newerStamp } from '../common/document_stamp.js'
import { productOnShelf } from '../common/ledger_product.js'
import { readQty } from '../common/read_qty.js'
import { closeSearch, settleSearch } from '../search/catalog_search.js'
import { shared, withSharedFields } from '../shared_fields.js'
import { repackCards } from './repack_markup.js'
import { type Batch, newerRepack } from './repack_rules.js'
import { updateRepackSummary } from './repack_summary.js'
import { STILL_SAVING, saveRepack } from './save_repack.js'

const REPACK: Guard = {
  action: 'MANAGE_PRODUCTS',
  prompt: 'Otorisasi Repack Bal ke Eceran',
  refusal: 'Akses ditolak: repack barang memerlukan otorisasi Pejabat Toko.',
}

const FORM = 'repack-tab-content-form'

const repackSave = new SingleSave()

export function startRepackDialog(): void {
  registerDialogOpener('vel-modal-repack', initVelRepackModal)
}

function initVelRepackModal(): void {
  closeSearch('repack-origin')
  closeSearch('repack-target')
  // Closing and reopening must not cost the cashier a form in progress, so only one that does not
  // count as typed in is emptied.
  if (!isTypedIn(FORM)) emptyForm()
  switchVelRepackTab('form')
}

function emptyForm(): void {
  // The choices go together with the search texts; otherwise an empty-looking form would still
  // repack the products chosen before.
  shared.selectedRepackOrigin = null
  shared.selectedRepackTarget = null
  writeFields({
    'repack-origin-search': '',
    'repack-target-search': '',
    'repack-qty-origin': '',
    'repack-qty-target': '',
  })
  beginDraft(FORM)
}

function switchVelRepackTab(tab = 'form'): void {
  // Whatever is not "form" lands on the history, so an unknown tab name still shows something.
  selectTab('repack', tab === 'form' ? 'form' : 'history')
  if (tab === 'form') updateRepackSummary()
  else renderVelRepackHistory()
}

function renderVelRepackHistory(): void {
  drawInPortions(byId('repack-history-container'), pos.repackLogs, repackCards)
}

async function executeRepackProcess(): Promise<void> {
  // The target is settled only once the origin is, and the right is asked for last, so nobody has
  // to authorise a form whose products are still unclear.
  if (settleSearch('repack-origin') && settleSearch('repack-target')) await withRight(REPACK, executeFinalRepackProcess)
}

async function executeFinalRepackProcess(): Promise<void> {
  // Stands behind the authorisation, because a save may have begun while the prompt was open.
  if (repackSave.isRunning) return warn(STILL_SAVING)
  const { selectedRepackOrigin: from, selectedRepackTarget: to } = shared
  if (!from || !to) return warn('Harap pilih Produk Asal dan Tujuan repack!')
  const [sourceQty, targetQty] = [readQty('repack-qty-origin'), readQty('repack-qty-target')]
  if (sourceQty < 1 || targetQty < 1) {
    const field = sourceQty < 1 ? 'repack-qty-origin' : 'repack-qty-target'
    return warn('Kuantiti repack asal dan hasil eceran harus diisi dengan angka lebih dari 0!', field)
  }
  // The selection may be older than the shelf, so stock, cost and unit are read afresh by id and
  // barcode.
  const [source, target] = [from, to].map(({ id, barcode }) => productOnShelf(id, barcode))
  if (!source || !target) return refuse('Produk tidak ditemukan di database!')
  const isWhole =
    areWholePieces({ name: source.name, qty: sourceQty }, 'repack-qty-origin') &&
    areWholePieces({ name: target.name, qty: targetQty }, 'repack-qty-target')
  if (!isWhole) return
  if (source.id === target.id) return warn('Produk asal dan tujuan repack tidak boleh sama!')
  if (source.stock < sourceQty) {
    const available = `${source.stock} ${source.unit || 'Bal'}`
    return refuse(`Stok bahan asal "${source.name}" tidak mencukupi! Tersedia: ${available}, diminta: ${sourceQty}`)
  }
  await book({ source, target, sourceQty, targetQty, packagingCost: 0 })
}

async function book(batch: Batch): Promise<void> {
  const stamp = newerStamp()
  const id = generateScopedDocumentId('RPK', stamp.storeId, actingCashier().slot)
  // Id and stamp stay fixed while the batch is a parameter: the costs can be worked out from the
  // stock that holds at saving, not from what was read here.
  const plan = (current: Batch) => newerRepack(current, { ...stamp, id })
  const record = await repackSave.run(() => saveRepack(batch, stamp, plan))
  // Without a record nothing was booked, so the form stays as typed for another try.
  if (!record) return
  beginDraft(FORM)
  const taken = `-${record.sourceQty} ${record.sourceUnit} "${record.sourceProductName}"`
  const made = `+${record.targetQty} ${record.targetUnit} "${record.targetProductName}"`
  // The unit cost is added only for those who may see costs.
  const cost = hasRight(costRight('MANAGE_PRODUCTS')) ? ` (HPP: ${formatRupiah(record.appliedCostPrice)}/pcs)` : ''
  toast(`Repack Sukses: ${taken} -> ${made}${cost}`, 'success', 3000)
  switchVelRepackTab('history')
}

export const repackOperations = {
  initVelRepackModal,
  switchVelRepackTab,
  renderVelRepackHistory,
  updateRepackSummary,
  executeRepackProcess,
  executeFinalRepackProcess,
}

/** The menu's repack dialog as one object. */
export class RepackManager {
  constructor() {
    withSharedFields(Object.assign(this, repackOperations))
  }

  get isVelRepackSaving(): boolean {
    return repackSave.isRunning
  }
}

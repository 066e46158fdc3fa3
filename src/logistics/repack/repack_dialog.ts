import {
  findProduct,
  formatRupiah,
  generateScopedDocumentId,
  type ProductRecord,
  plainQuantity,
} from '../../domain/index.js'
import { registerDialogOpener } from '../../shell/dialog_openers.js'
import {
  readText,
  refuse,
  renderInto,
  selectedTab,
  selectTab,
  setTone,
  type Tone,
  warn,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { toast } from '../../shell/toast.js'
import { actingCashier } from '../../store/state/acting_cashier.js'
import { pos } from '../../store/state/pos.js'
import { catchScans } from '../dialog_scans.js'
import { newerStamp } from '../document_stamp.js'
import { closeSearch, handleLogisticsScannedBarcode } from '../search/catalog_search.js'
import { shared, withSharedFields } from '../shared_fields.js'
import { wholeNumber } from '../stock_text.js'
import { repackCards } from './repack_markup.js'
import { type Batch, newerRepack } from './repack_rules.js'
import { STILL_SAVING, saveRepack } from './save_repack.js'

const REPACK: Guard = {
  action: 'MANAGE_PRODUCTS',
  prompt: 'Otorisasi Repack Bal ke Eceran',
  refusal: 'Akses ditolak: repack barang memerlukan otorisasi Pejabat Toko.',
}

type SummaryLine = [text: string, tone: Tone]

let isVelRepackSaving = false

export function startRepackDialog(): void {
  registerDialogOpener('vel-modal-repack', initVelRepackModal)
  catchScans('vel-modal-repack', takeScan)
}

/** The bale is scanned first, then the pack. */
function takeScan(code: string): void {
  const context = shared.selectedRepackOrigin ? 'repack-target' : 'repack-origin'
  if (selectedTab('repack') === 'form') handleLogisticsScannedBarcode(code, context)
}

function initVelRepackModal(): void {
  shared.selectedRepackOrigin = null
  shared.selectedRepackTarget = null
  writeFields({
    'repack-origin-search': '',
    'repack-target-search': '',
    'repack-qty-origin': '',
    'repack-qty-target': '',
  })
  closeSearch('repack-origin')
  closeSearch('repack-target')
  switchVelRepackTab('form')
  renderVelRepackHistory()
}

function switchVelRepackTab(tab = 'form'): void {
  selectTab('repack', tab === 'form' ? 'form' : 'history')
  if (tab === 'form') updateRepackSummary()
  else renderVelRepackHistory()
}

function renderVelRepackHistory(): void {
  renderInto('repack-history-container', repackCards(pos.repackLogs))
}

/** The form outlives a save, so the stocks beside the quantities are written with it. */
function updateRepackSummary(): void {
  const { selectedRepackOrigin: source, selectedRepackTarget: target } = shared
  writeText('repack-origin-stock-val', source ? `${source.stock} ${source.unit || 'Bal'}` : '-')
  writeText('repack-target-stock-val', target ? `${target.stock} ${target.unit || 'Bks'}` : '-')
  showLine('repack-summary-out', source && lineOut(source, typedQty('repack-qty-origin')))
  showLine('repack-summary-in', target && lineIn(target, typedQty('repack-qty-target')))
}

function lineOut({ name, stock, unit: own }: ProductRecord, qty: number): SummaryLine {
  if (qty < 1) return [`Pilih jumlah bal keluar (${name})`, 'warn']
  const unit = own || 'Bal'
  return [`-${qty} ${unit} (${name}, Sisa ${plainQuantity(Math.max(0, stock - qty))} ${unit})`, 'bad']
}

function lineIn({ name, stock, unit: own }: ProductRecord, qty: number): SummaryLine {
  if (qty < 1) return [`Pilih jumlah eceran masuk (${name})`, 'warn']
  const unit = own || 'Bks'
  return [`+${qty} ${unit} (${name}, Total Jadi ${plainQuantity(stock + qty)} ${unit})`, 'ok']
}

function showLine(id: string, line: SummaryLine | null): void {
  const [text, tone] = line ?? ['-', 'plain']
  writeText(id, text)
  setTone(id, tone)
}

function typedQty(id: string): number {
  return wholeNumber(readText(id))
}

function executeRepackProcess(): Promise<void> {
  return withRight(REPACK, executeFinalRepackProcess)
}

async function executeFinalRepackProcess(): Promise<void> {
  if (isVelRepackSaving) return warn(STILL_SAVING)
  const { selectedRepackOrigin: from, selectedRepackTarget: to } = shared
  if (!from || !to) return warn('Harap pilih Produk Asal dan Tujuan repack!')
  const [sourceQty, targetQty] = [typedQty('repack-qty-origin'), typedQty('repack-qty-target')]
  if (sourceQty < 1 || targetQty < 1) {
    const field = sourceQty < 1 ? 'repack-qty-origin' : 'repack-qty-target'
    return warn('Kuantiti repack asal dan hasil eceran harus diisi dengan angka lebih dari 0!', field)
  }
  const [source, target] = [from, to].map(({ id, barcode }) => findProduct(pos.products, id, barcode))
  if (!source || !target) return refuse('Produk tidak ditemukan di database!')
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
  isVelRepackSaving = true
  const record = await saveRepack(batch, stamp, (current) => newerRepack(current, { ...stamp, id }))
  isVelRepackSaving = false
  if (!record) return
  const taken = `-${record.sourceQty} ${record.sourceUnit} "${record.sourceProductName}"`
  const made = `+${record.targetQty} ${record.targetUnit} "${record.targetProductName}"`
  toast(`Repack Sukses: ${taken} -> ${made} (HPP: ${formatRupiah(record.appliedCostPrice)}/pcs)`, 'success', 3000)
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
    return isVelRepackSaving
  }
}

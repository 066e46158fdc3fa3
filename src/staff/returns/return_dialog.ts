/*
 * Runs the dialog in which sold goods are taken back. A sale is found by number, by a recent chip
 * or as the newest one, and then held in the shared `selection`, from which the submit reads the
 * ticked lines. Before saving, the submit passes the quantity check, the drawer checks and the
 * right to refund, for which it may ask a supervisor. A begun form is kept as a draft until it is
 * ended or another sale is asked for. Embedders can skip the form with a ready request.
 */
import {
  type EmployeeRecord,
  formatRupiah,
  type ReturnRecord,
  resolveActiveTerminalSlot,
  type TransactionRecord,
} from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { beginDraft, endDraft, isTypedIn } from '../../shell/dialogs/drafts.js'
import { closeVelModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { focusOnOpening, readText, renderInto, selectTab, warn, writeFields } from '../../shell/page_elements.js'
import { type Guard, hasRight, withRight } from '../../shell/rights.js'
import { refundedCash } from '../../store/closing/shift_reconciliation.js'
import { pos } from '../../store/state/pos.js'
import { mayLeaveDrawer } from '../drawer_cash.js'
import { passesDrawerGate } from '../session/shift_gate.js'
import { searchVelReturHistory } from './return_history.js'
import { NO_SALE_CHOSEN, recentSaleChips, saleLines, saleNotFound } from './return_markup.js'
import { planReturn } from './return_plan.js'
import { findTransactionForRetur, type ReturnRequest, returnsOfSale, saleNumber } from './return_rules.js'
import { processReturPersisted, type ReturnResult } from './return_save.js'
import { areQuantitiesReturnable, recalcReturRefund, selectedItems, selection, selectSale } from './return_selection.js'

export const RETURN_DIALOG = 'vel-modal-retur'

const FORM = 'vel-retur-tab-content-form'
const NUMBER_FIELD = 'vel-retur-invoice-input'
const LINES = 'vel-retur-items-container'
const RECENT_SALES = 4

/**
 * The draft of another sale is ended before the dialog opens. initReturModal checks this again,
 * because it can also be called by itself.
 */
export function openReturModal(invoiceNumber?: string): void {
  switchVelReturTab('form')
  endReturnOfOther(invoiceNumber)
  openModal(RETURN_DIALOG)
  initReturModal(invoiceNumber)
}

export function closeReturModal(): void {
  closeVelModal(RETURN_DIALOG)
}

/** Without a number, the newest sale is loaded. A return that was begun stays, unless another sale is asked for. */
export function initReturModal(invoiceNumber?: string): void {
  // Relies on `pos.transactions` having the newest sale first, as do the recent chips below.
  const sale = invoiceNumber ? findTransactionForRetur(invoiceNumber, pos.transactions) : pos.transactions[0]
  endReturnOfOther(invoiceNumber)
  // Has to follow endReturnOfOther: a draft for another sale is gone by now, so what is still
  // typed belongs to this return and must not be overwritten.
  if (isTypedIn(FORM)) return focusOnOpening(NUMBER_FIELD)
  writeFields({ [NUMBER_FIELD]: invoiceNumber || (sale ? saleNumber(sale) : ''), 'vel-retur-history-search': '' })
  renderInto('vel-retur-recent-chips', recentSaleChips(pos.transactions.slice(0, RECENT_SALES)))
  if (sale) loadTransactionDetails(sale)
  else showNoSale(invoiceNumber)
  searchVelReturHistory()
  beginDraft(FORM)
  focusOnOpening(NUMBER_FIELD)
}

export function switchVelReturTab(tab = 'form'): void {
  selectTab('retur', tab)
  if (tab === 'history') searchVelReturHistory(readText('vel-retur-history-search'))
}

export function selectRecentTrx(saleId: string): Promise<void> {
  // A chip fills the number field and then takes the same path as a typed number.
  writeFields({ [NUMBER_FIELD]: saleId })
  return searchTransactionForRetur()
}

export async function searchTransactionForRetur(): Promise<void> {
  // Just after the start the page knows only the latest sales.
  if (!pos.loaded.has('sales')) await pos.loaded.sales
  // Read after the wait above, so the search uses what the field holds now.
  const query = readText(NUMBER_FIELD)
  if (query === '') return warn('Harap masukkan nomor struk transaksi!', NUMBER_FIELD)
  let sale = findTransactionForRetur(query, pos.transactions)
  if (!sale) {
    // The sale that was loaded before must not be refunded under this number.
    showNoSale(query)
    // The other till may have sold it a minute ago.
    await callGlobal('hearOtherTills')
    // The number may have been changed while the other tills were asked. This answer is then out
    // of date and is dropped without a message.
    if (readText(NUMBER_FIELD) !== query) return
    sale = findTransactionForRetur(query, pos.transactions)
  }
  if (!sale) return toast(`⚠️ Transaksi "${query.toLowerCase()}" tidak ditemukan di riwayat penjualan!`, 'warning')
  loadTransactionDetails(sale)
  toast(`🔍 Transaksi #${saleNumber(sale)} berhasil dimuat!`)
}

export function loadTransactionDetails(sale: TransactionRecord): void {
  selectSale(sale)
  // Earlier returns go in too, so the lines show what is left: of three sold and two returned,
  // one.
  renderInto(LINES, saleLines(sale, returnsOfSale(sale, pos.returns)))
  // Another till may have been paid the debt that this return would go against.
  void pos.loaded.documents.then(() => callGlobal('hearOtherTills')).then(recalcReturRefund)
}

/**
 * Can run twice for one return. Without the right, the first run ends in withRight, which gets
 * this function as its callback; the run with an approver then reads the form and checks the
 * quantities anew.
 */
export async function processReturFromUI(approver?: EmployeeRecord): Promise<void> {
  const sale = selection.activeReturTransaction
  if (!sale) return toast('Harap cari dan pilih transaksi yang ingin diretur!', 'warning')
  const items = selectedItems(sale)
  if (items.length === 0) return toast('Centang minimal 1 item produk yang akan diretur!', 'warning')
  // The quantities come first, so the drawer gate is not consulted for a form that can't be
  // submitted anyway.
  if (!areQuantitiesReturnable(sale) || !passesDrawerGate()) return
  const request = {
    invoiceNumber: saleNumber(sale),
    items,
    reason: readText('vel-retur-reason') || 'Kemasan Rusak / Cacat Pabrik',
    authorizedBy: approver && `${approver.role || 'SUPERVISOR'} ${approver.name} (${approver.nik})`,
  }
  // The drawer is asked before a supervisor is called, and about the cash alone, not the part that
  // pays off a debt. The run with an approver skips this, as it was settled in the first run.
  if (!approver && !(await mayLeaveDrawer('Refund tunai', cashOf(request)))) return
  if (!approver && !hasRight('RETUR_SALE')) return withRight(refundGuard(sale), processReturFromUI)

  const result = await processReturPersisted(request)
  // Returns before the selection is cleared, so after a failed save the same lines can be
  // submitted again.
  if (!result.success) return toast(`⚠️ ${result.message}`, 'warning')
  selectSale(null)
  closeReturModal()
  toast(refundText(result.retur))
}

/** The button passes nothing. An embedder passes a request, for which no supervisor is asked. */
export async function processVelRetur(request?: ReturnRequest & { trxId?: string }): Promise<ReturnResult | undefined> {
  // Without items the form is used, and its outcome is shown to the user rather than returned.
  if (!request?.items) {
    await processReturFromUI()
    return undefined
  }
  if (!hasRight('RETUR_SALE')) {
    return { success: false, message: 'Akses ditolak: retur memerlukan otorisasi Pejabat Toko.' }
  }
  // `trxId` is accepted in place of `invoiceNumber`, which wins if both are given. Only the fields
  // named here are passed on, so a request can't name its own approver.
  const { invoiceNumber, trxId, items, reason } = request
  return processReturPersisted({ invoiceNumber: invoiceNumber || trxId, items, reason })
}

/** What a return would hand out; nothing where it will be refused anyway. */
function cashOf(request: ReturnRequest): number {
  const plan = planReturn(request, pos, resolveActiveTerminalSlot(pos), new Date())
  return 'error' in plan ? 0 : refundedCash(plan.record)
}

/** Whatever was begun is forgotten, and the newest sale shown next time. */
export function endReturn(): void {
  endDraft(FORM)
}

function endReturnOfOther(invoiceNumber: string | undefined): void {
  if (!invoiceNumber) return
  const sale = findTransactionForRetur(invoiceNumber, pos.transactions)
  // A number that finds no sale also ends the draft if a sale is selected. If neither exists, both
  // sides are undefined and the draft stays.
  if (sale?.id !== selection.activeReturTransaction?.id) endDraft(FORM)
}

function showNoSale(number: string | undefined): void {
  // Clearing the selection is what stops a submit here; the text below only tells the user why the
  // lines are gone.
  selectSale(null)
  renderInto(LINES, number ? saleNotFound(number) : NO_SALE_CHOSEN)
}

function refundGuard(sale: TransactionRecord): Guard {
  return {
    action: 'RETUR_SALE',
    prompt: `Otorisasi Retur Struk ${saleNumber(sale)} (Refund Tunai)`,
    refusal: 'Retur transaksi membutuhkan otorisasi Owner / Kepala Toko!',
    refusalType: 'warning',
  }
}

/** The cashier hands out what this names as cash, so a part that pays off a debt stands apart. */
function refundText({ totalRefund, cashRefundAmount = totalRefund, kasbonCreditAmount }: ReturnRecord): string {
  // A refund of 5,000 with 2,000 credited reads "Refund Tunai Rp 3.000" and then "Potong kasbon Rp
  // 2.000". A record without cashRefundAmount counts as all cash, while a stored 0 stays 0.
  const credited = kasbonCreditAmount ? ` Potong kasbon ${formatRupiah(kasbonCreditAmount)}.` : ''
  return `↩️ Retur Sukses! Refund Tunai ${formatRupiah(cashRefundAmount)} dicatat & stok kembali.${credited}`
}

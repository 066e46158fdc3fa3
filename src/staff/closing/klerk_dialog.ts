import { digitsOf, type EmployeeRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { endDraft } from '../../shell/dialogs/drafts.js'
import { closeVelModal, isShown } from '../../shell/dialogs/overlays.js'
import { regroupDigits } from '../../shell/money_input.js'
import { toast } from '../../shell/notices/toast.js'
import {
  byId,
  focusField,
  focusOnOpening,
  readText,
  refuse,
  selectTab,
  setShown,
  whileBusy,
  writeFields,
} from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { type KlerkReconciliationState, klerkRepository } from '../../store/closing/klerk_repository.js'
import { hasPermissionForAction } from '../rights_table.js'
import { offerNextShift } from '../session/shift_opening.js'
import { isCountMeant } from './count_questions.js'
import { closingCards, closingReportRows } from './klerk_markup.js'
import { ownClosings } from './klerk_queries.js'
import { showResult, showShiftToClose, showStep } from './klerk_views.js'

export const KLERK_DIALOG = 'vel-modal-klerk'
export const KLERK_FORM = 'klerk-input-section'

const COUNT_FIELD = 'klerk-input-nominal'

const ACCOMPANIED: Guard = {
  action: 'BLIND_KLERK',
  prompt: 'Otorisasi Closing Shift Kasir (Pendampingan Pejabat Toko)',
  refusal: 'Akses ditolak: tutup shift (Blind Klerk) memerlukan otorisasi Pejabat Toko.',
}

/** Another tablet of this till may have closed a part of the shift. The answer comes while the cash is being counted. */
let othersHeard: Promise<unknown> | undefined

export function openKlerkModal(): void {
  if (klerkRepository.hasPendingTransactions()) {
    toast(
      '⚠️ Perhatian: Masih ada transaksi yang tertunda (pending/hold). Selesaikan atau batalkan sebelum menutup shift.',
      'warning',
    )
  }
  callGlobal('openVelModal', KLERK_DIALOG)
}

export function initVelKlerkModal(): void {
  othersHeard = callGlobal('hearOtherTills')
  switchVelKlerkTab('form')
  // Before the reset, which can't focus a field that is still disabled.
  showShiftToClose(calculateKlerkTotals())
  resetKlerkForm()
  drawHistory()
}

export function calculateKlerkTotals(): KlerkReconciliationState {
  return klerkRepository.getReconciliationState()
}

export function switchVelKlerkTab(tab = 'form'): void {
  selectTab('klerk', tab)
  if (tab === 'history') {
    setShown('klerk-footer-result', false)
    drawHistory()
  } else if (isShown('klerk-result-section')) showStep('result')
}

export function resetKlerkForm(): void {
  writeFields({ [COUNT_FIELD]: '', 'klerk-input-notes': '' })
  showStep('count')
  focusOnOpening(COUNT_FIELD)
}

export function handleKlerkInputFormat(field: HTMLElement): void {
  if (field instanceof HTMLInputElement) regroupDigits(field)
}

export async function submitBlindKlerk(): Promise<void> {
  const { activeUser, isAlreadyClosed, hasPendingTransactions } = calculateKlerkTotals()
  if (isAlreadyClosed && !hasPendingTransactions) {
    return toast('⚠️ Sesi shift kasir sudah ditutup sebelumnya. Belum ada transaksi penjualan baru!', 'warning')
  }
  if (readCount() === undefined) return
  if (hasPermissionForAction(activeUser, 'BLIND_KLERK')) await lockCount()
  else await withRight(ACCOMPANIED, lockCount)
}

/** What isn't asked about is locked at once: who could still take that back would find out what is due. */
async function lockCount(approver?: EmployeeRecord): Promise<void> {
  const count = readCount()
  if (count === undefined) return
  if (await isCountMeant(count, calculateKlerkTotals())) return executeSubmitBlindKlerk(approver)
  // The next count stands, so that no Enter may lock this one unseen.
  writeFields({ [COUNT_FIELD]: '' })
  focusField(COUNT_FIELD)
}

export async function executeSubmitBlindKlerk(approver?: EmployeeRecord | null): Promise<void> {
  const physicalCash = readCount()
  if (physicalCash === undefined) return
  const request = { physicalCash, notes: readText('klerk-input-notes'), supervisor: approver ?? null }
  const closing = await whileBusy('btn-submit-klerk', 'Menyimpan...', async () => {
    await othersHeard
    return klerkRepository.saveClosing(request)
  })
  if (!closing) return
  if (!closing.success) return refuse(closing.error || 'Gagal memproses closing klerk')

  endDraft(KLERK_DIALOG)
  showResult(closing)
  toast('💾 Data closing klerk tersimpan & terkunci!')
  renderVelKlerkHistory()
  // Whoever reads the published state must find the drawer as it is after the closing.
  calculateKlerkTotals()
}

/** A button passes its print flag where other callers pass the approver. */
export function saveAndPrintKlerk(approver?: EmployeeRecord | boolean): Promise<void> {
  return executeSubmitBlindKlerk(typeof approver === 'object' ? approver : null)
}

/** Draws the dialog's list and the table of the reports tab. */
export function renderVelKlerkHistory(): void {
  drawHistory()
  drawInPortions(byId('klerk-history-table-body'), ownClosings(), closingReportRows)
}

export function finishKlerkSession(): void {
  klerkRepository.dao.clearActiveShift()
  closeVelModal(KLERK_DIALOG)
  offerNextShift()
  toast('✅ Sesi shift kasir telah ditutup. Silakan buka shift baru untuk kasir berikutnya.')
}

/** The counted cash, which may be zero. Where the shift can't be closed yet, the cashier is told why instead. */
function readCount(): number | undefined {
  const pending = klerkRepository.getPendingTransactionsInfo()
  const digits = digitsOf(readText(COUNT_FIELD))
  if (pending.hasPending) refuse(`⚠️ Tidak dapat tutup shift! ${pending.message}`)
  else if (digits === '') refuse('⚠️ Mohon input total uang fisik kasir terlebih dahulu!', COUNT_FIELD)
  else return Number(digits)
  return undefined
}

function drawHistory(): void {
  drawInPortions(byId('klerk-history-container'), ownClosings(), closingCards)
}

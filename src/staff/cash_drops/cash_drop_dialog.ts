/*
 * Runs the cash drop dialog: it fills the form, checks what was entered, obtains an approval and
 * records the drop. A press on the button goes from the amount through the shift gate and the
 * drawer check to the approval, and only then to saving. Once the drop is recorded, the slip is
 * sent without waiting, the amount is emptied and the history takes the place of the form.
 * Embedders can pass an amount and so skip the form.
 */
import { attempt } from '../../attempt.js'
import { type EmployeeRecord, formatDottedTime, formatRupiah } from '../../domain/index.js'
import { beginDraft } from '../../shell/dialogs/drafts.js'
import { closeVelModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import {
  byId,
  focusField,
  focusOnOpening,
  readMoney,
  readText,
  refuse,
  selectTab,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { hasRight, withRight } from '../../shell/rights.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { pos } from '../../store/state/pos.js'
import { mayLeaveDrawer } from '../drawer_cash.js'
import { passesDrawerGate } from '../session/shift_gate.js'
import { loadCashDropHistory, renderCashDropHistory, sendCashDropSlip } from './cash_drop_history.js'
import { usualReceiver } from './cash_drop_rules.js'
import { type CashDropResult, saveCashDropPersisted } from './cash_drop_save.js'

export const CASH_DROP_DIALOG = 'vel-modal-cashdrop'
export const CASH_DROP_FORM = 'cashdrop-tab-content-form'

const AMOUNT_FIELD = 'vel-cashdrop-amount'

export function openCashDropModal(): void {
  openModal(CASH_DROP_DIALOG)
  initCashDropModal()
}

export function closeCashDropModal(): void {
  closeVelModal(CASH_DROP_DIALOG)
}

export function initCashDropModal(): void {
  switchCashDropTab('form')
  writeFields({
    [AMOUNT_FIELD]: '',
    'vel-cashdrop-supervisor': usualReceiver(pos),
    'vel-cashdrop-notes': `Tarik kas pengamanan laci jam ${formatDottedTime(new Date())}`,
  })
  byId(AMOUNT_FIELD, HTMLInputElement).placeholder = 'Nominal setoran (contoh: 500000)'
  // Drawn at once with the sales known so far, and again when the rest has been loaded; otherwise
  // the figure could stay at a part of the sales.
  showDrawerCash()
  // Just after the start only the newest sales are there.
  if (!pos.loaded.has('sales')) void pos.loaded.sales.then(showDrawerCash)
  // Shows what is in memory without delay. The load that follows adds what is found in storage and
  // draws the list again.
  renderCashDropHistory()
  void attempt('[CashDrop]', loadCashDropHistory)
  focusOnOpening(AMOUNT_FIELD)
}

export function setCashDropPreset(amount: number): void {
  writeFields({ [AMOUNT_FIELD]: amount })
}

export function setCashDropAllRemaining(): void {
  focusField(AMOUNT_FIELD)
}

export function switchCashDropTab(tab = 'form'): void {
  selectTab('cashdrop', tab)
  if (tab === 'history') renderCashDropHistory()
}

/**
 * The checks run from the cheapest to the one that needs a second person, so nobody types a PIN
 * for an amount that is refused anyway. The amount is read once and handed on: what the official
 * has seen in the prompt is what gets recorded, even if the field changes meanwhile.
 */
export async function saveCashDropFromUI(): Promise<void> {
  const amount = readMoney(AMOUNT_FIELD)
  if (amount <= 0) return refuse('⚠️ Harap masukkan nominal setoran kas yang valid (lebih dari Rp 0)!', AMOUNT_FIELD)
  if (!passesDrawerGate()) return
  if (!(await mayLeaveDrawer('Setoran', amount))) return focusField(AMOUNT_FIELD)
  const prompt = `Otorisasi Serah Terima Tarik Kas Laci ${formatRupiah(amount)} (Khusus Pejabat Toko)`
  await withRight({ action: 'CASH_DROP', prompt }, (approver) => executeSaveCashDrop(approver, amount))
}

/**
 * An approver is recorded by name, role and NIK, such as 'Dewi (KEPALA TOKO)'. Without one, the
 * receiver named in the form counts and no NIK is stored.
 */
export async function executeSaveCashDrop(approver: EmployeeRecord | null | undefined, amount: number): Promise<void> {
  const receiver = approver
    ? `${approver.name} (${approver.role || 'Pejabat Toko'})`
    : readText('vel-cashdrop-supervisor') || 'Pejabat Toko'
  const notes = readText('vel-cashdrop-notes') || 'Tarik kas pengamanan laci brankas'
  const saved = await saveCashDropPersisted(amount, notes, receiver, approver?.nik)
  // Leaves before anything is reset, so the amount is still there for another try.
  if (!saved.success) return refuse(saved.message)

  // Told twice on purpose: the drop counts as soon as it is stored, whereas printing is claimed
  // only after the slip has been sent.
  const tell = (done: string) =>
    toast(`📥 Setoran Cash Drop ${formatRupiah(amount)} Berhasil ${done}! (Disahkan: ${receiver})`)
  tell('Dicatat')
  void sendCashDropSlip(saved.record, true).then((isSent) => isSent && tell('Dicatat & Dicetak'))
  if (!saved.legacyMirrorSaved)
    toast('Riwayat tersimpan di IndexedDB, tetapi mirror legacy gagal diperbarui.', 'warning')
  writeFields({ [AMOUNT_FIELD]: '' })
  beginDraft(CASH_DROP_FORM)
  // The stored drop has lowered the cash in the drawer, so the figure is worked out anew.
  showDrawerCash()
  switchCashDropTab('history')
  // The form that had the focus is hidden now.
  focusField('cashdrop-tab-btn-history')
}

/** The button passes nothing. An embedder passes an amount, for which no supervisor is asked and no slip printed. */
export async function saveVelCashDrop(amount?: number, notes?: string): Promise<CashDropResult | undefined> {
  // Tests the type and not the truth of the value, so 0 and NaN count as passed amounts and are
  // refused when saving.
  if (typeof amount !== 'number') {
    await saveCashDropFromUI()
    return undefined
  }
  // The right must be the signed-in employee's own; where it is lacking, the caller gets a refusal
  // instead of a dialog.
  if (hasRight('CASH_DROP')) return saveCashDropPersisted(amount, notes)
  return { success: false, message: 'Akses ditolak: setor kas memerlukan otorisasi Pejabat Toko.' }
}

/**
 * Without an amount the form is gone through from the start, and `approver` is ignored because
 * that path finds its own.
 */
export function executeSaveVelCashDrop(approver?: EmployeeRecord | null, amount?: number): Promise<void> {
  return amount === undefined ? saveCashDropFromUI() : executeSaveCashDrop(approver, amount)
}

function showDrawerCash(): void {
  writeText('vel-cashdrop-drawer-cash', formatRupiah(klerkRepository.getReconciliationState().drawerCash))
}

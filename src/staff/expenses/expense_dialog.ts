/*
 * Records and voids expenses paid from the drawer or by the owner. The functions ending in FromUI
 * check the input and obtain an official's approval; the execute functions then build the record
 * and store it through `save`, which lets one write run at a time. `expenseForm` holds the chosen
 * source from the press of its button until saving. An expense is voided and never removed here,
 * and one that a closing has counted can't be voided.
 */
import {
  type EmployeeRecord,
  type ExpenseRecord,
  type FundingSource,
  formatLocalIsoDate,
  formatRupiah,
  isVoidedRecord,
  normalizeFundingSource,
  resolveActiveTerminalSlot,
  summarizeExpenses,
} from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { beginDraft } from '../../shell/dialogs/drafts.js'
import { closeVelModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import {
  byId,
  emptyOnes,
  focusField,
  focusOnOpening,
  readMoney,
  readText,
  refuse,
  renderInto,
  selectTab,
  setPressed,
  warn,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { SingleSave } from '../../shell/single_save.js'
import type { WritePlan } from '../../store/disk/writing/write_records.js'
import { pos } from '../../store/state/pos.js'
import { mayLeaveDrawer } from '../drawer_cash.js'
import { passesDrawerGate } from '../session/shift_gate.js'
import { expenseCards, expenseSplit } from './expense_markup.js'
import { type ExpenseEntry, newExpense, SOURCE_LABELS, voidedExpense } from './expense_rules.js'

export const EXPENSE_DIALOG = 'vel-modal-expense'
export const EXPENSE_FORM = 'expense-tab-content-input'

const AMOUNT_FIELD = 'vel-expense-amount'
const NOTE_FIELD = 'vel-expense-notes'
const MOST_CARDS = 40

const ALREADY_COUNTED = 'Pengeluaran ini sudah dihitung dalam closing kasir, jadi tidak bisa dibatalkan lagi.'

/**
 * Shared by saving and voiding, so while either is being written the other is ignored as well.
 */
const expenseSave = new SingleSave()

export const expenseForm: { source: FundingSource } = { source: 'DRAWER' }

export function openExpenseModal(): void {
  openModal(EXPENSE_DIALOG)
  initExpenseModal()
}

export function closeExpenseModal(): void {
  closeVelModal(EXPENSE_DIALOG)
}

/**
 * Starts afresh: the source goes back to the drawer and the category to its first choice, neither
 * of which emptyEntry touches.
 */
export function initExpenseModal(): void {
  setExpenseSource('DRAWER')
  emptyEntry()
  byId('vel-expense-category', HTMLSelectElement).selectedIndex = 0
  switchExpenseTab('input')
  renderExpenseHistory()
  focusOnOpening(AMOUNT_FIELD)
}

export function setExpensePreset(amount: number): void {
  // Whole rupiah and never below zero: 2500.4 becomes 2500, and -5 becomes 0.
  writeFields({ [AMOUNT_FIELD]: Math.max(0, Math.round(amount)) })
}

export function setExpenseSource(source: string): void {
  // Both buttons follow the normalised value and not the argument, so they agree with what will be
  // saved.
  expenseForm.source = normalizeFundingSource(source)
  setPressed('vel-expense-src-drawer', expenseForm.source === 'DRAWER')
  setPressed('vel-expense-src-owner', expenseForm.source === 'OWNER')
}

export function switchExpenseTab(tab = 'input'): void {
  selectTab('expense', tab)
  if (tab === 'history') renderExpenseHistory()
}

export async function saveExpenseFromUI(): Promise<void> {
  const amount = readMoney(AMOUNT_FIELD)
  if (amount <= 0) {
    // A blank note is named along with the amount, so both gaps come up at once.
    return warn('Masukkan nominal pengeluaran lebih dari Rp 0.', AMOUNT_FIELD, ...emptyOnes(NOTE_FIELD))
  }
  const note = readText(NOTE_FIELD)
  if (note === '') return warn('Keterangan pengeluaran wajib diisi untuk audit.', NOTE_FIELD)

  const category = readText('vel-expense-category') || 'Lain-lain'
  const { source } = expenseForm
  // Money from the owner skips both drawer checks. For the drawer, the gate comes first, and then
  // mayLeaveDrawer is asked about the amount; a no leads back to that field.
  if (source === 'DRAWER' && !passesDrawerGate()) return
  if (source === 'DRAWER' && !(await mayLeaveDrawer('Pengeluaran', amount))) return focusField(AMOUNT_FIELD)
  const guard = byOfficial(
    `Otorisasi Pengeluaran ${category} (${SOURCE_LABELS[source]}) sebesar ${formatRupiah(amount)}`,
    'Pengeluaran Lain-lain wajib otorisasi PIN Owner / Kepala Toko.',
  )
  // The values read above travel with the approval, so changing the form while the PIN is being
  // asked for doesn't alter what was approved.
  await withRight(guard, (approver) => executeSaveExpense(approver, { amount, category, source, note }))
}

export async function executeSaveExpense(
  approver: EmployeeRecord | null | undefined,
  entry: ExpenseEntry,
): Promise<ExpenseRecord | undefined> {
  const expense = newExpense(entry, approver, pos, resolveActiveTerminalSlot(pos), new Date())
  // The amount is tested again for callers that don't come through the form, and before `save`, so
  // a zero is never written. After a refused write the fields are left as typed.
  if (expense.amount <= 0 || !(await save(() => ({ expenses: [expense] })))) return undefined
  emptyEntry()
  // After the fields are emptied, so the new draft doesn't begin with the expense just stored.
  beginDraft(EXPENSE_FORM)
  toast(`Pengeluaran ${formatRupiah(expense.amount)} (${SOURCE_LABELS[expense.source]}) berhasil dicatat.`)
  // Showing the history also redraws it, which brings in the new expense.
  switchExpenseTab('history')
  return expense
}

export async function voidExpenseFromUI(id: string): Promise<void> {
  const expense = activeExpense(id)
  if (!expense) return toast('Pengeluaran sudah dibatalkan atau tidak ditemukan.', 'warning')
  // Spares the user the question and the PIN when the closing is already known here;
  // executeVoidExpense checks once more against the stored record.
  if (expense.klerkId) return toast(ALREADY_COUNTED, 'warning')
  const amount = formatRupiah(expense.amount)
  // Only drawer money bears on the cash a closing expects, so an owner's expense is confirmed
  // without this sentence.
  const adjusted =
    expense.source === 'DRAWER' ? ' Laba bersih dan target kas Klerk akan otomatis menyesuaikan kembali.' : ''
  const isConfirmed = await showAppConfirmDialog({
    title: 'Batalkan Pengeluaran?',
    message: `Batalkan pengeluaran ${expense.category} sebesar ${amount}?${adjusted}`,
    confirmLabel: 'Ya, Batalkan',
    cancelLabel: 'Kembali',
    variant: 'danger',
  })
  if (!isConfirmed) return
  const guard = byOfficial(
    `Otorisasi Pembatalan Pengeluaran ${id} (${amount})`,
    'Pembatalan pengeluaran wajib otorisasi PIN Owner / Kepala Toko.',
  )
  await withRight(guard, (approver) => executeVoidExpense(id, approver))
}

/**
 * Looks the expense up in memory, then decides from the stored copy inside the write. Without an
 * approver's name, the signed-in user's is put on the void.
 */
export async function executeVoidExpense(id: string, approver?: EmployeeRecord | null): Promise<boolean> {
  const expense = activeExpense(id)
  const voidedBy = approver?.name || pos.currentUser?.name || 'Owner'
  const isVoided =
    expense !== undefined &&
    (await save(async (stored) => {
      // A closing in another tab may have counted it since.
      const current = (await stored.get('expenses', id)) ?? expense
      // Returning an error instead of records refuses the write. The void is built from the stored
      // copy, so a change made in another tab isn't overwritten with older values.
      return current.klerkId ? { error: ALREADY_COUNTED } : { expenses: [voidedExpense(current, voidedBy, new Date())] }
    }))
  // False covers an expense that isn't found, a refused write and a second press; only the refused
  // write has been told to the user, by `save`.
  if (!isVoided) return false
  toast(`Pengeluaran ${id} dibatalkan (Disahkan: ${voidedBy}).`)
  renderExpenseHistory()
  return true
}

export function renderExpenseHistory(): void {
  const today = formatLocalIsoDate()
  // The totals take in all of today's expenses, whereas the cards below show the first 40 records
  // of any day, so the two needn't add up.
  const summary = summarizeExpenses(pos.expenses.filter(({ date }) => date === today))
  writeText('vel-expense-today-total', formatRupiah(summary.totalActive))
  renderInto('vel-expense-today-split', expenseSplit(summary))
  renderInto('expense-history-container', expenseCards(pos.expenses.slice(0, MOST_CARDS)))
}

/** Whether the expense was stored. A refused write is told to the cashier; a second press is ignored. */
async function save(plan: WritePlan): Promise<boolean> {
  // Both callers stop quietly on false, so a second press leaves the form and the messages alone.
  if (expenseSave.isRunning) return false
  const saved = await expenseSave.run(() => pos.updateRecords(['expenses'], plan))
  // The sync is asked for only once the records are stored; otherwise there is nothing new to
  // send.
  if (saved.success) callGlobal('triggerBackgroundSync', 500)
  else refuse(saved.error)
  return saved.success
}

/**
 * A voided expense counts as not found, which keeps it from being voided twice.
 */
function activeExpense(id: string): ExpenseRecord | undefined {
  return pos.expenses.find((expense) => expense.id === id && !isVoidedRecord(expense))
}

/**
 * Saving and voiding ask for the same right, so one official's PIN rule holds for both; just the
 * texts differ.
 */
function byOfficial(prompt: string, refusal: string): Guard {
  return {
    action: 'OPEX_EXPENSE',
    prompt: `${prompt} — Wajib PIN Owner / Kepala Toko`,
    refusal,
    refusalType: 'warning',
  }
}

/**
 * The category and the source stay as chosen, ready for a next expense of the same kind.
 */
function emptyEntry(): void {
  writeFields({ [AMOUNT_FIELD]: '', [NOTE_FIELD]: '' })
}

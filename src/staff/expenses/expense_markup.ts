/*
 * Turns expense records and their totals into markup for the staff pages. An empty list becomes an
 * empty state, while a filled one becomes one card per expense in the order given. The records are
 * only read here. The cancel button merely names an action and carries the expense's id, so the
 * voiding itself happens wherever that action is handled.
 */
import {
  type ExpenseRecord,
  type ExpenseSummary,
  formatDayAndTime,
  formatRupiah,
  isVoidedRecord,
  joinSafeHtml,
  type SafeHtml,
  safeHtml,
} from '../../domain/index.js'
import { button } from '../../markup/controls.js'
import { badge, emptyState, item } from '../../markup/records.js'
import { SOURCE_LABELS } from './expense_rules.js'

export function expenseSplit({ drawerTotal, ownerTotal }: ExpenseSummary): SafeHtml {
  return safeHtml`Laci: ${formatRupiah(drawerTotal)}<br />Owner: ${formatRupiah(ownerTotal)}`
}

export function expenseCards(expenses: readonly ExpenseRecord[]): SafeHtml {
  if (expenses.length > 0) return joinSafeHtml(expenses.map(expenseCard))
  return emptyState(
    'Belum ada catatan pengeluaran',
    'Biaya operasional toko yang dicatat akan tampil di sini dan di Portal Owner.',
    { icon: 'wallet' },
  )
}

function expenseCard(expense: ExpenseRecord): SafeHtml {
  // The record's amount goes in without a sign and the minus is put on here, so 25000 reads as
  // "-Rp 25.000". An empty note shows as a dash.
  const { id, category, note, date, time, approver } = expense
  const source = badge(SOURCE_LABELS[expense.source])
  const amount = `-${formatRupiah(expense.amount)}`
  const lines = [note || '-', `${formatDayAndTime(date, time)} · Disahkan: ${approver}`]
  if (isVoidedRecord(expense)) {
    return item({
      title: safeHtml`<s>${category}</s> ${source} ${badge('DIBATALKAN', { tone: 'bad' })}`,
      lines,
      figure: safeHtml`<s>${amount}</s>`,
      data: { faded: true },
    })
  }
  // A record with a klerkId makes the spread one of `false`, which adds no key, so the card gets
  // no actions at all. Voided records have returned above and never reach the button.
  return item({
    title: safeHtml`${category} ${source}`,
    lines,
    figure: amount,
    // What a closing has counted can't be undone beside it.
    ...(!expense.klerkId && {
      actions: button('Batalkan', { tone: 'quiet', click: 'void-vel-expense', data: { 'expense-id': id } }),
    }),
  })
}

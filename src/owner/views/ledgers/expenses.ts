/*
 * Shows the expenses of the period as a strip on the page and as a side sheet with sums, category
 * chips and cards. The strip takes its numbers from the financial metrics, the sheet sums the
 * filtered records itself. Redrawing the strip also redraws the sheet while it is open, so both
 * follow new data.
 */
import {
  type ExpenseRecord,
  isVoidedRecord,
  type SafeHtml,
  safeHtml,
  summarizeExpenses,
} from '../../../domain/index.js'
import { badge, emptyState, statTile } from '../../../markup/records.js'
import { isShown } from '../../../shell/dialogs/overlays.js'
import { readText, renderInto, writeText } from '../../../shell/page_elements.js'
import { getFilteredExpenses, periodKey } from '../../data/filters.js'
import { formatAngka, formatIndoDate, formatRupiah } from '../../data/formats.js'
import { calculateFinancialMetrics } from '../../figures/metrics.js'
import { descendingBy } from '../../figures/sorted_by.js'
import { cardRow, dotted, toned } from '../../ui/card_table.js'
import { writeCountBadge } from '../../ui/count_badges.js'
import { renderLongList } from '../../ui/long_list.js'
import { openSideSheet } from '../../ui/side_sheet.js'

const SHEET = 'modal-owner-expenses'

/**
 * Also shown when the period has expenses but none in the chosen category.
 */
const NO_EXPENSES = emptyState(
  'Belum ada pengeluaran',
  'Catatan biaya operasional dari kasir (VEL → Pengeluaran Lain-lain) akan muncul otomatis di sini.',
  { icon: 'wallet' },
)

/**
 * A caller that has worked out the metrics already can hand them in; without them they are
 * calculated here.
 */
export function renderOwnerExpensesSummary(metrics = calculateFinancialMetrics()): void {
  const { totalExpenses, drawerExpenses, ownerExpenses, expenseCount } = metrics
  const sources = `Laci Kasir ${formatRupiah(drawerExpenses)} · Kas Owner ${formatRupiah(ownerExpenses)}`
  writeText('owner-ring-expense-total', formatRupiah(totalExpenses))
  writeText(
    'owner-ring-expense-meta',
    expenseCount > 0
      ? `${formatAngka(expenseCount)} transaksi · ${sources}`
      : 'Belum ada pengeluaran operasional pada periode ini',
  )
  writeCountBadge('expenses', expenseCount)
  if (isShown(SHEET)) renderOwnerExpensesModalList()
}

export function openOwnerExpensesModal(): void {
  // Drawn before it opens, because the strip's redraw passes over a closed sheet and its content
  // may be old.
  renderOwnerExpensesModalList()
  openSideSheet(SHEET)
}

/** The category narrows the cards only; the sums above them are the whole period's. */
export function renderOwnerExpensesModalList(): void {
  const expenses = descendingBy(getFilteredExpenses(), ({ timestamp, date }) => timestamp || date)
  // Voided records go in too and are left out of the sums: 10.000, 30.000 and a voided 99.000 give
  // a total of 40.000.
  const { totalActive, drawerTotal, ownerTotal, byCategory } = summarizeExpenses(expenses)
  renderInto(
    'owner-expenses-modal-summary',
    safeHtml`${statTile('Total OPEX', formatRupiah(totalActive))}${statTile('Laci Kasir', formatRupiah(drawerTotal))}
      ${statTile('Kas Owner', formatRupiah(ownerTotal))}`,
  )
  // The largest category comes first.
  const chips = descendingBy(Object.entries(byCategory), ([, amount]) => amount).map(([name, amount]) =>
    badge(safeHtml`${name} ${toned(formatRupiah(amount), 'plain')}`),
  )
  renderInto('owner-expenses-modal-categories', safeHtml`${chips}`)

  // The choice lives in the page's field and is read anew at each draw; 'all' lets every category
  // through.
  const chosen = readText('owner-expense-category-filter')
  renderLongList('owner-expenses-modal-list', {
    items: expenses.filter(({ category }) => chosen === 'all' || category === chosen),
    draw: expenseRow,
    noun: 'pengeluaran',
    empty: NO_EXPENSES,
    choices: [periodKey(), chosen],
  })
}

function expenseRow(expense: ExpenseRecord): SafeHtml {
  const { id, category, source, note, date, time, approver } = expense
  // A voided expense keeps its card, struck through, faded and badged, so that the list still
  // accounts for it though the sums don't.
  const isVoided = isVoidedRecord(expense)
  // The minus belongs to the text alone; the record's amount is added up without it.
  const amount = `-${formatRupiah(expense.amount)}`
  // Any source other than DRAWER is shown as the owner's cash.
  return cardRow({
    title: isVoided ? safeHtml`<s>${category}</s> ${badge('DIBATALKAN', { tone: 'bad' })}` : category,
    lines: [note || '-'],
    figure: isVoided ? safeHtml`<s>${amount}</s>` : toned(amount, 'bad'),
    figureNote: source === 'DRAWER' ? badge('Laci Kasir', { tone: 'warn' }) : badge('Kas Owner', { tone: 'info' }),
    details: [dotted(id, `${formatIndoDate(date)} ${time}`, approver)],
    data: { faded: isVoided },
  })
}

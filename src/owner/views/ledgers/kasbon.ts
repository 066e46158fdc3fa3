/*
 * Shows what customers owe as a strip on the page and as a side sheet of debts. Both sum the same
 * data with summarizeDebts, so their totals agree. In the sheet, the status filter is kept in this
 * module and the search text in its field; they narrow the cards but not the tiles above.
 * Redrawing the strip carries an open sheet along.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { emptyState, statTile } from '../../../markup/records.js'
import { isShown } from '../../../shell/dialogs/overlays.js'
import { renderInto, setShown, writeText } from '../../../shell/page_elements.js'
import { formatRupiah } from '../../data/formats.js'
import { type Debt, type DebtSummary, getOwnerKasbonData, isOpen, summarizeDebts } from '../../figures/debts.js'
import { descendingBy } from '../../figures/sorted_by.js'
import { markChosen } from '../../ui/controls.js'
import { renderLongList } from '../../ui/long_list.js'
import { matching, readSearch } from '../../ui/search.js'
import { openSideSheet } from '../../ui/side_sheet.js'
import { debtRow } from './kasbon_row.js'

const SHEET = 'modal-owner-kasbon'

/**
 * A filter added here must also be let through by setOwnerKasbonFilter, which turns names it
 * doesn't know into 'active'.
 */
const FILTERS = {
  active: isOpen,
  // The groups overlap: a debt that is open and past its due date is found under both active and
  // overdue, while a voided one turns up under 'all' alone.
  overdue: ({ balance }: Debt) => balance.isOverdue,
  paid: ({ balance }: Debt) => balance.status === 'PAID',
  all: () => true,
}

const NO_DEBTS = emptyState(
  'Tidak ada data kasbon pada filter ini',
  'Transaksi metode Kasbon & cicilan dari kasir akan tampil otomatis di sini.',
  { icon: 'kasbon' },
)

/**
 * Outlives the closing of the sheet, which opens again with the last filter.
 */
let ownerKasbonFilter: keyof typeof FILTERS = 'active'

export function renderOwnerKasbonSummary(): void {
  const summary = summarizeDebts(getOwnerKasbonData())
  writeText('owner-ring-kasbon-total', formatRupiah(summary.outstanding))
  writeText('owner-ring-kasbon-overdue-badge', `${summary.overdueCount} jatuh tempo`)
  setShown('owner-ring-kasbon-overdue-badge', summary.overdueCount > 0)
  writeText('owner-ring-kasbon-meta', describeDebts(summary))
  if (isShown(SHEET)) renderOwnerKasbonModalList()
}

export function openOwnerKasbonModal(): void {
  renderOwnerKasbonModalList()
  openSideSheet(SHEET)
}

export function setOwnerKasbonFilter(name: string): void {
  // Comparing name by name narrows the free string to a key of FILTERS, so the lookup at drawing
  // can't miss.
  ownerKasbonFilter = name === 'overdue' || name === 'paid' || name === 'all' ? name : 'active'
  renderOwnerKasbonModalList()
}

export function renderOwnerKasbonModalList(): void {
  const debts = getOwnerKasbonData()
  const search = readSearch('owner-kasbon-search')
  const textsOf = ({ account }: Debt) => [
    [account.memberName, account.memberPhone, account.trxId, account.id].join(' '),
  ]
  const found = matching(
    debts.filter(FILTERS[ownerKasbonFilter]),
    search,
    textsOf,
    ({ account }) => account.memberPhone,
  )
  renderInto('owner-kasbon-modal-summary', summaryTiles(summarizeDebts(debts)))
  markChosen('filter', ownerKasbonFilter)
  // Newest first, by the date where a record has no createdAt.
  renderLongList('owner-kasbon-modal-list', {
    items: descendingBy(found, ({ account }) => account.createdAt || account.date),
    draw: debtRow,
    noun: 'kasbon',
    empty: NO_DEBTS,
    choices: [ownerKasbonFilter, search],
  })
}

function describeDebts({ openCount, downPayments, instalments }: DebtSummary): string {
  // A count and two amounts are added only to learn whether all are zero. With no open account but
  // 5.000 paid in, the line reads '0 akun aktif · Cicilan masuk Rp 5.000'.
  if (openCount + downPayments + instalments === 0) return 'Belum ada piutang kasbon aktif'
  return [
    `${openCount} akun aktif`,
    downPayments > 0 && `DP periode ${formatRupiah(downPayments)}`,
    instalments > 0 && `Cicilan masuk ${formatRupiah(instalments)}`,
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * The first two tiles tell how things stand now, the third what came in during the period: 20.000
 * down and 25.000 in instalments make 45.000.
 */
function summaryTiles({ outstanding, overdueCount, downPayments, instalments }: DebtSummary): SafeHtml {
  return safeHtml`${statTile('Sisa Piutang', formatRupiah(outstanding))}
    ${statTile('Jatuh Tempo', `${overdueCount} akun`, { tone: overdueCount > 0 ? 'bad' : 'plain' })}
    ${statTile('Masuk (Periode)', formatRupiah(downPayments + instalments))}`
}

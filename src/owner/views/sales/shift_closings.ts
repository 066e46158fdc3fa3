/*
 * Lists the cash counts made at the end of shifts, each with a verdict on its difference, and
 * switches between that list and attendance. Both panes follow the search shared by the sales
 * lists, so drawing the closings also draws attendance.
 */
import { formatRupiahWithPlus, type KlerkRecord, type SafeHtml } from '../../../domain/index.js'
import { badge, type Tone } from '../../../markup/records.js'
import { selectTab, writeText } from '../../../shell/page_elements.js'
import { filters, getFilteredKlerk, periodKey } from '../../data/filters.js'
import { formatRupiah } from '../../data/formats.js'
import { cardRow, dotted, figureGrid, when } from '../../ui/card_table.js'
import { renderLongList } from '../../ui/long_list.js'
import { matching, readSearch } from '../../ui/search.js'
import { renderAttendanceTable } from './attendance.js'
import { cashierOnShift, withTerminal } from './sale_texts.js'

export function renderKlerkTable(): void {
  const search = readSearch('owner-tx-search')
  const closings = matching(getFilteredKlerk(), search, ({ id, cashierName, authorizedBy }) => [
    [id, cashierName, authorizedBy].join(' '),
  ])
  writeText('klerk-badge-count', `${closings.length} Closing Shift`)
  // The till is among the choices here, since closings are narrowed by it as well as by period and
  // search.
  renderLongList('klerk-history-tbody', {
    items: closings,
    draw: closingRow,
    noun: 'closing',
    empty: 'Belum ada riwayat klerk tutup kasir pada periode ini.',
    choices: [periodKey(), filters.terminalFilter, search],
  })
  // Attendance has no entry of its own in the common redraw of the sales lists; without this call
  // it would keep the result of an earlier search.
  renderAttendanceTable()
}

export function switchKlerkPane(pane: string): void {
  // Any name other than "attendance" selects the closings, so an unknown pane can't leave both
  // unselected.
  selectTab('owner-klerk', pane === 'attendance' ? 'attendance' : 'klerk')
  if (pane === 'attendance') renderAttendanceTable()
}

function closingRow(closing: KlerkRecord): SafeHtml {
  const { id, cashierName, shift, initialCash, expectedCash, physicalCash, variance, authorizedBy, notes } = closing
  // One tone serves both the badge and the figure of the difference, so the two can't disagree.
  const [verdict, tone] = verdictOf(variance)
  return cardRow({
    title: withTerminal(id || '-', closing),
    lines: [dotted(when(closing), cashierOnShift(cashierName, shift))],
    figure: badge(verdict, { tone }),
    details: [
      figureGrid(
        ['Modal awal:', formatRupiah(initialCash)],
        ['Tunai komputer:', formatRupiah(expectedCash)],
        ['Uang fisik:', formatRupiah(physicalCash)],
        ['Selisih kas:', formatRupiahWithPlus(variance), tone],
      ),
      `Disahkan: ${authorizedBy || 'OWNER'}`,
      ...(notes ? [`Catatan: ${notes}`] : []),
    ],
  })
}

/**
 * The sign tells the direction: 495.000 counted against 500.000 expected is -5.000, a shortage,
 * and a positive difference is a surplus. Only exactly zero balances.
 */
function verdictOf(variance: number): [string, Tone] {
  if (variance === 0) return ['SEIMBANG', 'ok']
  return variance > 0 ? ['LEBIH', 'info'] : ['SELISIH KURANG', 'bad']
}

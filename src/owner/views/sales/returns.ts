/*
 * Draws the returns of the chosen period that match the search shared with the sales list, and
 * writes their number on the badge. The long list takes care of how many rows are shown.
 */
import type { ReturnRecord, SafeHtml } from '../../../domain/index.js'
import { badge } from '../../../markup/records.js'
import { writeText } from '../../../shell/page_elements.js'
import { getFilteredReturns, periodKey } from '../../data/filters.js'
import { formatRupiah } from '../../data/formats.js'
import { cardRow, dotted, toned, when } from '../../ui/card_table.js'
import { renderLongList } from '../../ui/long_list.js'
import { matching, readSearch } from '../../ui/search.js'

export function renderReturnsTable(): void {
  const search = readSearch('owner-tx-search')
  const returns = matching(getFilteredReturns(), search, ({ id, originalTrxId, reason, cashier }) => [
    [id, originalTrxId, reason, cashier].join(' '),
  ])
  // Counts all that were found, not just the rows the list has drawn.
  writeText('returns-badge-count', `${returns.length} Retur`)
  // The choices name what narrows this list. The till isn't among them, because choosing one
  // leaves the returns as they are.
  renderLongList('returns-tbody', {
    items: returns,
    draw: returnRow,
    noun: 'retur',
    empty: 'Tidak ada riwayat retur penjualan pada periode ini.',
    choices: [periodKey(), search],
  })
}

function returnRow(returned: ReturnRecord): SafeHtml {
  // Only an explicit false is marked as not restocked; a return that doesn't say counts as put
  // back on the shelf.
  const { id, originalTrxId, cashier, totalRefund, restocked, reason } = returned
  return cardRow({
    title: id || '-',
    lines: [dotted(`Asal ${originalTrxId || '-'}`, when(returned), cashier || 'Kasir')],
    figure: toned(formatRupiah(totalRefund), 'bad'),
    figureNote: restocked === false ? badge('Non-Restok') : badge('Restok Rak', { tone: 'ok' }),
    details: [`Alasan: ${reason || '-'}`],
  })
}

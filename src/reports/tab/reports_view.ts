/*
 * Draws the reports tab for the chosen period: money cards, best sellers, tables of sales, stock
 * counts and goods receipts, and the stock valuation. A choice of period is kept in the shared
 * reportPeriod, and the whole tab is then drawn anew from pos, so cards and tables speak of the
 * same days. Without the right VIEW_FINANCIALS the layout stays the same and the money is masked,
 * while counts and pieces remain readable.
 */
import { formatRupiah, formatRupiahSimple, groupThousands, joinSafeHtml } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { LOCKED_MASK } from '../../markup/masked_money.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { byId, renderInto, selectTab, setTone, writeText } from '../../shell/page_elements.js'
import { hasRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { bestSellers } from '../best_sellers.js'
import { recordsOfPeriod, reportPeriod, selectByPeriod } from '../period.js'
import { computeReportFigures, type ReportFigures } from './report_figures.js'
import {
  bestSellerBars,
  goodsReceiptRows,
  opnameRow,
  renderReportTransactionRow,
  signedPieces,
} from './report_markup.js'
import { renderValuationReport } from './valuation_view.js'

const MOST_ROWS = 50
const MOST_SELLERS = 10

/** Each card's figure, and what the card says of it while it is masked. */
const MONEY_CARDS: readonly [id: string, figure: keyof ReportFigures, tooltip: string][] = [
  ['report-total-omzet-gross', 'grossTurnover', 'Omzet kotor disensor untuk kasir'],
  ['report-total-refund', 'refunds', 'Total refund disensor untuk kasir'],
  ['report-total-omzet', 'netTurnover', 'Omzet bersih disensor untuk kasir'],
  ['report-total-cost', 'netCost', 'Informasi HPP disensor untuk kasir'],
  ['report-total-so-diff', 'opnameImpact', 'Nilai rupiah selisih disensor untuk kasir'],
  ['report-total-profit', 'netProfit', 'Informasi laba bersih disensor untuk kasir'],
  ['report-total-lpb-val', 'receivedValue', 'Nominal LPB disensor untuk kasir'],
]

export function setReportFilter(period: string): void {
  // The period has to be stored before the redraw: renderReports and renderLpbReportsTable take no
  // argument and read it from reportPeriod.
  reportPeriod.chosen = period
  selectTab('report-period', period)
  renderReports()
}

/** Drawing the tab walks the whole history, so a hidden one is left alone until it is shown. */
export function renderReports(): void {
  if (!isShown('tab-reports')) return
  // While older records are still loading, the tab is drawn from those at hand and once more when
  // all are in. The second run checks again whether the tab is shown, so one that was left
  // meanwhile costs nothing.
  if (!pos.loaded.has('all')) void pos.loaded.all.then(renderReports)
  const showsMoney = hasRight('VIEW_FINANCIALS')
  const records = recordsOfPeriod(pos, reportPeriod.chosen)
  const sales = records.transactions
  const sellers = bestSellers(
    sales.flatMap(({ items }) => items),
    MOST_SELLERS,
  )
  // The limit cuts the table alone. The cards and the best sellers count every sale of the period,
  // so their totals can exceed what the rows add up to.
  const rows = sales.slice(0, MOST_ROWS).map(renderReportTransactionRow)

  drawCards(computeReportFigures(records, pos.products), showsMoney)
  renderInto('top-snacks-container', bestSellerBars(sellers))
  renderInto('transactions-table-body', joinSafeHtml(rows))
  renderInto('so-history-table-body', joinSafeHtml(records.mutations.slice(0, MOST_ROWS).map(opnameRow)))
  renderLpbReportsTable()
  renderValuationReport(showsMoney)
  refreshScreens('renderReturnsHistoryTable', 'renderKlerkHistoryTable', 'updateDashboardButtonState')
}

/**
 * Selects its receipts itself, so this table can be redrawn without the rest of the tab.
 */
export function renderLpbReportsTable(): void {
  const receipts = selectByPeriod(pos.lpbRecords, reportPeriod.chosen)
  renderInto('report-lpb-table-body', goodsReceiptRows(receipts))
}

function drawCards(figures: ReportFigures, showsMoney: boolean): void {
  const { opnameImpact, opnamePieces, opnameCount, saleCount, pieces } = figures
  for (const [id, figure, tooltip] of MONEY_CARDS) {
    const card = byId(id)
    writeText(card, showsMoney ? formatRupiah(figures[figure]) : LOCKED_MASK)
    // A masked card stays plain, because the tone for a negative figure would give away a loss
    // that the mask hides.
    setTone(card, showsMoney && figures[figure] < 0 ? 'bad' : 'plain')
    card.classList.toggle('masked', !showsMoney)
    card.title = showsMoney ? '' : tooltip
  }
  // Has to follow the loop, which has already written this card. An impact of -5000 is replaced by
  // a minus, a space and the formatted 5000.
  if (showsMoney && opnameImpact < 0) writeText('report-total-so-diff', `- ${formatRupiah(-opnameImpact)}`)
  writeText('report-avg-margin', showsMoney ? `${figures.margin}%` : '••%')
  writeText('report-so-detail', `Audit Fisik: ${signedPieces(opnamePieces)} (${opnameCount} SO)`)
  writeText('report-total-transactions', `${groupThousands(saleCount)} Struk (${formatRupiahSimple(pieces)} pcs)`)
  writeText('report-total-lpb-count', `${figures.receivedCount} Dokumen Masuk`)
}

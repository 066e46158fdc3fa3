/*
 * Shows today's sales and profit in a dialog behind the money gate. A draw picks the records of
 * the day, has them summed into one set of figures, and shares these out among the results, the
 * takings by payment and the best sellers. When other tills bring news after opening, all of it is
 * drawn again.
 */
import {
  formatRupiah,
  formatRupiahSimple,
  formatRupiahWithPlus,
  joinSafeHtml,
  type SafeHtml,
  safeHtml,
} from '../../domain/index.js'
import { emptyState, figureRow } from '../../markup/records.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import { byId, renderInto, setShown, setTone, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { hearOtherTills } from '../../sync/pull/other_tills.js'
import type { BestSeller } from '../best_sellers.js'
import { recordsOfPeriod } from '../period.js'
import { type Approval, withMoneyRight } from './money_gate.js'
import { tillNote } from './till_note.js'
import { computeTodayFigures, type TodayFigures } from './today_figures.js'

export const REPORT_DIALOG = 'vel-modal-report'

export function initReportModal(approval: Approval = {}): void {
  withMoneyRight('Otorisasi Akses Laporan Penjualan & Laba Rugi [F10]', approval, () => {
    drawReport()
    openModal(REPORT_DIALOG)
    void hearOtherTills().then((hasNews) => hasNews && drawReport())
  })
}

function drawReport(): void {
  // The period is fixed here and doesn't follow the filter of the reports tab, nor change it.
  const records = recordsOfPeriod(pos, 'today')
  const figures = computeTodayFigures(records, pos.products, pos.kasbonRecords)
  drawResults(figures)
  // The note gets the same sales as the figures, so the other till's part that it names is
  // contained in the turnover above.
  writeText('vel-report-till-note', tillNote(records.transactions))
  drawTakings(figures)
  renderInto('vel-report-top-products', sellerRows(figures.sellers))
}

function drawResults({ netTurnover, saleCount, netProfit, margin }: TodayFigures): void {
  writeText('vel-report-net-turnover', formatRupiah(netTurnover))
  writeText('vel-report-trx-count', `${saleCount} Transaksi Selesai`)
  writeText('vel-report-net-profit', formatRupiahWithPlus(netProfit))
  // A profit of exactly zero still counts as good; only a loss changes the tone.
  setTone('vel-report-net-profit', netProfit < 0 ? 'bad' : 'ok')
  writeText('vel-report-profit-margin', `Margin Laba: ${margin}%`)
}

function drawTakings({ cash, nonCash, kasbon, downPayments, refunds }: TodayFigures): void {
  // The bars are shares of these three amounts: 60000, 30000 and 10000 give 60%, 30% and 10%. Each
  // is rounded by itself, so three equal amounts give 33% each and 99% together.
  const all = cash.amount + nonCash.amount + kasbon.amount
  // The keys become part of the element ids. The one called qris carries all cashless takings,
  // transfers included.
  for (const [name, { amount, count }] of Object.entries({ cash, qris: nonCash, kasbon })) {
    writeText(`vel-report-${name}-sales`, `${formatRupiah(amount)} (${count} nota)`)
    // Without takings the width is 0%, since dividing zero by zero would give NaN and no valid
    // width.
    byId(`vel-report-${name}-bar`).style.width = `${all > 0 ? Math.round((amount / all) * 100) : 0}%`
  }
  // The cash amount includes the down payments, so they are taken out for the pure part: 100000
  // with 20000 of down payments reads as 80000 + 20000.
  const parts = `Tunai murni ${formatRupiah(cash.amount - downPayments)} + DP kasbon ${formatRupiah(downPayments)}`
  writeText('vel-report-cash-dp-note', parts)
  setShown('vel-report-cash-dp-note', downPayments > 0)
  setShown('vel-report-kasbon-row', kasbon.amount > 0)
  writeText('vel-report-refunds', `-${formatRupiah(refunds)}`)
  setShown('vel-report-refunds-row', refunds > 0)
}

function sellerRows(sellers: readonly BestSeller[]): SafeHtml {
  const row = ({ name, qty }: BestSeller, index: number) =>
    figureRow(safeHtml`<b>${index + 1}.</b> ${name}`, `${formatRupiahSimple(qty)} terjual`)
  if (sellers.length > 0) return joinSafeHtml(sellers.map(row))
  return emptyState('Belum ada produk terjual hari ini', 'Daftar produk terlaris akan tampil setelah ada transaksi.', {
    icon: 'chart',
  })
}

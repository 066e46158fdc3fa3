/*
 * Writes when and how customers pay: the busiest hour, the share of each payment group and the
 * notes on credit sales and points. Texts and bars are set at once from the filtered sales. The
 * two canvas charts go through one shared helper, which loads the drawing code when it is needed
 * and hands it the figures already worked out.
 */
import { attempt } from '../../../attempt.js'
import { byId, setShown, writeText } from '../../../shell/page_elements.js'
import { getFilteredTransactions } from '../../data/filters.js'
import { formatRupiah } from '../../data/formats.js'
import { dashboardData } from '../../data/state.js'
import { aggregateHourlyRevenue, busiestHour } from '../../figures/hourly_revenue.js'
import { PAYMENT_GROUPS, splitPayments } from '../../figures/payment_mix.js'
import { renderHeroTrendBars } from './hero_bars.js'

/* When and how customers pay. The texts are always written, the charts only while their panel is open. */

type ChartDrawing = typeof import('../../ui/chart_drawing.js')

export function renderCharts(): void {
  renderRevenueChart()
  renderPaymentMethodChart()
}

export function renderRevenueChart(): void {
  renderHeroTrendBars()
  const buckets = aggregateHourlyRevenue(getFilteredTransactions())
  const peak = busiestHour(buckets)
  writeText('revenue-chart-peak-badge', peak ? `Jam ramai: ${peak.label}` : 'Puncak: -')
  // The tooltip turns the label of an hour into its full span: "14:00" becomes "14:00–14:59".
  byId('revenue-chart-peak-badge').title = peak
    ? `Puncak ${peak.label}–${peak.label.replace(':00', ':59')}: ${formatRupiah(peak.omzet)} (${peak.trxCount} trx)`
    : 'Belum ada omzet pada periode aktif'
  drawInPanel((charts) => charts.drawHourlyRevenue(byId('revenueChart', HTMLCanvasElement), buckets))
}

export function renderPaymentMethodChart(): void {
  const mix = splitPayments(getFilteredTransactions(), dashboardData.kasbonRecords)
  const { amounts, shares, downPayments, points } = mix
  for (const group of PAYMENT_GROUPS) {
    const amount = formatRupiah(amounts[group])
    // The amount is also the tooltip, so it can be read in full where the layout cuts the text.
    Object.assign(byId(`payment-${group}-nominal`), { textContent: amount, title: amount })
    writeText(`payment-${group}-pct`, `${shares[group]}%`)
    byId(`payment-bar-${group}`).style.width = `${shares[group]}%`
  }
  // The cash group already contains the down payments on credit sales, so they are taken off here:
  // 150.000 in cash with 50.000 of down payments leaves 100.000 of pure cash.
  const pureCash = formatRupiah(amounts.cash - downPayments)
  writeText('payment-cash-dp-note', `Tunai murni ${pureCash} + DP kasbon ${formatRupiah(downPayments)}`)
  setShown('payment-cash-dp-note', downPayments > 0)
  setShown('payment-kasbon-row', amounts.kasbon > 0)
  writeText('payment-kasbon-sub-note', `Sisa belum lunas dari nota kasbon ${formatRupiah(mix.kasbonNotes)}`)
  // The note explains what is left after a down payment, so it needs both an open rest and a down
  // payment.
  setShown('payment-kasbon-sub-note', amounts.kasbon > 0 && downPayments > 0)
  writeText('payment-point-nominal', `-${formatRupiah(points)}`)
  setShown('payment-point-summary', points > 0)
  drawInPanel((charts) => charts.drawPaymentMix(byId('paymentMethodChart', HTMLCanvasElement), mix))
}

function drawInPanel(draw: (charts: ChartDrawing) => void): void {
  // Leaves before the import, so the drawing code is not fetched for a closed panel. A panel
  // opened later needs another call to get its charts.
  if (!byId('owner-analytics-details', HTMLDetailsElement).open) return
  // Not awaited: the caller returns first and the chart follows. The canvas is looked up inside
  // the callback, after the load.
  void attempt('[OwnerCharts]', async () => draw(await import('../../ui/chart_drawing.js')))
}

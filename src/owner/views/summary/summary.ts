/*
 * Fills the key figures of the summary. The financial metrics are calculated once per run and
 * handed to the blocks that need them, and returned for the caller. Credit sales and top products
 * find their own data, as do the operational figures on stock cover, goods receipts, repacks and
 * members. Nothing is kept between runs, so a change of filter or data calls for a new run.
 */
import { isCancelledRecord, sumBy } from '../../../domain/index.js'
import { setTone, writeText } from '../../../shell/page_elements.js'
import { getFilteredTransactions, inPeriod } from '../../data/filters.js'
import { formatAngka, formatRupiah, formatSignedRupiah } from '../../data/formats.js'
import { dashboardData } from '../../data/state.js'
import { valueOfReceipt, valueOfRepack } from '../../figures/document_values.js'
import { calculateMemberSummary } from '../../figures/members.js'
import { calculateFinancialMetrics, type FinancialMetrics } from '../../figures/metrics.js'
import { describeStoreCover, listedProducts } from '../../figures/stock_cover.js'
import { writeCountBadge } from '../../ui/count_badges.js'
import { renderOwnerExpensesSummary } from '../ledgers/expenses.js'
import { renderOwnerKasbonSummary } from '../ledgers/kasbon.js'
import { renderTopProducts } from './top_products.js'

export function renderAllMetrics(): FinancialMetrics {
  const metrics = calculateFinancialMetrics()
  renderTurnover(metrics)
  renderKeyFigures(metrics)
  renderOwnerExpensesSummary(metrics)
  renderOwnerKasbonSummary()
  renderTopProducts()
  renderOperationalSummaryKpis()
  return metrics
}

function renderTurnover(metrics: FinancialMetrics): void {
  // Undefined means that nothing was deducted. The one value steers the line, its tone and the
  // label, so a gross figure appears just when it differs from the net by a named deduction.
  const deductions = describeDeductions(metrics)
  writeText('kpi-omzet', formatRupiah(metrics.totalOmzetNet))
  writeText('kpi-omzet-sub', deductions ?? 'Net Penjualan')
  setTone('kpi-omzet-sub', deductions ? 'warn' : 'ok')
  writeText('kpi-omzet-label', deductions ? `Gross: ${formatRupiah(metrics.totalOmzetGross)}` : 'Gross Revenue')
}

function describeDeductions({
  totalPointDiscount: points,
  totalRefund: refunds,
}: FinancialMetrics): string | undefined {
  // Points of 5.000 and refunds of 20.000 read as one sum, "Poin & Retur -Rp 25.000". Refunds
  // alone read "Net (-Rp 20.000)".
  if (points > 0) return `${refunds > 0 ? 'Poin & Retur' : 'Poin'} -${formatRupiah(points + refunds)}`
  return refunds > 0 ? `Net (-${formatRupiah(refunds)})` : undefined
}

function renderKeyFigures(metrics: FinancialMetrics): void {
  const { totalProfitNet, soCostAdjustment, soCount, soNetPcs, lowStockCount } = metrics
  writeText('kpi-profit', formatSignedRupiah(totalProfitNet))
  // The tone is set on every run, also to 'plain'; otherwise a loss shown earlier would leave its
  // colour on a later profit.
  setTone('kpi-profit', totalProfitNet < 0 ? 'bad' : 'plain')
  writeText('kpi-margin-pct', `${metrics.marginPct}%`)
  writeText('kpi-transactions', `${formatAngka(metrics.totalTransactions)} Struk`)
  writeText('kpi-items-sold', `${formatAngka(metrics.totalItems)} pcs`)
  writeText('kpi-basket-size', formatRupiah(metrics.basketSize))
  writeText('kpi-refund-amount', formatRupiah(metrics.totalRefund))
  writeText('kpi-retur-count', `${formatAngka(metrics.totalReturnsCount)} retur`)

  // The plus is added by hand for a surplus; zero gets no sign.
  const counted = `Audit: ${soNetPcs > 0 ? '+' : ''}${formatAngka(soNetPcs)} pcs (${formatAngka(soCount)} SO)`
  writeText('kpi-so-diff-amount', formatSignedRupiah(soCostAdjustment))
  setTone('kpi-so-diff-amount', soCostAdjustment < 0 ? 'bad' : 'plain')
  // Without a count the difference in pieces would say nothing, so a fixed text takes its place.
  writeText('kpi-so-unit-diff', soCount > 0 ? counted : 'Audit (0 SO)')

  writeText('kpi-low-stock-count', `${formatAngka(lowStockCount)} Produk`)
  // The same number goes to the menu badge, so the card and the menu agree.
  writeCountBadge('lowstock', lowStockCount)
}

/** Receipts, repacks and members are the whole store's, whichever till is chosen. */
function renderOperationalSummaryKpis(): void {
  // The stock cover does follow the filtered sales, so it moves with the chosen filters.
  const cover = describeStoreCover(listedProducts(), getFilteredTransactions())
  writeText('kpi-store-dsi', cover.days)
  writeText('kpi-dsi-status', cover.status)

  // Cancelled receipts leave before both the count and the sum, so neither includes goods that
  // were called off.
  const receipts = inPeriod(dashboardData.lpbRecords, ['date', 'createdAt'], 'stays').filter(
    (receipt) => !isCancelledRecord(receipt),
  )
  writeText('kpi-lpb-count', `${formatAngka(receipts.length)} LPB`)
  writeText('kpi-lpb-value', formatRupiah(sumBy(receipts, valueOfReceipt)))

  const repacks = inPeriod(dashboardData.repackLogs, ['date', 'createdAt'], 'stays')
  writeText('kpi-repack-count', `${formatAngka(repacks.length)} Repack`)
  writeText('kpi-repack-value', formatRupiah(sumBy(repacks, valueOfRepack)))

  // Members are summed up over the whole loaded list; no period is applied to them.
  const members = calculateMemberSummary(dashboardData.members)
  writeText('kpi-member-count', `${formatAngka(members.totalCount)} Member`)
  writeText('kpi-member-points', `${formatAngka(members.totalPoints)} Poin`)
}

/*
 * Ranks the products sold and draws them twice: the first five for the ring, and the full ranking
 * with revenue. Both lists share one ranking and one drawing function, and differ in the figure
 * shown and in the smallest bar. The rows are returned for the caller.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { renderInto } from '../../../shell/page_elements.js'
import { getFilteredTransactions } from '../../data/filters.js'
import { formatQuantity, formatRupiah } from '../../data/formats.js'
import { type RankingRow, rankProducts } from '../../figures/ranking.js'
import { NO_SALES } from '../../templates/summary.js'

export function renderTopProducts(sales = getFilteredTransactions()): RankingRow[] {
  const rows = rankProducts(sales)
  renderInto(
    'owner-ring-top5-list',
    ranking(rows.slice(0, 5), ({ qty, unit }) => formatQuantity(qty, unit), 4),
  )
  renderInto(
    'top-products-list',
    ranking(rows, ({ qty, unit, revenue }) => `${formatQuantity(qty, unit)} · ${formatRupiah(revenue)}`, 0),
  )
  return rows
}

function ranking(rows: readonly RankingRow[], figureOf: (row: RankingRow) => string, leastShare: number): SafeHtml {
  if (rows.length === 0) return safeHtml`<p>${NO_SALES}</p>`
  // Bars are measured against the first row. A quantity of 0 there is replaced by 1, so the
  // division cannot fail.
  const best = rows[0]?.qty || 1
  // With 100 as the best, a product sold once has a share of 1%: the short list widens its bar to
  // 4%, the full list keeps 1%.
  return safeHtml`${rows.map((row, index) => {
    const share = Math.max(leastShare, Math.round((row.qty / best) * 100))
    return safeHtml`<div>
      <span><b>${index + 1}.</b> ${row.name}</span><output>${figureOf(row)}</output>
      <div class="share" data-tone="brand"><div style="width:${share}%"></div></div>
    </div>`
  })}`
}

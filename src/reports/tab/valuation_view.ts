/*
 * Writes what the goods in pos.products are worth at cost and at retail, with the profit between
 * them, and folds the details open or shut. Each draw computes from the whole catalogue and knows
 * no period. Amounts pass through one masking helper, while counts of products and pieces stay
 * readable.
 */
import { formatRupiah, formatRupiahSimple, formatRupiahWithPlus } from '../../domain/index.js'
import { LOCKED_MASK } from '../../markup/masked_money.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { byId, setShown, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { computeValuation } from './report_figures.js'

const DETAILS = 'report-valuation-content'

/**
 * A caller that passes nothing gets the masked version, so showing money has to be asked for.
 */
export function renderValuationReport(showsMoney = false): void {
  const { skuCount, quantity, cost, retail, profit, margin } = computeValuation(pos.products)
  const money = (text: string) => (showsMoney ? text : LOCKED_MASK)
  writeText('rep-val-bar-hpp', `Modal ${money(formatRupiah(cost))}`)
  writeText('rep-val-bar-retail', `Jual ${money(formatRupiah(retail))}`)
  // Amount and margin are masked as one text, so the percentage doesn't stay readable beside a
  // hidden profit.
  writeText('rep-val-bar-profit', `Laba ${money(`${formatRupiahWithPlus(profit)} (${margin}%)`)}`)
  writeText('rep-val-badge-sku', `${skuCount} Jenis SKU`)
  writeText('rep-val-card-hpp', money(formatRupiah(cost)))
  writeText('rep-val-card-qty', `${formatRupiahSimple(quantity)} Pcs`)
  writeText('rep-val-card-sku', `${skuCount} Jenis Produk (SKU)`)
  writeText('rep-val-card-retail', money(formatRupiah(retail)))
  writeText('rep-val-card-profit', money(formatRupiahWithPlus(profit)))
  writeText('rep-val-card-margin', showsMoney ? `Estimasi Margin ${margin}%` : 'Margin 🔒 •••')
}

export function toggleValuationReportAccordion(): void {
  // The page itself holds the state. Panel, chevron and aria-expanded are all set from this one
  // value, so they can't drift apart.
  const opens = !isShown(DETAILS)
  setShown(DETAILS, opens)
  byId('report-valuation-chevron').style.transform = `rotate(${opens ? 180 : 0}deg)`
  document.querySelector(`[aria-controls="${DETAILS}"]`)?.setAttribute('aria-expanded', String(opens))
}

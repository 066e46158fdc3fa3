import { formatRupiah, type SafeHtml, safeHtml } from '../domain/index.js'
import { hasRight } from '../shell/rights.js'

/** Stands in the place of an amount for whoever lacks the right to see money. */
export const MASK = '••••••'

/** The mask for a figure that stands alone, as on a card. */
export const LOCKED_MASK = `🔒 ${MASK}`

export function mask(tooltip = 'Nominal disensor untuk kasir'): SafeHtml {
  return safeHtml`<span class="masked" title="${tooltip}">${MASK}</span>`
}

export function maskedMoney(amount: number, tooltip?: string): SafeHtml {
  return hasRight('VIEW_FINANCIALS') ? safeHtml`${formatRupiah(amount)}` : mask(tooltip)
}

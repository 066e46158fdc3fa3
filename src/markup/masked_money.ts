import { formatRupiah, type SafeHtml, safeHtml } from '../domain/index.js'
import { type ActionCode, hasRight } from '../shell/rights.js'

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

/** By which right somebody sees the costs in a dialog: that to all money, else the one to the dialog's own work. */
export function costRight(ownRight: ActionCode): ActionCode {
  return hasRight('VIEW_FINANCIALS') ? 'VIEW_FINANCIALS' : ownRight
}

export function maskedCost(cost: string, ownRight: ActionCode): SafeHtml {
  return hasRight(costRight(ownRight)) ? safeHtml`${cost}` : mask()
}

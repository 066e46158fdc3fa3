/*
 * Prices cart rows straight in the DOM, which holds all the state: attributes give prices and
 * thresholds, and element texts give quantities and totals. A changed quantity picks a tier, then
 * takes the same path as a changed tier: the row is priced first, and the page total is then added
 * up from the texts of the rows. That order matters, because the summary reads back what pricing
 * has written.
 */
import {
  CartItemModel,
  formatRupiah,
  formatRupiahSimple,
  type PriceTier,
  sumBy,
  toFiniteNumber,
} from '../../domain/index.js'

/* The price-tier table of an embedding page: rows that carry their prices as attributes. */

const TIER_SELECT = '.tier-selector, .item-tier-select'

export interface DemoRowPrice {
  tier: PriceTier
  appliedPrice: number
  total: number
  qty: number
}

export function recalculateCartRow(row: HTMLElement): DemoRowPrice | undefined {
  const selector = row.querySelector<HTMLSelectElement>(TIER_SELECT)
  const qtyElement = row.querySelector('.item-qty')
  const priceElement = row.querySelector('.item-unit-price')
  const totalElement = row.querySelector('.item-total-price')
  // Leaves the row untouched unless all four elements are there.
  if (!selector || !qtyElement || !priceElement || !totalElement) return undefined

  const { priceA, basePrice, priceB, priceC } = row.dataset
  // An empty or unknown choice counts as tier A.
  const tier = selector.value === 'B' || selector.value === 'C' ? selector.value : 'A'
  const appliedPrice = CartItemModel.calculateTierPrice(
    tier,
    toFiniteNumber(priceA || basePrice, 12_000),
    toFiniteNumber(priceB, 10_500),
    toFiniteNumber(priceC, 9200),
  )
  // A quantity of 0 is priced as 1.
  const qty = readNumber(qtyElement) || 1
  const total = appliedPrice * qty
  selector.dataset.tone = tier === 'A' ? 'plain' : 'ok'
  priceElement.textContent = formatRupiahSimple(appliedPrice)
  totalElement.textContent = formatRupiahSimple(total)
  return { tier, appliedPrice, total, qty }
}

export function updateMockCartSummary(selector = '#mock-cart-table'): { grandTotal: number; totalQty: number } {
  const rows = [...(document.querySelector(selector)?.children ?? [])]
  const sumOf = (field: string) => sumBy(rows, (row) => readNumber(row.querySelector(field)))
  // A missing table has no rows and gives 0.
  const grandTotal = sumOf('.item-total-price')
  for (const element of document.querySelectorAll('.font-bebas')) {
    // Searches the whole document, so other texts in this class must be told apart by their "Rp".
    const showsAmount = element.textContent.includes('Rp') && !element.closest('#vel-modal-label')
    if (showsAmount) element.textContent = formatRupiah(grandTotal)
  }
  return { grandTotal, totalQty: sumOf('.item-qty') }
}

export function onMockTierChange(element: Element): void {
  const row = rowAround(element)
  if (!row) return
  recalculateCartRow(row)
  updateMockCartSummary()
}

export function updateMockItemQty(element: Element, delta: number): void {
  const row = rowAround(element)
  const qtyElement = row?.querySelector('.item-qty')
  if (!row || !qtyElement) return
  // Lowering a quantity of 1 leaves it at 1.
  const qty = Math.max(1, readNumber(qtyElement) + delta)
  qtyElement.textContent = String(qty)
  const { minB, minC } = row.dataset
  const selector = row.querySelector<HTMLSelectElement>(TIER_SELECT)
  if (selector) {
    // Replaces a tier picked by hand. Setting `value` in code fires no change event, hence the
    // direct call below.
    selector.value = CartItemModel.determineAutoTier(qty, toFiniteNumber(minB, 10), toFiniteNumber(minC, 50))
  }
  onMockTierChange(row)
}

function rowAround(element: Element): HTMLElement | null {
  return element.closest<HTMLElement>('[data-price-a]')
}

/** The number that an element shows, with dots between the thousands. */
function readNumber(element: Element | null): number {
  // Without removing the dots, "13.500" would read as 13.5.
  return toFiniteNumber(element?.textContent.replaceAll('.', ''))
}

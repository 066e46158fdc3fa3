/** The selling price in whole Rupiah, raised to the next multiple of the step when there is one; 0 without a valid cost. */
export function calculatePriceFromMarkup(cost: unknown, percent: unknown, step = 0): number {
  const base = Number(cost)
  const markup = Number(percent)
  if (!Number.isFinite(base) || !Number.isFinite(markup) || base <= 0 || markup < 0) return 0
  const price = (base * (100 + markup)) / 100
  if (!Number.isFinite(step) || step <= 1) return Math.round(price)
  const multiple = Math.round(step)
  // A price already on a multiple stays there, despite the rounding error of floating point.
  return Math.ceil(price / multiple - 1e-6) * multiple
}

/** The markup in percent with one decimal, negative below cost; nothing without a cost and a price. */
export function calculateMarkupPercent(cost: unknown, price: unknown): number | null {
  const [base, selling] = [Number(cost), Number(price)]
  if (!Number.isFinite(base) || !Number.isFinite(selling) || base <= 0 || selling <= 0) return null
  return Math.round(((selling - base) * 1000) / base) / 10
}

/** The profit as a share of the price, in whole percent. */
export function marginPercent(cost: number, price: number): number {
  return price > 0 ? Math.round(((price - cost) / price) * 100) : 0
}

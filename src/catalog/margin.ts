/** The profit as a share of the price, in whole percent. */
export function marginPercent(cost: number, price: number): number {
  return price > 0 ? Math.round(((price - cost) / price) * 100) : 0
}

import type { TransactionLine } from '../domain/index.js'

export interface BestSeller {
  name: string
  qty: number
  revenue: number
}

/** The lines summed by name, most pieces first. Of two that sold equally, the one met first leads. */
export function bestSellers(
  lines: readonly Pick<TransactionLine, 'name' | 'qty' | 'price'>[],
  most: number,
): BestSeller[] {
  const byName = new Map<string, BestSeller>()
  for (const { name, qty, price } of lines) {
    const seller = byName.get(name) ?? { name, qty: 0, revenue: 0 }
    seller.qty += qty
    seller.revenue += price * qty
    byName.set(name, seller)
  }
  return [...byName.values()].sort((a, b) => b.qty - a.qty).slice(0, most)
}

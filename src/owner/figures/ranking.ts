import { plainQuantity, type TransactionRecord } from '../../domain/index.js'

export interface RankingRow {
  name: string
  qty: number
  unit?: string | undefined
  revenue: number
}

/** The ten names that sold the most pieces; of two that sold alike, the one that was met first. */
export function rankProducts(sales: readonly TransactionRecord[]): RankingRow[] {
  const rows = new Map<string, RankingRow>()
  for (const line of sales.flatMap(({ items }) => items)) {
    const name = line.name || 'Produk'
    const row = rows.get(name) ?? { name, qty: 0, unit: line.unit, revenue: 0 }
    row.qty = plainQuantity(row.qty + line.qty)
    row.revenue += line.price * line.qty
    rows.set(name, row)
  }
  return [...rows.values()].sort((a, b) => b.qty - a.qty).slice(0, 10)
}

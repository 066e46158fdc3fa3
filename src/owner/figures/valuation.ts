/*
 * Values the stock at cost and at selling price, and derives the gross profit and margin it could
 * bring. Only products that are not inactive and have stock enter the sums, while totalSku counts
 * the whole list.
 */
import { type ProductRecord, sumBy } from '../../domain/index.js'
import { dashboardData } from '../data/state.js'

export interface InventoryValuation {
  /** The stock at cost. */
  totalModalHpp: number
  /** The stock at price A. */
  totalPotensiOmzet: number
  totalPhysicalQty: number
  totalSku: number
  activeSkuWithStock: number
  proyeksiLabaKotor: number
  /** With one decimal. */
  potensiMarginPct: number
}

export function calculateInventoryValuation(
  products: readonly ProductRecord[] = dashboardData.products,
): InventoryValuation {
  const onShelf = products.filter(({ isActive, stock }) => isActive !== false && stock > 0)
  const totalModalHpp = sumBy(onShelf, ({ stock, costPrice }) => stock * costPrice)
  // The plain price steps in only where price A is null or undefined; a price A of 0 stands.
  const totalPotensiOmzet = sumBy(onShelf, ({ stock, priceA, price }) => stock * (priceA ?? price))
  // Stock that cost more than it would sell for shows 0, not a loss. With 80,000 at cost and
  // 120,000 at price the profit is 40,000, and the margin 33.3.
  const proyeksiLabaKotor = Math.max(0, totalPotensiOmzet - totalModalHpp)
  return {
    totalModalHpp,
    totalPotensiOmzet,
    totalPhysicalQty: sumBy(onShelf, ({ stock }) => stock),
    totalSku: products.length,
    activeSkuWithStock: onShelf.length,
    proyeksiLabaKotor,
    potensiMarginPct: totalPotensiOmzet > 0 ? Math.round((proyeksiLabaKotor / totalPotensiOmzet) * 1000) / 10 : 0,
  }
}

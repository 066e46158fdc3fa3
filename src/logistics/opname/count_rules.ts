import {
  isManualAdjustmentMutation,
  type ProductRecord,
  plainQuantity,
  type StockMutationRecord,
} from '../../domain/index.js'
import type { StockMutationRequest } from '../../store/stock/move_stock.js'

export interface StockOpnameLine {
  productId: string
  name: string
  barcode: string
  unit: string
  sysStock: number
  physStock: number
  /** The figure stands as it was typed, until it is known what the other till had sold by then. */
  isTyped?: boolean
  /** Missing for a figure that nobody has touched. */
  countedBy?: string
  costPrice: number
  sellPrice: number
}

export interface Count {
  product: ProductRecord
  count: number
}

export interface CountDifference extends Count {
  difference: number
  /** Among all counts, those that agree with the stock too. */
  index: number
}

export interface ItemDifference {
  difference: number
  nominalDifference: number
  status: 'KLOP' | 'SURPLUS' | 'DEFICIT'
}

const COUNT_TYPES = ['SO_PLUS', 'SO_MINUS', 'SO_ADJUSTMENT']

export function lineOf({ id, name, barcode, unit, stock, costPrice, price }: ProductRecord): StockOpnameLine {
  return {
    productId: id,
    name: name || 'Produk',
    barcode: barcode || id,
    unit: unit || 'pcs',
    sysStock: stock,
    physStock: stock,
    costPrice,
    sellPrice: price,
  }
}

/** A figure that agrees with the stock may also come from a scan that has run through the field, and follows the stock. */
export function recounted(line: StockOpnameLine, physStock: number): StockOpnameLine {
  return { ...line, physStock, isTyped: physStock !== line.sysStock }
}

/**
 * A count as it stands now. What has been sold or received since has changed the shelf as much as the stock, so the
 * difference that was found stays, and a line that nobody has touched agrees.
 */
export function withStockOf(product: ProductRecord, line: StockOpnameLine): StockOpnameLine {
  const physStock = line.isTyped ? line.physStock : plainQuantity(product.stock + line.physStock - line.sysStock)
  return { ...line, ...lineOf(product), productId: line.productId, physStock }
}

/** Who has found this difference, if that wasn't the cashier who would book it now. */
export function formerCounter(
  { sysStock, physStock, countedBy }: StockOpnameLine,
  cashier: string,
): string | undefined {
  return physStock !== sysStock && countedBy !== cashier ? countedBy : undefined
}

export function calculateItemDifference(systemStock: number, physicalStock: number, costPrice = 0): ItemDifference {
  const difference = physicalStock - systemStock
  if (difference === 0) return { difference, nominalDifference: 0, status: 'KLOP' }
  return { difference, nominalDifference: difference * costPrice, status: difference > 0 ? 'SURPLUS' : 'DEFICIT' }
}

export function countedDifferences(counts: readonly Count[]): CountDifference[] {
  return counts
    .map(({ product, count }, index) => ({ product, count, index, difference: plainQuantity(count - product.stock) }))
    .filter(({ difference }) => difference !== 0)
}

export function correctionOf({ product, count, difference }: CountDifference): StockMutationRequest {
  return {
    productId: product.id,
    productName: product.name,
    barcode: product.barcode,
    type: difference > 0 ? 'SO_PLUS' : 'SO_MINUS',
    qty: difference,
    newPhysicalStock: count,
    costPrice: product.costPrice,
    sellPrice: product.price,
  }
}

/** A correction by hand is no count, whatever type an earlier version gave it. */
export function isCountMovement(mutation: StockMutationRecord): boolean {
  const { type, note, reason } = mutation
  const looksCounted = COUNT_TYPES.includes(type.toUpperCase()) || /stock opname/i.test(note || reason)
  return looksCounted && !isManualAdjustmentMutation(mutation)
}

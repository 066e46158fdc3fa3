import {
  isManualAdjustmentMutation,
  type ProductRecord,
  plainQuantity,
  type StockMutationRecord,
} from '../../domain/index.js'
import type { StockMutationRequest } from '../../store/stock/move_stock.js'
import type { ShelfCount } from '../../sync/stock/shelf_count.js'
import { type Entry, figureOf } from './entry.js'

export interface StockOpnameLine {
  productId: string
  name: string
  barcode: string
  unit: string
  sysStock: number
  /** Nothing for a figure that was emptied. */
  physStock: number | undefined
  entry?: Entry
  /** Missing for a figure that nobody has touched. */
  countedBy?: string
  costPrice: number
  sellPrice: number
}

export interface CountDifference {
  count: ShelfCount
  product: ProductRecord
  /** What lies on the shelf now. */
  figure: number
  difference: number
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

/** The line as it stands now. */
export function withStockOf(product: ProductRecord, line: StockOpnameLine): StockOpnameLine {
  return { ...line, ...lineOf(product), productId: line.productId, physStock: figureOf(line.entry, product) }
}

/** Who has found this difference, if that wasn't the cashier who would book it now. */
export function formerCounter(
  { entry, sysStock, physStock, countedBy }: StockOpnameLine,
  cashier: string,
): string | undefined {
  return entry && physStock !== sysStock && countedBy !== cashier ? countedBy : undefined
}

export function calculateItemDifference(systemStock: number, physicalStock: number, costPrice = 0): ItemDifference {
  const difference = physicalStock - systemStock
  if (difference === 0) return { difference, nominalDifference: 0, status: 'KLOP' }
  return { difference, nominalDifference: difference * costPrice, status: difference > 0 ? 'SURPLUS' : 'DEFICIT' }
}

export function countedDifferences(entries: Iterable<Entry>): CountDifference[] {
  return newCounts(entries).filter(({ difference }) => difference !== 0)
}

/** What a save books: also a count that agrees with the books. */
export function newCounts(entries: Iterable<Entry>): CountDifference[] {
  return [...entries].flatMap((count) => {
    const product = count?.product
    if (!count || !product || count.isOver) return []
    const figure = count.now
    return { count, product, figure, difference: plainQuantity(figure - product.stock) }
  })
}

export function correctionOf({ count, product, figure, difference }: CountDifference): StockMutationRequest {
  return {
    productId: product.id,
    productName: product.name,
    barcode: product.barcode,
    type: difference < 0 ? 'SO_MINUS' : 'SO_PLUS',
    qty: difference,
    newPhysicalStock: figure,
    countedAt: count.typedAt,
    counted: count.figure,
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

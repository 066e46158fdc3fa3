import {
  buildRecord,
  formatDateIso,
  formatDottedTimeWithSeconds,
  generateMillisecondId,
  getEffectiveUnitCost,
  type ProductRecord,
  plainQuantity,
  ruleOfMutation,
  type StockMutationRecord,
  signedQuantity,
  toFiniteNumber,
  toPositiveAmount,
} from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { shortageText } from '../disk/writing/sale_stock.js'
import { pos } from '../state/pos.js'
import { effectiveStoreId, ensureStoreScopedId } from '../state/scoped_ids.js'
import type { ProductDraft } from './product_draft.js'

/** One movement of stock, as a feature asks for it. */
export interface StockMutationRequest {
  id?: string
  /** A `StockMutationType`; "ADJUST" when missing. */
  type?: string
  productId?: string
  barcode?: string
  productName?: string
  name?: string
  /** Its sign counts only where the type has none. */
  qty?: number
  qtyDelta?: number
  costPrice?: number
  cost?: number
  sellPrice?: number
  price?: number
  /** The stock afterwards, whatever the quantity says. */
  newPhysicalStock?: number
  newStockExact?: number
  /** When the goods moved or were counted, which may be long before the save. */
  countedAt?: string
  /** What lay on the shelf by then. */
  counted?: number
  allowNegative?: boolean
  /** False keeps the product's cost price. */
  updateProductCost?: boolean
  note?: string
  reason?: string
  operator?: string
  lpbId?: string
  supplierName?: string
  invoiceNo?: string
  subtotalRupiah?: number
  totalLoss?: number
  totalCostDiff?: number
  totalSellDiff?: number
}

/** What the movements of one document have in common. */
export interface StockMovementOptions {
  now?: Date
  date?: string
  time?: string
  storeId?: string
  operator?: string
}

/** A request with its record, ready to be applied to whatever stock its product has by then. */
export interface Movement {
  request: StockMutationRequest
  mutation: StockMutationRecord
  /** The product as the page knew it before any of the movements. */
  product: ProductRecord | undefined
}

export interface MovedStock {
  /** Copies, each product once. */
  products: ProductRecord[]
  /** Names the first product of which more goes out than there is, without leave to go below zero. */
  shortage: string | undefined
}

type CommonFields = Pick<StockMutationRecord, 'storeId' | 'date' | 'time' | 'operator' | 'createdAt'>

/** Finds each request's product and writes its record. An empty entry is skipped, but keeps its number. */
export function planMovements(
  requests: readonly (StockMutationRequest | null | undefined)[],
  options: StockMovementOptions,
  catalog: ProductDraft,
): Movement[] {
  const common = commonFields(options)
  const idStem = generateMillisecondId('MUT')
  // A delivery changes the cost at which a later line of the same product is booked.
  const moved = new Map<string, ProductRecord>()
  return requests.flatMap((request, index) => {
    if (!request) return []
    const product = catalog.find(request.productId, request.barcode, common.storeId)
    const current = product && (moved.get(product.id) ?? product)
    const givenId = request.id || `${idStem}-${index}`
    const id = ensureStoreScopedId(pos, givenId, givenId.startsWith('SO-') ? 'SO' : 'MUT', common.storeId)
    const movement = { request, product, mutation: toMutation(request, current, { ...common, id }) }
    if (current) moved.set(current.id, afterMovement(current, movement))
    return [movement]
  })
}

/** The products after the movements, starting from the stored ones where there are any. */
export function applyMovements(
  movements: readonly Movement[],
  stored?: ReadonlyMap<string, ProductRecord>,
): MovedStock {
  const moved = new Map<string, ProductRecord>()
  let shortage: string | undefined
  for (const movement of movements) {
    if (!movement.product) continue
    const { id } = movement.product
    const current = moved.get(id) ?? stored?.get(id) ?? movement.product
    if (isShort(current, movement)) shortage ??= shortageText(current, -movement.mutation.qty)
    moved.set(id, afterMovement(current, movement))
  }
  return { products: [...moved.values()], shortage }
}

export function productIdsOf(movements: readonly Movement[]): Set<string> {
  return new Set(movements.flatMap(({ product }) => product?.id ?? []))
}

function commonFields(options: StockMovementOptions): CommonFields {
  const now = options.now instanceof Date && !Number.isNaN(options.now.getTime()) ? options.now : new Date()
  return {
    storeId: effectiveStoreId(pos, options.storeId),
    date: options.date || callGlobal('__localDate', now) || formatDateIso(now),
    time: options.time || formatDottedTimeWithSeconds(now),
    operator: options.operator || pos.currentUser?.name || pos.settings.cashierName || 'Admin Toko',
    createdAt: now.toISOString(),
  }
}

function toMutation(
  request: StockMutationRequest,
  product: ProductRecord | undefined,
  common: CommonFields & { id: string },
): StockMutationRecord {
  const type = (request.type || 'ADJUST').toUpperCase()
  const note = request.note || request.reason || `Mutasi ${type}`
  return buildRecord<StockMutationRecord>({
    id: common.id,
    storeId: common.storeId,
    date: common.date,
    time: common.time,
    type,
    productId: product?.id ?? request.productId ?? '',
    productName: product?.name ?? (request.productName || request.name || 'Produk'),
    barcode: product?.barcode ?? request.barcode ?? '',
    qty: signedQuantity(type, toFiniteNumber(request.qty ?? request.qtyDelta)),
    costPrice: unitCost(type, toPositiveAmount(request.costPrice ?? request.cost), product),
    sellPrice: toFiniteNumber(request.sellPrice ?? request.price ?? product?.price),
    note,
    reason: request.reason || note,
    operator: request.operator || common.operator,
    timestamp: request.countedAt ?? common.createdAt,
    createdAt: common.createdAt,
    synced: false,
    lpbId: request.lpbId || undefined,
    supplierName: request.supplierName || undefined,
    invoiceNo: request.invoiceNo || undefined,
    subtotalRupiah: request.subtotalRupiah,
    totalLoss: request.totalLoss,
    totalCostDiff: request.totalCostDiff,
    totalSellDiff: request.totalSellDiff,
    soData: request.counted === undefined ? undefined : { counted: request.counted },
    cloudSynced: undefined,
  })
}

function unitCost(type: string, offered: number, product: ProductRecord | undefined): number {
  if (ruleOfMutation(type).pricedWithoutCost) return getEffectiveUnitCost(product, offered)
  return offered || product?.costPrice || 0
}

function afterMovement(product: ProductRecord, { request, mutation }: Movement): ProductRecord {
  const takesCost = ruleOfMutation(mutation.type).setsProductCost && request.updateProductCost !== false
  const stock = plainQuantity(toFiniteNumber(product.stock) + mutation.qty)
  return {
    ...product,
    storeId: mutation.storeId,
    costPrice: takesCost && mutation.costPrice > 0 ? mutation.costPrice : product.costPrice,
    stock: toFiniteNumber(countOf(request) ?? (request.allowNegative ? stock : Math.max(0, stock))),
    updatedAt: mutation.createdAt,
    synced: false,
  }
}

/** A correction ("ADJUST") is never short: it stops at zero. */
function isShort(product: ProductRecord, { request, mutation }: Movement): boolean {
  const goesOut = ruleOfMutation(mutation.type).sign === -1 && countOf(request) === undefined
  return goesOut && !request.allowNegative && toFiniteNumber(product.stock) + mutation.qty < 0
}

function countOf(request: StockMutationRequest): number | undefined {
  return request.newPhysicalStock ?? request.newStockExact ?? undefined
}

import {
  buildRecord,
  findProduct,
  formatDateIso,
  formatTimeIso,
  getEffectiveUnitCost,
  type ProductRecord,
  ruleOfMutation,
  type StockMutationRecord,
  signedQuantity,
  toFiniteNumber,
  toPositiveAmount,
} from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import type { POSStore } from '../state/pos_state.js'
import { effectiveStoreId, ensureStoreScopedId, moveProductToStore } from '../state/scoped_ids.js'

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

interface MovedStock {
  /** One for each request, in their order. */
  mutations: StockMutationRecord[]
  /** The products that changed, each with a copy of how it was. */
  changed: Map<ProductRecord, ProductRecord>
}

type CommonFields = Pick<StockMutationRecord, 'storeId' | 'date' | 'time' | 'operator' | 'createdAt'>

/** Changes the stock of the products and writes the mutations, in memory only. */
export function moveStock(
  pos: POSStore,
  requests: readonly StockMutationRequest[],
  options: StockMovementOptions = {},
): MovedStock {
  const now = options.now ?? new Date()
  const common: CommonFields = {
    storeId: effectiveStoreId(pos, options.storeId),
    date: options.date || callGlobal('__localDate', now) || formatDateIso(now),
    time: options.time || formatTimeIso(now).replaceAll(':', '.'),
    operator: options.operator || pos.currentUser?.name || pos.settings.cashierName || 'Admin Toko',
    createdAt: now.toISOString(),
  }
  // All are found before the first one changes its id, which a later request may still use.
  const products = requests.map((request) => findProduct(pos.products, request.productId, request.barcode))
  const changed = new Map<ProductRecord, ProductRecord>()
  for (const product of products) {
    if (!product || changed.has(product)) continue
    changed.set(product, { ...product })
    moveProductToStore(pos, product, common.storeId)
  }
  const mutations = requests.map((request, index) => {
    const product = products[index]
    const id = request.id || `MUT-${Date.now()}-${index}`
    const scopedId = ensureStoreScopedId(pos, id, id.startsWith('SO-') ? 'SO' : 'MUT', common.storeId)
    const mutation = toMutation(request, product, { ...common, id: scopedId })
    if (product) applyMutation(product, mutation, request)
    return mutation
  })
  pos.mutations.unshift(...mutations.toReversed())
  return { mutations, changed }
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
    timestamp: common.createdAt,
    createdAt: common.createdAt,
    synced: false,
    lpbId: request.lpbId || undefined,
    supplierName: request.supplierName || undefined,
    invoiceNo: request.invoiceNo || undefined,
    subtotalRupiah: request.subtotalRupiah,
    totalLoss: request.totalLoss,
    totalCostDiff: request.totalCostDiff,
    totalSellDiff: request.totalSellDiff,
    soData: undefined,
    cloudSynced: undefined,
  })
}

function unitCost(type: string, offered: number, product: ProductRecord | undefined): number {
  if (ruleOfMutation(type).pricedWithoutCost) return getEffectiveUnitCost(product, offered)
  return offered || product?.costPrice || 0
}

function applyMutation(product: ProductRecord, mutation: StockMutationRecord, request: StockMutationRequest): void {
  const takesCost = ruleOfMutation(mutation.type).setsProductCost && request.updateProductCost !== false
  if (takesCost && mutation.costPrice > 0) product.costPrice = mutation.costPrice
  const stock = toFiniteNumber(product.stock) + mutation.qty
  const counted = request.newPhysicalStock ?? request.newStockExact
  product.stock = toFiniteNumber(counted ?? (request.allowNegative ? stock : Math.max(0, stock)))
  product.updatedAt = mutation.createdAt
  product.synced = false
}

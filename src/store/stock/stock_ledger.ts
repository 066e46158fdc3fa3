import type { ProductRecord, StockMutationRecord } from '../../domain/index.js'
import { currentRecords, getEffectiveUnitCost } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import type { POSStore } from '../state/pos_state.js'
import { normalizeLogisticsCatalogAndLpb } from './catalog_repair.js'
import { moveStock, type StockMovementOptions, type StockMutationRequest } from './move_stock.js'
import { type ProductFields, upsertProduct } from './product_upsert.js'

export interface StockLedgerOptions extends StockMovementOptions {
  skipLocalPersistence?: boolean
  skipCloudSync?: boolean
}

export interface StockLedgerResult {
  /** One for each request, in their order. */
  mutations: readonly StockMutationRecord[]
  products: readonly ProductRecord[]
}

/** The ledger as the features and embedders reach it, over the page's own state. */
export class StockLedgerService {
  static #instance: StockLedgerService | undefined

  static getInstance(): StockLedgerService {
    StockLedgerService.#instance ??= new StockLedgerService()
    return StockLedgerService.#instance
  }

  getEffectiveUnitCost(product?: Partial<ProductRecord> | null, cost?: number): number {
    return getEffectiveUnitCost(product, cost)
  }

  applyStockMutations(
    requests: StockMutationRequest | readonly StockMutationRequest[],
    options?: StockLedgerOptions,
  ): StockLedgerResult {
    const pos = lookup('pos')
    return pos ? applyStockMutations(pos, [requests].flat(), options) : { mutations: [], products: [] }
  }

  upsertProduct(fields: ProductFields = {}): ProductRecord | undefined {
    const pos = lookup('pos')
    return pos && upsertProduct(pos, fields)
  }

  normalizeLogisticsCatalogAndLpb(pos = lookup('pos'), storeId?: string): boolean {
    return pos !== undefined && normalizeLogisticsCatalogAndLpb(pos, storeId)
  }
}

export const stockLedgerService = StockLedgerService.getInstance()

/** Moves stock, saves it and sends each movement to the backend. */
export function applyStockMutations(
  pos: POSStore,
  requests: readonly StockMutationRequest[],
  options: StockLedgerOptions = {},
): StockLedgerResult {
  if (requests.length === 0) return { mutations: [], products: [] }
  const { mutations, changed } = moveStock(pos, requests, options)
  if (!options.skipLocalPersistence) saveStock(pos)
  const products = currentRecords(pos.products, [...changed.keys()])
  if (!options.skipCloudSync) void pushMutations(mutations, products)
  return { mutations, products }
}

/** The same for an import: the next sync sends the movements together instead of each by itself. */
export function applyStockMutationBatch(
  pos: POSStore,
  requests: readonly StockMutationRequest[],
  options: StockMovementOptions = {},
): StockLedgerResult {
  const result = applyStockMutations(pos, requests, { ...options, skipCloudSync: true })
  if (result.mutations.length > 0) callGlobal('triggerBackgroundSync', 1500)
  return result
}

/** The stock has moved already, so a failure here is told to the developer only. */
export function saveStock(pos: POSStore): void {
  try {
    pos.saveProducts()
    pos.saveMutations()
  } catch (error) {
    console.error('[Logistics] Gagal menyimpan mutasi/produk lokal:', error)
  }
}

async function pushMutations(
  mutations: readonly StockMutationRecord[],
  products: readonly ProductRecord[],
): Promise<void> {
  try {
    const push = lookup('syncStockMutationToCloud')
    if (push) {
      const productOf = (mutation: StockMutationRecord) => products.find(({ id }) => id === mutation.productId)
      await Promise.all(mutations.map((mutation) => push(mutation, productOf(mutation))))
    } else if (products.length > 0) {
      await callGlobal('syncProductsStockToCloud', products)
    }
  } catch (error) {
    console.error('[Logistics] Gagal sinkronisasi mutasi ke cloud:', error)
  }
}

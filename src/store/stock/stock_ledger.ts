import {
  currentRecords,
  getEffectiveUnitCost,
  type ProductRecord,
  type StockMutationRecord,
} from '../../domain/index.js'
import type { SaveResult } from '../disk/save_result.js'
import type { WritePlan } from '../disk/writing/write_records.js'
import { pos } from '../state/pos.js'
import type { POSStore } from '../state/pos_state.js'
import { normalizeLogisticsCatalogAndLpb } from './catalog_repair.js'
import {
  applyMovements,
  type Movement,
  planMovements,
  productIdsOf,
  type StockMovementOptions,
  type StockMutationRequest,
} from './move_stock.js'
import { ProductDraft } from './product_draft.js'
import type { ProductFields } from './product_fields.js'
import { upsertProduct } from './product_upsert.js'
import { sendMovements } from './send_stock.js'

export type StockRequests = StockMutationRequest | readonly (StockMutationRequest | null | undefined)[]

export interface StockLedgerOptions extends StockMovementOptions {
  /** Changes the lists only: saving them, or putting them back, is the caller's duty. */
  skipLocalPersistence?: boolean
  skipCloudSync?: boolean
}

export interface StockLedgerResult {
  /** One for each request, in their order. */
  mutations: readonly StockMutationRecord[]
  products: readonly ProductRecord[]
  /** The write. When it fails, the movements and their stock are taken back. */
  saved: Promise<SaveResult>
}

const NOTHING_TO_WRITE: Promise<SaveResult> = Promise.resolve({ success: true })

/**
 * Moves stock in the lists at once, then writes it and sends it off. It checks nothing.
 * A dialog uses `saveStockDocument` instead, which shows a movement only once it is written.
 */
export function applyStockMutations(requests: StockRequests, options: StockLedgerOptions = {}): StockLedgerResult {
  const catalog = new ProductDraft()
  const movements = planMovements([requests].flat(), options, catalog)
  const mutations = movements.map(({ mutation }) => mutation)
  const moved = applyMovements(movements).products
  if (movements.length === 0) return { mutations, products: [], saved: NOTHING_TO_WRITE }
  if (catalog.hasRenamed && !options.skipLocalPersistence) void pos.saveProducts()
  if (!pos.loaded.has('products') && !options.skipLocalPersistence) {
    return { mutations, products: moved, saved: applyOnceLoaded(movements, options) }
  }
  const saved = options.skipLocalPersistence ? showOnly(moved, mutations) : showAndWrite(moved, movements)
  const products = currentRecords(pos.products, moved)
  if (!options.skipCloudSync) void saved.then(({ success }) => (success ? sendMovements(mutations, products) : null))
  return { mutations, products, saved }
}

/** The ledger under its published name. */
export class StockLedgerService {
  static getInstance(): StockLedgerService {
    return stockLedgerService
  }

  getEffectiveUnitCost(product?: Partial<ProductRecord> | null, cost?: number): number {
    return getEffectiveUnitCost(product, cost)
  }

  applyStockMutations(requests: StockRequests, options?: StockLedgerOptions): StockLedgerResult {
    return applyStockMutations(requests, options)
  }

  upsertProduct(fields?: ProductFields): ProductRecord {
    return upsertProduct(fields)
  }

  normalizeLogisticsCatalogAndLpb(state?: POSStore | null, storeId?: string): boolean {
    return normalizeLogisticsCatalogAndLpb(state ?? pos, storeId)
  }
}

export const stockLedgerService = new StockLedgerService()

/** The mirror may lack the product, so the request is looked at anew. */
async function applyOnceLoaded(movements: readonly Movement[], options: StockLedgerOptions): Promise<SaveResult> {
  await pos.loaded.products
  const requests = movements.map(({ request, mutation }) => ({
    ...request,
    id: mutation.id,
    productId: mutation.productId,
  }))
  return applyStockMutations(requests, options).saved
}

function showAndWrite(products: readonly ProductRecord[], movements: readonly Movement[]): Promise<SaveResult> {
  const mutations = movements.map(({ mutation }) => mutation).reverse()
  const plan: WritePlan = async (stored) => ({
    products: applyMovements(movements, await stored.getMany('products', productIdsOf(movements))).products,
    mutations,
  })
  return pos.updateRecords(['products', 'mutations'], plan, { preview: { products, mutations } })
}

function showOnly(products: readonly ProductRecord[], mutations: readonly StockMutationRecord[]): Promise<SaveResult> {
  for (const [index, listed] of currentRecords(pos.products, products).entries()) Object.assign(listed, products[index])
  pos.mutations.unshift(...mutations.toReversed())
  return NOTHING_TO_WRITE
}

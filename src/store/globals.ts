/*
 * Collects the classes, shared instances and cart helpers of the store folder in one object, and
 * derives from it the types under which the page's global names are known. The object is merely
 * built here; putting it on the global object is left to whoever imports it. `pos` is declared by
 * hand, because the object holds its class but not the instance.
 */
import type { ProductRecord } from '../domain/index.js'
import { KlerkDao } from './closing/klerk_dao.js'
import { KlerkRepository, klerkRepository } from './closing/klerk_repository.js'
import { IndexedDbHelper, indexedDbHelper } from './disk/object_store.js'
import { AuthStore, authStore } from './live/auth_store.js'
import { PosStore, posStore } from './live/cart_store.js'
import {
  onMockTierChange,
  recalculateCartRow,
  updateMockCartSummary,
  updateMockItemQty,
} from './live/demo_cart_rows.js'
import { InventoryStore, inventoryStore } from './live/inventory_store.js'
import { LogisticsDao, logisticsDao } from './repositories/logistics_dao.js'
import { ProductDao, productDao } from './repositories/product_dao.js'
import { ProductRepository, productRepository } from './repositories/product_repository.js'
import { SupabaseDatasource, supabaseDatasource } from './repositories/rest_datasource.js'
import { TransactionDao, transactionDao } from './repositories/transaction_dao.js'
import { TransactionRepository, transactionRepository } from './repositories/transaction_repository.js'
import { POSStore } from './state/pos_state.js'
import type { ProductFields } from './stock/product_fields.js'
import {
  type StockLedgerOptions,
  StockLedgerService,
  type StockRequests,
  stockLedgerService,
} from './stock/stock_ledger.js'

/**
 * Derived from the value, so a name added to `storeGlobals` is typed as a global without a second
 * list.
 */
type StoreGlobals = typeof storeGlobals

declare module '../globals.js' {
  // Declaration merging: these names join whatever other modules add to the same interface.
  interface GlobalKeys extends StoreGlobals {
    /** Missing while it loads. */
    pos: POSStore
  }
}

/** What other folders, embedders and tests find on the page's global object. */
export const storeGlobals = {
  IndexedDbHelper,
  PosIndexedDB: IndexedDbHelper,
  indexedDbHelper,
  posDB: indexedDbHelper,

  StockLedgerService,
  stockLedgerService,
  // The wrappers for the stock service call the method on its instance. A bare reference to the
  // method would lose `this` when called as a global function.
  getEffectiveUnitCost: (product?: Partial<ProductRecord> | null, cost?: number) =>
    stockLedgerService.getEffectiveUnitCost(product, cost),
  applyStockMutations: (requests: StockRequests, options?: StockLedgerOptions) =>
    stockLedgerService.applyStockMutations(requests, options),
  upsertProduct: (fields?: ProductFields) => stockLedgerService.upsertProduct(fields),
  // An omitted argument arrives as undefined, which lets a default parameter of the service take
  // effect.
  normalizeLogisticsCatalogAndLpb: (pos?: POSStore, storeId?: string) =>
    stockLedgerService.normalizeLogisticsCatalogAndLpb(pos, storeId),

  TransactionDao,
  transactionDao,
  ProductDao,
  productDao,
  LogisticsDao,
  logisticsDao,
  SupabaseDatasource,
  supabaseDatasource,
  ProductRepository,
  productRepository,
  TransactionRepository,
  transactionRepository,
  KlerkDao,
  KlerkRepository,
  klerkRepository,

  AuthStore,
  authStore,
  InventoryStore,
  inventoryStore,
  PosStore,
  posStore,
  recalculateCartRow,
  updateMockCartSummary,
  onMockTierChange,
  updateMockItemQty,
  POSStore,
}

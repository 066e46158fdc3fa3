import type { ProductRecord } from '../domain/index.js'
import { AuthStore, authStore } from './auth_store.js'
import { PosStore, posStore } from './cart_store.js'
import { onMockTierChange, recalculateCartRow, updateMockCartSummary, updateMockItemQty } from './demo_cart_rows.js'
import { InventoryStore, inventoryStore } from './inventory_store.js'
import { KlerkDao } from './klerk_dao.js'
import { KlerkRepository, klerkRepository } from './klerk_repository.js'
import { LogisticsDao, logisticsDao } from './logistics_dao.js'
import type { StockMutationRequest } from './move_stock.js'
import { IndexedDbHelper, indexedDbHelper } from './object_store.js'
import { POSStore } from './pos_state.js'
import { ProductDao, productDao } from './product_dao.js'
import { ProductRepository, productRepository } from './product_repository.js'
import type { ProductFields } from './product_upsert.js'
import { SupabaseDatasource, supabaseDatasource } from './rest_datasource.js'
import { type StockLedgerOptions, StockLedgerService, stockLedgerService } from './stock_ledger.js'
import { TransactionDao, transactionDao } from './transaction_dao.js'
import { TransactionRepository, transactionRepository } from './transaction_repository.js'

type StoreGlobals = typeof storeGlobals

declare module '../globals.js' {
  interface GlobalKeys extends StoreGlobals {
    /** Missing while it loads. */
    pos: POSStore
  }
}

/** What other rooms, embedders and tests find on the page's global object. */
export const storeGlobals = {
  IndexedDbHelper,
  PosIndexedDB: IndexedDbHelper,
  indexedDbHelper,
  posDB: indexedDbHelper,

  StockLedgerService,
  stockLedgerService,
  getEffectiveUnitCost: (product?: Partial<ProductRecord> | null, cost?: number) =>
    stockLedgerService.getEffectiveUnitCost(product, cost),
  applyStockMutations: (
    requests: StockMutationRequest | readonly StockMutationRequest[],
    options?: StockLedgerOptions,
  ) => stockLedgerService.applyStockMutations(requests, options),
  upsertProduct: (fields?: ProductFields) => stockLedgerService.upsertProduct(fields),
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

/*
 * Saves a document together with the stock it moves in one IndexedDB transaction, so that neither
 * is stored without the other. Sales and repacks first read inside that transaction what is
 * already stored, which keeps a repeated save from moving stock twice. The memory cache is updated
 * only after the database write has succeeded; a sale without an open database is planned from the
 * cache and kept only there. Failures come back as a false or a refusal with a message.
 */
import type { ProductRecord, RepackRecord, StockMutationRecord, TransactionRecord } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { putRecords, resultOf, runTransaction } from './database.js'
import type { IndexedDbHelper } from './object_store.js'
import {
  outSaleMutationId,
  planSale,
  refuseSale,
  requestedQuantities,
  type SaleStockLine,
  type SaleStockSaveResult,
  type StoredSale,
} from './sale_stock.js'
import { keyOf, POS_DB_STORES, type StoreName, type StoreRecords } from './schema.js'

export type RepackSaveResult = { success: true; alreadySaved: boolean } | { success: false; error: string }

/** What each of the stores gets. */
type RecordsByStore = { readonly [Name in StoreName]?: readonly StoreRecords[Name][] }

/**
 * Marks a failed read, whose message names the record concerned and may reach the caller; explain
 * replaces other errors with a general text.
 */
class ReadError extends Error {}

/** Writes a document with the stock that it moves: all of it, or nothing. */
export async function saveTogether(idb: IndexedDbHelper, records: RecordsByStore): Promise<boolean> {
  await idb.init()
  const stores = storesOf(records)
  // One record without a key makes the whole save return false before anything is written.
  const areKeyed = stores.every((store) => records[store]?.every((record) => keyOf(store, record) !== undefined))
  if (!areKeyed || !idb.hasStores(...stores)) return false
  const saved = await idb.write(stores, (transaction) => putAll(transaction, records), 'strict')
  if (saved) cacheAll(idb, records)
  // Else the next save of the list would move the stock a second time.
  if (saved) idb.remember('products', records.products ?? [])
  return saved
}

/** Checks the stock and writes the sale with what it takes from it. */
export async function saveTransactionAndStock(
  idb: IndexedDbHelper,
  sale: TransactionRecord,
  lines: readonly SaleStockLine[],
): Promise<SaleStockSaveResult> {
  await idb.init()
  if (!idb.db) {
    // The page's own list alone is up to date then.
    idb.cache('products', lookup('pos')?.products ?? [])
    const result = planSale(sale, lines, cachedSale(idb, sale))
    cacheAll(idb, recordsOf(sale, result))
    return result
  }
  const stores: StoreName[] = ['transactions', 'products', 'mutations']
  if (!idb.hasStores(...stores)) return refuseSale('Object store transaksi, produk, atau mutasi tidak tersedia.')
  try {
    // Reading, planning and writing share one transaction, so no other write to these stores can
    // change the stock in between. The callback may await only requests of this transaction,
    // because IndexedDB commits it once it has none pending.
    const result = await runTransaction(idb.db, stores, 'strict', async (transaction) => {
      const plan = planSale(sale, lines, await readSale(transaction, sale, lines))
      putAll(transaction, recordsOf(sale, plan))
      return plan
    })
    // A throw above skips this, so the cache never takes over stock that the database refused.
    cacheAll(idb, recordsOf(sale, result))
    return result
  } catch (error) {
    return refuseSale(explain(error, 'Gagal menyimpan transaksi, stok, dan mutasi ke database lokal.'))
  }
}

export async function saveRepackAndStock(
  idb: IndexedDbHelper,
  log: RepackRecord,
  products: readonly ProductRecord[],
  mutations: readonly StockMutationRecord[],
): Promise<RepackSaveResult> {
  await idb.init()
  const refuse = (error: string): RepackSaveResult => ({ success: false, error })
  const records = { repack_logs: [log], products, mutations }
  // The types promise lists, but a caller may pass something else at run time, and putAll could
  // then fail midway.
  const areLists = Array.isArray(products) && Array.isArray(mutations)
  if (!areLists || keyOf('repack_logs', log) === undefined) return refuse('Data repack tidak valid.')
  if (!idb.db) return refuse('IndexedDB tidak tersedia; repack tidak disimpan.')
  if (!idb.hasStores(...storesOf(records))) return refuse('Object store repack, produk, atau mutasi tidak tersedia.')
  try {
    const alreadySaved = await runTransaction(idb.db, storesOf(records), 'strict', async (transaction) => {
      // The log's id decides whether this repack was stored before. If so, nothing is written and
      // the caller gets success with alreadySaved, so trying again is harmless.
      const request = transaction.objectStore('repack_logs').getKey(log.id)
      const isStored = (await read(request, `Gagal memeriksa dokumen repack ${log.id}.`)) !== undefined
      if (!isStored) putAll(transaction, records)
      return isStored
    })
    // For a repeated repack the given products were not written, so they must not replace the
    // cached ones.
    if (!alreadySaved) cacheAll(idb, records)
    return { success: true, alreadySaved }
  } catch (error) {
    return refuse(explain(error, 'Gagal menyimpan repack, stok, dan mutasi.'))
  }
}

async function readSale(
  transaction: IDBTransaction,
  sale: TransactionRecord,
  lines: readonly SaleStockLine[],
): Promise<StoredSale> {
  const [sales, products, mutations] = [
    transaction.objectStore('transactions'),
    transaction.objectStore('products'),
    transaction.objectStore('mutations'),
  ]
  // Each product is read once, even if several lines sell it.
  const productIds = [...requestedQuantities(lines).keys()]
  // Promise.all keeps the order, so found[index] belongs to productIds[index]; a product that
  // isn't stored stays in the map as undefined.
  const [stored, ...found] = await Promise.all([
    read(sales.get(sale.id), `Gagal memeriksa transaksi ${sale.id}.`),
    ...productIds.map((id) => read(products.get(id), `Gagal membaca stok produk ${id}.`)),
  ])
  // Mutations matter only for a sale that is already stored, to tell which of its lines have taken
  // their stock. For a missing one getKey gives undefined.
  const mutationIds = stored ? lines.map((line) => outSaleMutationId(sale, line)) : []
  const keys = await Promise.all(
    mutationIds.map((id) => read(mutations.getKey(id), `Gagal memeriksa mutasi penjualan ${id}.`)),
  )
  return {
    sale: stored,
    products: new Map(productIds.map((id, index) => [id, found[index]])),
    mutations: new Set(keys),
  }
}

function cachedSale({ memoryCache }: IndexedDbHelper, { id }: TransactionRecord): StoredSale {
  return {
    sale: memoryCache.get('transactions')?.get(id),
    products: memoryCache.get('products') ?? new Map(),
    mutations: memoryCache.get('mutations') ?? new Map(),
  }
}

function recordsOf(sale: TransactionRecord, result: SaleStockSaveResult): RecordsByStore {
  // A refused sale yields no stores at all, so putAll and cacheAll do nothing with it.
  if (!result.success) return {}
  return {
    transactions: result.alreadySaved ? [] : [sale],
    products: result.updatedProducts,
    mutations: result.createdMutations,
  }
}

function putAll(transaction: IDBTransaction, records: RecordsByStore): void {
  for (const store of storesOf(records)) putRecords(transaction, store, records[store] ?? [])
}

function cacheAll(idb: IndexedDbHelper, records: RecordsByStore): void {
  for (const store of storesOf(records)) idb.cache(store, records[store] ?? [])
}

function storesOf(records: RecordsByStore): StoreName[] {
  // Names that are no store of the database are dropped here, so their records are neither written
  // nor cached.
  return Object.keys(records).filter((name): name is StoreName => name in POS_DB_STORES)
}

async function read<Result>(request: IDBRequest<Result>, problem: string): Promise<Result> {
  try {
    return await resultOf(request)
  } catch (error) {
    // The original error is kept as the cause, so that explain logs it while the caller sees only
    // the readable problem.
    throw new ReadError(problem, { cause: error })
  }
}

function explain(error: unknown, fallback: string): string {
  console.error('[IndexedDbHelper] Transaksi dibatalkan:', error)
  return error instanceof ReadError ? error.message : fallback
}

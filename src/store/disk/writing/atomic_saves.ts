/*
 * Writes a sale, a repack or another document in one IndexedDB transaction with the products and
 * stock movements that belong to it. A sale is decided from the stock read inside its transaction,
 * while the other documents bring finished products, which `writeDocument` corrects if the stored
 * stock has moved meanwhile. The helper's memory cache gets the records only after the transaction
 * has ended well. Without a database a sale is still planned and kept in that cache, but the other
 * documents are refused.
 */
import {
  isStockOpnameMutation,
  type ProductRecord,
  type RepackRecord,
  type StockMutationRecord,
  type TransactionRecord,
  toFiniteNumber,
  toPlainRecord,
} from '../../../domain/index.js'
import { lookup } from '../../../globals.js'
import { readRecord } from '../bundles.js'
import { putRecords, resultOf, runTransaction } from '../database.js'
import type { IndexedDbHelper } from '../object_store.js'
import { failedSave } from '../save_result.js'
import { keyOf, POS_DB_STORES, type StoreName, type StoreRecords } from '../schema.js'
import {
  decideSale,
  planSale,
  recordsOfSale,
  refuseSale,
  SALE_NOT_WRITTEN,
  type SaleStockLine,
  type SaleStockSaveResult,
  type StoredSale,
} from './sale_stock.js'

/* The published saves of `posDB`, for embedders that keep the lists of `pos` in step themselves. */

export type RepackSaveResult = { success: true; alreadySaved: boolean } | { success: false; error: string }

/** What each of the stores gets. */
type RecordsByStore = { readonly [Name in StoreName]?: readonly StoreRecords[Name][] }

/**
 * Tells a failed check for an earlier save from a failed write, so that `saveRepackAndStock` can
 * pass on its message.
 */
class ReadError extends Error {}

/** Writes a document with the stock that it moves: all of it, or nothing. */
export async function saveTogether(idb: IndexedDbHelper, records: RecordsByStore): Promise<boolean> {
  if (!idb.db) await idb.init()
  const stores = storesOf(records)
  // Keys are checked before a transaction is opened: one record with a blank key refuses the whole
  // document.
  const areKeyed = stores.every((store) => records[store]?.every((record) => keyOf(store, record) !== undefined))
  if (!areKeyed || !idb.db || !idb.hasStores(...stores)) return false
  return writeDocument(idb, idb.db, records).catch((error) => failedSave(stores.join(', '), error).success)
}

/** Checks the stock and writes the sale with what it takes from it. */
export async function saveTransactionAndStock(
  idb: IndexedDbHelper,
  sale: TransactionRecord,
  lines: readonly SaleStockLine[],
): Promise<SaleStockSaveResult> {
  await idb.init()
  // Comes before the branch for memory alone, which could otherwise answer a sale with success
  // although the helper refuses writes.
  if (idb.refusal) return refuseSale(SALE_NOT_WRITTEN)
  if (!idb.db) {
    // The page's own list alone is up to date then.
    idb.cache('products', lookup('pos')?.products ?? [])
    const result = planSale(sale, lines, cachedSale(idb, sale))
    cacheAll(idb, recordsOfSale(sale, result))
    return result
  }
  const stores: StoreName[] = ['transactions', 'products', 'mutations']
  if (!idb.hasStores(...stores)) return refuseSale('Object store transaksi, produk, atau mutasi tidak tersedia.')
  // Stands as the answer if the transaction fails before `decideSale` has given one.
  let decision = refuseSale(SALE_NOT_WRITTEN)
  const write = async (transaction: IDBTransaction) => {
    // The stock is read in the transaction that also writes it. Read earlier, it could be changed
    // by another tab in between, and the same goods would be sold twice.
    decision = await decideSale(sale, lines, { get: (store, id) => readRecord(transaction.objectStore(store), id) })
    putAll(transaction, recordsOfSale(sale, decision))
  }
  // `decision` is looked at only after the write has ended, since the callback sets it. A refusal
  // of its own, such as too little stock, keeps its message; only a success that wasn't written is
  // turned into a refusal.
  if (!(await idb.write(stores, write, 'strict')) && decision.success) return refuseSale(SALE_NOT_WRITTEN)
  cacheAll(idb, recordsOfSale(sale, decision))
  return decision
}

export async function saveRepackAndStock(
  idb: IndexedDbHelper,
  log: RepackRecord,
  products: readonly ProductRecord[],
  mutations: readonly StockMutationRecord[],
): Promise<RepackSaveResult> {
  if (!idb.db) await idb.init()
  const refuse = (error: string): RepackSaveResult => ({ success: false, error })
  const records = { repack_logs: [log], products, mutations }
  // Looked at while running as well, since callers outside this program's type checks may pass
  // something else.
  const areLists = Array.isArray(products) && Array.isArray(mutations)
  if (!areLists || keyOf('repack_logs', log) === undefined) return refuse('Data repack tidak valid.')
  if (!idb.db) return refuse('IndexedDB tidak tersedia; repack tidak disimpan.')
  if (!idb.hasStores(...storesOf(records))) return refuse('Object store repack, produk, atau mutasi tidak tersedia.')
  // Counts the log's key within the writing transaction, so two saves of one repack can't both
  // find 0.
  const isStored = (transaction: IDBTransaction) =>
    resultOf(transaction.objectStore('repack_logs').count(log.id)).then(Boolean, (cause) => {
      throw new ReadError(`Gagal memeriksa dokumen repack ${log.id}.`, { cause })
    })
  try {
    // `writeDocument` answers false only if the log was there already. That is a success for the
    // caller, but its products and movements are dropped.
    return { success: true, alreadySaved: !(await writeDocument(idb, idb.db, records, isStored)) }
  } catch (error) {
    // Called for its log entry and the notice of a full device; its answer gives way to a message
    // about the repack.
    failedSave('repack_logs', error)
    return refuse(error instanceof ReadError ? error.message : 'Gagal menyimpan repack, stok, dan mutasi.')
  }
}

/** Answers whether it has written. */
async function writeDocument(
  idb: IndexedDbHelper,
  db: IDBDatabase,
  records: RecordsByStore,
  isStored?: (transaction: IDBTransaction) => Promise<boolean>,
): Promise<boolean> {
  const baseline = idb.baselineOf('products')
  // `before` is the product as the page last knew it to be stored, or undefined if it has no copy.
  // `after` is a copy, so later changes by the caller don't slip into the write.
  const changes = (records.products ?? []).map((product) => ({
    before: baseline.copyOf(product.id),
    after: { ...product },
  }))
  // Told at once, or a save of the caller's list would move the same stock again.
  baseline.remember(changes.flatMap(({ before, after }) => (before ? after : [])))
  let written: RecordsByStore | undefined
  try {
    written = await runTransaction(db, storesOf(records), 'strict', async (transaction) => {
      // Await nothing but this transaction's own requests in here: IndexedDB commits a transaction
      // once none is pending, and the puts would then fail.
      if (await isStored?.(transaction)) return undefined
      const products = changes.map(async ({ before, after }) => {
        const stored = before && (await resultOf(transaction.objectStore('products').get(after.id)))
        // With 10 known, 7 brought along and a movement of -3, a stored 8 shows that 2 have left
        // elsewhere. `withStockFrom` then gives 8 - 3 = 5, where writing the 7 would bring those 2
        // back.
        const hasMoved = stored && stockOf(stored) !== stockOf(before)
        return hasMoved ? withStockFrom(stockOf(stored), after, records.mutations ?? []) : after
      })
      const all = { ...records, ...(records.products && { products: await Promise.all(products) }) }
      putAll(transaction, all)
      return all
    })
  } finally {
    // Also runs if the transaction throws or the document was there already: `written` is
    // undefined then, and the baseline gets its former copies back.
    if (written) cacheAll(idb, written)
    else baseline.remember(changes.flatMap(({ before }) => before ?? []))
  }
  return written !== undefined
}

/** Another tab has moved the stock that the caller started from: the movements count from there, a count stands. */
function withStockFrom(stock: number, product: ProductRecord, mutations: readonly StockMutationRecord[]) {
  const own = mutations.filter(({ productId }) => productId === product.id)
  if (own.length === 0 || own.some(isStockOpnameMutation)) return product
  const moved = own.reduce((sum, { qty }) => sum + qty, stock)
  // Stops at 0 unless the caller's own stock is below it: a stored 2 with a movement of -5 gives
  // 0, but -3 if the caller brought -1.
  return { ...product, stock: product.stock < 0 ? moved : Math.max(0, moved) }
}

function stockOf(product: unknown): number {
  return toFiniteNumber(toPlainRecord(product).stock)
}

/**
 * Offers the memory cache in the form that a stored sale has, with empty maps for lists that were
 * never cached.
 */
function cachedSale({ memoryCache }: IndexedDbHelper, { id }: TransactionRecord): StoredSale {
  return {
    sale: memoryCache.get('transactions')?.get(id),
    products: memoryCache.get('products') ?? new Map(),
    mutations: memoryCache.get('mutations') ?? new Map(),
  }
}

function putAll(transaction: IDBTransaction, records: RecordsByStore): void {
  for (const store of storesOf(records)) putRecords(transaction, store, records[store] ?? [])
}

function cacheAll(idb: IndexedDbHelper, records: RecordsByStore): void {
  for (const store of storesOf(records)) idb.cache(store, records[store] ?? [])
}

/**
 * The names serve as the transaction's scope and as the stores to write, so the two agree. A store
 * with an empty list counts too.
 */
function storesOf(records: RecordsByStore): StoreName[] {
  return Object.keys(records).filter((name): name is StoreName => name in POS_DB_STORES)
}

import {
  type CashDropRecord,
  type ProductRecord,
  type RepackRecord,
  type ReturnRecord,
  type StockMutationRecord,
  type SupplierReturnRecord,
  type TransactionRecord,
  Turns,
  type WasteRecord,
} from '../../domain/index.js'
import { readAll, readRecord, removeFromBundles } from './bundles.js'
import { collections } from './collections.js'
import { Connection } from './connection.js'
import { putRecords, runTransaction } from './database.js'
import { failedSave, type RefusedSave } from './save_result.js'
import {
  keyOf,
  POS_DB_NAME,
  POS_DB_STORES,
  POS_DB_VERSION,
  type RecordKey,
  type SettingsEntry,
  type StoreName,
  type StoreRecords,
} from './schema.js'
import {
  type RepackSaveResult,
  saveRepackAndStock,
  saveTogether,
  saveTransactionAndStock,
} from './writing/atomic_saves.js'
import { ListBaseline } from './writing/list_baseline.js'
import {
  createOutSaleMutation,
  matchesTransaction,
  type SaleStockLine,
  type SaleStockSaveResult,
} from './writing/sale_stock.js'

interface MemoryCache {
  get<Name extends StoreName>(store: Name): Map<string, StoreRecords[Name]> | undefined
  set<Name extends StoreName>(store: Name, records: Map<string, StoreRecords[Name]>): this
}

/** The records of this device. In a browser without an object store, memory stands in until the page closes. */
export class IndexedDbHelper {
  readonly dbName: string
  readonly version: number
  readonly memoryCache: MemoryCache = new Map()

  readonly #connection: Connection
  readonly #memoryTurns = new Turns()
  readonly #baselines = new Map<StoreName, ListBaseline>()

  constructor(dbName = POS_DB_NAME, version = POS_DB_VERSION) {
    this.dbName = dbName
    this.version = version
    this.#connection = new Connection(dbName, version)
  }

  get db(): IDBDatabase | null {
    return this.#connection.db
  }

  get isAvailable(): boolean {
    return this.db !== null
  }

  /** Whether there was no database before this page opened it. */
  get isNew(): boolean {
    return this.#connection.isNew
  }

  /** Why this page can't write, although the browser has an object store. */
  get refusal(): RefusedSave | undefined {
    return this.#connection.refusal
  }

  /** Whether there is nothing to wait for in `init`. */
  get isSettled(): boolean {
    return this.#connection.isSettled
  }

  init(): Promise<IDBDatabase | null> {
    return this.#connection.open()
  }

  /** The work is done once, when the database can be opened again, and before any write that waits for it. */
  onceReopened(work: () => void): void {
    this.#connection.onceReopened = work
  }

  /** The work is begun at each later opening, and its transaction comes before every other. */
  onReopened(work: (db: IDBDatabase) => void): void {
    this.#connection.onReopened = work
  }

  /** Lets go of the database and of all that this page knows about its records; `init` opens it again. */
  close(): void {
    this.#connection.close()
    this.#baselines.clear()
    for (const { store } of Object.values(collections)) this.memoryCache.set(store, new Map())
  }

  /** Whether the database is open and has all of these stores. */
  hasStores(...stores: StoreName[]): boolean {
    const { db } = this
    return db !== null && stores.every((store) => db.objectStoreNames.contains(store))
  }

  /** Whether the store has been given every record of the page's list, so that the mirror needn't keep them. */
  keeps(store: StoreName): boolean {
    return this.hasStores(store) && !this.baselineOf(store).awaitsMerge
  }

  async getAll<Name extends StoreName>(store: Name): Promise<StoreRecords[Name][]> {
    await this.init()
    if (this.db && this.hasStores(store)) {
      try {
        return await readAll(this.db, store)
      } catch (error) {
        console.warn(`[IndexedDbHelper] Gagal membaca ${store}:`, error)
        // The answer below is incomplete; a list made of it must not delete what it lacks.
        this.#baselines.delete(store)
      }
    }
    return [...this.#memoryOf(store).values()]
  }

  async get<Name extends StoreName>(store: Name, key: RecordKey): Promise<StoreRecords[Name] | undefined> {
    await this.init()
    if (!this.db || !this.hasStores(store)) return this.#memoryOf(store).get(String(key))
    try {
      return await readRecord<StoreRecords[Name]>(this.db.transaction(store).objectStore(store), key)
    } catch (error) {
      console.warn(`[IndexedDbHelper] Gagal membaca ${key} dari ${store}:`, error)
      return undefined
    }
  }

  async put<Name extends StoreName>(store: Name, record: StoreRecords[Name]): Promise<boolean> {
    return keyOf(store, record) !== undefined && this.putMany(store, [record])
  }

  async putMany<Name extends StoreName>(store: Name, records: readonly StoreRecords[Name][]): Promise<boolean> {
    if (!Array.isArray(records)) return false
    await this.init()
    const isWritten = await this.#writeTo(store, (transaction) => putRecords(transaction, store, records))
    if (isWritten) this.cache(store, records)
    return isWritten
  }

  /** Replaces the whole content of a store. */
  async setAll<Name extends StoreName>(store: Name, records: readonly StoreRecords[Name][]): Promise<boolean> {
    if (!Array.isArray(records)) return false
    await this.init()
    this.#baselines.delete(store)
    const isWritten = await this.#writeTo(store, (transaction) => {
      transaction.objectStore(store).clear()
      putRecords(transaction, store, records)
    })
    if (!isWritten) return false
    this.memoryCache.set(store, new Map())
    this.cache(store, records)
    return true
  }

  clear(store: StoreName): Promise<boolean> {
    return this.setAll(store, [])
  }

  async delete(store: StoreName, key: RecordKey): Promise<boolean> {
    await this.init()
    this.baselineOf(store).forget(key)
    const isWritten = await this.#writeTo(store, async (transaction) => {
      const target = transaction.objectStore(store)
      await removeFromBundles(target, new Set([key]))
      target.delete(key)
    })
    if (isWritten) this.#memoryOf(store).delete(String(key))
    return isWritten
  }

  /** Empties what belongs to the store that is signed in, before another one uses the device. */
  async clearAllStoreScopedData(): Promise<true> {
    const lists = Object.values(collections)
    // The next store has no such records yet, so a save of its list must not count them as removed, however soon.
    for (const { store, sharedByStores } of lists) if (sharedByStores) this.#baselines.delete(store)
    if (globalThis.indexedDB && !(await this.init())) {
      throw new Error('IndexedDB tersedia tetapi database tidak dapat dibuka untuk clean slate.')
    }
    const failed: StoreName[] = []
    for (const { store, sharedByStores } of lists) {
      if (!sharedByStores && !(await this.clear(store))) failed.push(store)
    }
    await this.delete('settings', 'store_config')
    if (failed.length === 0) return true
    const message = `Gagal membersihkan store IndexedDB: ${failed.join(', ')}`
    console.error(`[IndexedDbHelper] ${message}`)
    throw new Error(message)
  }

  /** Empties every store but for these entries, also those that several shops may share: all of them, or none. */
  async clearEverything(entries: readonly SettingsEntry[] = []): Promise<boolean> {
    const db = await this.init()
    const stores = Object.keys(POS_DB_STORES).filter((name): name is StoreName => name in POS_DB_STORES)
    const present = stores.filter((store) => this.hasStores(store))
    const clear = (transaction: IDBTransaction) => {
      for (const store of present) transaction.objectStore(store).clear()
      putRecords(transaction, 'settings', entries)
    }
    const isCleared = db ? await this.write(present, clear, 'strict') : !globalThis.indexedDB
    if (isCleared) for (const store of stores) this.#memoryOf(store).clear()
    return isCleared
  }

  baselineOf(store: StoreName): ListBaseline {
    const baseline = this.#baselines.get(store) ?? new ListBaseline(store)
    this.#baselines.set(store, baseline)
    return baseline
  }

  /** Without a database, writes that read first run one after another, as its transactions would. */
  inMemoryTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    return this.#memoryTurns.take(work)
  }

  /** Tells which stored records the list of `pos` has been merged with. */
  adoptBaseline(store: StoreName, baseline: ListBaseline): void {
    baseline.succeed(this.baselineOf(store))
    this.#baselines.set(store, baseline)
  }

  /** Tells that the list of `pos` has taken over records which are already stored, so that its next save skips them. */
  remember<Name extends StoreName>(store: Name, records: readonly StoreRecords[Name][]): void {
    this.baselineOf(store).remember(records)
  }

  /** Keeps written records in the memory cache. */
  cache<Name extends StoreName>(store: Name, records: readonly StoreRecords[Name][]): void {
    const cached = this.#memoryOf(store)
    for (const record of records) {
      const key = keyOf(store, record)
      if (key !== undefined) cached.set(String(key), record)
    }
  }

  /** One read-write transaction: every request succeeds, or the stores stay as they were. */
  async write(
    stores: StoreName[],
    work: (transaction: IDBTransaction) => void | Promise<void>,
    durability: IDBTransactionDurability = 'relaxed',
  ): Promise<boolean> {
    if (!this.db) return false
    try {
      await runTransaction(this.db, stores, durability, work)
      return true
    } catch (error) {
      return failedSave(stores.join(', '), error).success
    }
  }

  saveTransactionAndStock(sale: TransactionRecord, lines: readonly SaleStockLine[]): Promise<SaleStockSaveResult> {
    return saveTransactionAndStock(this, sale, lines)
  }

  createOutSaleMutation(sale: TransactionRecord, line: SaleStockLine, product?: ProductRecord): StockMutationRecord {
    return createOutSaleMutation(sale, line, product)
  }

  matchesTransaction(a: TransactionRecord, b: TransactionRecord): boolean {
    return matchesTransaction(a, b)
  }

  saveCashDrop(drop: CashDropRecord): Promise<boolean> {
    return saveTogether(this, { cashdrops: [drop] })
  }

  saveSupplierReturnAndStock(
    record: SupplierReturnRecord,
    products: ProductRecord[],
    mutations: StockMutationRecord[],
  ): Promise<boolean> {
    return saveTogether(this, { supplier_returns: [record], products, mutations })
  }

  saveRepackAndStock(
    log: RepackRecord,
    products: ProductRecord[],
    mutations: StockMutationRecord[],
  ): Promise<RepackSaveResult> {
    return saveRepackAndStock(this, log, products, mutations)
  }

  saveStockAndMutations(products: ProductRecord[], mutations: StockMutationRecord[]): Promise<boolean> {
    return saveTogether(this, { products, mutations })
  }

  saveStockOpnameAndStock(products: ProductRecord[], mutations: StockMutationRecord[]): Promise<boolean> {
    return this.saveStockAndMutations(products, mutations)
  }

  saveWasteAndStock(
    record: WasteRecord,
    products: ProductRecord[],
    mutations: StockMutationRecord[],
  ): Promise<boolean> {
    return saveTogether(this, { waste_records: [record], products, mutations })
  }

  saveReturnAndProducts(
    record: ReturnRecord,
    products: ProductRecord[],
    mutations: StockMutationRecord[] = [],
  ): Promise<boolean> {
    return saveTogether(this, { returns: [record], products, ...(mutations.length > 0 && { mutations }) })
  }

  /** Where there is no such store, memory alone keeps the records, unless a database that exists refuses them. */
  async #writeTo(store: StoreName, work: (transaction: IDBTransaction) => void | Promise<void>): Promise<boolean> {
    return this.hasStores(store) ? this.write([store], work) : !this.refusal
  }

  #memoryOf<Name extends StoreName>(store: Name): Map<string, StoreRecords[Name]> {
    const records = this.memoryCache.get(store) ?? new Map<string, StoreRecords[Name]>()
    this.memoryCache.set(store, records)
    return records
  }
}

export const indexedDbHelper = new IndexedDbHelper()

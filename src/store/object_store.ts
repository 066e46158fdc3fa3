import { collections } from './collections.js'
import { openDatabase, putRecords, resultOf, runTransaction } from './database.js'
import { ListBaseline } from './list_baseline.js'
import { keyOf, POS_DB_NAME, POS_DB_VERSION, type RecordKey, type StoreName, type StoreRecords } from './schema.js'

interface MemoryCache {
  get<Name extends StoreName>(store: Name): Map<string, StoreRecords[Name]> | undefined
  set<Name extends StoreName>(store: Name, records: Map<string, StoreRecords[Name]>): this
}

/** The records of this device. Where no database can be opened, the memory cache stands in until the page closes. */
export class IndexedDbHelper {
  readonly dbName: string
  readonly version: number
  db: IDBDatabase | null = null
  isAvailable = false
  readonly memoryCache: MemoryCache = new Map()

  #opening: Promise<IDBDatabase | null> | undefined
  readonly #baselines = new Map<StoreName, ListBaseline>()

  constructor(dbName = POS_DB_NAME, version = POS_DB_VERSION) {
    this.dbName = dbName
    this.version = version
  }

  init(): Promise<IDBDatabase | null> {
    this.#opening ??= openDatabase(this.dbName, this.version).then((db) => {
      this.db = db
      this.isAvailable = db !== null
      return db
    })
    return this.#opening
  }

  /** Whether the database is open and has all of these stores. */
  hasStores(...stores: StoreName[]): boolean {
    const { db, isAvailable } = this
    return isAvailable && db !== null && stores.every((store) => db.objectStoreNames.contains(store))
  }

  async getAll<Name extends StoreName>(store: Name): Promise<StoreRecords[Name][]> {
    await this.init()
    if (this.db && this.hasStores(store)) {
      try {
        return await resultOf(this.db.transaction(store).objectStore(store).getAll())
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
      return await resultOf(this.db.transaction(store).objectStore(store).get(key))
    } catch (error) {
      console.warn(`[IndexedDbHelper] Gagal membaca ${key} dari ${store}:`, error)
      return undefined
    }
  }

  async put<Name extends StoreName>(store: Name, record: StoreRecords[Name]): Promise<boolean> {
    return keyOf(store, record) !== undefined && this.putMany(store, [record])
  }

  async putMany<Name extends StoreName>(store: Name, records: readonly StoreRecords[Name][]): Promise<boolean> {
    await this.init()
    this.cache(store, records)
    if (!this.hasStores(store)) return true
    return this.write([store], (transaction) => putRecords(transaction, store, records))
  }

  /** Replaces the whole content of a store. */
  async setAll<Name extends StoreName>(store: Name, records: readonly StoreRecords[Name][]): Promise<boolean> {
    await this.init()
    this.#baselines.delete(store)
    this.memoryCache.set(store, new Map())
    this.cache(store, records)
    if (!this.hasStores(store)) return true
    return this.write([store], (transaction) => {
      transaction.objectStore(store).clear()
      putRecords(transaction, store, records)
    })
  }

  clear(store: StoreName): Promise<boolean> {
    return this.setAll(store, [])
  }

  async delete(store: StoreName, key: RecordKey): Promise<boolean> {
    await this.init()
    this.#baselineOf(store).doubt([key])
    this.#memoryOf(store).delete(String(key))
    if (!this.hasStores(store)) return true
    return this.write([store], (transaction) => transaction.objectStore(store).delete(key))
  }

  /** Empties what belongs to the store that is signed in, before another one uses the device. */
  async clearAllStoreScopedData(): Promise<true> {
    if (globalThis.indexedDB && !(await this.init())) {
      throw new Error('IndexedDB tersedia tetapi database tidak dapat dibuka untuk clean slate.')
    }
    const failed: StoreName[] = []
    for (const { store, sharedByStores } of Object.values(collections)) {
      if (!sharedByStores && !(await this.clear(store))) failed.push(store)
    }
    await this.delete('settings', 'store_config')
    if (failed.length === 0) return true
    const message = `Gagal membersihkan store IndexedDB: ${failed.join(', ')}`
    console.error(`[IndexedDbHelper] ${message}`)
    throw new Error(message)
  }

  /** Saves a list of `pos`: writes what the page changed in it since its last save and deletes what it removed. */
  async saveList<Name extends StoreName>(store: Name, list: readonly StoreRecords[Name][]): Promise<boolean> {
    if (!this.hasStores(store)) return false
    const baseline = this.#baselineOf(store)
    const { changed, removed } = baseline.takeChanges(list)
    if (changed.size === 0 && removed.length === 0) return true
    const saved = await this.write([store], (transaction) => {
      putRecords(transaction, store, changed.values())
      for (const key of removed) transaction.objectStore(store).delete(key)
    })
    if (!saved) baseline.doubt([...changed.keys(), ...removed])
    return saved
  }

  /** The first save of a list that was merged with the stored records. What the merge left out stays stored. */
  adoptList<Name extends StoreName>(
    store: Name,
    stored: readonly StoreRecords[Name][],
    list: readonly StoreRecords[Name][],
  ): Promise<boolean> {
    const listed = new Set(list.map((record) => keyOf(store, record)))
    this.#baselines.delete(store)
    this.remember(
      store,
      stored.filter((record) => listed.has(keyOf(store, record))),
    )
    return this.saveList(store, list)
  }

  /** Tells that the list of `pos` has taken over records which are already stored, so that its next save skips them. */
  remember<Name extends StoreName>(store: Name, records: readonly StoreRecords[Name][]): void {
    this.#baselineOf(store).remember(records)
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
    issueRequests: (transaction: IDBTransaction) => void,
    durability: IDBTransactionDurability = 'relaxed',
  ): Promise<boolean> {
    return this.db !== null && runTransaction(this.db, stores, issueRequests, durability)
  }

  #memoryOf<Name extends StoreName>(store: Name): Map<string, StoreRecords[Name]> {
    const records = this.memoryCache.get(store) ?? new Map<string, StoreRecords[Name]>()
    this.memoryCache.set(store, records)
    return records
  }

  #baselineOf(store: StoreName): ListBaseline {
    const baseline = this.#baselines.get(store) ?? new ListBaseline(store)
    this.#baselines.set(store, baseline)
    return baseline
  }
}

export const indexedDbHelper = new IndexedDbHelper()

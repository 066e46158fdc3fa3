import { keyOf, POS_DB_STORES, type StoreName, type StoreRecords, type VAULT_STORE } from './schema.js'

export interface OpenedDatabase {
  db: IDBDatabase
  /** Whether there was none before. */
  isNew: boolean
}

/** Opens the database and adds the stores and indexes it lacks. Rejects where the platform refuses it. */
export async function openDatabase(name: string, version: number): Promise<OpenedDatabase> {
  const opened = await openWithStores(name, version)
  // Whatever the platform answers; a page on plain http can't even ask.
  navigator.storage?.persist().catch(() => false)
  return opened
}

/** Answers when everything is written. Whatever fails undoes all of it. */
export async function runTransaction<Result>(
  db: IDBDatabase,
  stores: StoreName[] | [typeof VAULT_STORE],
  durability: IDBTransactionDurability,
  work: (transaction: IDBTransaction) => Result | Promise<Result>,
): Promise<Result> {
  const transaction = db.transaction(stores, 'readwrite', { durability })
  const completion = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve()
    transaction.onabort = () => reject(transaction.error)
  })
  const workAndCommit = async () => {
    const result = await work(transaction)
    // Without it, a page that is left or reloaded now would take back what it has just written.
    transaction.commit()
    return result
  }
  try {
    const [result] = await Promise.all([workAndCommit(), completion])
    return result
  } catch (error) {
    if (!transaction.error) transaction.abort()
    throw error
  }
}

/** Records without a key are left out. */
export function putRecords<Name extends StoreName>(
  transaction: IDBTransaction,
  store: Name,
  records: Iterable<StoreRecords[Name]>,
): void {
  const target = transaction.objectStore(store)
  for (const record of records) if (keyOf(store, record) !== undefined) target.put(record)
}

/** Deletes neighbours as one range: a request for each key takes minutes for a long history. */
export async function deleteKeys(store: IDBObjectStore, keys: ReadonlySet<unknown>): Promise<void> {
  if (keys.size === 0) return
  const stored = await resultOf(store.getAllKeys())
  let first: IDBValidKey | undefined
  for (const [index, key] of stored.entries()) {
    if (!keys.has(key)) continue
    first ??= key
    if (keys.has(stored[index + 1])) continue
    store.delete(IDBKeyRange.bound(first, key))
    first = undefined
  }
}

export function resultOf<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

/** The number alone tells too little: a device that had a later version of the app for a while has a higher one. */
async function openWithStores(name: string, version: number): Promise<OpenedDatabase> {
  const opened = await openVersion(name, version).catch((error) => {
    if (error.name !== 'VersionError') throw error
    return openVersion(name)
  })
  const { db } = opened
  if (isComplete(db)) return opened
  db.close()
  return openVersion(name, db.version + 1)
}

function isComplete(db: IDBDatabase): boolean {
  const shapes = Object.entries(POS_DB_STORES)
  if (!shapes.every(([name]) => db.objectStoreNames.contains(name))) return false
  const transaction = db.transaction(shapes.map(([name]) => name))
  return shapes.every(([name, { indexes }]) => {
    const { indexNames } = transaction.objectStore(name)
    return indexes.every((index) => indexNames.contains(index))
  })
}

async function openVersion(name: string, version?: number): Promise<OpenedDatabase> {
  const request = indexedDB.open(name, version)
  let isNew = false
  request.onupgradeneeded = ({ oldVersion }) => {
    isNew = oldVersion === 0
    if (request.transaction) addWhatIsMissing(request.transaction)
  }
  return { db: await resultOf(request), isNew }
}

function addWhatIsMissing(upgrade: IDBTransaction): void {
  const { db } = upgrade
  for (const [name, { keyPath, indexes }] of Object.entries(POS_DB_STORES)) {
    const isThere = db.objectStoreNames.contains(name)
    const store = isThere ? upgrade.objectStore(name) : db.createObjectStore(name, { keyPath })
    for (const index of indexes) if (!store.indexNames.contains(index)) store.createIndex(index, index)
  }
}

import { inChunks } from '../../domain/index.js'
import { resultOf, runTransaction } from './database.js'
import { keyOf, type RecordKey, type StoreName, type StoreRecords } from './schema.js'

/*
 * The object store takes a tenth of a millisecond for a record, however small. So a restore stores a long history in
 * bundles, which are unpacked afterwards while the till sells. Whatever reads or deletes sales or movements there
 * goes through this file. A record that is stored singly is newer than its copy in a bundle.
 */

/**
 * Neighbours in the order of their keys; no two bundles overlap. Its own key is the last of theirs in an array: arrays
 * sort behind all other keys, and the first bundle at or after `[key]` is the only one that can hold `key`.
 */
interface Bundle<Item> {
  id: [last: RecordKey]
  records: Item[]
}

const LONG_HISTORIES: readonly StoreName[] = ['transactions', 'mutations']
/** How many records make a bundle, or one read: thousands at once would hold up the page and its sales. */
const PORTION = 250
/** So many are put quickly enough one by one. */
const FEW = 1_000

/** The bundles that each open transaction has read. A save of thousands would else read a whole one for each record. */
const bundlesRead = new WeakMap<IDBObjectStore, Map<string, Promise<IDBRequest['result']>>>()

const mayHaveBundles = ({ name }: IDBObjectStore) => LONG_HISTORIES.some((store) => store === name)
const bundleKeys = () => IDBKeyRange.lowerBound([])
const recordKeys = () => IDBKeyRange.upperBound([], true)

/** Puts records that have their keys, each key once. */
export async function putInBulk(target: IDBObjectStore, records: readonly { id?: unknown }[]): Promise<void> {
  if (!mayHaveBundles(target) || records.length <= FEW) {
    for (const record of records) target.put(record)
    return
  }
  // New bundles must not overlap those of an earlier restore.
  let hasMore = true
  while (hasMore) hasMore = await unpackNext(target)
  const stored = new Set<unknown>(await resultOf(target.getAllKeys()))
  const added: { id?: unknown }[] = []
  for (const record of records) {
    // Only texts sort here as they do in the object store.
    if (typeof record.id !== 'string' || stored.has(record.id)) target.put(record)
    else added.push(record)
  }
  added.sort((a, b) => (String(a.id) < String(b.id) ? -1 : 1))
  for (const neighbours of inChunks(added, PORTION)) target.put({ id: [neighbours.at(-1)?.id], records: neighbours })
}

export async function readRecord<Item extends object>(
  source: IDBObjectStore,
  key: RecordKey,
): Promise<Item | undefined> {
  const single: Item | undefined = await resultOf(source.get(key))
  if (single || !mayHaveBundles(source)) return single
  const bundleKey = await resultOf(source.getKey(IDBKeyRange.lowerBound([key])))
  if (!bundleKey) return undefined
  const bundle = await readBundleOnce<Item>(source, bundleKey)
  return bundle.records.find((record) => 'id' in record && record.id === key)
}

/** The records of a store as they are at one moment. */
export async function readAll<Name extends StoreName>(db: IDBDatabase, store: Name): Promise<StoreRecords[Name][]> {
  const source = db.transaction(store).objectStore(store)
  const [bundled, singles] = await Promise.all([
    readBundled(source, store),
    resultOf<StoreRecords[Name][]>(source.getAll(recordKeys())),
  ])
  for (const record of singles) bundled.delete(keyOf(store, record))
  return [...bundled.values(), ...singles]
}

/** The records of a store in portions, between which the page goes on. */
export async function* readPortions<Name extends StoreName>(
  db: IDBDatabase,
  store: Name,
): AsyncGenerator<StoreRecords[Name][]> {
  const source = () => db.transaction(store).objectStore(store)
  // First: another tab may unpack a bundle into keys that have been passed.
  const bundled = await readBundled(source(), store)
  let rest = recordKeys()
  for (;;) {
    const records: StoreRecords[Name][] = await resultOf(source().getAll(rest, PORTION))
    if (bundled.size > 0) for (const record of records) bundled.delete(keyOf(store, record))
    yield records
    const last = records.at(-1)
    if (!last || records.length < PORTION) break
    rest = IDBKeyRange.bound(keyOf(store, last), [], true, true)
  }
  yield* inChunks([...bundled.values()], PORTION)
}

/** A transaction for each bundle, so that sales get their turns. What is left over, the next start takes up. */
export async function unpackBundles(db: IDBDatabase): Promise<void> {
  try {
    for (const store of LONG_HISTORIES) {
      while (await resultOf(db.transaction(store).objectStore(store).getKey(bundleKeys()))) {
        await runTransaction(db, [store], 'relaxed', (transaction) => unpackNext(transaction.objectStore(store)))
      }
    }
  } catch (error) {
    console.warn('[IndexedDbHelper] Riwayat yang dipulihkan tetap tersimpan dalam bundel:', error)
  }
}

/** Goes with every deletion, or a bundle would bring the record back. Nothing is unpacked: the device may be full. */
export async function removeFromBundles(target: IDBObjectStore, keys: ReadonlySet<unknown>): Promise<void> {
  if (keys.size === 0) return
  for (const { id, records } of await readBundles<{ id: RecordKey }>(target)) {
    const kept = records.filter((record) => !keys.has(record.id))
    if (kept.length === 0) target.delete(id)
    else if (kept.length < records.length) target.put({ id, records: kept })
  }
}

/** Answers whether there was a bundle. */
async function unpackNext(target: IDBObjectStore): Promise<boolean> {
  const bundle: Bundle<{ id: RecordKey }> | undefined = await resultOf(target.get(bundleKeys()))
  if (!bundle) return false
  const { id, records } = bundle
  const newer = new Set(await resultOf(target.getAllKeys(IDBKeyRange.bound(records[0]?.id, id[0]))))
  for (const record of records) if (!newer.has(record.id)) target.put(record)
  target.delete(id)
  return true
}

function readBundleOnce<Item>(source: IDBObjectStore, key: IDBValidKey): Promise<Bundle<Item>> {
  const reads = bundlesRead.get(source) ?? new Map()
  const read = reads.get(String(key)) ?? resultOf(source.get(key))
  bundlesRead.set(source, reads.set(String(key), read))
  return read
}

async function readBundles<Item>(source: IDBObjectStore): Promise<Bundle<Item>[]> {
  return mayHaveBundles(source) ? resultOf(source.getAll(bundleKeys())) : []
}

/** The records of all bundles, by their keys. */
async function readBundled<Name extends StoreName>(source: IDBObjectStore, store: Name) {
  const bundles = await readBundles<StoreRecords[Name]>(source)
  return new Map(bundles.flatMap(({ records }) => records).map((record) => [keyOf(store, record), record]))
}

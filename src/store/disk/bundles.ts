import { resultOf, runTransaction } from './database.js'
import { keyOf, type RecordKey, type StoreName, type StoreRecords } from './schema.js'

/*
 * The object store takes a tenth of a millisecond for a record, however small. So a restore stores a long history in
 * bundles, which are unpacked afterwards while the till sells. Whatever reads or deletes sales or movements there
 * goes through this file. A record that is stored singly is newer than its copy in a bundle.
 */

/** Neighbours in the order of their keys. Its own key, the last of theirs in an array, sorts behind every record's. */
interface Bundle<Item> {
  id: [last: RecordKey]
  records: Item[]
}

const LONG_HISTORIES: readonly StoreName[] = ['transactions', 'mutations']
/** How many records make a bundle, or one read: thousands at once would hold up the page and its sales. */
const PORTION = 250
/** So many are put quickly enough one by one. */
const FEW = 1_000

const mayHaveBundles = ({ name }: IDBObjectStore) => LONG_HISTORIES.some((store) => store === name)
const bundleKeys = () => IDBKeyRange.lowerBound([])
const recordKeys = () => IDBKeyRange.upperBound([], true)

/** Puts records that have their keys, each key once. */
export async function putInBulk(target: IDBObjectStore, records: readonly { id?: unknown }[]): Promise<void> {
  if (!mayHaveBundles(target) || records.length <= FEW) {
    for (const record of records) target.put(record)
    return
  }
  await unpackAtOnce(target)
  const stored = new Set<unknown>(await resultOf(target.getAllKeys()))
  const added: { id?: unknown }[] = []
  for (const record of records) {
    if (stored.has(record.id)) target.put(record)
    else added.push(record)
  }
  added.sort((a, b) => (String(a.id) < String(b.id) ? -1 : 1))
  for (let at = 0; at < added.length; at += PORTION) {
    const neighbours = added.slice(at, at + PORTION)
    target.put({ id: [neighbours.at(-1)?.id], records: neighbours })
  }
}

export async function readRecord<Item extends object>(
  source: IDBObjectStore,
  key: RecordKey,
): Promise<Item | undefined> {
  const single: Item | undefined = await resultOf(source.get(key))
  if (single || !mayHaveBundles(source)) return single
  const bundle: Bundle<Item> | undefined = await resultOf(source.get(IDBKeyRange.lowerBound([key])))
  return bundle?.records.find((record) => 'id' in record && record.id === key)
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
  const remaining = [...bundled.values()]
  while (remaining.length > 0) yield remaining.splice(0, PORTION)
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

/** Before a deletion, or a bundle would bring the record back. */
export async function unpackAtOnce(target: IDBObjectStore): Promise<void> {
  let mayHaveMore = mayHaveBundles(target)
  while (mayHaveMore) mayHaveMore = await unpackNext(target)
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

async function readBundled<Name extends StoreName>(source: IDBObjectStore, store: Name) {
  const bundles: Bundle<StoreRecords[Name]>[] = mayHaveBundles(source)
    ? await resultOf(source.getAll(bundleKeys()))
    : []
  return new Map(bundles.flatMap(({ records }) => records).map((record) => [keyOf(store, record), record]))
}

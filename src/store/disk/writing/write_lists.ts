import { readRecord, removeFromBundles } from '../bundles.js'
import { runTransaction } from '../database.js'
import type { IndexedDbHelper } from '../object_store.js'
import { failedSave, type SaveResult } from '../save_result.js'
import type { RecordKey, StoreName } from '../schema.js'
import { applyChange, type RecordChanges } from './record_change.js'

/**
 * Writes what the page has changed in its lists since their last save and deletes what it has removed: all, or none.
 * Finding that out compares every record. What a failed write leaves out, the next one writes.
 */
export async function writeLists(
  idb: IndexedDbHelper,
  lists: ReadonlyMap<StoreName, readonly object[]>,
): Promise<SaveResult> {
  if (idb.refusal) return idb.refusal
  const stores = [...lists.keys()]
  if (idb.db && !idb.hasStores(...stores)) return failedSave(stores.join(', '), 'Object store tidak tersedia.')
  const saves = [...lists].map(([store, list]) => {
    const baseline = idb.baselineOf(store)
    const changes = baseline.takeChanges(list)
    const removed = baseline.awaitsMerge && idb.db ? [] : baseline.takeRemoved()
    return { store, changes, removed, formerFailure: baseline.failure }
  })
  if (!idb.db || saves.length === 0) return { success: true }

  for (const { store, changes } of saves) idb.baselineOf(store).open(changes)
  const result = await runTransaction(idb.db, stores, 'strict', (transaction) =>
    Promise.all(
      saves.map(({ store, changes, removed }) => writeList(transaction.objectStore(store), changes, removed)),
    ),
  ).then<SaveResult, SaveResult>(
    () => ({ success: true }),
    (error) => failedSave(stores.join(', '), error),
  )
  let answer = result
  for (const { store, changes, removed, formerFailure } of saves) {
    const baseline = idb.baselineOf(store)
    baseline.close(changes, result.success)
    if (!result.success) {
      baseline.doubt(removed)
      baseline.failure = result
    }
    // A save just before this one may have carried this caller's change.
    if (baseline.failure && baseline.failure !== formerFailure) answer = baseline.failure
  }
  return answer
}

/** Another page may have written the same records since, so only what this one changed goes over them. */
async function writeList(target: IDBObjectStore, changes: RecordChanges<object>, removed: readonly RecordKey[]) {
  if (removed.length > 0) await removeFromBundles(target, new Set(removed))
  for (const key of removed) target.delete(key)
  const writes = [...changes].map(async ([key, change]) => {
    const stored = change.before && (await readRecord(target, key))
    target.put(stored ? applyChange(stored, change) : change.after)
  })
  await Promise.all(writes)
}

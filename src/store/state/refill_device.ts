import { attempt } from '../../attempt.js'
import { isRealStoreId } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { putInBulk, unpackBundles } from '../disk/bundles.js'
import { collections, dirtyFlags, type ListField } from '../disk/collections.js'
import { putRecords, resultOf, runTransaction } from '../disk/database.js'
import type { IndexedDbHelper } from '../disk/object_store.js'
import { writeMirror } from '../disk/page_lists.js'
import { keyOf } from '../disk/schema.js'
import { storeActiveShift } from './active_shift.js'
import { listFields } from './loading/pos_load.js'
import { markDirty } from './mark_dirty.js'
import type { POSStore } from './pos_state.js'
import { signInAgain } from './recover_store.js'
import { rewriteMirroredSettings, settingsEntries } from './stored_settings.js'

/**
 * The browser's data may be cleared while the till is open. The page has all of it still, and writes it back. To be
 * called once the lists are complete.
 */
export function refillWhenCleared(pos: POSStore, idb: IndexedDbHelper): void {
  idb.onReopened((db) => void attempt('[Refill]', () => refill(pos, idb, db)))
}

async function refill(pos: POSStore, idb: IndexedDbHelper, db: IDBDatabase): Promise<void> {
  // Behind the duplicate-tab lock, the lists are old.
  if (lookup('sessionGuard')?.isSteppedDown || !isRealStoreId(pos.settings.storeId)) return
  const stores = listFields.map((field) => collections[field].store)
  const wasCleared = await runTransaction(db, [...stores, 'settings'], 'strict', async (transaction) => {
    // A till that serves a shop has its settings there.
    if ((await resultOf(transaction.objectStore('settings').count())) > 0) return false
    for (const field of listFields) {
      await putInBulk(transaction.objectStore(collections[field].store), storedRecords(pos, idb, field))
    }
    putRecords(transaction, 'settings', settingsEntries(pos))
    return true
  })
  if (!wasCleared) return
  signInAgain(pos.settings)
  rewriteMirroredSettings(pos)
  for (const field of listFields) writeMirror(field, pos[field])
  markDirty(pos, ...dirtyFlags.filter((flag) => pos[flag]))
  storeActiveShift(pos, pos.activeShift)
  pos.saveCurrentUser(pos.currentUser)
  pos.saveActiveCart()
  pos.savePendingCart()
  callGlobal('showStorageNotice', 'cleared')
  void unpackBundles(db)
}

/** A list as it stood before the writes that are waiting for this one. */
function storedRecords(pos: POSStore, idb: IndexedDbHelper, field: ListField): object[] {
  const { store } = collections[field]
  const list: readonly object[] = pos[field]
  return list.flatMap((record) => idb.baselineOf(store).withoutOpenChanges(keyOf(store, record) ?? '', record) ?? [])
}

import { STORAGE_KEYS, type StoreSettings } from '../../domain/index.js'
import { putInBulk, removeFromBundles, unpackBundles } from '../disk/bundles.js'
import { collections, type ListField, type PosLists } from '../disk/collections.js'
import { deleteKeys, putRecords, resultOf, runTransaction } from '../disk/database.js'
import { readStorageItem, writeStorageItem } from '../disk/key_value.js'
import type { IndexedDbHelper } from '../disk/object_store.js'
import { writeMirror } from '../disk/page_lists.js'
import { failedSave, type SaveResult, WRITE_FAILED } from '../disk/save_result.js'
import type { SettingsEntry } from '../disk/schema.js'
import { ListBaseline } from '../disk/writing/list_baseline.js'
import { takeStockTurn } from '../disk/writing/stock_turn.js'
import type { Refusal } from '../disk/writing/write_records.js'
import { listFields, showProducts } from './loading/pos_load.js'
import type { POSStore } from './pos_state.js'
import { rewriteMirroredSettings, settingsEntries } from './stored_settings.js'

/** When lists were last replaced. Both stores note it, so that a start can tell mirrors of the time before. */
const REPLACED_AT = STORAGE_KEYS.LISTS_REPLACED_AT

export interface Replacement {
  /** Whole lists of normalised records. A list that isn't named stays. */
  lists: Partial<PosLists>
  settings?: StoreSettings
  /** What else has to be stored with them. */
  entries?: readonly SettingsEntry[]
}

/**
 * For a restore: writes whole lists in one strict transaction, and only then shows them. A failure changes nothing.
 * The plan runs when every earlier write shows in `pos`, and changes no record of it. It needs `loaded.isComplete`.
 */
export function replaceLists(pos: POSStore, plan: () => Replacement | Refusal): Promise<SaveResult> {
  return takeStockTurn(async () => {
    const idb = pos._getPosDB()
    const db = await idb?.init()
    if (!idb || !db) return idb?.refusal ?? { success: false, error: WRITE_FAILED }
    const lastSave = pos.settingsSavedAt.latest
    const now = Math.max(Date.now(), lastSave + 1)
    const stores = listFields.map((field) => collections[field].store)
    const answer = await runTransaction(db, [...stores, 'settings'], 'strict', async (transaction) => {
      // Answered only when the transactions before this one have ended.
      await resultOf(transaction.objectStore('settings').count(REPLACED_AT))
      const replacement = plan()
      if (!('error' in replacement)) await write(transaction, idb, replacement, now)
      return replacement
    }).catch((error) => failedSave('restore', error))
    if ('error' in answer) return { success: false, error: answer.error }
    const wasOvertaken = pos.settingsSavedAt.latest !== lastSave
    show(pos, idb, answer, now)
    // A save that came meanwhile writes the former settings after these, and the next start would take them.
    if (answer.settings && wasOvertaken) await pos.saveSettings()
    void unpackBundles(db)
    return { success: true }
  })
}

/** After a power cut the key-value store may still mirror the lists that were replaced. Answers the stamp it lacks. */
export async function missedReplacement(idb: IndexedDbHelper): Promise<string | undefined> {
  const stamp = (await idb.get('settings', REPLACED_AT))?.value
  return typeof stamp === 'string' && stamp !== readStorageItem(REPLACED_AT) ? stamp : undefined
}

async function write(transaction: IDBTransaction, idb: IndexedDbHelper, replacement: Replacement, now: number) {
  const { lists, settings, entries = [] } = replacement
  const writes = listFields.map(async (field) => {
    const list: readonly object[] | undefined = lists[field]
    if (!list) return
    const { store } = collections[field]
    const [target, stored] = [transaction.objectStore(store), idb.baselineOf(store)]
    const [removed, changed] = [stored.removedFrom(list), list.filter((record) => !stored.has(record))]
    await removeFromBundles(target, removed)
    await deleteKeys(target, removed)
    await putInBulk(target, changed)
  })
  await Promise.all(writes)
  const saved =
    settings && settingsEntries({ settings, settingsSavedAt: { loaded: now, latest: now }, _settingsDirty: true })
  putRecords(transaction, 'settings', [{ key: REPLACED_AT, value: String(now) }, ...entries, ...(saved ?? [])])
}

function show(pos: POSStore, idb: IndexedDbHelper, { lists, settings }: Replacement, now: number): void {
  const adopt = <Field extends ListField>(field: Field, list: PosLists[Field] | undefined) => {
    if (!list) return
    const { store } = collections[field]
    Object.assign(pos, { [field]: list })
    idb.adoptBaseline(store, new ListBaseline(store, list))
    writeMirror(field, list)
  }
  for (const field of listFields) adopt(field, lists[field])
  if (settings) {
    pos.settings = settings
    pos.settingsSavedAt.latest = Math.max(now, pos.settingsSavedAt.latest)
    rewriteMirroredSettings(pos)
  }
  writeStorageItem(REPLACED_AT, String(now))
  showProducts(pos)
  void pos.pinSealer?.seal()
}

import { isPlainObject, type PlainRecord } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { collections, type ListField, type ListRecord, type PosLists } from './collections.js'
import { readJson, readStorageItem, saveArrayToStorage, saveBoundedArray } from './key_value.js'
import { cancelLateWrite, writeLate } from './late_writes.js'
import type { IndexedDbHelper } from './object_store.js'
import { storageFull } from './save_result.js'
import { POS_DB_STORES } from './schema.js'

/** In characters. Up to here, writing a mirror isn't felt. */
const LONG_TEXT = 50_000

/** The list that the page shows: that of `pos`, or its mirror where there is no `pos`. */
function pageList<Field extends ListField>(field: Field): ListRecord<Field>[] {
  const lists: PosLists | undefined = lookup('pos')
  return lists ? lists[field] : readMirror(field)
}

/** Puts records in the place of their older copies and answers those that the list didn't have. */
export function replaceCopies<Item extends { id: string }>(
  list: Item[],
  records: readonly Item[],
  merge?: (record: Item, older: Item) => Item,
): Item[] {
  const missing = new Map(records.map((record) => [record.id, record]))
  for (const [index, older] of list.entries()) {
    if (missing.size === 0) break
    const record = missing.get(older.id)
    if (!record) continue
    list[index] = merge ? merge(record, older) : record
    missing.delete(older.id)
  }
  return [...missing.values()]
}

export function writeMirror<Field extends ListField>(
  field: Field,
  list: readonly ListRecord<Field>[],
  unsentCount?: number,
): boolean {
  cancelLateWrite(field)
  const { keys, cap, store } = collections[field]
  const isKept = lookup('posDB')?.keeps(store)
  const save = (key: string) =>
    isKept
      ? saveBoundedArray(key, list, cap, unsentCount)
      : saveArrayToStorage(key, list, cap, POS_DB_STORES[store].keyPath)
  return keys.map(save).every(Boolean)
}

/** For the road of a sale. Writing a long mirror takes longer than the sale itself, so it follows a moment later. */
export function writeMirrorSoon<Field extends ListField>(field: Field, list: readonly ListRecord<Field>[]): void {
  const isLong = collections[field].keys.some((key) => (readStorageItem(key)?.length ?? 0) > LONG_TEXT)
  const isStored = lookup('pos')?._getPosDB()?.isAvailable
  if (!isLong || !isStored) {
    // Without an object store, a record that the mirror doesn't take is lost with the page.
    if (!writeMirror(field, list) && !isStored) storageFull()
    return
  }
  writeLate(field, () => writeMirror(field, pageList(field), lookup('pos')?.unsentKeys(field).size))
}

/** The stored records for the page, with their mirror brought up to date. An empty store is filled from the mirror. */
export async function loadList<Field extends ListField>(
  idb: IndexedDbHelper,
  field: Field,
): Promise<ListRecord<Field>[]> {
  const { store, normalize, merge } = collections[field]
  await idb.init()
  if (idb.refusal) return pageList(field)
  const stored = (await idb.getAll(store)).map((record) => normalize(record))
  const list = merge(readMirror(field), stored)
  if (stored.length === 0 && list.length > 0) await idb.putMany(store, list)
  else writeMirror(field, list)
  idb.remember(store, stored.length > 0 ? stored : list)
  return list
}

export function mirroredRows(field: ListField): PlainRecord[] {
  const rows = collections[field].keys.map((key) => readJson(key)).find(Array.isArray) ?? []
  return rows.filter(isPlainObject)
}

export function readMirror<Field extends ListField>(field: Field): ListRecord<Field>[] {
  return mirroredRows(field).map((row) => collections[field].normalize(row))
}

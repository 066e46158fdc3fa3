import {
  type DirtyFlag,
  type DocumentField,
  dirtyKeys,
  type ListRecord,
  type PosLists,
} from '../../store/disk/collections.js'
import { readStorageItem, removeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'

/* There is no outbox: a document is unsent by its own flag, and master data by the flag of their list. */

export function listOf<Field extends DocumentField>(field: Field): ListRecord<Field>[] {
  const lists: PosLists = pos
  return lists[field]
}

/** Histories are newest first, so the search ends long before a history does. */
export function findRecords<Field extends DocumentField>(field: Field, ids: ReadonlySet<unknown>): ListRecord<Field>[] {
  const found: ListRecord<Field>[] = []
  for (const record of listOf(field)) {
    if (found.length === ids.size) break
    if (ids.has(record.id)) found.push(record)
  }
  return found
}

export function unsentRecords<Field extends DocumentField>(field: Field): ListRecord<Field>[] {
  return findRecords(field, pos.unsentKeys(field))
}

export function hasUnsent(...fields: DocumentField[]): boolean {
  return fields.some((field) => pos.unsentKeys(field).size > 0)
}

export function hasUnsentProducts(): boolean {
  return pos.products.some(({ synced }) => synced === false)
}

export function areProductsDirty(): boolean {
  return isDirty('_productsDirty') || hasUnsentProducts()
}

export function isDirty(flag: DirtyFlag): boolean {
  return pos[flag] || readStorageItem(dirtyKeys[flag]) === 'true'
}

export function clearDirty(flag: DirtyFlag): void {
  pos[flag] = false
  removeStorageItem(dirtyKeys[flag])
}

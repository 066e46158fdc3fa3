import { isPlainObject } from '../../domain/index.js'
import { collections } from './collections.js'
import { POS_DB_STORES } from './schema.js'

const SNAPSHOT_KEY = 'drovi_pos_latest_auto_snapshot'
const SMALLEST_MIRROR = 5

/** Values that the platform didn't take; they last as long as the page. */
const memory = new Map<string, string>()

/** Mirrors that the full store cut short. Their larger sizes aren't tried again on this page. */
const shrunkSizes = new Map<string, number>()

/** Everything the backend hasn't acknowledged, then other records in list order as long as the cap allows. */
export function selectCapped(list: readonly unknown[], cap: number, identity = 'id'): readonly unknown[] {
  if (list.length <= cap) return list
  const selected = new Map<string | number, unknown>()
  const select = (item: unknown, index: number) => {
    const id = isPlainObject(item) ? item[identity] : undefined
    const key = id === undefined || id === null || id === '' ? index : String(id)
    if (!selected.has(key)) selected.set(key, item)
  }
  for (const [index, item] of list.entries()) {
    if (item && !(isPlainObject(item) && item.synced === true)) select(item, index)
  }
  const limit = Math.max(cap, selected.size)
  for (const [index, item] of list.entries()) {
    if (selected.size >= limit) break
    if (item) select(item, index)
  }
  return [...selected.values()]
}

/** Writes the mirror of a list; a full store gets a shorter one. False when it takes none. */
export function saveArrayToStorage(key: string, list: readonly unknown[], cap = 0, identity = 'id'): boolean {
  const storage = platformStorage()
  if (!storage) return false
  const largest = Math.min(cap || Number.POSITIVE_INFINITY, shrunkSizes.get(key) ?? Number.POSITIVE_INFINITY)
  const smaller = cap > 0 ? [80, 40, 20, SMALLEST_MIRROR] : [120, 60, 25, SMALLEST_MIRROR]
  let refusedLength: number | undefined
  for (const size of [largest, ...smaller.filter((size) => size < largest)]) {
    if (size < largest) shrunkSizes.set(key, size)
    const selection = selectCapped(list, size, identity)
    if (selection.length === refusedLength) continue
    if (writeOverSnapshot(storage, key, JSON.stringify(selection))) return true
    refusedLength = selection.length
  }
  return false
}

export function readStorageItem(key: string, session = false): string | undefined {
  try {
    const storage = platformStorage(session)
    if (storage) return storage.getItem(key) ?? undefined
  } catch {
    // The memory answers below.
  }
  return memory.get(key)
}

/** The value under a key; nothing when it is absent or isn't JSON. */
export function readJson(key: string, session = false): unknown {
  try {
    return JSON.parse(readStorageItem(key, session) ?? 'null') ?? undefined
  } catch {
    return undefined
  }
}

/** False when the device didn't keep the value; it is lost with the page then. */
export function writeStorageItem(key: string, value: string, session = false): boolean {
  const storage = platformStorage(session)
  const write = session ? tryWrite : writeOverLists
  if (storage && write(storage, key, value)) return true
  memory.set(key, value)
  return false
}

export function removeStorageItem(key: string, session = false): void {
  memory.delete(key)
  try {
    platformStorage(session)?.removeItem(key)
  } catch {
    // Gone from memory is all that can be done.
  }
}

/** The platform's store as it is now; a page that may not use it gets an error for asking. */
function platformStorage(session = false): Storage | undefined {
  try {
    return session ? globalThis.sessionStorage : globalThis.localStorage
  } catch {
    return undefined
  }
}

function tryWrite(storage: Storage, key: string, value: string): boolean {
  try {
    storage.setItem(key, value)
    return true
  } catch {
    return false
  }
}

/** The automatic snapshot is the first to go when the store is full. */
function writeOverSnapshot(storage: Storage, key: string, value: string): boolean {
  if (tryWrite(storage, key, value)) return true
  if (readStorageItem(SNAPSHOT_KEY) === undefined) return false
  removeStorageItem(SNAPSHOT_KEY)
  return tryWrite(storage, key, value)
}

/** The open shift, the cart and the settings stand only here, the lists in the object store as well. */
function writeOverLists(storage: Storage, key: string, value: string): boolean {
  if (writeOverSnapshot(storage, key, value)) return true
  shrinkLargestMirror(storage)
  return tryWrite(storage, key, value)
}

function shrinkLargestMirror(storage: Storage): void {
  const mirrors = Object.values(collections).flatMap(({ keys, store }) =>
    keys.map((key) => ({ key, store, length: readStorageItem(key)?.length ?? 0 })),
  )
  const largest = mirrors.reduce((a, b) => (b.length > a.length ? b : a))
  const list = readJson(largest.key)
  if (!Array.isArray(list)) return
  const size = Math.max(SMALLEST_MIRROR, Math.floor(list.length / 2))
  shrunkSizes.set(largest.key, size)
  tryWrite(storage, largest.key, JSON.stringify(selectCapped(list, size, POS_DB_STORES[largest.store].keyPath)))
}

import { STORAGE_KEYS } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { collections } from './collections.js'
import { boundedJson, selectCapped } from './mirror_selection.js'
import { POS_DB_STORES } from './schema.js'

const SMALLEST_MIRROR = 5

/** In characters: what a mirror may take while the object store has its records. */
const LONGEST_MIRROR = 200_000

/** Values that the platform didn't take; they last as long as the page. */
const memoryStorage = new Map<string, string>()

/* What a full store has taught about each mirror, so that this page doesn't serialise the same in vain at every sale. */
const shrunkSizes = new Map<string, number>()
const shrunkLengths = new Map<string, number>()
const refusedCounts = new Map<string, number>()

/** Writes a mirror that keeps every unsent record; a full store gets a shorter one. False when it takes none. */
export function saveArrayToStorage(key: string, list: readonly unknown[], cap = 0, identity = 'id'): boolean {
  const storage = platformStorage()
  if (!storage || !Array.isArray(list)) return false
  const largest = Math.min(cap || Number.POSITIVE_INFINITY, shrunkSizes.get(key) ?? Number.POSITIVE_INFINITY)
  const smaller = cap > 0 ? [80, 40, 20, SMALLEST_MIRROR] : [120, 60, 25, SMALLEST_MIRROR]
  for (const size of [largest, ...smaller.filter((size) => size < largest)]) {
    if (size < largest) shrunkSizes.set(key, size)
    const selection = selectCapped(list, size, identity)
    if (selection.length >= (refusedCounts.get(key) ?? Number.POSITIVE_INFINITY)) continue
    if (writeOverSnapshot(storage, key, JSON.stringify(selection))) return true
    // A short list costs nothing to try again, and there may be room by then.
    if (selection.length > SMALLEST_MIRROR) refusedCounts.set(key, selection.length)
  }
  return false
}

/** Writes the mirror of a list that the object store has as well, so that unsent records may be left out too. */
export function saveBoundedArray(key: string, list: readonly unknown[], cap: number, unsentCount?: number): boolean {
  const storage = platformStorage()
  if (!storage) return false
  for (;;) {
    const text = boundedJson(list, cap, shrunkLengths.get(key) ?? LONGEST_MIRROR, unsentCount)
    if (writeOverSnapshot(storage, key, text)) return true
    if (text === '[]') return false
    shrunkLengths.set(key, text.length / 2)
  }
}

export function readStorageItem(key: string, session = false): string | undefined {
  try {
    const storage = platformStorage(session)
    if (storage) return storage.getItem(key) ?? undefined
  } catch {
    // The memory answers below.
  }
  return memoryStorage.get(key)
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
  memoryStorage.set(key, value)
  return false
}

export type KeyValueStore = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

/** The device's, for whoever may be given another one. */
export const deviceStorage: KeyValueStore = {
  getItem: (key) => readStorageItem(key) ?? null,
  setItem: writeStorageItem,
  removeItem: removeStorageItem,
}

/** For what can be done without: nothing gives way to it, and what was stored before stays when there is no room. */
export function writeIfRoom(key: string, value: string): boolean {
  const storage = platformStorage()
  return storage !== undefined && tryWrite(storage, key, value)
}

export function removeStorageItem(key: string, session = false): void {
  memoryStorage.delete(key)
  try {
    platformStorage(session)?.removeItem(key)
  } catch {
    // Gone from memory is all that can be done.
  }
}

/** Removes what one table of keys has of a shop, but for the values that only other shops have. */
export function removeKeysOf(owner: Readonly<Record<string, string>>, storeId: string): void {
  for (const [name, key] of Object.entries(owner)) {
    const ofStore = key + storeId
    if (!name.endsWith('_PREFIX')) removeStorageItem(key)
    else for (const stored of storageKeys()) if (`${stored}_`.startsWith(`${ofStore}_`)) removeStorageItem(stored)
  }
}

/** A page that may not use a store has left nothing in it. */
export function storageKeys(session = false): string[] {
  return Object.keys(platformStorage(session) ?? {})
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

/** The automatic snapshot and those of the owner page are the first to go when the store is full. */
function writeOverSnapshot(storage: Storage, key: string, value: string): boolean {
  if (tryWrite(storage, key, value)) return true
  const snapshots = storageKeys().filter(
    (name) => name === STORAGE_KEYS.LATEST_AUTO_SNAPSHOT || name.startsWith(STORAGE_KEYS.OWNER_SNAPSHOT_PREFIX),
  )
  for (const name of snapshots) removeStorageItem(name)
  return snapshots.length > 0 && tryWrite(storage, key, value)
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
  const { key, store, length } = largest
  if (lookup('posDB')?.keeps(store)) {
    shrunkLengths.set(key, Math.min(length / 2, LONGEST_MIRROR))
    saveBoundedArray(key, list, 0)
    return
  }
  const size = Math.max(SMALLEST_MIRROR, Math.floor(list.length / 2))
  shrunkSizes.set(key, size)
  tryWrite(storage, key, JSON.stringify(selectCapped(list, size, POS_DB_STORES[store].keyPath)))
}

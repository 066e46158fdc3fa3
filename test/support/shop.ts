import { onTestFinished, vi } from 'vitest'
import { publish } from '../../src/globals.js'
import { loadDevice } from '../../src/start/engine.js'
import { publishEngineGlobals } from '../../src/start/engine_globals.js'
import { collections, type ListField, type ListRecord } from '../../src/store/disk/collections.js'
import { indexedDbHelper } from '../../src/store/disk/object_store.js'
import { takeStockTurn } from '../../src/store/disk/writing/stock_turn.js'
import { AuthStore, authStore } from '../../src/store/live/auth_store.js'
import { PosStore, posStore } from '../../src/store/live/cart_store.js'
import { InventoryStore, inventoryStore } from '../../src/store/live/inventory_store.js'
import { pos } from '../../src/store/state/pos.js'
import { POSStore } from '../../src/store/state/pos_state.js'
import { type Device, deviceOf, type ShopOptions } from './device.js'

export * from './samples.js'

const shop = { pos, posStore, authStore, inventoryStore, posDB: indexedDbHelper }

export type TestShop = typeof shop

/** Kept apart from `pos.loaded`, which a test may replace with stages that never end. */
let loading = Promise.resolve()

publishEngineGlobals()
publish('engine', { pos })

/** The real stores, started on a device that holds nothing but this shop, with the whole history loaded. */
export function testShop(options?: ShopOptions): Promise<TestShop> {
  return openDevice(deviceOf(options))
}

/** Starts on what a device has stored, just as it stands there. */
export async function openDevice(device: Device): Promise<TestShop> {
  await closePage()
  await fillDevice(device)
  return openPage()
}

/** Forgets all that is only in memory and starts again from what is stored. */
export async function reloadShop(): Promise<TestShop> {
  await closePage()
  return openPage()
}

/** A reload that answers at its first moment: `pos` has only what the mirrors have, and `pos.loaded` is still open. */
export async function beginReload(): Promise<TestShop> {
  await closePage()
  return startPage()
}

/** Does the work, then reloads as after a power cut: the key-value store has forgotten it, the object store hasn't. */
export async function withPowerCut(work: () => unknown): Promise<TestShop> {
  const onDisk = Object.entries<string>(localStorage)
  await work()
  await closePage()
  fillKeyValues(onDisk)
  return openPage()
}

/** What the object store has of a list, in the order of its keys. */
export function stored<Field extends ListField>(field: Field): Promise<ListRecord<Field>[]> {
  return indexedDbHelper.getAll(collections[field].store)
}

/** The object store refuses its next write (or the next one to this list), as that of a full device does. */
export function failNextWrite(field?: ListField): void {
  const { put } = IDBObjectStore.prototype
  const spy = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, ...args) {
    if (field && this.name !== collections[field].store) return put.apply(this, args)
    spy.mockRestore()
    throw new DOMException('The quota has been exceeded.', 'QuotaExceededError')
  })
  onTestFinished(() => spy.mockRestore())
}

function startPage(): TestShop {
  renew(pos, new POSStore())
  // Whoever subscribed when the page was mounted stays subscribed.
  renew(authStore, new AuthStore(undefined, false), 'listeners')
  renew(posStore, new PosStore(), 'listeners')
  renew(inventoryStore, new InventoryStore(), 'listeners')
  loadDevice()
  loading = pos.loaded.all
  return shop
}

async function openPage(): Promise<TestShop> {
  await startPage().pos.loaded.all
  await writesDone()
  return shop
}

async function closePage(): Promise<void> {
  await loading
  await writesDone()
  indexedDbHelper.close()
}

async function writesDone(): Promise<void> {
  await takeStockTurn(async () => {})
  const { db } = indexedDbHelper
  // A transaction waits for all that were begun before it.
  if (db) await completionOf(db.transaction([...db.objectStoreNames], 'readwrite'))
}

async function fillDevice({ keyValues, records }: Device): Promise<void> {
  const db = await indexedDbHelper.init()
  if (!db) throw new Error('The test shop needs an object store: name the file *.browser.test.ts.')
  const transaction = db.transaction([...db.objectStoreNames], 'readwrite')
  for (const store of db.objectStoreNames) transaction.objectStore(store).clear()
  for (const [store, rows] of records) for (const row of rows) transaction.objectStore(store).put(row)
  await completionOf(transaction)
  indexedDbHelper.close()
  fillKeyValues(keyValues)
  Reflect.deleteProperty(globalThis, 'financialsTempUnlocked')
}

function fillKeyValues(entries: Device['keyValues']): void {
  sessionStorage.clear()
  localStorage.clear()
  for (const [key, text] of entries) localStorage.setItem(key, text)
}

/** In place, because every module holds the one object. */
function renew<Store extends object>(store: Store, fresh: Store, ...kept: (keyof Store)[]): void {
  const keptEntries = Object.fromEntries(kept.map((name) => [name, store[name]]))
  for (const name of Object.keys(store)) Reflect.deleteProperty(store, name)
  Object.assign(store, fresh, keptEntries)
}

function completionOf(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve()
    transaction.onabort = () => reject(transaction.error)
  })
}

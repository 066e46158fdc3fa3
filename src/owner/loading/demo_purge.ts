/*
 * Searches the raw text in a browser's storage for marks of an old demo shop and removes the
 * demo's keys when at least one mark is found. Settings, owner store id, products and sales are
 * checked separately. All marks are gathered before the first removal, so no deletion can change
 * the outcome of a later check.
 */
import {
  isLegacyDemoStoreName,
  isLegacyDummyStoreId,
  LEGACY_DEMO_STORE_NAMES,
  STORAGE_KEYS,
  STORE_SENTINELS,
  toPlainRecord,
} from '../../domain/index.js'
import { readStorageItem, removeStorageItem } from '../../store/disk/key_value.js'
import { readDeviceAccount } from './local_records.js'

/** What marked the demo shop of the first versions. */
const DEMO = {
  product: 'Beras Contoh (DEMO)',
  item: 'Barang Contoh (DEMO)',
  cashier: 'Kasir (DEMO)',
  code: '"DMO-001"',
}

const DEMO_LISTS = [
  STORAGE_KEYS.PRODUCTS,
  STORAGE_KEYS.TRANSACTIONS,
  STORAGE_KEYS.RETURNS,
  STORAGE_KEYS.MUTATIONS,
  STORAGE_KEYS.LPB_RECORDS,
  STORAGE_KEYS.MEMBERS,
  STORAGE_KEYS.KLERK_HISTORY,
  STORAGE_KEYS.EXPENSES,
]

/** Never on a device that is signed in to a real store. */
export function autoPurgeLegacyDemoData(): void {
  const { storeId, clientName } = toPlainRecord(readDeviceAccount())
  // A device with no store id, a dummy id or a demo shop's name goes on to the search.
  if (storeId && !isLegacyDummyStoreId(storeId) && !isLegacyDemoStoreName(clientName)) return
  const textOf = (key: string) => readStorageItem(key) ?? ''
  const hasDemoSettings = areDemoSettings(textOf(STORAGE_KEYS.SETTINGS))
  const hasDemoId = isLegacyDummyStoreId(textOf(STORAGE_KEYS.OWNER_STORE_ID))
  const hasDemoLists = areDemoProducts(textOf(STORAGE_KEYS.PRODUCTS)) || areDemoSales(textOf(STORAGE_KEYS.TRANSACTIONS))
  if (!hasDemoSettings && !hasDemoId && !hasDemoLists) return

  console.log('[Purge] Menghapus data simulasi demo lama dari penyimpanan browser.')
  // One mark anywhere empties all of these lists, even those that carry none, while the store id
  // and the settings go only on a mark of their own.
  for (const key of DEMO_LISTS) removeStorageItem(key)
  if (hasDemoId) removeStorageItem(STORAGE_KEYS.OWNER_STORE_ID)
  if (hasDemoSettings) removeStorageItem(STORAGE_KEYS.SETTINGS)
}

function areDemoSettings(text: string): boolean {
  return namesDummyStore(text) || LEGACY_DEMO_STORE_NAMES.some((name) => text.toUpperCase().includes(name))
}

function areDemoProducts(text: string): boolean {
  // The id PRD-001 counts only together with the demo product's name; each of the other marks is
  // enough alone.
  return (
    hasWholeId(text, STORE_SENTINELS.LEGACY_DEV) ||
    (text.includes('PRD-001') && text.includes(DEMO.product)) ||
    LEGACY_DEMO_STORE_NAMES.slice(0, 1).some((name) => text.toUpperCase().includes(name)) ||
    text.includes(DEMO.code)
  )
}

function areDemoSales(text: string): boolean {
  return namesDummyStore(text) || [DEMO.item, DEMO.cashier, DEMO.code].some((marker) => text.includes(marker))
}

function namesDummyStore(text: string): boolean {
  return hasWholeId(text, STORE_SENTINELS.LEGACY_DEV) || hasWholeId(text, STORE_SENTINELS.LEGACY_DEFAULT)
}

/** "STR-0012" is a real shop, and only begins like "STR-001". */
function hasWholeId(text: string, id: string): boolean {
  // A closing quote may follow the id, so it is found inside JSON as well as at the end of the
  // text.
  return new RegExp(`${id}(?![A-Za-z0-9])`).test(text)
}

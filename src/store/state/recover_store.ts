import {
  isRealStoreId,
  normalizeSettingsRecord,
  normalizeStoreAccountRecord,
  readRecordStoreId,
  STORAGE_KEYS,
  type StoreSettings,
  toFiniteNumber,
  toPlainRecord,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { readPortions } from '../disk/bundles.js'
import { collections } from '../disk/collections.js'
import { removeStorageItem, storageKeys, writeStorageItem } from '../disk/key_value.js'
import { indexedDbHelper } from '../disk/object_store.js'
import type { POSStore } from './pos_state.js'
import { SETTINGS_ENTRY } from './stored_settings.js'

/** What a change of store leaves on the device. */
const DEVICE_KEYS: readonly string[] = [
  STORAGE_KEYS.INSTALLED,
  STORAGE_KEYS.EPOCH,
  STORAGE_KEYS.DEVICE_ID,
  STORAGE_KEYS.LAST_BT_PRINTER,
  STORAGE_KEYS.LICENSE,
  STORAGE_KEYS.TERMINAL_SLOT,
]

/**
 * A power cut can empty the key-value store alone. Signs the device in again to the store whose records it holds, and
 * answers whether there is one.
 */
export async function recoverStore(): Promise<boolean> {
  await indexedDbHelper.init()
  // It may open for the wipe that follows, and have a shop after all.
  if (indexedDbHelper.refusal) throw new Error(indexedDbHelper.refusal.error)
  const { settings } = await readStoredSettings()
  const storeId = isRealStoreId(settings.storeId) ? settings.storeId : await storeOfRecords()
  if (!isRealStoreId(storeId)) return false
  signIn(storeId, settings)
  // The page has started as that of a guest. The rest follows with the merge of the object store.
  lookup('pos')?.initData()
  return true
}

/**
 * Right after a change of store, a power cut takes the key-value store back to the former one, or to none. Signs in the
 * store whose records the device holds, and answers whether the page is being loaded anew for it.
 */
export async function returnToLastStore({ settings, settingsSavedAt }: POSStore): Promise<boolean> {
  const stored = await readStoredSettings()
  const { storeId } = stored.settings
  if (storeId === settings.storeId || stored.savedAt <= settingsSavedAt.loaded) return false
  if (!isRealStoreId(storeId) || (await storeOfRecords()) !== storeId || !signIn(storeId, stored.settings)) return false
  for (const key of storageKeys()) if (!DEVICE_KEYS.includes(key)) removeStorageItem(key)
  location.reload()
  return true
}

async function readStoredSettings(): Promise<{ settings: StoreSettings; savedAt: number }> {
  const { value, savedAt } = toPlainRecord(await indexedDbHelper.get('settings', SETTINGS_ENTRY))
  return { settings: normalizeSettingsRecord(value), savedAt: toFiniteNumber(savedAt) }
}

/** False when the device didn't keep it. */
function signIn(storeId: unknown, { storeName, storePhone, terminalSlot }: StoreSettings): boolean {
  const account = normalizeStoreAccountRecord({
    storeId,
    clientName: storeName,
    ownerPhone: storePhone,
    activeSlot: terminalSlot,
  })
  if (!account) return false
  writeStorageItem(STORAGE_KEYS.TERMINAL_SLOT, account.activeSlot)
  return writeStorageItem(STORAGE_KEYS.LICENSE, JSON.stringify(account))
}

async function storeOfRecords(): Promise<string | undefined> {
  const { db } = indexedDbHelper
  for (const { store, sharedByStores } of Object.values(collections)) {
    if (!db || sharedByStores) continue
    for await (const records of readPortions(db, store)) {
      const storeId = records.map(readRecordStoreId).find(isRealStoreId)
      if (storeId) return storeId
    }
  }
  return undefined
}

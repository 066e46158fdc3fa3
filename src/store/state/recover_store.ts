import {
  isRealStoreId,
  normalizeSettingsRecord,
  normalizeStoreAccountRecord,
  readRecordStoreId,
  STORAGE_KEYS,
  toPlainRecord,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { readPortions } from '../disk/bundles.js'
import { collections } from '../disk/collections.js'
import { writeStorageItem } from '../disk/key_value.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { SETTINGS_ENTRY } from './stored_settings.js'

/**
 * A power cut can empty the key-value store alone. Signs the device in again to the store whose records it holds, and
 * answers whether there is one.
 */
export async function recoverStore(): Promise<boolean> {
  await indexedDbHelper.init()
  // It may open for the wipe that follows, and have a shop after all.
  if (indexedDbHelper.refusal) throw new Error(indexedDbHelper.refusal.error)
  const { value } = toPlainRecord(await indexedDbHelper.get('settings', SETTINGS_ENTRY))
  const { storeId, storeName, storePhone, terminalSlot } = normalizeSettingsRecord(value)
  const account = normalizeStoreAccountRecord({
    storeId: isRealStoreId(storeId) ? storeId : await storeOfRecords(),
    clientName: storeName,
    ownerPhone: storePhone,
    activeSlot: terminalSlot,
  })
  if (!account || !isRealStoreId(account.storeId)) return false
  writeStorageItem(STORAGE_KEYS.LICENSE, JSON.stringify(account))
  writeStorageItem(STORAGE_KEYS.TERMINAL_SLOT, account.activeSlot)
  // The page has started as that of a guest. The rest follows with the merge of the object store.
  lookup('pos')?.initData()
  return true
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

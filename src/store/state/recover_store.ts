import { attempt } from '../../attempt.js'
import {
  ACCOUNT_KEYS,
  isRealStoreId,
  normalizeSettingsRecord,
  normalizeStoreAccountRecord,
  readRecordStoreId,
  SHOP_KEYS,
  STORAGE_KEYS,
  type StoreSettings,
  toFiniteNumber,
  toPlainRecord,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { readPortions } from '../disk/bundles.js'
import { collections } from '../disk/collections.js'
import { removeKeysOf, writeStorageItem } from '../disk/key_value.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { emptyVault } from '../disk/pin_vault.js'
import type { SettingsEntry } from '../disk/schema.js'
import { guestSettings } from './guest_settings.js'
import type { POSStore } from './pos_state.js'
import { SETTINGS_ENTRY } from './stored_settings.js'

/** The shop that a logout has taken off this device, until one signs in. */
const LEFT_STORE = 'left_store'
const { LICENSE: _signedIn, ...FORMER_ACCOUNT } = ACCOUNT_KEYS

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

/** To be stored in the transaction that empties the device: from then on, no power cut brings the shop back. */
export function leftStoreNote(storeId: string): SettingsEntry {
  return { key: LEFT_STORE, value: storeId }
}

/** A page that still shows the device without a shop may save its settings over those of the sign-in. */
export async function forgetLeftStore(): Promise<void> {
  await indexedDbHelper.delete('settings', LEFT_STORE)
}

/**
 * Right after a logout or a change of store, a power cut takes the key-value store back to the former one, or to none.
 * Brings it to where the object store is, and answers whether the page is being loaded anew for that.
 */
export async function followObjectStore({ settings, settingsSavedAt }: POSStore): Promise<boolean> {
  const former = settings.storeId ?? ''
  const stored = await readStoredSettings()
  const { storeId } = stored.settings
  if (isRealStoreId(storeId)) {
    if (storeId === former || stored.savedAt <= settingsSavedAt.loaded) return false
    // A shop that has just signed in has no records here yet.
    if (((await storeOfRecords()) ?? storeId) !== storeId || !signIn(storeId, stored.settings)) return false
    removeKeysOf({ ...SHOP_KEYS, ...FORMER_ACCOUNT, SETTINGS: STORAGE_KEYS.SETTINGS }, former)
  } else {
    if (!isRealStoreId(former) || (await indexedDbHelper.get('settings', LEFT_STORE))?.value !== former) return false
    writeStorageItem(STORAGE_KEYS.SETTINGS, JSON.stringify(guestSettings(settings)))
    removeKeysOf({ ...SHOP_KEYS, ...ACCOUNT_KEYS }, former)
    await attempt('[PinVault]', emptyVault)
  }
  location.reload()
  return true
}

/** For a page whose key-value store was cleared. */
export function signInAgain(settings: StoreSettings): boolean {
  return isRealStoreId(settings.storeId) && signIn(settings.storeId, settings)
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

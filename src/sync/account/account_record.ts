/*
 * Keeps the account of the signed-in store in key-value storage, with a copy in memory. A read
 * uses the copy while the stored text is still the one noted with it, and otherwise loads the
 * record anew. Each function that changes the stored account renews the copy through hold
 * afterwards.
 */
import {
  ACCOUNT_KEYS,
  isRealStoreId,
  normalizeStoreAccountRecord,
  STORAGE_KEYS,
  type StoreAccountRecord,
} from '../../domain/index.js'
import { readStorageItem, removeKeysOf, writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { readStoredStoreAccount } from '../connection/store_scope.js'

/** The record in memory, and what was stored when it was taken: another tab may have signed in or out since. */
let held: { account: StoreAccountRecord | null; storedText: string | undefined } | undefined

export function loadStoreAccount(): StoreAccountRecord | null {
  return hold(readStoredStoreAccount())
}

/**
 * A held null counts too, so a signed-out device doesn't load the record again on each call.
 */
export function getStoreAccount(): StoreAccountRecord | null {
  return held && held.storedText === readStorageItem(STORAGE_KEYS.LICENSE) ? held.account : loadStoreAccount()
}

/** The account, unless it only stands for the absence of a store. */
export function signedInAccount(): StoreAccountRecord | null {
  const account = getStoreAccount()
  return isRealStoreId(account?.storeId) ? account : null
}

export function saveStoreAccount(record: StoreAccountRecord): void {
  const account = normalizeStoreAccountRecord(record) ?? record
  writeStorageItem(STORAGE_KEYS.LICENSE, JSON.stringify(account))
  writeStorageItem(STORAGE_KEYS.TERMINAL_SLOT, account.activeSlot)
  writeStorageItem(STORAGE_KEYS.ACTIVE_STORE_ID, account.storeId)
  writeStorageItem(STORAGE_KEYS.ACTIVE_STORE_NAME, account.clientName)
  writeStorageItem(STORAGE_KEYS.OWNER_STORE_ID, account.storeId)
  // Has to follow the write of LICENSE: hold reads the stored text back, and an older text would
  // make the next read load again.
  hold(account)
  void pos.pinSealer?.seal()
}

/** Stores the record and carries its id, name and number into the settings. */
export function saveStoredStoreAccount(record: unknown, markSettingsDirty = false): void {
  const account = normalizeStoreAccountRecord(record)
  // A record that can't be normalised is stored as the text null; the account is then empty and
  // the settings stay as they are.
  writeStorageItem(STORAGE_KEYS.LICENSE, JSON.stringify(account))
  hold(account)
  if (!account) return
  const { storeId, clientName: storeName, ownerPhone: storePhone } = account
  // An empty phone number is left out, so it doesn't wipe the number already in the settings.
  Object.assign(pos.settings, { storeId, storeName }, storePhone && { storePhone })
  void pos.saveSettings(markSettingsDirty)
}

export function removeStoreAccount(storeId: string): void {
  removeKeysOf(ACCOUNT_KEYS, storeId)
  hold(null)
}

export function getActiveSlot(): StoreAccountRecord['activeSlot'] {
  return getStoreAccount()?.activeSlot ?? 'K1'
}

export function setActiveSlot(activeSlot: StoreAccountRecord['activeSlot']): boolean {
  const account = getStoreAccount()
  if (account) saveStoreAccount({ ...account, activeSlot })
  return account !== null
}

function hold(account: StoreAccountRecord | null): StoreAccountRecord | null {
  held = { account, storedText: readStorageItem(STORAGE_KEYS.LICENSE) }
  return account
}

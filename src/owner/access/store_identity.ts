import { normalizeSettingsRecord, normalizeStoreId, STORAGE_KEYS, type StoreSettings } from '../../domain/index.js'
import { optional, writeText } from '../../shell/page_elements.js'
import { readJson, readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { readStoredStoreAccount, storeInAddress, usableStoreId } from '../../sync/connection/store_scope.js'
import { isAccessedFromVel } from './mode.js'

export const UNNAMED_STORE = 'POS KASIR RETAIL'

/** Empty for the ids of an earlier demo shop. */
export const normalizeOwnerStoreId = usableStoreId

/** The store that the page is about. Nothing remembers it: it follows the address, the mode and the device. */
export function getActiveStoreId(): string {
  const isAtTill = isAccessedFromVel()
  const field = optional('owner-store-id-input')
  const typed = field instanceof HTMLInputElement ? normalizeStoreId(field.value) : ''
  const remembered = readStorageItem(STORAGE_KEYS.OWNER_STORE_ID)
  if (!isAtTill) return storeInAddress() || typed || firstUsable(remembered)
  const ofDevice = [
    readStorageItem(STORAGE_KEYS.ACTIVE_STORE_ID),
    readStoredStoreAccount()?.storeId,
    readTillSettings().storeId,
    pos.settings.storeId,
  ]
  return storeInAddress() || firstUsable(...ofDevice, typed, remembered)
}

/** The store that this device's till serves. */
export function getLocalPosStoreId(): string {
  const active = readStorageItem(STORAGE_KEYS.ACTIVE_STORE_ID)
  return firstUsable(readStoredStoreAccount()?.storeId, readTillSettings().storeId, active)
}

/** Whether what the till keeps on this device may be taken for this store's. */
export function fitsThisDevice(storeId: string): boolean {
  return storeId === '' || ['', storeId].includes(getLocalPosStoreId())
}

export function readTillSettings(): StoreSettings {
  return normalizeSettingsRecord(readJson(STORAGE_KEYS.SETTINGS))
}

export function rememberStoreName(storeId: string, name: string): void {
  writeStorageItem(STORAGE_KEYS.OWNER_STORE_NAME_PREFIX + storeId, name)
  writeStorageItem(STORAGE_KEYS.OWNER_STORE_NAME_PREFIX + storeId, name, true)
}

/** A store without a known name doesn't keep that of the one before. */
export function updateOwnerStoreHeader(storeId?: string, storeName?: string): void {
  const id = normalizeStoreId(storeId || getActiveStoreId())
  const name = storeName || knownNameOf(id) || UNNAMED_STORE
  for (const place of ['owner', 'owner-sidebar', 'owner-drawer']) writeText(`${place}-store-name`, name)
  for (const place of ['store-id-badge', 'sidebar-store-id', 'drawer-store-id']) writeText(`owner-${place}`, id || '-')
}

export function knownNameOf(storeId: string): string | undefined {
  const key = STORAGE_KEYS.OWNER_STORE_NAME_PREFIX + storeId
  const ofThisTab = readStorageItem(key, true)
  if (ofThisTab || !isAccessedFromVel()) return ofThisTab
  if (!fitsThisDevice(storeId)) return readStorageItem(key)
  return readStorageItem(key) || readStoredStoreAccount()?.clientName || readTillSettings().storeName
}

function firstUsable(...ids: unknown[]): string {
  return ids.map(normalizeOwnerStoreId).find(Boolean) ?? ''
}

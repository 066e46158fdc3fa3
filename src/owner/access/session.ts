import { STORAGE_KEYS } from '../../domain/index.js'
import { writeFields } from '../../shell/page_elements.js'
import { readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import {
  beginOwnerSession,
  clearOwnerDashboardSession,
  endOwnerVisit,
  isVisitGoingOn,
  VENDOR_KEYS,
} from '../../store/disk/owner_session.js'
import { readStoredStoreAccount } from '../../sync/connection/store_scope.js'
import { loadTokenRecord } from '../../sync/connection/token_records.js'
import { isAccessedFromVel, isNativePlatformApp, isPlainWebMode } from './mode.js'
import { getActiveStoreId, getLocalPosStoreId, rememberStoreName } from './store_identity.js'
import { forgetPin } from './store_login.js'
import { consumeVendorSsoHandoff } from './vendor.js'

export interface OwnerSession {
  storeId: string
  storeName?: string | undefined
  /** Whom the till may take the visitor for; the vendor's support is nobody there. */
  role?: string | undefined
}

/** Whether this tab is signed in to the active store. Away from the shop's device that takes a token as well. */
export function isOwnerAuthenticated(): boolean {
  const storeId = getActiveStoreId()
  if (storeId === '') return false
  if (!isVisitGoingOn()) endOwnerVisit()
  consumeVendorSsoHandoff(storeId)
  if (readStorageItem(STORAGE_KEYS.OWNER_SESSION_PREFIX + storeId, true) !== 'active') return false
  const isVendor = VENDOR_KEYS.some((key) => readStorageItem(key, true))
  if (isNativePlatformApp() || isAccessedFromVel() || isVendor || hasValidToken(storeId)) return true
  clearOwnerDashboardSession()
  return false
}

export function openOwnerSession({ storeId, storeName, role }: OwnerSession): void {
  clearOwnerDashboardSession()
  writeStorageItem(STORAGE_KEYS.OWNER_STORE_ID, storeId)
  beginOwnerSession(storeId)
  // The till reads the role, and the owner of another shop is nobody there.
  const tillStore = readStoredStoreAccount()?.storeId ?? storeId
  if (role && tillStore === storeId) writeStorageItem(STORAGE_KEYS.OWNER_SESSION_ROLE, role, true)
  if (storeName) rememberStoreName(storeId, storeName)
  // The active store is read from the gate's field, which may still hold a phone number or the store before.
  if (isPlainWebMode()) writeFields({ 'owner-store-id-input': storeId })
}

/** Leaves nothing that would open the store again, but for the token that its own till works with. */
export function closeOwnerSession(): void {
  const storeId = getActiveStoreId()
  endOwnerVisit()
  forgetPin()
  for (const key of VENDOR_KEYS) removeStorageItem(key)
  removeStorageItem(STORAGE_KEYS.OWNER_PIN_HASH_PREFIX + storeId)
  if (storeId === getLocalPosStoreId()) return
  removeStorageItem(STORAGE_KEYS.STORE_AUTH_PREFIX + storeId)
  if (loadTokenRecord()?.storeId === storeId) removeStorageItem(STORAGE_KEYS.STORE_AUTH)
}

function hasValidToken(storeId: string): boolean {
  const record = loadTokenRecord(storeId)
  if (!record || (record.storeId ?? storeId) !== storeId) return false
  return record.exp === undefined || record.exp * 1_000 > Date.now()
}

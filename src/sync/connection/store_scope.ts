import {
  isLegacyDummyStoreId,
  normalizeStoreAccountRecord,
  normalizeStoreId,
  STORAGE_KEYS,
  type StoreAccountRecord,
} from '../../domain/index.js'
import { isAddressFromTill } from '../../shell/frame/splash.js'
import { readJson, readStorageItem } from '../../store/disk/key_value.js'
import { isOwnerPage } from '../../store/disk/owner_session.js'

export function readStoredStoreAccount(): StoreAccountRecord | null {
  return normalizeStoreAccountRecord(readJson(STORAGE_KEYS.LICENSE))
}

/** The store whose token a request gets. The till's is its own, whichever shop the owner page has looked at since. */
export function currentStoreScope(): string | undefined {
  const signedIn = usableStoreId(readStoredStoreAccount()?.storeId)
  if (!isOwnerPage()) return signedIn || storeInAddress() || undefined
  return storeInAddress() || usableStoreId(readStorageItem(STORAGE_KEYS.OWNER_STORE_ID)) || signedIn || undefined
}

export function usableStoreId(id: unknown): string {
  return isLegacyDummyStoreId(id) ? '' : normalizeStoreId(id)
}

/** Someone who came by the owner's link must not be signed in with the PIN that this device holds. */
export function isRemoteOwnerLinkSession(): boolean {
  if (readStorageItem(STORAGE_KEYS.ACCESS_SOURCE, true) === 'link') return true
  return storeInAddress() !== '' && !isAddressFromTill()
}

export function isVendorOrMasterPage(): boolean {
  return /v-portal|sys-/.test(pagePath())
}

export function storeInAddress(): string {
  return normalizeStoreId(addressParameter('store') || addressParameter('store_id'))
}

function addressParameter(name: string): string {
  return new URLSearchParams(globalThis.location?.search).get(name) ?? ''
}

function pagePath(): string {
  return globalThis.location?.pathname ?? ''
}

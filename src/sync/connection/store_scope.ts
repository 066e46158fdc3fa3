import {
  isLegacyDummyStoreId,
  normalizeStoreAccountRecord,
  normalizeStoreId,
  STORAGE_KEYS,
  type StoreAccountRecord,
} from '../../domain/index.js'
import { readJson, readStorageItem } from '../../store/disk/key_value.js'

const SOURCES_AT_THE_TILL = ['vel', 'pos', 'cashier']

export function readStoredStoreAccount(): StoreAccountRecord | null {
  return normalizeStoreAccountRecord(readJson(STORAGE_KEYS.LICENSE))
}

/** The store whose token a request gets. The till's is its own, whichever shop the owner page has looked at since. */
export function currentStoreScope(): string | undefined {
  const signedIn = usableStoreId(readStoredStoreAccount()?.storeId)
  if (!pagePath().includes('owner')) return signedIn || storeInAddress() || undefined
  return storeInAddress() || usableStoreId(readStorageItem(STORAGE_KEYS.OWNER_STORE_ID)) || signedIn || undefined
}

export function usableStoreId(id: unknown): string {
  return isLegacyDummyStoreId(id) ? '' : normalizeStoreId(id)
}

/** Someone who came by the owner's link must not be signed in with the PIN that this device holds. */
export function isRemoteOwnerLinkSession(): boolean {
  if (readStorageItem(STORAGE_KEYS.ACCESS_SOURCE, true) === 'link') return true
  const source = addressParameter('from') || addressParameter('source')
  return storeInAddress() !== '' && !SOURCES_AT_THE_TILL.includes(source.toLowerCase())
}

export function isVendorOrMasterPage(): boolean {
  return /v-portal|sys-/.test(pagePath())
}

function storeInAddress(): string {
  return normalizeStoreId(addressParameter('store') || addressParameter('store_id'))
}

function addressParameter(name: string): string {
  return new URLSearchParams(globalThis.location?.search).get(name) ?? ''
}

function pagePath(): string {
  return globalThis.location?.pathname ?? ''
}

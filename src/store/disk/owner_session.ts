import { STORAGE_KEYS } from '../../domain/index.js'
import { removeStorageItem, storageKeys, writeStorageItem } from './key_value.js'

export const VENDOR_KEYS = [STORAGE_KEYS.VENDOR_JWT, STORAGE_KEYS.VENDOR_TOKEN, STORAGE_KEYS.VENDOR_IS_ADMIN]

export function isOwnerPage(): boolean {
  return globalThis.location?.pathname.includes('owner') ?? false
}

export const TILL_ONLY = 'Hanya dapat dilakukan di halaman kasir.'

/** Whether work is refused here, and logs it: the owner page has only part of the records, and a till may be open. */
export function isLeftToTill(work: string): boolean {
  if (isOwnerPage()) console.warn(`[OwnerPage] ${work}: ${TILL_ONLY}`)
  return isOwnerPage()
}

export function beginOwnerSession(storeId: string): void {
  writeStorageItem(STORAGE_KEYS.OWNER_SESSION_PREFIX + storeId, 'active', true)
  writeStorageItem(STORAGE_KEYS.OWNER_SESSION, 'active', true)
}

/** The till opens for somebody else: the owner's and the support's way in doesn't stay open behind them. */
export function endOwnerVisit(): void {
  clearOwnerDashboardSession()
  for (const key of VENDOR_KEYS) removeStorageItem(key, true)
}

/** Signs this tab out of the owner page, for every store, so that the next person at the till doesn't inherit it. */
export function clearOwnerDashboardSession(): void {
  removeStorageItem(STORAGE_KEYS.LEGACY_OWNER_AUTH_TOKEN)
  const storeMarks = storageKeys(true).filter((key) => key.startsWith(STORAGE_KEYS.OWNER_SESSION_PREFIX))
  for (const key of [STORAGE_KEYS.OWNER_SESSION, STORAGE_KEYS.OWNER_SESSION_ROLE, ...storeMarks]) {
    removeStorageItem(key, true)
  }
}

import { generateRandomToken, isRealStoreId, normalizeStoreAccountRecord, STORAGE_KEYS } from '../../domain/index.js'
import { readJson, readStorageItem, removeStorageItem, storageKeys, writeStorageItem } from './key_value.js'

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

/** Admits this tab, for as long as the device's visit lasts. */
export function beginOwnerSession(storeId: string): void {
  const visit = readStorageItem(STORAGE_KEYS.OWNER_VISIT) ?? generateRandomToken(9)
  writeStorageItem(STORAGE_KEYS.OWNER_VISIT, visit)
  writeStorageItem(STORAGE_KEYS.OWNER_SESSION_VISIT, visit, true)
  writeStorageItem(STORAGE_KEYS.OWNER_SESSION_PREFIX + storeId, 'active', true)
  writeStorageItem(STORAGE_KEYS.OWNER_SESSION, 'active', true)
}

/** Whether nobody else has come to the till since this tab was admitted. */
export function isVisitGoingOn(): boolean {
  return readStorageItem(STORAGE_KEYS.OWNER_SESSION_VISIT, true) === readStorageItem(STORAGE_KEYS.OWNER_VISIT)
}

/** Somebody else comes to the till, or may: no tab stays admitted, nor one that is closed by now. */
export function endVisitEverywhere(): void {
  removeStorageItem(STORAGE_KEYS.OWNER_VISIT)
}

/**
 * Browsers bring a closed tab back with all that it had stored. Where there is a till, only a page that follows another
 * one in its tab stays admitted: that one was left after this page had begun to load, however long the loading took.
 */
export function endVisitOfClosedTab(): void {
  const now = Date.now()
  const leftAt = Number(readStorageItem(STORAGE_KEYS.PAGE_LEFT_AT, true))
  // One that was left later than now was left before the clock was turned back.
  const followsAnother = leftAt >= now - performance.now() && leftAt <= now
  if (!followsAnother && isRealStoreId(normalizeStoreAccountRecord(readJson(STORAGE_KEYS.LICENSE))?.storeId)) {
    endOwnerVisit()
  }
  window.addEventListener('pagehide', () => writeStorageItem(STORAGE_KEYS.PAGE_LEFT_AT, String(Date.now()), true))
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

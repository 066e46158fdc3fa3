/*
 * Brings store ids and names into one form and finds the store that is current. Ids are compared
 * trimmed and in upper case, and the sentinels count as no real store. The search goes from the
 * caller's candidate through the stored license and settings to the living `pos`; each source
 * gives an empty text when it has no real id, which lets `||` move on to the next.
 */
import { lookup } from '../../globals.js'
import type { PlainRecord } from './plain_record.js'
import { readStoredRecord, readStoredText } from './platform.js'
import { STORAGE_KEYS } from './storage_keys.js'

/** Store ids that stand for the absence of a real store. */
export const STORE_SENTINELS = Object.freeze({
  GUEST: 'STR-GUEST',
  MAIN: 'STR-MAIN',
  LEGACY_DEFAULT: 'STR-001',
  LEGACY_DEV: 'DEV-001',
  LEGACY_DEMO: 'STR-DEMO',
})

const SENTINEL_IDS = new Set<string>(Object.values(STORE_SENTINELS))
/**
 * Smaller than the set above: only these two ids are dummies, while guest, main and demo are
 * sentinels without being dummies.
 */
const LEGACY_DUMMY_IDS = new Set<string>([STORE_SENTINELS.LEGACY_DEFAULT, STORE_SENTINELS.LEGACY_DEV])

/** Names that earlier versions wrote as demo data; they count as no name. */
export const LEGACY_DEMO_STORE_NAMES: readonly string[] = Object.freeze([
  'TOKO DEMO VELMORAN',
  'VELMORAN STORE (DEMO DEV)',
])

export function normalizeStoreId(value: unknown): string {
  return String(value ?? '')
    .trim()
    .toUpperCase()
}

export function isLegacyDummyStoreId(id: unknown): boolean {
  return LEGACY_DUMMY_IDS.has(normalizeStoreId(id))
}

/**
 * Unlike the check of a candidate in `resolveCurrentStoreId`, this refuses every sentinel,
 * `STR-MAIN` and `STR-DEMO` included.
 */
export function isRealStoreId(id: unknown): boolean {
  const normalized = normalizeStoreId(id)
  return normalized !== '' && !SENTINEL_IDS.has(normalized)
}

export function isLegacyDemoStoreName(name: unknown): boolean {
  return LEGACY_DEMO_STORE_NAMES.includes(
    String(name ?? '')
      .trim()
      .toUpperCase(),
  )
}

/**
 * Only the comparison ignores case; the name that is returned keeps its own.
 */
export function sanitizeStoreName(name: unknown, fallback = ''): string {
  const trimmed = String(name ?? '').trim()
  return trimmed === '' || isLegacyDemoStoreName(trimmed) ? fallback : trimmed
}

/** The store that a record or a query belongs to when the caller has only a candidate, or none. */
export function resolveCurrentStoreId(candidate?: unknown, fallback = ''): string {
  const given = normalizeStoreId(candidate)
  // `STR-MAIN` and `STR-DEMO` are accepted when the caller names them, though the stored sources
  // below may not supply them.
  if (given !== '' && !isLegacyDummyStoreId(given) && given !== STORE_SENTINELS.GUEST) return given
  return signedInStoreId() || realStoreIdOf(readStoredRecord(STORAGE_KEYS.SETTINGS)) || liveStoreId() || fallback
}

function signedInStoreId(): string {
  // The older key counts only while the current one is absent or blank. A license that is there
  // but unreadable doesn't lead back to it; the search then goes on to the settings.
  const key = readStoredText(STORAGE_KEYS.LICENSE) === '' ? STORAGE_KEYS.LEGACY_LICENSE : STORAGE_KEYS.LICENSE
  return realStoreIdOf(readStoredRecord(key))
}

function liveStoreId(): string {
  return realStoreIdOf(lookup('pos')?.settings)
}

function realStoreIdOf(record: PlainRecord | undefined): string {
  // With `||`, an empty `storeId` gives way to `store_id`, but a sentinel in `storeId` doesn't:
  // the record then yields no id.
  const id = normalizeStoreId(record?.storeId || record?.store_id)
  return isRealStoreId(id) ? id : ''
}

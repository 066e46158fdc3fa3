/*
 * Stores the tokens that logins and renewals bring, and picks the one that fits a request. A
 * record is written under a shared key and, when it names a store, under that store's key too;
 * reading prefers the latter. Records are normalized on the way in and on the way out, so a
 * damaged one counts as none. The vendor's token has a key of its own and is weighed against the
 * records when a token is picked.
 */
import {
  buildRecord,
  firstPresent,
  isPlainObject,
  normalizeStoreId,
  STORAGE_KEYS,
  toFiniteNumber,
  toPlainRecord,
} from '../../domain/index.js'
import { readJson, readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { originOf } from './backend_url.js'
import { getDeviceId } from './device_id.js'
import { isJwtMatchingHost } from './jwt.js'
import { readServerTime } from './server_clock.js'
import { currentStoreScope, isVendorOrMasterPage } from './store_scope.js'

/** The token that one endpoint has issued to one store on this device. */
export interface StoreAuthRecord {
  /**
   * A record without an origin fits either endpoint, as long as the token's host matches.
   */
  origin?: string
  token: string
  /** In seconds since the epoch. */
  exp?: number
  /**
   * Without it the token can't be renewed, and a new login is needed.
   */
  refresh?: string
  /**
   * Normalized. A record without it is not held back from any store's requests.
   */
  storeId?: string
  device?: string
}

export function normalizeStoreAuthRecord(row: unknown): StoreAuthRecord | undefined {
  if (!isPlainObject(row) || typeof row.token !== 'string' || row.token.trim() === '') return undefined
  // NaN marks a missing expiry. A fallback of 0 would pass for a time long past and make a renewal
  // due.
  const exp = toFiniteNumber(row.exp, Number.NaN)
  return buildRecord<StoreAuthRecord>({
    origin: filled(row.origin),
    token: row.token,
    exp: Number.isNaN(exp) ? undefined : exp,
    refresh: filled(row.refresh),
    storeId: filled(normalizeStoreId(firstPresent(row, 'storeId', 'store_id'))),
    device: filled(row.device),
  })
}

/** The record of the store, else the one saved last, which may be another store's. */
export function loadTokenRecord(storeId?: string): StoreAuthRecord | undefined {
  // Any text under the store's own key decides: if it holds no usable record, the shared key isn't
  // tried.
  const hasOwn = storeId && readStorageItem(keyOf(storeId))
  return normalizeStoreAuthRecord(readJson(hasOwn ? keyOf(storeId) : STORAGE_KEYS.STORE_AUTH))
}

export function saveTokenRecord(given: unknown): void {
  const record = normalizeStoreAuthRecord(given)
  if (!record) return
  const text = JSON.stringify(record)
  // Overwritten by each store's login, which is why the store's own key is needed beside it.
  writeStorageItem(STORAGE_KEYS.STORE_AUTH, text)
  if (record.storeId) writeStorageItem(keyOf(record.storeId), text)
}

/** Keeps the token of a login's answer, when it has one. */
export function rememberLogin(url: string, answer: unknown): void {
  const { success, token, token_expires_at: exp, refresh_token: refresh, store_id: storeId } = toPlainRecord(answer)
  // A failed login leaves the earlier records as they are.
  if (!success || !token) return
  readServerTime(token)
  saveTokenRecord({ origin: originOf(url), token, exp, refresh, storeId, device: getDeviceId() })
}

export function removeTokenRecords(storeId?: string): void {
  const scope = storeId || currentStoreScope()
  if (scope) removeStorageItem(keyOf(scope))
  // The shared record goes too, whichever store it names; otherwise `loadTokenRecord` could still
  // find the removed token there.
  removeStorageItem(STORAGE_KEYS.STORE_AUTH)
  if (storeId) removeStorageItem(STORAGE_KEYS.OWNER_SESSION_PREFIX + normalizeStoreId(storeId), true)
  removeStorageItem(STORAGE_KEYS.OWNER_SESSION, true)
  removeStorageItem(STORAGE_KEYS.VENDOR_JWT, true)
}

export function vendorJwt(): string | undefined {
  return readStorageItem(STORAGE_KEYS.VENDOR_JWT, true) || undefined
}

/** The token for a request: of the store it asks about, and issued by the endpoint it goes to. */
export function currentToken(url = ''): string | undefined {
  const vendorToken = isJwtMatchingHost(vendorJwt(), url) ? vendorJwt() : undefined
  if (isVendorOrMasterPage()) return vendorToken
  // The store named in the request's filter goes before the present one.
  const scope = storeInFilter(url) || currentStoreScope()
  const tokenOf = (record?: StoreAuthRecord) => (record && fits(record, url, scope) ? record.token : undefined)
  // The last attempt counts when no store is known, or when the store's own record doesn't fit the
  // URL but the one saved last does.
  return (scope && tokenOf(loadTokenRecord(scope))) || vendorToken || tokenOf(loadTokenRecord())
}

/**
 * Only a contradiction rules a record out: one of TOKO1 is refused for TOKO2, but a missing store
 * or origin is let pass. The host in the token is checked regardless.
 */
function fits({ token, origin, storeId }: StoreAuthRecord, url: string, scope?: string): boolean {
  if (scope && storeId && storeId !== scope) return false
  return (!origin || origin === originOf(url)) && isJwtMatchingHost(token, url)
}

/**
 * `?store_id=eq.TOKO1` gives TOKO1. Another operator, or no query at all, gives an empty text, and
 * the present scope decides.
 */
function storeInFilter(url: string): string {
  const filter = new URLSearchParams(url.split('?')[1]).get('store_id') ?? ''
  return filter.startsWith('eq.') ? normalizeStoreId(filter.slice('eq.'.length)) : ''
}

/**
 * Normalizing here lets different spellings of an id lead to the same key.
 */
function keyOf(storeId: string): string {
  return STORAGE_KEYS.STORE_AUTH_PREFIX + normalizeStoreId(storeId)
}

function filled(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined
}

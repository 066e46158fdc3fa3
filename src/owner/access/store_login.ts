import {
  DATABASE_RPC,
  normalizeStoreId,
  type PlainRecord,
  pinMatches,
  STORAGE_KEYS,
  toPlainRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { readJson, readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { MIRROR_ENDPOINT, originOf } from '../../sync/connection/backend_url.js'
import { resolveLocalStoreCredentials } from '../../sync/connection/local_credentials.js'
import { jsonOf } from '../../sync/connection/signed_request.js'
import { isPinRefused } from '../../sync/connection/store_auth.js'
import { loadTokenRecord, normalizeStoreAuthRecord, saveTokenRecord } from '../../sync/connection/token_records.js'
import type { EndpointConfig } from '../../sync/connection/types.js'
import { callRpc, getSupabaseUrlAndKey, stayOnMirror, tokenAt } from './endpoint.js'
import { isAccessedFromVel } from './mode.js'
import { normalizeOwnerStoreId } from './store_identity.js'

const LOGIN_TIMEOUT_MS = 12_000

interface LoggedInStore {
  /** The id and the name are each empty where the backend doesn't say. */
  storeId: string
  storeName: string
}

/** In memory only, until the lock: the mirror wants a login of its own when the primary goes down later. */
let heldLogin: { storeId: string; pin: string } | undefined

export function holdPin(storeId: string, pin: string): void {
  heldLogin = { storeId, pin }
}

export function forgetPin(): void {
  heldLogin = undefined
}

/** `false` is a refusal. A PIN that the primary refuses has ended, although the mirror may still know it. */
export async function logInAnywhere(identifier: string, pin: string): Promise<LoggedInStore | false | undefined> {
  let verdict: false | undefined
  for (const endpoint of [getSupabaseUrlAndKey(), MIRROR_ENDPOINT]) {
    const answer = await logIn(endpoint, identifier, pin)
    if (typeof answer === 'object') {
      if (endpoint.isMirror) stayOnMirror()
      return answer
    }
    if (answer) verdict = false
    if (answer === 'wrong PIN' && !endpoint.isMirror) break
  }
  return verdict
}

export async function ensureToken(endpoint: EndpointConfig, storeId: string, timeoutMs: number): Promise<void> {
  if (tokenAt(endpoint, storeId)) return
  const waiting = normalizeStoreAuthRecord(readJson(waitingKey(endpoint.url), true))
  if (waiting?.storeId === storeId) {
    setTokenAside(storeId)
    saveTokenRecord(waiting)
    return
  }
  // A reload forgets the typed PIN, but the shop's own device has it in the vault.
  const mayUseVault = endpoint.isMirror && isAccessedFromVel()
  const login = heldLogin ?? (mayUseVault ? await resolveLocalStoreCredentials() : undefined)
  if (login?.storeId === storeId) await logIn(endpoint, storeId, login.pin, timeoutMs)
}

/** Nothing when no backend answers there. */
export async function logIn(
  endpoint: EndpointConfig,
  identifier: string,
  pin: string,
  timeoutMs = LOGIN_TIMEOUT_MS,
): Promise<LoggedInStore | 'wrong PIN' | 'unknown store' | undefined> {
  setTokenAside(normalizeStoreId(identifier))
  const response = await callRpc(endpoint, DATABASE_RPC.STORE_LOGIN, { p_store_id: identifier, p_pin: pin }, timeoutMs)
  const answer = toPlainRecord(response?.ok && (await jsonOf(response)))
  if (answer.success === false) {
    if (!isPinRefused(answer)) return 'unknown store'
    if (!endpoint.isMirror) forgetDigestOf(pin, identifier)
    return 'wrong PIN'
  }
  if (answer.success !== true) return undefined
  const storeId = normalizeOwnerStoreId(answer.store_id)
  keepToken(endpoint, storeId || normalizeStoreId(identifier), answer)
  return { storeId, storeName: toTrimmedText(answer.store_name) }
}

/** A PIN that has been changed elsewhere opens the page offline no more. */
function forgetDigestOf(pin: string, identifier: string): void {
  const key = STORAGE_KEYS.OWNER_PIN_HASH_PREFIX + normalizeStoreId(identifier)
  if (pinMatches(pin, readStorageItem(key))) removeStorageItem(key)
}

/** Stores the token of a login's answer. An answer without one leaves the stored token. */
export function keepToken({ url }: EndpointConfig, storeId: string, answer: PlainRecord): void {
  const { token, token_expires_at: exp, refresh_token: refresh } = answer
  saveTokenRecord({ origin: originOf(url), token, exp, refresh, storeId })
}

/** A device has one token for a store. That of the other endpoint waits, since a reload forgets the PIN. */
function setTokenAside(storeId: string): void {
  const record = loadTokenRecord(storeId)
  if (record?.storeId !== storeId || !record.origin) return
  writeStorageItem(waitingKey(record.origin), JSON.stringify(record), true)
}

/** The end of the session takes it away. */
function waitingKey(url: string): string {
  return `${STORAGE_KEYS.OWNER_SESSION_PREFIX}token_${originOf(url)}`
}

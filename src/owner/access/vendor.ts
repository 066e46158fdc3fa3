/*
 * Signs support staff in, either by a PIN that the backend checks or by hand-off values found in
 * storage. Both ways keep credentials for this tab; the hand-off also begins the session, while
 * the PIN check only reports its verdict to the caller. The hand-off is consumed inside
 * isOwnerAuthenticated, just before that reads the session, so it has to do its work
 * synchronously.
 */
import { deployment, STORAGE_KEYS, toPlainRecord, toTrimmedText } from '../../domain/index.js'
import { readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { beginOwnerSession, clearOwnerDashboardSession } from '../../store/disk/owner_session.js'
import { isOnline } from '../../sync/connection/online.js'
import { jsonOf } from '../../sync/connection/signed_request.js'
import type { EndpointConfig } from '../../sync/connection/types.js'
import { callRpc, getSupabaseUrlAndKey, mirrorEndpoint, stayOnMirror } from './endpoint.js'
import { normalizeOwnerStoreId } from './store_identity.js'
import { holdPin, logIn } from './store_login.js'

/* The two ways in of the vendor's support staff: their master PIN, and a hand-off from their console. */

const LOGIN_TIMEOUT_MS = 3_500
const HANDOFF_LOGIN_TIMEOUT_MS = 4_000
const HANDOFF_LASTS_MS = 60_000
const CLOCK_MAY_LEAD_MS = 5_000

/**
 * consumeVendorSsoHandoff takes the values apart by position, so the order here has to match its
 * destructuring.
 */
const HANDOFF_KEYS = [
  STORAGE_KEYS.VENDOR_SSO_STORE_ID,
  STORAGE_KEYS.VENDOR_SSO_JWT,
  STORAGE_KEYS.VENDOR_SSO_TOKEN,
  STORAGE_KEYS.VENDOR_SSO_STORE_PIN,
  STORAGE_KEYS.VENDOR_SSO_IS_ADMIN,
  STORAGE_KEYS.VENDOR_SSO_TIME,
]

/** The mirror is asked only when the primary hasn't said no. */
export async function verifyMasterPinOnServer(givenPin: string): Promise<boolean> {
  const pin = toTrimmedText(givenPin)
  if (pin === '' || !isOnline()) return false
  const [first, mirror] = [getSupabaseUrlAndKey(), mirrorEndpoint()]
  const verdict = await callVendorLoginRpc(first, pin)
  // Only 'unanswered' leads on to the mirror, and not when the first request already went to the
  // mirror's url.
  if (verdict !== 'unanswered' || mirror.url === first.url) return verdict === 'authenticated'
  if ((await callVendorLoginRpc(mirror, pin)) !== 'authenticated') return false
  stayOnMirror()
  return true
}

/** A hand-off counts once. One that is stale, or meant for another store, is left as it lies. */
export function consumeVendorSsoHandoff(storeId: string): void {
  const [store, jwt, token, pin, isAdmin, time] = HANDOFF_KEYS.map((key) => readStorageItem(key))
  const age = Date.now() - Number(time)
  // An age of 59,999 ms passes and 60,000 does not; a time up to 5,000 ms ahead passes too, for
  // clocks that differ. A missing time never counts as fresh.
  const isFresh = age < HANDOFF_LASTS_MS && age >= -CLOCK_MAY_LEAD_MS
  const fits = ['', storeId].includes(normalizeOwnerStoreId(store))
  if (!(jwt || token || pin || isAdmin === 'true') || !isFresh || !fits) return

  keepCredentials(jwt, token || deployment.vendorPlaceholderToken)
  writeStorageItem(STORAGE_KEYS.VENDOR_IS_ADMIN, 'true', true)
  // An owner who was signed in before leaves no role for the support.
  clearOwnerDashboardSession()
  beginOwnerSession(storeId)
  if (pin) holdPin(storeId, pin)
  if (pin && !readStorageItem(STORAGE_KEYS.STORE_AUTH_PREFIX + storeId)) {
    // Not awaited, since the caller needs its answer at once; the token is stored when the login
    // returns.
    void logIn(getSupabaseUrlAndKey(), storeId, pin, HANDOFF_LOGIN_TIMEOUT_MS)
  }
  for (const key of HANDOFF_KEYS) removeStorageItem(key)
}

async function callVendorLoginRpc(endpoint: EndpointConfig, pin: string) {
  const response = await callRpc(endpoint, 'vendor_login', { p_pin: pin }, LOGIN_TIMEOUT_MS)
  // These statuses count as a no, as does a success of false. No response, a 500 or a success
  // without credentials is 'unanswered', which lets the mirror be asked.
  if (response && [400, 401, 403].includes(response.status)) return 'rejected'
  const { success, jwt, token } = toPlainRecord(response?.ok && (await jsonOf(response)))
  if (success === false) return 'rejected'
  if (success !== true || !(jwt || token)) return 'unanswered'
  keepCredentials(toTrimmedText(jwt), toTrimmedText(token))
  return 'authenticated'
}

function keepCredentials(jwt: string | undefined, token: string): void {
  // An empty value leaves the stored one in place.
  if (jwt) writeStorageItem(STORAGE_KEYS.VENDOR_JWT, jwt, true)
  if (token) writeStorageItem(STORAGE_KEYS.VENDOR_TOKEN, token, true)
}

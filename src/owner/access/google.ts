/*
 * Signs an owner in through Google in two visits to the page. The first asks the web API whether
 * the login is available and leaves for it; the second reads what came back in the address and
 * either reports an error, goes on to the till or exchanges a ticket for a session. Nothing in
 * memory survives between the two, so the expected return is noted before leaving.
 */
import { PAGE_ADDRESSES, toPlainRecord, USER_ROLES } from '../../domain/index.js'
import { getDeviceId } from '../../sync/connection/device_id.js'
import {
  expectGoogleReturn,
  NOT_ASKED_FOR,
  returnAddressQuery,
  takeReturnParameters,
} from '../../sync/connection/google_return.js'
import { fetchWithTimeout } from '../../sync/connection/rest_client.js'
import { jsonOf } from '../../sync/connection/signed_request.js'
import { parseStoreSessionResponse } from '../../sync/sign_in/web_api.js'
import { showToast } from '../ui/toast.js'
import { getSupabaseUrlAndKey, postJson } from './endpoint.js'
import { openOwnerSession } from './session.js'
import { normalizeOwnerStoreId } from './store_identity.js'
import { keepToken } from './store_login.js'

const API = '/api/auth/google'
const CONFIG_TIMEOUT_MS = 5_000
const EXCHANGE_TIMEOUT_MS = 10_000
const NOT_READY = 'Login Google sedang menyiapkan Google Cloud Client ID. Silakan masuk pakai PIN sementara ini.'
const UNREACHABLE = 'Server tidak dapat dihubungi. Periksa koneksi internet, atau masuk dengan PIN.'

/** Leaves for the web API, which sends the browser back with a ticket. */
export async function startOwnerGoogleLogin(): Promise<void> {
  const { url } = getSupabaseUrlAndKey()
  const config = await fetchWithTimeout(`${url}${API}/config`, {}, CONFIG_TIMEOUT_MS).catch(() => undefined)
  if (!config) return showToast(UNREACHABLE, 'error')
  // Only an explicit false stops here. An error status or an answer without the field still goes
  // on to the start address.
  if (config.ok && toPlainRecord(await jsonOf(config)).enabled === false) return showToast(NOT_READY, 'warning', 5_500)
  expectGoogleReturn()
  location.assign(
    `${url}${API}/start?${new URLSearchParams({ target: 'owner', mode: 'login', ...returnAddressQuery() })}`,
  )
}

/** True when the return has signed a store in, or goes on to the till, where a new one signs up. */
export async function handleOwnerGoogleCallbackFromUrl(): Promise<boolean> {
  // An error outranks both tokens, and a registration outranks a ticket, so one return leads to
  // one outcome. With none of them the answer is false and nothing is shown.
  const [error, regToken, ticket] = takeReturnParameters()
  if (error === NOT_ASKED_FOR) showToast(NOT_ASKED_FOR, 'warning')
  else if (error) showToast(`Login Google tidak selesai (${error}).`, 'warning', 5_000)
  else if (regToken) return signUpAtTill(regToken)
  else if (ticket) return signInWithTicket(ticket)
  return false
}

/**
 * Assigning the location does not stop the script, so the caller still gets true while the browser
 * is leaving.
 */
function signUpAtTill(regToken: string): true {
  expectGoogleReturn()
  location.assign(`${PAGE_ADDRESSES.CASHIER}?google_reg=${encodeURIComponent(regToken)}`)
  return true
}

async function signInWithTicket(ticket: string): Promise<boolean> {
  // Read once and used for both the exchange and the token, since a switch to the mirror in
  // between would file the token under the wrong endpoint.
  const endpoint = getSupabaseUrlAndKey()
  const request = { ticket, deviceId: getDeviceId() }
  const response = await postJson(`${endpoint.url}${API}/exchange`, request, EXCHANGE_TIMEOUT_MS)
  // A failed or late request ends quietly with false; no toast is shown from here.
  if (!response) return false
  const answer = parseStoreSessionResponse(await jsonOf(response), response.status)
  const storeId = normalizeOwnerStoreId(answer.storeId)
  // A success without a usable store id is refused too, because token and session are both tied to
  // that id.
  if (!answer.success || storeId === '') return false
  // Comes before the session opens, so that the token is handed over first.
  keepToken(endpoint, storeId, answer.auth)
  openOwnerSession({ storeId, storeName: answer.storeName, role: USER_ROLES.OWNER })
  return true
}

/*
 * Sends REST requests with the store's token and keeps that token usable. Before a request it
 * renews a token that is near its end, or logs in with the PIN on the device when no token fits;
 * after a refusal it replaces the token and sends once more. Concurrent requests share one renewal
 * and one silent login through the two promises. The tokens themselves lie in storage, so what is
 * held here is just the running work, the time of the last failure and which answers had a token.
 */
import { DATABASE_RPC, type PlainRecord, STORAGE_KEYS, toPlainRecord, toTrimmedText } from '../../domain/index.js'
import { readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { doubtOwnerPin } from '../../store/state/doubted_pins.js'
import {
  anonymousHeaders,
  endpointOf,
  HAS_MIRROR,
  MIRROR_ENDPOINT,
  originOf,
  PRIMARY_ENDPOINT,
  REST_PATH,
} from './backend_url.js'
import { connectionManager } from './connection_manager.js'
import { getDeviceId } from './device_id.js'
import { isJwtMatchingHost } from './jwt.js'
import { resolveLocalStoreCredentials, SHORTEST_PIN, type StoreCredentials } from './local_credentials.js'
import { readAnswerTime, readServerTime, serverTime } from './server_clock.js'
import {
  buildAuthFetchArgs,
  isRest,
  isSignInCall,
  isTokenRefusal,
  jsonOf,
  type RequestInput,
  stripPin,
  urlOf,
  withToken,
} from './signed_request.js'
import { currentStoreScope, isRemoteOwnerLinkSession, isVendorOrMasterPage, usableStoreId } from './store_scope.js'
import {
  currentToken,
  loadTokenRecord,
  rememberLogin,
  removeTokenRecords,
  type StoreAuthRecord,
  saveTokenRecord,
  vendorJwt,
} from './token_records.js'
import type { EndpointConfig } from './types.js'

/**
 * In seconds, like the `exp` it is held against.
 */
const RENEW_AHEAD_SECONDS = 3 * 86_400
/**
 * In milliseconds, as it is compared with `Date.now()`.
 */
const PAUSE_AFTER_FAILED_LOGIN_MS = 5 * 60_000

/**
 * The digit is written out in the text, so a change to SHORTEST_PIN has to be made here too.
 */
const PIN_TOO_SHORT = 'Masukkan PIN Toko minimal 4 digit.'

/**
 * `message` is filled in either case; `storeName` and `origin` come with a success alone, and
 * `storeName` may be empty.
 */
export interface ReauthResult {
  success: boolean
  message: string
  storeName?: string
  origin?: string
}

/**
 * Keyed by the response object itself, so a clone of an answer isn't found in it. Being weak, it
 * doesn't keep answers in memory.
 */
const answersToTokens = new WeakSet<Response>()

/** Keeps the store signed in to the backend: picks a request's token, renews it, and logs in again unasked. */
export class StoreAuthService {
  /**
   * The running renewal, else null. Later callers wait for it instead of sending the same refresh
   * token again.
   */
  refreshingPromise: Promise<boolean> | null = null
  silentPromise: Promise<boolean> | null = null
  /**
   * 0 means that no failure counts: the difference to the present is then far longer than the
   * pause.
   */
  silentFailAt = 0

  static getInstance(): StoreAuthService {
    return storeAuthService
  }

  /**
   * These fields hand out module functions on the instance. The methods below call the imports
   * directly, so replacing a field changes nothing in how they work.
   */
  readonly getItem = readStorageItem
  readonly setItem = writeStorageItem
  readonly removeItem = removeStorageItem
  readonly getDeviceId = getDeviceId
  readonly load = loadTokenRecord
  readonly save = saveTokenRecord
  readonly remember = rememberLogin
  readonly currentToken = currentToken
  readonly vendorJwt = vendorJwt
  readonly currentStoreScope = currentStoreScope
  readonly isRemoteOwnerLinkSession = isRemoteOwnerLinkSession
  readonly isVendorOrMasterPage = isVendorOrMasterPage
  readonly isJwtMatchingHost = isJwtMatchingHost
  readonly resolveLocalStoreCredentials = resolveLocalStoreCredentials
  readonly buildAuthFetchArgs = buildAuthFetchArgs
  readonly withToken = withToken
  readonly stripPin = stripPin
  readonly urlOf = urlOf
  readonly isRest = isRest
  readonly originOf = originOf

  /**
   * Lifts the pause as well, so that a silent login may follow at once.
   */
  clear(storeId?: string): void {
    this.silentFailAt = 0
    removeTokenRecords(storeId)
  }

  async refresh(url: string): Promise<boolean> {
    const record = loadTokenRecord(currentStoreScope())
    if (!record?.refresh) return false
    // Set before anything is awaited, so two requests that arrive together can't both start a
    // renewal. It is reset after a failure too, which lets the next call try again.
    this.refreshingPromise ??= renew(record, endpointOf(url)).finally(() => {
      this.refreshingPromise = null
    })
    return this.refreshingPromise
  }

  /** Signs in with the PIN that the device holds. After a failure it pauses, unless forced. */
  async silentLogin(url = '', force = false): Promise<boolean> {
    if (isVendorOrMasterPage() || isRemoteOwnerLinkSession()) return false
    // Comes before the test of the pause and of `force`, so even a forced call joins a login that
    // is under way.
    if (this.silentPromise) return this.silentPromise
    // After a failure at 12:00:00, an unforced call at 12:04:59 is turned away and one at 12:05:00
    // goes through.
    if (!force && Date.now() - this.silentFailAt < PAUSE_AFTER_FAILED_LOGIN_MS) return false
    this.silentPromise = this.#logInSilently(url).finally(() => {
      this.silentPromise = null
    })
    return this.silentPromise
  }

  /**
   * Tries the endpoints in turn until one gives a token. The pause of the silent login doesn't
   * apply here, and a success lifts it.
   */
  async reauthenticateWithPin(givenStoreId: string, givenPin: string): Promise<ReauthResult> {
    const credentials = { storeId: usableStoreId(givenStoreId), pin: toTrimmedText(givenPin) }
    if (credentials.storeId === '') return { success: false, message: 'ID Toko aktif tidak valid.' }
    if (credentials.pin.length < SHORTEST_PIN) return { success: false, message: PIN_TOO_SHORT }
    const endpoints = HAS_MIRROR ? [PRIMARY_ENDPOINT, MIRROR_ENDPOINT] : [PRIMARY_ENDPOINT]
    // The endpoint in use is asked first. The list is built anew for each call, so reversing it in
    // place affects nobody else.
    if (isOnMirror()) endpoints.reverse()

    let message = 'Gagal menghubungi server cloud. Periksa koneksi internet Anda lalu coba lagi.'
    for (const endpoint of endpoints) {
      const answer = await logIn(endpoint, credentials)
      if (hasToken(answer)) {
        // A token fits only requests to the origin that issued it, so the connection has to move
        // to the mirror along with it.
        if (endpoint.isMirror) connectionManager.switchToCloudMirror()
        this.#accept(endpoint, answer)
        const storeName = toTrimmedText(answer.store_name)
        return { success: true, message: 'Sesi cloud berhasil diperbarui.', storeName, origin: endpoint.url }
      }
      // Without a clear refusal the message stays as it was, and the next endpoint is asked.
      if (answer?.success !== false) continue
      message = toTrimmedText(answer.message) || 'PIN Toko tidak cocok dengan server.'
      // A refused PIN ends the search. After a refusal for another reason the other endpoint may
      // still accept the login.
      if (isPinRefused(answer)) break
    }
    return { success: false, message }
  }

  /** `fetch` with the store's token. A request that is refused for its token is sent once more, with a new one. */
  async authorizedFetch(input: RequestInput, init?: RequestInit): Promise<Response> {
    const url = urlOf(input)
    if (!isRest(url)) return fetch(input, init)
    // A sign-in call must not wait for a token or set off a silent login. It goes out unchanged,
    // and the token is taken from its answer.
    if (isSignInCall(url)) return captureToken(url, await fetch(input, init))

    // The result is ignored on purpose: when the renewal fails, the old token may still be good
    // for days.
    if (isRenewalDue(url)) await this.refresh(url)
    if (!currentToken(url)) await this.silentLogin(url)
    const token = currentToken(url)
    const response = await send(input, init, token)
    if (!(await isTokenRefusal(response))) return response

    // Otherwise `currentToken` could pick the refused vendor token again for the retry.
    removeStorageItem(STORAGE_KEYS.VENDOR_JWT, true)
    // Looked up again for this URL: a login that ended at the other endpoint gives a token that
    // doesn't fit here, and the caller then gets the refused answer.
    const newToken = (await this.#replaceToken(url, token)) && currentToken(url)
    return newToken ? send(input, init, newToken) : response
  }

  /**
   * Goes from the cheapest way to the dearest: a token that is already there, the refresh token,
   * then the PIN.
   */
  async #replaceToken(url: string, refused: string | undefined): Promise<boolean> {
    const held = currentToken(url)
    // A refusal may come late, when another request has seen to a new token already.
    if (held && held !== refused) return true
    if (refused) {
      if (await this.refresh(url)) return true
      // Must come after the renewal, which reads the refresh token from the record that is removed
      // here.
      this.clear(currentStoreScope())
    }
    return this.silentLogin(url)
  }

  async #logInSilently(url: string): Promise<boolean> {
    // Taken before the first wait, to be compared when the answer is in.
    const scope = currentStoreScope()
    const credentials = await resolveLocalStoreCredentials()
    if (!credentials) return false
    let endpoint = isOnMirror() ? MIRROR_ENDPOINT : endpointOf(url)
    let answer = await logIn(endpoint, credentials)
    // Only a missing answer leads to the mirror; a refusal by the first endpoint stands.
    if (!answer && !endpoint.isMirror && HAS_MIRROR) {
      endpoint = MIRROR_ENDPOINT
      answer = await logIn(endpoint, credentials)
      if (hasToken(answer)) connectionManager.switchToCloudMirror()
    }
    // The store may have logged out meanwhile.
    if (scope !== currentStoreScope()) return false
    if (hasToken(answer)) this.#accept(endpoint, answer)
    else this.silentFailAt = Date.now()
    // An endpoint that couldn't be reached says nothing about the PIN, so that failure starts the
    // pause but casts no doubt.
    if (isPinRefused(answer)) await doubtOwnerPin()
    return hasToken(answer)
  }

  #accept({ url }: EndpointConfig, answer: PlainRecord): void {
    this.silentFailAt = 0
    rememberLogin(url, answer)
  }
}

/**
 * The promises and the pause work only if all callers share this one instance.
 */
export const storeAuthService = new StoreAuthService()

export function authorizedFetch(input: RequestInput, init?: RequestInit): Promise<Response> {
  return storeAuthService.authorizedFetch(input, init)
}

/** Whether `authorizedFetch` had a token for the request that got this answer. */
export function wasSentWithToken(response: Response): boolean {
  return answersToTokens.has(response)
}

async function send(input: RequestInput, init: RequestInit | undefined, token: string | undefined): Promise<Response> {
  // The body of a request can be read only once, and a retry needs it again.
  const fresh = input instanceof Request ? input.clone() : input
  // Such an answer isn't noted as sent with a token, and the server's clock isn't read from it.
  if (!token) return fetch(typeof fresh === 'string' ? stripPin(fresh) : fresh, init)
  // The answer can't have been given before this moment, which limits how far ahead the server's
  // clock can be.
  const askedAt = Date.now()
  const response = await fetch(...buildAuthFetchArgs(fresh, init, urlOf(input), token))
  answersToTokens.add(response)
  readAnswerTime(response, askedAt)
  return response
}

/**
 * Reads a clone, so the caller gets the answer with its body still unread.
 */
async function captureToken(url: string, response: Response): Promise<Response> {
  const answer = toPlainRecord(await jsonOf(response.clone()))
  if (url.includes('rpc/store_login')) rememberLogin(url, answer)
  if (url.includes('rpc/vendor_login') && typeof answer.jwt === 'string') {
    writeStorageItem(STORAGE_KEYS.VENDOR_JWT, answer.jwt, true)
  }
  return response
}

function isRenewalDue(url: string): boolean {
  const { refresh, exp, origin } = loadTokenRecord(currentStoreScope()) ?? {}
  if (vendorJwt() || !refresh || exp === undefined || origin !== originOf(url)) return false
  // With `exp` at 1,000,000 and the server's time at 800,000, 200,000 seconds are left; that is
  // under 259,200, so renewal is due. The server's time is used because a wrong device clock would
  // shift the moment.
  return exp - serverTime() < RENEW_AHEAD_SECONDS
}

async function renew(record: StoreAuthRecord, endpoint: EndpointConfig): Promise<boolean> {
  // The device id saved at the login goes first, so that the renewal names the same device.
  const args = { p_refresh_token: record.refresh, p_device_id: record.device ?? getDeviceId() }
  const answer = await callAnonymously(endpoint, 'store_refresh', args)
  // The store may have logged out meanwhile.
  if (!hasToken(answer) || !loadTokenRecord(record.storeId)) return false
  const { token, token_expires_at: exp, refresh_token: refresh } = answer
  readServerTime(token)
  // Store, origin and device carry over from the old record, and so does the refresh token when
  // the answer brings no new one.
  saveTokenRecord({ ...record, token, exp, refresh: refresh || record.refresh })
  return true
}

function logIn(endpoint: EndpointConfig, { storeId, pin }: StoreCredentials): Promise<PlainRecord | undefined> {
  const args = { p_store_id: storeId, p_pin: pin, p_device_id: getDeviceId() }
  return callAnonymously(endpoint, DATABASE_RPC.STORE_LOGIN, args)
}

/** Nothing when the endpoint can't be reached, or something else answers in its place. */
async function callAnonymously(endpoint: EndpointConfig, name: string, args: object): Promise<PlainRecord | undefined> {
  try {
    const response = await fetch(`${endpoint.url}${REST_PATH}rpc/${name}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...anonymousHeaders(endpoint) },
      body: JSON.stringify(args),
    })
    // A status of 500 or more counts as no answer, while a 4xx with a JSON body is read as a
    // refusal. A body that isn't JSON raises and ends in the catch.
    return response.status >= 500 ? undefined : toPlainRecord(await response.json())
  } catch {
    return undefined
  }
}

/** Rather than the store's id, or the whole request. */
export function isPinRefused(answer: PlainRecord | undefined): boolean {
  // An empty message matches `^$` and counts as a refused PIN, as does "PIN salah"; "Toko tidak
  // ditemukan" doesn't.
  return answer?.success === false && /^$|pin|salah|invalid/i.test(toTrimmedText(answer.message))
}

function hasToken(answer: PlainRecord | undefined): answer is PlainRecord & { token: string } {
  return Boolean(answer?.success && answer.token)
}

function isOnMirror(): boolean {
  return HAS_MIRROR && connectionManager.getMode() === 'cloud_mirror'
}

/*
 * Sends the sign-in requests to the web API and turns the answers into objects whose fields have
 * fixed types. Each request goes through `post`, which raises when no JSON object comes back, and
 * then through a parser that puts the fields of its kind on top of those from `parseAnswer`. A
 * refusal by the server is not raised: callers have to look at `success`, and can get the reason
 * from `failureText` or `isAlreadyRegistered`.
 */
import { isPlainObject, type PlainRecord, toFiniteNumber, toPlainRecord } from '../../domain/index.js'
import { getOfficialApiUrl } from '../../store/backend_address.js'
import { fetchWithTimeout } from '../connection/rest_client.js'
import { jsonOf } from '../connection/signed_request.js'
import type { StoreLoginData } from './sign_in_rules.js'
import type { Challenge } from './sign_in_state.js'

/* The product's web API, which a store asks before it has a token. A text that an answer lacks is empty. */

export const NO_ANSWER = 'Server belum menjawab. Periksa koneksi internet, lalu coba lagi.'

/** The gateways that deliver a code take their time. */
const TIMEOUT_MS = 30_000

interface WebAnswer {
  success: boolean
  status: number
  code: string
  message: string
  error: string
  existingStoreId: string
}

export interface OtpAnswer extends WebAnswer, Challenge {
  phone: string
  email: string
  /** False when the WhatsApp gateway hasn't delivered the code. */
  waSent: boolean
}

export interface StoreSessionAnswer extends WebAnswer {
  storeId: string
  storeName: string
  license: Required<StoreLoginData>
  /** The token, after a sign-in with Google. */
  auth: PlainRecord
}

export async function sendCode(request: object): Promise<OtpAnswer> {
  return parseOtpResponse(...(await post('/api/send-otp', request)))
}

export async function askForStore(path: string, request: object): Promise<StoreSessionAnswer> {
  return parseStoreSessionResponse(...(await post(path, request)))
}

export async function resetPin(request: object): Promise<WebAnswer> {
  return parseAnswer(...(await post('/api/reset-pin', request)))
}

/**
 * The default status lets a body that came without a response be parsed as if it had arrived with
 * 200.
 */
export function parseOtpResponse(body: unknown, status = 200): OtpAnswer {
  const { challenge, expiresAt, phone, email, waSent } = toPlainRecord(body)
  return {
    ...parseAnswer(body, status),
    challenge: text(challenge),
    expiresAt: toFiniteNumber(expiresAt),
    phone: text(phone),
    email: text(email),
    waSent: waSent !== false,
  }
}

export function parseStoreSessionResponse(body: unknown, status = 200): StoreSessionAnswer {
  const { storeId, storeName, license, auth } = toPlainRecord(body)
  return {
    ...parseAnswer(body, status),
    storeId: text(storeId),
    storeName: text(storeName),
    license: parseStore(license),
    auth: toPlainRecord(auth),
  }
}

/**
 * Takes anything, also a missing row: each field that isn't a text becomes empty. Callers
 * therefore test for an empty `store_id`, not for a missing store.
 */
export function parseStore(row: unknown): Required<StoreLoginData> {
  const store = toPlainRecord(row)
  return {
    store_id: text(store.store_id),
    store_name: text(store.store_name),
    whatsapp: text(store.whatsapp),
    owner_email: text(store.owner_email),
    created_at: text(store.created_at),
  }
}

/** The store that a sign-up has made; what the answer leaves out is taken from the form. */
export function signedUpStore(
  { license, storeId, storeName }: StoreSessionAnswer,
  form: { storeName: string; phone: string; email: string },
): StoreLoginData {
  // Absent texts have been parsed to empty ones, so `||` is needed here; `??` would keep them. If
  // neither place has an id, one is made from the phone: 081234567890 gives `STR-7890`.
  // `created_at` has no counterpart in the form and may stay empty.
  return {
    store_id: license.store_id || storeId || `STR-${form.phone.slice(-4)}`,
    store_name: license.store_name || storeName || form.storeName,
    whatsapp: license.whatsapp || form.phone,
    owner_email: license.owner_email || form.email,
    created_at: license.created_at,
  }
}

/**
 * Both must fit, so a 409 with another code is an ordinary failure.
 */
export function isAlreadyRegistered({ status, code }: WebAnswer): boolean {
  return status === 409 && code === 'ALREADY_REGISTERED'
}

export function failureText({ message, error }: WebAnswer, fallback: string): string {
  return message || error || fallback
}

/**
 * An `OtpAnswer` may be passed as well; its other fields, such as the phone, are left behind.
 */
export function challengeOf({ challenge, expiresAt }: Challenge): Challenge {
  return { challenge, expiresAt }
}

function parseAnswer(body: unknown, status: number): WebAnswer {
  const { success, code, message, error, existingStoreId } = toPlainRecord(body)
  // The body and the status must agree: `success: true` with status 500 counts as failed, and so
  // does a 200 whose `success` is the text "true".
  return {
    success: success === true && status >= 200 && status < 300,
    status,
    code: text(code),
    message: text(message),
    error: text(error),
    existingStoreId: text(existingStoreId),
  }
}

/** Raises when the time is up, and when something else has answered in the server's place. */
async function post(path: string, request: object): Promise<[body: PlainRecord, status: number]> {
  const headers = { 'Content-Type': 'application/json' }
  const init = { method: 'POST', headers, body: JSON.stringify(request) }
  // A request that fails or times out becomes an error response with status 0 and no body, so it
  // is judged by the same check as an answer that isn't JSON.
  const response = await fetchWithTimeout(getOfficialApiUrl(path), init, TIMEOUT_MS).catch(Response.error)
  const body = await jsonOf(response)
  // Only the shape counts here. A JSON object with status 409 is returned with its status, which
  // `isAlreadyRegistered` relies on.
  if (!isPlainObject(body)) throw new Error(NO_ANSWER)
  return [body, response.status]
}

/**
 * Nothing is converted: the number 12 gives an empty text, not "12".
 */
function text(value: unknown): string {
  return typeof value === 'string' ? value : ''
}

import { endpointOf, MIRROR_ENDPOINT, PRIMARY_ENDPOINT, REST_PATH } from './backend_url.js'

export type RequestInput = RequestInfo | URL

const ACCOUNT_COLUMNS_WITHOUT_PIN =
  'id,store_id,store_name,owner_email,whatsapp,last_login_at,created_at,updated_at,edc_settings'

export function urlOf(input: RequestInput): string {
  return input instanceof Request ? input.url : String(input)
}

export function isRest(url: string): boolean {
  return url.includes(REST_PATH)
}

export function isSignInCall(url: string): boolean {
  return /rpc\/(store_refresh|store_login|vendor_login)/.test(url)
}

export function withToken(input: RequestInput, token: string): Request {
  const request = new Request(input)
  setToken(request.headers, token)
  return request
}

/** The request with the token, and never with the other endpoint's key beside it. */
export function buildAuthFetchArgs(
  input: RequestInput,
  init: RequestInit | undefined,
  url: string,
  token: string,
): [RequestInput, RequestInit] {
  const headers = new Headers(init?.headers ?? (input instanceof Request ? input.headers : {}))
  setToken(headers, token)
  const { key, isMirror } = endpointOf(url)
  const foreignKey = (isMirror ? PRIMARY_ENDPOINT : MIRROR_ENDPOINT).key
  if (!headers.get('apikey') || headers.get('apikey') === foreignKey) headers.set('apikey', key)
  return [input, { ...init, headers }]
}

/** An anonymous read of the store accounts asks for no PIN column. */
export function stripPin(url: string): string {
  if (!url.includes(`${REST_PATH}store_licenses`)) return url
  return url.replace(/([?&]select=)(?:\*|%2A)(?=&|$)/i, `$1${ACCOUNT_COLUMNS_WITHOUT_PIN}`)
}

/** Whether another token might change the answer. */
export async function isTokenRefusal(response: Response): Promise<boolean> {
  if (response.status !== 403) return response.status === 401
  return /42501|permission denied|jwt|expired|invalid.*token/is.test(await textOf(response.clone()))
}

/** Empty when the body can't be read. */
export function textOf(response: Response): Promise<string> {
  return response.text().catch(() => '')
}

/** Null when the body isn't JSON. */
export function jsonOf(response: Response): Promise<unknown> {
  return response.json().catch(() => null)
}

function setToken(headers: Headers, token: string): void {
  headers.set('Authorization', `Bearer ${token}`)
  headers.set('X-Store-Token', token)
}

import type { RestQuery } from '../../store/repositories/rest_datasource.js'
import { NOT_STORED } from '../rows/backend_errors.js'
import { anonymousHeaders, isMirrorUrl, REST_PATH, withoutTrailingSlashes } from './backend_url.js'
import { type ConnectionManager, connectionManager } from './connection_manager.js'
import { RealtimeChannel } from './realtime.js'
import { RestTableQuery } from './rest_query.js'
import {
  deleteRequest,
  mutationPath,
  type RestRequest,
  rpcRequest,
  selectRequest,
  updateRequest,
  upsertRequest,
} from './rest_request.js'
import { textOf } from './signed_request.js'
import { authorizedFetch, wasSentWithToken } from './store_auth.js'
import type { EndpointConfig, Filters, RestResult } from './types.js'

const TIMEOUT_MS = { primary: 8_000, mirror: 12_000, retry: 10_000 }
const BODY_TIMEOUT_MS = 120_000
/** In characters a millisecond. On a village's line, a backlog is long on its way, and no dead backend is to blame. */
const SLOWEST_UPLOAD = 4
const UNKNOWN_TABLE_OR_FUNCTION = /pgrst20[25]|could not find the (table|function)/i

/** Where a client's requests go, and whether there is somewhere else to go. */
type Route = Pick<ConnectionManager, 'getActiveConfig'> & Partial<Pick<ConnectionManager, 'switchToCloudMirror'>>

/** The backend's tables, functions and channels. When the primary fails, the mirror is asked once. */
export class SupabaseClient {
  readonly #route: Route

  constructor(route: Route = connectionManager) {
    this.#route = route
  }

  readonly fetchWithTimeout = fetchWithTimeout
  readonly shouldFailoverStatus = shouldFailoverStatus
  readonly checkFailoverResponse = checkFailoverResponse

  get supabaseUrl(): string {
    return this.getActiveConfig().url
  }

  getConnectionManager(): Route {
    return this.#route
  }

  getActiveConfig(): EndpointConfig {
    return this.#route.getActiveConfig()
  }

  buildMutationEndpoint({ url }: EndpointConfig, table: string, filters: Filters = {}, select?: string): string {
    return url + REST_PATH + mutationPath(table, filters, select)
  }

  from(table: string): RestTableQuery {
    return new RestTableQuery(this, table)
  }

  channel(name: string): RealtimeChannel {
    return new RealtimeChannel(this.getActiveConfig(), name)
  }

  rpc(name: string, args: object = {}): Promise<RestResult> {
    return this.#request(rpcRequest(name, args))
  }

  select(table: string, query: RestQuery = {}): Promise<RestResult> {
    return this.#request(selectRequest(table, query))
  }

  upsert(table: string, rows: object, onConflict?: string, select?: string): Promise<RestResult> {
    return this.#request(upsertRequest(table, rows, onConflict, select))
  }

  update(table: string, values: object, filters: Filters = {}, select?: string): Promise<RestResult> {
    return this.#request(updateRequest(table, values, filters, select))
  }

  delete(table: string, filters: Filters = {}, select?: string): Promise<RestResult> {
    return this.#request(deleteRequest(table, filters, select))
  }

  async #request(request: RestRequest): Promise<RestResult> {
    const endpoint = this.getActiveConfig()
    const first = await ask(endpoint, request, endpoint.isMirror ? TIMEOUT_MS.mirror : TIMEOUT_MS.primary)
    if (!first.shouldFailover || !this.#route.switchToCloudMirror) return first.result

    this.#route.switchToCloudMirror()
    const wasUnanswered = first.result.status === 0
    const label = wasUnanswered ? `${request.label} mirror` : request.label
    const { result } = await ask(this.getActiveConfig(), { ...request, label }, TIMEOUT_MS.retry)
    // The primary may have carried the function out, whatever the mirror says against it.
    return wasUnanswered && result.error && request.path.startsWith('rpc/') ? first.result : result
  }
}

export const supabaseClient = new SupabaseClient()

const pinnedClients = new Map<string, SupabaseClient>()

/** A client that stays with one endpoint: no failover, and no second try of a request that got no answer. */
export function getLibraryClient(givenUrl: string, givenKey: string): SupabaseClient {
  const [url, key] = [withoutTrailingSlashes(givenUrl), givenKey.trim()]
  const isMirror = isMirrorUrl(url) || url === connectionManager.cloudMirrorUrl
  const cacheKey = `${url}::${key}`
  const client = pinnedClients.get(cacheKey) ?? new SupabaseClient({ getActiveConfig: () => ({ url, key, isMirror }) })
  pinnedClients.set(cacheKey, client)
  return client
}

/** `authorizedFetch` that raises when the time is up, also while it is still waiting for a token. */
export async function fetchWithTimeout(
  url: string,
  init: RequestInit = {},
  timeoutMs = TIMEOUT_MS.primary,
): Promise<Response> {
  const controller = new AbortController()
  const { signal } = controller
  const abort = () => controller.abort()
  const timer = setTimeout(abort, timeoutMs)
  const timeIsUp = new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))
  try {
    const response = await Promise.race([authorizedFetch(url, { ...init, signal }), timeIsUp])
    // A long list may take its time on a slow line, but a body that stalls must not hold the sync for ever.
    setTimeout(abort, BODY_TIMEOUT_MS)
    return response
  } finally {
    clearTimeout(timer)
  }
}

async function ask(
  endpoint: EndpointConfig,
  { method, path, headers, body, label, expectedRows = 0 }: RestRequest,
  timeoutMs: number,
): Promise<{ result: RestResult; shouldFailover: boolean }> {
  const { isMirror } = endpoint
  let hasBegun = false
  try {
    const text = JSON.stringify(body) ?? null
    const init = { method, headers: { ...anonymousHeaders(endpoint), ...headers }, body: text }
    const patience = timeoutMs + (text?.length ?? 0) / SLOWEST_UPLOAD
    const response = await fetchWithTimeout(endpoint.url + REST_PATH + path, init, patience)
    hasBegun = true
    const answered = { status: response.status, isMirror, hadToken: wasSentWithToken(response) }
    if (response.ok) {
      const data = path.startsWith('rpc/') ? await resultOf(response) : await rowsOf(response)
      const lacksRows = Array.isArray(data) && data.length < expectedRows
      const result = lacksRows ? { data: null, error: new Error(`${label}: ${NOT_STORED}`) } : { data, error: null }
      return { result: { ...answered, ...result }, shouldFailover: false }
    }
    const { shouldFailover, errorText } = await checkFailoverResponse(response, isMirror)
    const error = new Error(`${label} failed [${response.status}]: ${errorText ?? (await textOf(response))}`)
    return { result: { ...answered, data: null, error }, shouldFailover }
  } catch (reason) {
    const error = reason instanceof Error ? reason : new Error(String(reason))
    // An endpoint that was still sending when the time was up is slow, not dead.
    const isSlow = hasBegun && error.name === 'AbortError'
    const result = { data: null, error, status: 0, isMirror, hadToken: false }
    return { result, shouldFailover: !isMirror && !isSlow }
  }
}

/** A hot spot, a proxy or a maintenance page says 200 too. Only the rows themselves show that the backend has answered. */
async function rowsOf(response: Response): Promise<unknown[]> {
  const rows: unknown = await response.json()
  if (Array.isArray(rows)) return rows
  throw new Error('Jawaban tanpa data dari server.')
}

/** Its login page is no verdict on a PIN either. A function without a result answers 204. */
async function resultOf(response: Response): Promise<unknown> {
  return response.status === 204 ? null : response.json()
}

function shouldFailoverStatus(status: number, isMirror: boolean): boolean {
  return !isMirror && ([404, 408, 429].includes(status) || status >= 500)
}

/** A 404 is two things: a table that the backend lacks, or a proxy without a backend behind it. */
async function checkFailoverResponse(
  response: Response,
  isMirror: boolean,
): Promise<{ shouldFailover: boolean; errorText?: string }> {
  if (isMirror || response.status !== 404) return { shouldFailover: shouldFailoverStatus(response.status, isMirror) }
  const errorText = await textOf(response)
  return { shouldFailover: !UNKNOWN_TABLE_OR_FUNCTION.test(errorText), errorText }
}

import { isPlainObject, type PlainRecord } from '../../domain/index.js'
import { anonymousHeaders, REST_PATH } from '../../sync/connection/backend_url.js'
import { fetchWithTimeout } from '../../sync/connection/rest_client.js'
import { wasSentWithToken } from '../../sync/connection/store_auth.js'
import type { EndpointConfig } from '../../sync/connection/types.js'

export const PAGE_SIZE = 1_000

const olderTables = new Set<string>()

/** One store at one endpoint. */
export interface RemoteStore {
  endpoint: EndpointConfig
  storeId: string
  timeoutMs: number
}

export type Query = Readonly<Record<string, string | number>>

export interface PostgrestReadResult {
  /** 0 when no answer came, or one that can't be read. */
  status: number
  data: PlainRecord[] | null
  /** Without the store's token the backend answers that there are no rows. */
  hadToken: boolean
}

export interface PagedRows {
  rows: PlainRecord[]
  /** False when a page has failed. */
  isWhole: boolean
}

export async function fetchPostgrestTableDetailed(
  { endpoint, storeId, timeoutMs }: RemoteStore,
  table: string,
  query: Query,
): Promise<PostgrestReadResult> {
  const parameters = Object.entries({ store_id: `eq.${storeId}`, ...query }).map(
    ([name, value]) => `${name}=${encodeURIComponent(value)}`,
  )
  const url = `${endpoint.url}${REST_PATH}${table}?${parameters.join('&')}`
  try {
    const headers = { ...anonymousHeaders(endpoint), Accept: 'application/json' }
    const response = await fetchWithTimeout(url, { headers }, timeoutMs)
    const body: unknown = response.ok ? await response.json() : null
    const data = Array.isArray(body) ? body.filter(isPlainObject) : null
    return { status: response.status, data, hadToken: wasSentWithToken(response) }
  } catch {
    return { status: 0, data: null, hadToken: false }
  }
}

/** A backend whose table lacks a column answers 400, and is asked in the older way from then on. */
export async function readOrFallBack(
  store: RemoteStore,
  table: string,
  query: Query,
  older: Query,
): Promise<PostgrestReadResult & { query: Query }> {
  const place = `${store.endpoint.url}/${table}`
  if (!olderTables.has(place)) {
    const result = await fetchPostgrestTableDetailed(store, table, query)
    if (result.status !== 400) return { ...result, query }
    olderTables.add(place)
  }
  return { ...(await fetchPostgrestTableDetailed(store, table, older)), query: older }
}

/** Page after page from the query's offset, until one is short or `isEnough` says so. */
export async function readOn(
  store: RemoteStore,
  table: string,
  query: Query,
  isEnough: (rows: readonly PlainRecord[]) => boolean = () => false,
): Promise<PagedRows> {
  const rows: PlainRecord[] = []
  for (let offset = Number(query.offset ?? 0); ; offset += PAGE_SIZE) {
    const { data } = await fetchPostgrestTableDetailed(store, table, { ...query, limit: PAGE_SIZE, offset })
    if (!data) return { rows, isWhole: false }
    // A backend that ignores the offset would answer the same page for ever.
    const isRepeated = rows.length > 0 && rows.at(-1)?.id === data.at(-1)?.id
    rows.push(...data)
    if (data.length < PAGE_SIZE || isRepeated || isEnough(rows)) return { rows, isWhole: true }
  }
}

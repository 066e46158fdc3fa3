import { STORAGE_KEYS } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { resolveOfficialSupabaseUrl } from '../../store/backend_address.js'
import { readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import {
  anonymousHeaders,
  MIRROR_ENDPOINT,
  PRIMARY_ENDPOINT,
  REST_PATH,
  withoutTrailingSlashes,
} from '../../sync/connection/backend_url.js'
import { fetchWithTimeout } from '../../sync/connection/rest_client.js'
import { currentToken } from '../../sync/connection/token_records.js'
import type { EndpointConfig } from '../../sync/connection/types.js'

/* The page chooses its endpoint apart from the till's sync: the one that has answered the last load. */

export function getSupabaseUrlAndKey(): EndpointConfig {
  return isOnMirror() ? mirrorEndpoint() : primaryEndpoint()
}

export function primaryEndpoint(): EndpointConfig {
  return { ...PRIMARY_ENDPOINT, url: withoutTrailingSlashes(resolveOfficialSupabaseUrl()) }
}

export function mirrorEndpoint(): EndpointConfig {
  const url = withoutTrailingSlashes(lookup('DROVIPOS_CLOUD_MIRROR_URL') || MIRROR_ENDPOINT.url)
  return { url, key: lookup('DROVIPOS_CLOUD_MIRROR_KEY') || MIRROR_ENDPOINT.key, isMirror: true }
}

export function isOnMirror(): boolean {
  return readStorageItem(STORAGE_KEYS.OWNER_ACTIVE_FAILOVER, true) === '1'
}

export function stayOnMirror(): void {
  writeStorageItem(STORAGE_KEYS.OWNER_ACTIVE_FAILOVER, '1', true)
}

export function leaveMirror(): void {
  removeStorageItem(STORAGE_KEYS.OWNER_ACTIVE_FAILOVER, true)
}

/** What a read of this store would be signed with; one endpoint's token is no good at the other. */
export function tokenAt({ url }: EndpointConfig, storeId: string): string | undefined {
  return currentToken(`${url}${REST_PATH}?store_id=eq.${encodeURIComponent(storeId)}`)
}

export function callRpc(
  endpoint: EndpointConfig,
  name: string,
  args: object,
  timeoutMs: number,
): Promise<Response | undefined> {
  if (endpoint.url === '' || endpoint.key === '') return Promise.resolve(undefined)
  return postJson(`${endpoint.url}${REST_PATH}rpc/${name}`, args, timeoutMs, anonymousHeaders(endpoint))
}

/** Answers nothing when the request fails or takes too long. */
export function postJson(url: string, body: object, timeoutMs: number, more = {}): Promise<Response | undefined> {
  const headers = { 'Content-Type': 'application/json', Accept: 'application/json', ...more }
  return fetchWithTimeout(url, { method: 'POST', headers, body: JSON.stringify(body) }, timeoutMs).catch(
    () => undefined,
  )
}

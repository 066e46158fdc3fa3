import { isRealStoreId, resolveCurrentStoreId, STORE_SENTINELS } from '../../domain/index.js'
import { withoutTrailingSlashes } from './backend_url.js'
import { type SupabaseClient, supabaseClient } from './rest_client.js'

/** The store that everything is sent for; the guest while none is signed in. */
export function getEffectiveStoreId(): string {
  const storeId = resolveCurrentStoreId()
  return isRealStoreId(storeId) ? storeId : STORE_SENTINELS.GUEST
}

export function getActiveSupabaseClient(): SupabaseClient {
  return supabaseClient
}

/** The given address without slashes at its end, else the active endpoint's. */
export function activeUrl(url?: string): string {
  return withoutTrailingSlashes(url || supabaseClient.getActiveConfig().url)
}

export function activeKey(key?: string): string {
  return (key || supabaseClient.getActiveConfig().key).trim()
}

/** A path on the active endpoint. The mirror has no web API: that is reached with `getOfficialApiUrl`. */
export function getApiUrl(path = ''): string {
  return `${activeUrl()}/${path.replace(/^\//, '')}`
}

import type { EndpointConfig } from '../../sync/connection/types.js'
import { getSupabaseUrlAndKey, isOnMirror, mirrorEndpoint, stayOnMirror } from '../access/endpoint.js'
import { ensureToken } from '../access/store_login.js'
import { queryStoreRemoteData, type Reach, type StoreRemoteBundle } from './remote_bundle.js'

const PRIMARY_TIMEOUT_MS = 3_000
const MIRROR_TIMEOUT_MS = 5_000

/** The primary's records, else the mirror's. The known sales are of the endpoint that the tab is on. */
export async function loadFromEndpoints(storeId: string, reach: Reach): Promise<StoreRemoteBundle | null> {
  const ask = async (endpoint: EndpointConfig, timeoutMs: number, knownSales = reach.knownSales) => {
    await ensureToken(endpoint, storeId, timeoutMs)
    return queryStoreRemoteData({ endpoint, storeId, timeoutMs }, { ...reach, knownSales })
  }
  if (isOnMirror()) return ask(mirrorEndpoint(), MIRROR_TIMEOUT_MS)
  const ofPrimary = await ask(getSupabaseUrlAndKey(), PRIMARY_TIMEOUT_MS)
  if (ofPrimary) return ofPrimary

  console.warn('[CascadingGateway] Server utama tidak menjawab dalam 3 detik, beralih ke Cloud Mirror.')
  const ofMirror = await ask(mirrorEndpoint(), MIRROR_TIMEOUT_MS, new Set())
  if (ofMirror) stayOnMirror()
  return ofMirror
}

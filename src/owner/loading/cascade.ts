import type { EndpointConfig } from '../../sync/connection/types.js'
import { getSupabaseUrlAndKey, isOnMirror, mirrorEndpoint, stayOnMirror } from '../access/endpoint.js'
import { ensureToken } from '../access/store_login.js'
import { queryStoreRemoteData, type StoreRemoteBundle } from './remote_bundle.js'

const PRIMARY_TIMEOUT_MS = 3_000
const MIRROR_TIMEOUT_MS = 5_000

/** The primary's records, else the mirror's. `knownSales` are of the endpoint that the tab is on. */
export async function loadFromEndpoints(
  storeId: string,
  knownSales: ReadonlySet<string>,
): Promise<StoreRemoteBundle | null> {
  const ask = async (endpoint: EndpointConfig, timeoutMs: number, known?: ReadonlySet<string>) => {
    await ensureToken(endpoint, storeId, timeoutMs)
    return queryStoreRemoteData({ endpoint, storeId, timeoutMs }, known)
  }
  if (isOnMirror()) return ask(mirrorEndpoint(), MIRROR_TIMEOUT_MS, knownSales)
  const ofPrimary = await ask(getSupabaseUrlAndKey(), PRIMARY_TIMEOUT_MS, knownSales)
  if (ofPrimary) return ofPrimary

  console.warn('[CascadingGateway] Server utama tidak menjawab dalam 3 detik, beralih ke Cloud Mirror.')
  const ofMirror = await ask(mirrorEndpoint(), MIRROR_TIMEOUT_MS)
  if (ofMirror) stayOnMirror()
  return ofMirror
}

import type { EndpointConfig } from '../../sync/connection/types.js'
import { leaveMirror, mirrorEndpoint, primaryEndpoint, stayOnMirror } from '../access/endpoint.js'
import { ensureToken } from '../access/store_login.js'
import type { ChangedRows } from './changes.js'
import type { Lists } from './lists.js'
import { queryChangedRows, queryStoreRemoteData, type StoreRemoteBundle } from './remote_bundle.js'

const PRIMARY_TIMEOUT_MS = 3_000
const MIRROR_TIMEOUT_MS = 5_000
/** For a page that has nothing else to show. A browser sends six requests at once, and the others wait that long. */
const PATIENT_TIMEOUT_MS = 20_000

export interface RemoteAnswer extends StoreRemoteBundle {
  isOfMirror: boolean
}

/** The primary's records, else the mirror's. The primary is asked first by every load: it may be well again. */
export async function loadFromEndpoints(storeId: string, since: number): Promise<RemoteAnswer | null> {
  const ofPrimary = await loadFromPrimary(storeId, since, PRIMARY_TIMEOUT_MS)
  if (ofPrimary) return ofPrimary
  console.warn('[CascadingGateway] Server utama tidak menjawab dalam 3 detik, beralih ke Cloud Mirror.')
  const ofMirror = await ask(mirrorEndpoint(), storeId, since, MIRROR_TIMEOUT_MS)
  if (!ofMirror) return null
  stayOnMirror()
  return { ...ofMirror, isOfMirror: true }
}

export async function loadFromPrimary(
  storeId: string,
  since: number,
  timeoutMs = PATIENT_TIMEOUT_MS,
): Promise<RemoteAnswer | null> {
  const answer = await ask(primaryEndpoint(), storeId, since, timeoutMs)
  if (!answer) return null
  leaveMirror()
  return { ...answer, isOfMirror: false }
}

/** The rows as the primary has them now. Nothing when it doesn't answer. */
export function loadChangedRows(storeId: string, changes: ChangedRows): Promise<Lists | undefined> {
  return queryChangedRows({ endpoint: primaryEndpoint(), storeId, timeoutMs: PRIMARY_TIMEOUT_MS }, changes)
}

async function ask(endpoint: EndpointConfig, storeId: string, since: number, timeoutMs: number) {
  await ensureToken(endpoint, storeId, timeoutMs)
  return queryStoreRemoteData({ endpoint, storeId, timeoutMs }, since)
}

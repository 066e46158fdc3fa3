import { DATABASE_TABLES } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { activeKey, activeUrl } from '../../sync/connection/active_endpoint.js'
import { PRIMARY_ENDPOINT } from '../../sync/connection/backend_url.js'
import { isOnline } from '../../sync/connection/online.js'
import { getLibraryClient } from '../../sync/connection/rest_client.js'
import { serverStamp } from '../../sync/connection/server_clock.js'
import { SyncLink } from '../../sync/cycle/sync_link.js'
import { readAgreement } from '../../sync/stock/agreement.js'
import { noteOnTheWay } from '../../sync/stock/product_push.js'

const MOST_CATALOG_ROWS = 1200
const UNANSWERED = 0

/** The backend's copy of the catalog; empty where there is none to be had. */
export async function fetchBackendCatalog(): Promise<unknown[]> {
  const [url, key] = [activeUrl(pos.settings.supabaseUrl), activeKey(pos.settings.supabaseKey)]
  if (!isOnline() || !url || !key) return []
  const query = { filters: { id: 'like.FMCG*' }, limit: MOST_CATALOG_ROWS }
  const { data, error, status } = await getLibraryClient(url, key).select(DATABASE_TABLES.PRODUCTS, query)
  if (status === UNANSWERED) {
    console.warn('[CloudImport] Gagal fetch Supabase online, fallback ke katalog lokal bundled:', error)
  }
  return Array.isArray(data) ? data : []
}

/** Switches off all of the store's rows, also those that this device never had. Its own go with the next sync anyway. */
export async function deactivateBackendProducts(): Promise<void> {
  const { url, key } = PRIMARY_ENDPOINT
  const link = SyncLink.open()
  if (!isOnline() || !key || !link) return
  // Else the next pull would switch off what is imported meanwhile.
  await noteOnTheWay(link, await readAgreement(link), pos.products, 'active')
  const values = { is_active: false, updated_at: serverStamp() }
  const ofStore = { store_id: `eq.${link.storeId}` }
  const { error } = await getLibraryClient(url, key).update(DATABASE_TABLES.PRODUCTS, values, ofStore)
  if (error) throw error
}

/*
 * Runs the first pull of a store as one catalog turn, receipts before products, and reports
 * failure as false instead of raising.
 */
import { attempt } from '../../attempt.js'
import { isOnline } from '../connection/online.js'
import type { SupabaseClient } from '../connection/rest_client.js'
import { SyncLink } from '../cycle/sync_link.js'
import { takeCatalogTurn } from '../stock/catalog_turn.js'
import { takeCatalogRows } from '../stock/take_rows.js'
import { pullReceiptsFromCloud } from './document_pulls.js'
import { readPages } from './read_pages.js'

/** Brings the store's latest goods receipts and all its products. True when it ran to its end. */
export async function pullStoreCatalogAndLpbFromCloud(
  client?: SupabaseClient | null,
  storeId?: string,
): Promise<boolean> {
  const link = SyncLink.open(client, storeId)
  // Without a link or a connection nothing is asked for, and the caller gets the same false as
  // after a failure.
  if (!link || !isOnline()) return false
  try {
    await takeCatalogTurn(async () => {
      await attempt('[Sync] Pull gagal:', () => pullReceiptsFromCloud(link))
      // The rows are read inside the turn, after the receipts step has ended.
      await takeCatalogRows(link, await readPages(link, 'products'))
    })
    return true
  } catch (error) {
    console.warn('[Sync] Gagal pull katalog/LPB awal:', error)
    return false
  }
}

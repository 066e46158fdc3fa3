import { inChunks } from '../../domain/index.js'
import { PRIMARY_ENDPOINT } from '../connection/backend_url.js'
import { getLibraryClient, type SupabaseClient } from '../connection/rest_client.js'
import { SyncLink } from '../cycle/sync_link.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { type Agreement, mirrorAgreement, readAgreement } from './agreement.js'
import { takeCatalogTurn } from './catalog_turn.js'
import { openTally } from './parcels.js'
import { sendProducts, unsentProducts } from './product_push.js'
import { hasMovedUnheard, movedProductIds, sendDeltaBatch, sendParcel } from './stock_deltas.js'
import { pullStock } from './stock_pull.js'
import { ownProducts } from './take_rows.js'
import { joinTwinRows, noteNewRows } from './twin_rows.js'

const PRODUCTS_A_REQUEST = 50
const DELTAS_A_REQUEST = 200

export const STOCK_RECON = { busy: false, lastError: '' }

const listeners = new Set<() => void>()

/** Once the primary's stock has come that is asked for from now on, by whatever run. Without a line, that may be never. */
export function nextStockNews(): Promise<void> {
  return new Promise((tell) => listeners.add(tell))
}

/** Brings this device's stock and the primary's together. False when a run is under way, or a delta is left. */
export async function reconcileStockWithCloud(client?: SupabaseClient | null, storeId?: string): Promise<boolean> {
  const link = SyncLink.open(client, storeId)
  return link !== undefined && !STOCK_RECON.busy && reconcileInTurn(link)
}

/** As `reconcileStockWithCloud`, but waits for a run that is under way. The mirror's stock never counts. */
export async function reconcileInTurn({ isMirror, storeId }: SyncLink): Promise<boolean> {
  if (isMirror) return false
  // Without failover: a delta that is sent once more, wherever to, is counted twice.
  const link = new SyncLink(getLibraryClient(PRIMARY_ENDPOINT.url, PRIMARY_ENDPOINT.key), storeId)
  STOCK_RECON.busy = true
  return takeCatalogTurn(async () => {
    Object.assign(STOCK_RECON, { busy: true, lastError: '' })
    try {
      await reconcileStockWithCloudCore(link)
    } catch (error) {
      STOCK_RECON.lastError = getErrorMessage(error) || 'Gagal rekonsiliasi stok'
      console.warn('[StockSync] Rekonsiliasi stok ditunda:', error)
    }
    STOCK_RECON.busy = false
    return STOCK_RECON.lastError === ''
  })
}

async function reconcileStockWithCloudCore(link: SyncLink): Promise<void> {
  const waiting = [...listeners]
  const pull = await pullStock(link, await readAgreement(link))
  for (const tell of waiting) if (listeners.delete(tell)) tell()
  const unsent = unsentProducts(link)
  const noted = await noteNewRows(link, await openTally(link, pull.agreement), unsent)
  await sendProducts(link, noted, unsent, PRODUCTS_A_REQUEST)
  const joined = await joinTwinRows(link, noted)

  // By the tally, the pull has told that it hasn't arrived. What has been moved since goes with it, or a count elsewhere
  // would take this till for heard before it has told all.
  const isUnproven = joined.parcel?.isOpen && !joined.tally
  const settled = isUnproven ? (await sendParcel(link, joined)).agreement : joined
  const moved = movedProductIds(link, settled)
  let { agreement, unknownIds } = await sendDeltas(link, settled, moved)
  if (moved.length === 0 && hasMovedUnheard(agreement)) agreement = (await sendDeltaBatch(link, [])).agreement
  if (unknownIds.size > 0) {
    const unknown = ownProducts(link).filter(({ id }) => unknownIds.has(id))
    await sendProducts(link, agreement, unknown, DELTAS_A_REQUEST)
    agreement = (await sendDeltas(link, agreement, [...unknownIds])).agreement
  }
  if (moved.length > 0 && !pull.wasFull) agreement = (await pullStock(link, agreement)).agreement
  if (link.isCurrent) mirrorAgreement(link.storeId, agreement)
}

/** A batch that is refused holds no other back. */
async function sendDeltas(link: SyncLink, before: Agreement, ids: readonly string[]) {
  const unknownIds = new Set<string>()
  let agreement = before
  const batches = inChunks(ids, DELTAS_A_REQUEST)
  for (const [index, batch] of batches.entries()) {
    const result = await sendDeltaBatch(link, batch, index < batches.length - 1)
    agreement = result.agreement
    if (result.error) STOCK_RECON.lastError = result.error.message
    for (const id of result.unknownIds) unknownIds.add(id)
  }
  return { agreement, unknownIds }
}

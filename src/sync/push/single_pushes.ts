/*
 * Sends freshly saved stock documents and products without waiting for the next cycle. The
 * exported functions only check their input and hand it to ship, which marks the products unsent
 * and adds the document's id to the shipment being gathered. The first call of a shipment starts
 * sendSoon, and later calls join it and wait for the same promise. sendSoon takes the shipment
 * away before it sends, so a call that comes after that opens a new one.
 */
import { attempt } from '../../attempt.js'
import type { LpbRecord, ProductRecord, RepackRecord, StockMutationRecord } from '../../domain/index.js'
import { isLeftToTill } from '../../store/disk/owner_session.js'
import { pos } from '../../store/state/pos.js'
import { isOnline } from '../connection/online.js'
import { triggerBackgroundSync } from '../cycle/sync_cycle.js'
import { SyncLink } from '../cycle/sync_link.js'
import { pushProductsToCloud } from '../stock/product_push.js'
import { reconcileInTurn } from '../stock/reconcile.js'
import { pushDocuments, withoutEarlyMovements } from './document_push.js'
import { settleReceiptVoids } from './receipt_voids.js'

/* What a feature has just saved goes out at once. These pushes say nothing: what fails is left to the next cycle. */

type Field = 'lpbRecords' | 'repackLogs' | 'mutations'
type GivenProducts = readonly (ProductRecord | null | undefined)[]

interface Shipment {
  ids: Record<Field, Set<string>>
  hasProducts: boolean
  sent: Promise<void>
}

/**
 * The shipment that still takes calls; undefined from the moment sendSoon has picked it up.
 */
let gathering: Shipment | undefined

export async function syncProductsStockToCloud(products: GivenProducts): Promise<void> {
  if (Array.isArray(products) && products.some(Boolean)) await ship(products)
}

export async function syncSingleLpbToCloud(receipt?: LpbRecord | null, products: GivenProducts = []): Promise<void> {
  if (receipt) await ship(products, ['lpbRecords', receipt.id])
}

export async function syncStockMutationToCloud(
  mutation?: StockMutationRecord | null,
  product?: ProductRecord | null,
): Promise<void> {
  if (mutation) await ship([product], ['mutations', mutation.id])
}

export async function syncRepackLogToCloud(log?: RepackRecord | null, ...products: GivenProducts): Promise<void> {
  if (log) await ship(products, ['repackLogs', log.id])
}

/** The calls of one moment travel together: a count of 500 products makes 500 of them. */
async function ship(products: GivenProducts, document?: [field: Field, id: string]): Promise<void> {
  if (isLeftToTill('Sync')) return
  const link = SyncLink.open()
  // Started before the link is looked at, so that products are marked offline too. It isn't
  // awaited here, or calls of the same moment would no longer reach the shipment together.
  const marked = markUnsent(products)
  if (!link || !isOnline()) return marked
  gathering ??= {
    ids: { lpbRecords: new Set(), repackLogs: new Set(), mutations: new Set() },
    hasProducts: false,
    sent: attempt('[Sync] Gagal mengirim dokumen stok:', () => sendSoon(link)),
  }
  const { ids, sent } = gathering
  if (document) ids[document[0]].add(document[1])
  gathering.hasProducts ||= products.some(Boolean)
  await Promise.all([marked, sent])
}

/** For a caller that has edited a product without saying so. */
async function markUnsent(given: GivenProducts): Promise<void> {
  // Products already marked false need no write: of null, A with synced false and B with synced
  // true, only B's id is left.
  const ids = given.flatMap((product) => (product && product.synced !== false ? product.id : []))
  if (ids.length === 0) return
  // Only the flag is changed, on the stored record, so an outdated copy from the caller can't
  // overwrite newer fields.
  await pos.updateRecords(['products'], async (stored) => ({
    products: [...(await stored.getMany('products', ids)).values()].map((product) => ({ ...product, synced: false })),
  }))
}

/** Stock first, as in a cycle: the other tills' edits are taken in before a product is sent. */
async function sendSoon(link: SyncLink): Promise<void> {
  // This wait also lets ship finish assigning gathering and adding ids; without it the next line
  // could still find undefined.
  await pos.loaded.all
  const shipment = gathering
  gathering = undefined
  if (!shipment) return
  const { ids, hasProducts } = shipment
  await settleReceiptVoids(link)
  if (hasProducts) await (link.isMirror ? pushProductsToCloud(link, false) : reconcileInTurn(link))
  await pushDocuments(link, 'lpbRecords', [...ids.lpbRecords])
  await pushDocuments(link, 'repackLogs', [...ids.repackLogs])
  // settleReceiptVoids may have sent some of these movements a moment ago, so only those still
  // unsent go.
  const unsent = [...ids.mutations].filter((id) => pos.unsentKeys('mutations').has(id))
  await pushDocuments(link, 'mutations', withoutEarlyMovements(link, unsent))
  triggerBackgroundSync()
}

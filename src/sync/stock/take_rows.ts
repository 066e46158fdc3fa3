import { type PlainRecord, type ProductRecord, plainQuantity, toTrimmedText } from '../../domain/index.js'
import { refreshProductScreens } from '../../shell/product_screens.js'
import type { StoredRecords } from '../../store/disk/writing/write_records.js'
import { pos } from '../../store/state/pos.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { unsentRecords } from '../pending/unsent.js'
import { arrivedUntil } from '../pull/late_rows.js'
import type { PulledRows } from '../pull/read_pages.js'
import {
  applyCloudProductMetadataToLocal,
  isRowNewer,
  mapCloudProductToLocal,
  wholeStock,
} from '../rows/product_rows.js'
import { newestStamp, timeOf } from '../rows/row_context.js'
import { type Agreement, amendAgreement } from './agreement.js'
import { compareWithList } from './compare_with_list.js'
import { ALL_EDITED, masterDigest } from './master_digest.js'
import { isSellable, type Match, matchRows } from './row_matching.js'
import { netMovements, presumedBaseline, stockHeard, takeMasterData, takeStock } from './stock_rules.js'

/* What pulled rows do to the products and to the agreement, each pull in one transaction. */

const BEGINNING = new Date(0).toISOString()

interface StockNews {
  /** The products that this till has counted last. Their stock is taken as it is, and never cut at 0. */
  countedHere?: ReadonlySet<string>
  /** What else becomes of the agreement, before the rows are taken and after. */
  before?(agreement: Agreement): void
  after?(agreement: Agreement): void
}

/** A pull of the reconciliation: stock, master data and the cursor, in one transaction. */
export async function takeStockRows(
  link: SyncLink,
  { rows, truncated }: PulledRows,
  isFullPull: boolean,
  { countedHere, before, after }: StockNews,
): Promise<Agreement> {
  const areAllRows = isFullPull && !truncated
  const mayBeNews = await compareWithList(rows)
  let gone = new Set<string>()
  let hasChanged = false
  const amended = await amendAgreement(link, async (agreement, stored) => {
    before?.(agreement)
    const matches = matchOwn(link, rows, areAllRows, agreement)
    const unsent = netMovements(unsentRecords('mutations'))
    const news = matches.filter((each) => mayBeNews(each, agreement))
    const changed = await takeEach(news, stored, (each) => {
      const { product } = each
      if (!product) return createProduct(link, each, agreement)
      if (countedHere?.has(each.id)) return takeCountedRow(each, product, agreement, unsent)
      return takeStockRow(each, product, agreement, unsent)
    })
    if (areAllRows && agreement.isRestored)
      changed.push(...(await keepRestored(link, agreement, matches, unsent, stored)))
    else if (isFullPull) gone = settleUnseen(link, agreement, matches, unsent, truncated)
    // The rows come in the order of their ids, so those of a missing page may be older than the newest.
    if (isFullPull || !truncated)
      agreement.cursor = earlier(arrivedUntil(), newestStamp(rows, agreement.cursor || BEGINNING))
    after?.(agreement)
    hasChanged = changed.length > 0 || gone.size > 0
    return changed
  })
  if (gone.size > 0) {
    pos.products = pos.products.filter(({ id, synced }) => !gone.has(id) || synced === false)
    await pos.saveProducts(false)
  }
  if (hasChanged) refreshProductScreens()
  return amended
}

/** A pull of the whole catalogue. The stock of known products is left to the reconciliation. */
export async function takeCatalogRows(
  link: SyncLink,
  { rows, truncated, isMirror, hadToken }: PulledRows,
): Promise<void> {
  if (rows.length === 0) return
  const areAllRows = hadToken && !truncated
  const mayBeNews = await compareWithList(rows)
  let hasChanged = false
  await amendAgreement(link, async (agreement, stored) => {
    const matches = matchOwn(link, rows, areAllRows, agreement)
    const unsent = netMovements(unsentRecords('mutations'))
    const take = isMirror ? takeMirrorRow : takeCatalogRow
    const news = matches.filter((each) => mayBeNews(each, agreement))
    const isNewDevice = pos.products.length === 0 && agreement.baseline.isEmpty
    const changed = await takeEach(news, isNewDevice ? undefined : stored, (each) =>
      take(link, each, agreement, unsent),
    )
    if (areAllRows && !isMirror) for (const { id } of unseenProducts(link, matches)) agreement.masters.delete(id)
    hasChanged = changed.length > 0
    return changed
  })
  if (hasChanged) refreshProductScreens()
}

function matchOwn(link: SyncLink, rows: readonly PlainRecord[], areAllRows: boolean, agreement: Agreement): Match[] {
  const scopedId = (id: string) => pos.ensureStoreScopedId(id, 'PRD', link.storeId)
  const matches = matchRows(rows, areAllRows, { products: ownProducts(link), agreement, scopedId })
  const { baseline, rowIds } = agreement
  for (const { id, rowId, product } of matches) {
    if (product?.synced !== false || baseline.has(id)) continue
    // Paired by its barcode: the row has none of its stock, whether or not that came by a movement.
    if (id !== scopedId(rowId) && !rowIds.has(id)) baseline.set(id, 0)
  }
  return matches
}

/** Hands each match over with its stored product, which another tab may have made, and answers what has changed. */
async function takeEach(
  matches: readonly Match[],
  stored: StoredRecords | undefined,
  take: (match: Match) => ProductRecord | undefined,
): Promise<ProductRecord[]> {
  const changed = await Promise.all(
    matches.map(async (each) => {
      const product = (await stored?.get('products', each.id)) ?? each.product
      const taken = take({ ...each, product })
      return taken && !(product && isSameProduct(product, taken)) ? [taken] : []
    }),
  )
  return changed.flat()
}

function takeCountedRow(
  match: Match,
  product: ProductRecord,
  agreement: Agreement,
  unsent: ReadonlyMap<string, number>,
): ProductRecord {
  const cloud = wholeStock(match.row)
  const agreed = agreement.baseline.get(match.id) ?? cloud
  agreement.baseline.set(match.id, cloud)
  return { ...takeMaster(match, product, agreement, unsent), stock: plainQuantity(product.stock + cloud - agreed) }
}

function takeStockRow(
  match: Match,
  product: ProductRecord,
  agreement: Agreement,
  unsent: ReadonlyMap<string, number>,
): ProductRecord {
  const { row, id } = match
  const before = agreement.baseline.get(id)
  const cloud = stockHeard(wholeStock(row), before)
  const agreed = before ?? presumedBaseline(product, unsent.get(id))
  const taken = takeStock(product.stock, agreed, cloud)
  agreement.baseline.set(id, taken.agreed)
  return { ...takeMaster(match, product, agreement, unsent), stock: taken.stock }
}

function takeCatalogRow(link: SyncLink, match: Match, agreement: Agreement, unsent: ReadonlyMap<string, number>) {
  const { row, id, product } = match
  if (!product) return createProduct(link, match, agreement)
  // A till with a wrong clock can carry the cursor past a change of stock.
  const isMissed = agreement.baseline.get(id) !== wholeStock(row) && timeOf(row.updated_at) < timeOf(agreement.cursor)
  if (isMissed) agreement.cursor = toTrimmedText(row.updated_at)
  return takeMaster(match, product, agreement, unsent)
}

/** The mirror's rows may be weeks old and its stock is no baseline, so the primary is read anew after any of them. */
function takeMirrorRow(link: SyncLink, { row, id, product }: Match, agreement: Agreement) {
  if (!product) return isSellable(row) ? mapCloudProductToLocal(row, link.storeId, id) : undefined
  const copy = { ...product }
  if (!isRowNewer(row, product) || !applyCloudProductMetadataToLocal(copy, row, true)) return undefined
  if (agreement.masters.has(id)) agreement.masters.set(id, masterDigest(copy))
  agreement.cursor = ''
  return copy
}

function createProduct(link: SyncLink, match: Match, agreement: Agreement): ProductRecord | undefined {
  const { row, id } = match
  if (!isSellable(row)) return undefined
  const product = mapCloudProductToLocal(row, link.storeId, id)
  const stock = stockHeard(product.stock)
  agreement.baseline.set(id, stock)
  noteRow(match, masterDigest(product), agreement)
  return { ...product, stock }
}

function takeMaster(
  match: Match,
  local: ProductRecord,
  agreement: Agreement,
  unsent: ReadonlyMap<string, number>,
): ProductRecord {
  const { product, digest } = takeMasterData(local, match.row, agreement.masters.get(match.id), unsent.has(match.id))
  noteRow(match, digest, agreement)
  return digest === masterDigest(product) ? product : { ...product, synced: false }
}

function noteRow({ id, rowId }: Match, digest: string, { masters, rowIds }: Agreement): void {
  masters.set(id, digest)
  if (rowId !== id) rowIds.set(id, rowId)
}

/** After a full pull every product has a baseline. Answers the ids of those that the primary has lost or deleted. */
function settleUnseen(
  link: SyncLink,
  { baseline, masters }: Agreement,
  matches: readonly Match[],
  unsent: ReadonlyMap<string, number>,
  isTruncated: boolean,
): Set<string> {
  // An empty answer proves little: a backend that withholds its rows gives the same.
  const isProof = !isTruncated && matches.length > 0
  const gone = new Set<string>()
  for (const product of unseenProducts(link, matches)) {
    const { id, synced } = product
    if (isProof) masters.delete(id)
    if (isProof && synced !== false) {
      gone.add(id)
      baseline.delete(id)
    } else if (!baseline.has(id)) {
      baseline.set(id, synced === false ? 0 : presumedBaseline(product, unsent.get(id)))
    }
    if (isTruncated && !masters.has(id)) masters.set(id, synced === false ? ALL_EDITED : masterDigest(product))
  }
  return gone
}

/** In place of `settleUnseen`, once: what a restore has brought and the primary lacks is sent to it, with its stock. */
async function keepRestored(
  link: SyncLink,
  agreement: Agreement,
  matches: readonly Match[],
  unsent: ReadonlyMap<string, number>,
  stored: StoredRecords,
): Promise<ProductRecord[]> {
  const { baseline, masters } = agreement
  const unseen = unseenProducts(link, matches)
  const current = await stored.getMany(
    'products',
    unseen.map(({ id }) => id),
  )
  agreement.isRestored = false
  return unseen.map((listed) => {
    const product = current.get(listed.id) ?? listed
    masters.delete(product.id)
    if (!baseline.has(product.id)) baseline.set(product.id, presumedBaseline(product, unsent.get(product.id)))
    return { ...product, synced: false }
  })
}

function unseenProducts(link: SyncLink, matches: readonly Match[]): ProductRecord[] {
  const seen = new Set(matches.map(({ id }) => id))
  return ownProducts(link).filter(({ id }) => !seen.has(id))
}

function isSameProduct(stored: ProductRecord, taken: ProductRecord): boolean {
  return stored.stock === taken.stock && stored.synced === taken.synced && masterDigest(stored) === masterDigest(taken)
}

function earlier(stamp: string, other: string): string {
  return timeOf(stamp) < timeOf(other) ? stamp : other
}

export function ownProducts(link: SyncLink): ProductRecord[] {
  return pos.products.filter(({ storeId }) => storeId === link.storeId || link.owns({ storeId }))
}

import { inChunks, type ProductRecord } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { serverStamp } from '../connection/server_clock.js'
import { keptForSignIn, type SyncLink } from '../cycle/sync_link.js'
import { clearDirty, hasUnsentProducts } from '../pending/unsent.js'
import { isRowRefusal } from '../rows/backend_errors.js'
import { productRow } from '../rows/product_rows.js'
import { rowContext } from '../rows/row_context.js'
import { type Delivery, deliver, type RowTarget } from '../rows/upsert.js'
import { type Agreement, amendAgreement, readAgreement } from './agreement.js'
import { takeCatalogTurn } from './catalog_turn.js'
import { digestHeard, digestOnTheWay, isAsAgreed, masterDigest } from './master_digest.js'
import { ownProducts } from './take_rows.js'

const CHUNK_SIZE = 100

/** Products whose row the backend doesn't take. */
export const refusedProducts = keptForSignIn(() => new Set<string>())

/** Sends the unsent products, or in a full upload all that the endpoint may lack. Failures go to the link's errors. */
export function pushProductsToCloud(link: SyncLink, isFullUpload: boolean): Promise<void> {
  return takeCatalogTurn(async () => {
    const candidates = isFullUpload ? ownProducts(link) : unsentProducts(link)
    await sendProducts(link, await readAgreement(link), candidates, CHUNK_SIZE)
  })
}

export function unsentProducts(link: SyncLink): ProductRecord[] {
  return ownProducts(link).filter(({ synced }) => synced === false)
}

/**
 * A product that has only moved stock needs no row, which would bring its old price over another till's new one.
 * The primary gets none before it has a baseline: the row's stock of 0 would be taken for the truth.
 */
export async function sendProducts(
  link: SyncLink,
  agreement: Agreement,
  candidates: readonly ProductRecord[],
  chunkSize: number,
): Promise<void> {
  const { baseline, masters, cursor } = agreement
  const { isMirror, storeId } = link
  const ready = candidates.filter(({ id }) => isMirror || (cursor !== '' && baseline.has(id)))
  // An id without the store is the retired double of another product.
  const isEdited = (product: ProductRecord) =>
    product.id.includes(storeId) && !isAsAgreed(masterDigest(product), masters.get(product.id))
  const fillsMirror = ({ synced }: ProductRecord) => isMirror && synced !== false
  const due = new Set(ready.filter((product) => fillsMirror(product) || isEdited(product)))
  const movedOnly = isMirror ? [] : ready.filter((product) => product.synced === false && !due.has(product))
  if (movedOnly.length > 0)
    await acknowledge(
      link,
      movedOnly.map((product) => ({ ...product })),
      false,
    )

  const groups = [false, true].map((bringsStock) =>
    [...due].filter(({ id }) => bringsStock === (firstStock(id, agreement) !== 0)),
  )
  for (const chunk of groups.flatMap((group) => inChunks(group, chunkSize))) {
    const products = chunk.map(asSentNow)
    if (!isMirror) await noteOnTheWay(link, agreement, products)
    const deliveries = await deliver(link.client, productTarget(storeId, agreement), products)
    for (const delivery of deliveries) await takeAnswer(link, delivery)
    if (deliveries.some(({ status }) => status === 0)) return
  }
  if (!link.isMirror && link.isCurrent && !hasUnsentProducts()) clearDirty('_productsDirty')
}

/** A product that the primary isn't known to have stays so until the answer. */
export async function noteOnTheWay(
  link: SyncLink,
  known: Agreement,
  sent: readonly ProductRecord[],
  only?: 'active',
): Promise<void> {
  if (!sent.some(({ id }) => known.masters.has(id))) return
  await amendAgreement(link, ({ masters }) => {
    for (const product of sent) {
      const agreed = masters.get(product.id)
      if (agreed !== undefined) masters.set(product.id, digestOnTheWay(product, agreed, only))
    }
    return []
  })
}

/** A product that the primary has lost, or never had, is made there with the stock that its deltas count from. */
function firstStock(id: string, { baseline, masters }: Agreement): number {
  return masters.has(id) ? 0 : (baseline.get(id) ?? 0)
}

function productTarget(storeId: string, agreement: Agreement): RowTarget<ProductRecord> {
  return {
    table: 'products',
    rows(products, isMirror) {
      const context = rowContext(storeId, isMirror)
      return products.map((product) => {
        const stock = isMirror ? 0 : firstStock(product.id, agreement)
        const id = agreement.rowIds.get(product.id) ?? product.id
        return { ...productRow(product, context), id, ...(stock !== 0 && { stock }) }
      })
    },
  }
}

/** An edit counts from when it is sent: the other tills pull by time, and theirs has gone on meanwhile. */
function asSentNow(product: ProductRecord): ProductRecord {
  return product.synced === false ? { ...product, updatedAt: serverStamp() } : { ...product }
}

async function takeAnswer(link: SyncLink, { records, error, isMissingTable, isMirror }: Delivery<ProductRecord>) {
  if (!error) return acknowledge(link, records, isMirror)
  if (!isMissingTable) link.fail('products', error.message)
  if (isRowRefusal(error)) for (const { id } of records) refusedProducts().add(id)
}

/** Marks the products that haven't been edited again meanwhile. */
async function acknowledge(link: SyncLink, sent: readonly ProductRecord[], isMirror: boolean): Promise<void> {
  const digests = new Map(sent.map((product) => [product.id, masterDigest(product)]))
  const mark = (products: Iterable<ProductRecord>) =>
    [...products]
      .filter((product) => digests.has(product.id) && digests.get(product.id) === masterDigest(product))
      .map((product) => ({ ...product, cloudSynced: true, ...(!isMirror && { synced: true }) }))
  await amendAgreement(
    link,
    async ({ masters }, stored) => {
      const products = await stored.getMany('products', digests.keys())
      if (!isMirror)
        for (const [id, digest] of digests) {
          const product = products.get(id)
          masters.set(id, product ? digestHeard(product, digest) : digest)
        }
      return mark(products.values())
    },
    () => mark(pos.products),
  )
}

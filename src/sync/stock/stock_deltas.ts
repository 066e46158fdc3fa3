import { DATABASE_RPC, isPlainObject, type PlainRecord, type ProductRecord, toTrimmedText } from '../../domain/index.js'
import { refreshProductScreens } from '../../shell/product_screens.js'
import { pos } from '../../store/state/pos.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { wholeStock } from '../rows/product_rows.js'
import { type Agreement, amendAgreement } from './agreement.js'
import { ALL_EDITED } from './master_digest.js'
import { newsOfOthers, packParcel } from './parcels.js'
import { isMovement, stockHeard, takeStock } from './stock_rules.js'
import { ownProducts } from './take_rows.js'
import { tellOfMovements } from './tell_movements.js'

/** The connection was cut, here or behind a gateway, or the backend was too slow. It may have gone on all the same. */
const UNANSWERED = [0, 408, 502, 504, 520, 524]

export interface BatchResult {
  agreement: Agreement
  error?: Error
  /** The products that the primary doesn't have. */
  unknownIds: string[]
}

export function movedProductIds(link: SyncLink, agreement: Agreement): string[] {
  // Whether it brings that back, the next pull decides.
  return ownProducts(link)
    .filter((product) => deltaOf(product, agreement) !== 0 && !agreement.soldBelow?.has(product.id))
    .map(({ id }) => id)
}

/**
 * Sends the deltas of these products in one request, which is noted on the device before it leaves: a page that is
 * closed meanwhile must not send them again unasked. Raises when it stays unknown whether they have arrived.
 */
export async function sendDeltaBatch(link: SyncLink, ids: readonly string[], isFollowed = false): Promise<BatchResult> {
  let isDue = false
  const packed = await amendAgreement(link, async (agreement, stored) => {
    const products = [...(await stored.getMany('products', ids)).values()]
    const deltas = new Map(products.map((product) => [product.id, deltaOf(product, agreement)]))
    for (const [id, delta] of deltas) if (delta === 0) deltas.delete(id)
    isDue = deltas.size > 0 || hasMovedUnheard(agreement)
    if (isDue) packParcel(agreement, deltas, isFollowed)
    if (isDue) agreement.packedUntil = lastMovedAt()
    // Where the list shows a delta that isn't stored, another tab has sent it, and the list is behind.
    return products.filter(({ id }) => !deltas.has(id))
  })
  return isDue ? sendParcel(link, packed) : { agreement: packed, unknownIds: [] }
}

/** Sends the parcel of the agreement, maybe once more, behind the movements that it is made of. */
export async function sendParcel(link: SyncLink, sending: Agreement): Promise<BatchResult> {
  const { parcel, tally, rowIds } = sending
  await tellOfMovements(link, sending)
  const deltas = [...(parcel?.deltas ?? [])].map(([id, delta]) => ({ id: rowIds.get(id) ?? id, delta }))
  const answer = await link.client.rpc(DATABASE_RPC.APPLY_STOCK_DELTA, {
    p_store_id: link.storeId,
    p_deltas: [...deltas, ...(tally && parcel ? [{ id: tally.rowId, delta: parcel.mark }] : [])],
  })
  if (Array.isArray(answer.data)) return takeAnswer(link, sending, answer.data.filter(isPlainObject))
  const error = answer.error ?? new Error('Jawaban apply_stock_delta tidak terbaca.')
  console.warn('[StockSync] apply_stock_delta gagal, tunda delta ke siklus berikutnya (anti-overwrite):', error)
  if (UNANSWERED.includes(answer.status) || !answer.error) throw error
  const agreement = await amendAgreement(link, ({ parcel }) => {
    if (parcel) parcel.isOpen = false
    return []
  })
  return { agreement, error, unknownIds: [] }
}

/** Also what sums to nothing has its time, which tells another till whether its count has it in it. */
export function hasMovedUnheard({ tally, parcel, packedUntil = '' }: Agreement): boolean {
  return tally !== undefined && (parcel?.isOpen || lastMovedAt() > packedUntil)
}

function lastMovedAt(): string {
  return pos.mutations.find(({ type }) => isMovement(type))?.createdAt ?? ''
}

/** What this device has changed of a stock and the primary hasn't heard of. */
export function deltaOf(product: ProductRecord, { baseline }: Agreement): number {
  return wholeStock(product) - (baseline.get(product.id) ?? wholeStock(product))
}

async function takeAnswer(link: SyncLink, sending: Agreement, answered: readonly PlainRecord[]): Promise<BatchResult> {
  const news = newsOfOthers(sending, answered, { isAnswer: true })
  const stocksOf = (rows: readonly PlainRecord[]) =>
    new Map(rows.map((row) => [toTrimmedText(row.id), wholeStock(row)]))
  const [stocks, stocksWithoutOwn] = [stocksOf(answered), stocksOf(news.rows)]
  const unknownIds: string[] = []
  const changed: ProductRecord[] = []
  const agreement = await amendAgreement(link, async (agreement, stored) => {
    const { baseline, masters, rowIds, parcel } = agreement
    const soldBelow = new Map(agreement.soldBelow)
    for (const [id, product] of await stored.getMany('products', parcel?.deltas.keys() ?? [])) {
      const answer = stocksWithoutOwn.get(rowIds.get(id) ?? id)
      if (answer === undefined) {
        masters.delete(id)
        unknownIds.push(id)
        continue
      }
      const agreed = baseline.get(id) ?? 0
      const cloud = stockHeard(answer, agreed)
      const sent = (stocks.get(rowIds.get(id) ?? id) ?? answer) - answer
      const taken = takeStock(product.stock, agreed, cloud, sent)
      if (taken.stock !== product.stock) changed.push({ ...product, stock: taken.stock })
      baseline.set(id, taken.agreed)
      if (taken.below > 0) soldBelow.set(id, taken.below)
      // The row is there, though the answer to its making was lost: sent once more, it must not bring its stock.
      if (!masters.has(id)) masters.set(id, ALL_EDITED)
    }
    news.credit(agreement)
    agreement.soldBelow = soldBelow
    return changed
  })
  if (changed.length > 0) refreshProductScreens()
  return { agreement, unknownIds }
}

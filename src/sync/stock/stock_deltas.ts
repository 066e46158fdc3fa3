import { DATABASE_RPC, isPlainObject, type ProductRecord, toTrimmedText } from '../../domain/index.js'
import { refreshProductScreens } from '../../shell/product_screens.js'
import type { RestResult } from '../connection/types.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { wholeStock } from '../rows/product_rows.js'
import { type Agreement, amendAgreement } from './agreement.js'
import { heardTwice } from './last_count.js'
import { ALL_EDITED } from './master_digest.js'
import { pullStock } from './stock_pull.js'
import { stockAfterPull, stockHeard } from './stock_rules.js'
import { ownProducts } from './take_rows.js'
import { confirmDeltas, noteOnBatch } from './unanswered_deltas.js'

/** A gateway gives these when the backend behind it was too slow, which may have gone on all the same. */
const TIMED_OUT = [408, 504, 524]
/** The connection was cut, here or behind a gateway. */
const CUT_OFF = [0, 502, 520]

const NOTHING: ReadonlyMap<string, number> = new Map()

export interface BatchResult {
  agreement: Agreement
  error?: Error
  /** The products that the primary doesn't have. */
  unknownIds: string[]
}

export function movedProductIds(link: SyncLink, agreement: Agreement): string[] {
  return ownProducts(link)
    .filter((product) => deltaOf(product, agreement) !== 0)
    .map(({ id }) => id)
}

/**
 * Sends the deltas of these products in one request, which is noted on the device before it leaves: a page that is
 * closed meanwhile must not send them again unasked. Raises when it stays unknown whether they have arrived.
 */
export async function sendDeltaBatch(link: SyncLink, ids: readonly string[]): Promise<BatchResult> {
  const sending = await amendAgreement(link, async (agreement, stored) => {
    const products = [...(await stored.getMany('products', ids)).values()]
    const deltas = new Map(products.map((product) => [product.id, deltaOf(product, agreement)]))
    for (const [id, delta] of deltas) if (delta === 0) deltas.delete(id)
    if (deltas.size > 0) agreement.unanswered = { deltas, sentAt: new Date().toISOString() }
    // Where the list shows a delta that isn't stored, another tab has sent it, and the list is behind.
    return products.filter(({ id }) => !deltas.has(id))
  })
  if (!sending.unanswered) return { agreement: sending, unknownIds: [] }

  const answer = await link.client.rpc(DATABASE_RPC.APPLY_STOCK_DELTA, {
    p_store_id: link.storeId,
    p_deltas: [...sending.unanswered.deltas].map(([id, delta]) => ({ id: sending.rowIds.get(id) ?? id, delta })),
  })
  return Array.isArray(answer.data) ? takeAnswer(link, sending, answer.data) : takeFailure(link, sending, answer)
}

/** What this device has changed of a stock and the primary hasn't heard of. */
export function deltaOf(product: ProductRecord, { baseline }: Agreement): number {
  return wholeStock(product) - (baseline.get(product.id) ?? wholeStock(product))
}

async function takeAnswer(link: SyncLink, sending: Agreement, answered: readonly unknown[]): Promise<BatchResult> {
  const stocks = new Map(answered.filter(isPlainObject).map((row) => [toTrimmedText(row.id), wholeStock(row)]))
  const others = [...(sending.unanswered?.deltas ?? [])].flatMap(([id, delta]) => {
    const rowId = sending.rowIds.get(id) ?? id
    const answer = stocks.get(rowId)
    return answer === undefined ? [] : { id: rowId, stock: answer - delta }
  })
  // The answer is noted in any case, or its deltas would be in doubt.
  const twice = await heardTwice(link, { ...sending, unanswered: undefined }, others).catch(() => NOTHING)
  const unknownIds: string[] = []
  const changed: ProductRecord[] = []
  const amended = await amendAgreement(link, async (agreement, stored) => {
    const { baseline, masters, rowIds, unanswered } = agreement
    for (const [id, product] of await stored.getMany('products', unanswered?.deltas.keys() ?? [])) {
      const answer = stocks.get(rowIds.get(id) ?? id)
      if (answer === undefined) {
        masters.delete(id)
        unknownIds.push(id)
        continue
      }
      const delta = unanswered?.deltas.get(id) ?? 0
      const cloud = stockHeard(answer - delta, baseline.get(id)) + delta
      const expected = (baseline.get(id) ?? 0) + delta
      if (unanswered && cloud !== expected) agreement.othersHeardAt = unanswered.sentAt
      const stock = stockAfterPull(product.stock, expected, cloud, twice.get(id))
      if (stock !== product.stock) changed.push({ ...product, stock })
      baseline.set(id, cloud)
      // The row is there, though the answer to its making was lost: sent once more, it must not bring its stock.
      if (!masters.has(id)) masters.set(id, ALL_EDITED)
    }
    agreement.unanswered = undefined
    return changed
  })
  if (changed.length > 0) refreshProductScreens()
  return { agreement: amended, unknownIds }
}

async function takeFailure(link: SyncLink, sending: Agreement, answer: RestResult): Promise<BatchResult> {
  const error = answer.error ?? new Error('Jawaban apply_stock_delta tidak terbaca.')
  console.warn('[StockSync] apply_stock_delta gagal, tunda delta ke siklus berikutnya (anti-overwrite):', error)
  if (TIMED_OUT.includes(answer.status) || error.name === 'AbortError') {
    await noteOnBatch(link, { hasTimedOut: true })
    throw error
  }
  if (answer.error && !CUT_OFF.includes(answer.status)) {
    const agreement = await amendAgreement(link, (stored) => {
      confirmDeltas(stored, [])
      return []
    })
    return { agreement, error, unknownIds: [] }
  }
  // The sooner the primary is asked, the less other tills have moved.
  const { agreement } = await pullStock(link, sending)
  const stillMoved = movedProductIds(link, agreement).some((id) => sending.unanswered?.deltas.has(id))
  return { agreement, ...(stillMoved && { error }), unknownIds: [] }
}

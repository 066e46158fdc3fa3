import type { ProductRecord } from '../../domain/index.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { type PulledRows, readPages, trusted } from '../pull/read_pages.js'
import type { Agreement } from './agreement.js'
import { hearOfCorrections } from './corrections_elsewhere.js'
import { heardTwice } from './last_count.js'
import { refusedProducts } from './product_push.js'
import { ownProducts, takeStockRows } from './take_rows.js'
import { appliedDeltas, confirmDeltas } from './unanswered_deltas.js'

/** The columns to ask for, and fewer of them for older backends. */
const COLUMN_LISTS = [
  'id,barcode,name,category,unit,cost_price,price,min_stock,description,stock,is_active,updated_at',
  'id,barcode,name,category,unit,cost_price,price,min_stock,description,stock,updated_at',
  'id,stock,updated_at',
]

export interface StockPull {
  agreement: Agreement
  wasFull: boolean
}

/** Takes in what has changed on the primary, and first finds out what became of deltas without an answer. */
export async function pullStock(link: SyncLink, before: Agreement): Promise<StockPull> {
  const { baseline, masters, cursor, unanswered } = before
  // A new product may have a row that another till has made for its barcode, which only a full pull can tell. It needn't
  // be told again and again of one that the backend refuses.
  const needsAllRows = ({ id, synced }: ProductRecord) =>
    !baseline.has(id) || (synced === false && !masters.has(id) && !refusedProducts().has(id))
  const wasFull = cursor === '' || unanswered !== undefined || ownProducts(link).some(needsAllRows)
  const pulled = await fetchStoreProductsPaged(link, wasFull ? '' : cursor)
  const applied = unanswered && (await appliedDeltas(link, before, unanswered, pulled))
  await hearOfCorrections(link, before, pulled)
  const settle = (stored: Agreement) => {
    if (applied && stored.unanswered) confirmDeltas(stored, applied)
  }
  const agreement = await takeStockRows(link, pulled, wasFull, settle, await heardTwice(link, before, pulled.rows))
  return { agreement, wasFull }
}

async function fetchStoreProductsPaged(link: SyncLink, since: string, columnLists = COLUMN_LISTS): Promise<PulledRows> {
  const [select = '*', ...fewer] = columnLists
  const pulled = await readPages(link, 'products', { select, filters: since ? { updated_at: `gte.${since}` } : {} })
  const isAboutColumns = pulled.error?.message.includes('[400]') && fewer.length > 0
  return isAboutColumns ? fetchStoreProductsPaged(link, since, fewer) : trusted(pulled)
}

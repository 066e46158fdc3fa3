import type { ProductRecord } from '../../domain/index.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { type PulledRows, readPages, trusted } from '../pull/read_pages.js'
import type { Agreement } from './agreement.js'
import { settleCounts } from './last_count.js'
import { hearOfMovements } from './moved_elsewhere.js'
import { newsOfOthers } from './parcels.js'
import { refusedProducts } from './product_push.js'
import { ownProducts, takeStockRows } from './take_rows.js'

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

/** Takes in what has changed on the primary. */
export async function pullStock(link: SyncLink, before: Agreement): Promise<StockPull> {
  const { baseline, masters, cursor } = before
  // A new product may have a row that another till has made for its barcode, which only a full pull can tell. It needn't
  // be told again and again of one that the backend refuses.
  const needsAllRows = ({ id, synced }: ProductRecord) =>
    !baseline.has(id) || (synced === false && !masters.has(id) && !refusedProducts().has(id))
  const wasFull = cursor === '' || ownProducts(link).some(needsAllRows)
  const pulled = await fetchStoreProductsPaged(link, wasFull ? '' : cursor)
  const news = newsOfOthers(before, pulled.rows, pulled)
  await hearOfMovements(link, before, pulled.rows, news.heardUntil)
  await settleCounts(link, before, news.heardUntil)
  const { rows, credit } = news
  const agreement = await takeStockRows(link, { ...pulled, rows }, wasFull, { after: credit })
  return { agreement, wasFull }
}

async function fetchStoreProductsPaged(link: SyncLink, since: string, columnLists = COLUMN_LISTS): Promise<PulledRows> {
  const [select = '*', ...fewer] = columnLists
  const pulled = await readPages(link, 'products', { select, filters: since ? { updated_at: `gte.${since}` } : {} })
  const isAboutColumns = pulled.error?.message.includes('[400]') && fewer.length > 0
  return isAboutColumns ? fetchStoreProductsPaged(link, since, fewer) : trusted(pulled)
}

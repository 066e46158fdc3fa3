import { type PlainRecord, type ProductRecord, type StockMutationRecord, toTrimmedText } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { unsentRecords } from '../pending/unsent.js'
import { type PulledRows, readPages, trusted } from '../pull/read_pages.js'
import { refusedIds } from '../push/document_push.js'
import { isTally } from '../rows/product_rows.js'
import { timeOf } from '../rows/row_context.js'
import type { Agreement } from './agreement.js'
import { leaveToCount, settleCounts } from './last_count.js'
import { hearOfMovements } from './moved_elsewhere.js'
import { heardAgain } from './open_articles.js'
import { hasMoreToSend, newsOfOthers } from './parcels.js'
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
  const { rows, heardUntil, credit } = newsOfOthers(before, pulled.rows, pulled)
  const until = heardUntil || before.heardUntil
  // What a cut pull tells of them may lack some of their stock.
  const heardTills = pulled.truncated ? new Map<string, string>() : tillsHeard(before, pulled.rows)
  const unfinished = new Set(pulled.rows.filter(hasMoreToSend).map(({ id }) => id))
  const heardOut = [...heardTills].filter(([id]) => !unfinished.has(id))
  const showMovements = await hearOfMovements(link, before, rows, until)
  const comparedUntil = toldUntil(before)
  const { countedHere, counted } = await settleCounts(link, before, { rows, heardTills, until })
  const agreement = await takeStockRows(link, { ...pulled, rows }, wasFull, {
    countedHere,
    before: (agreement) => leaveToCount(agreement, counted),
    after(agreement) {
      credit(agreement)
      const heardAt = new Map(agreement.heardAt)
      for (const [id, at] of heardOut) heardAt.set(id, heardAgain(at, heardAt.get(id)))
      agreement.heardAt = heardAt
      agreement.comparedUntil = comparedUntil
      showMovements()
    },
  })
  return { agreement, wasFull }
}

/**
 * Until when the other tills know of what was entered here. Of what the backend refuses they never will, and what a restore
 * sends anew was compared long ago.
 */
function toldUntil({ comparedUntil = '' }: Agreement): string {
  const refused = refusedIds()
  const isUntold = ({ id, createdAt }: StockMutationRecord) => createdAt > comparedUntil && !refused.has(id)
  const firstUntold = unsentRecords('mutations').findLast(isUntold)?.createdAt
  return firstUntold ? new Date(Date.parse(firstUntold) - 1).toISOString() : (pos.mutations[0]?.createdAt ?? '')
}

/** The other tills whose parcels these rows tell of, and when the last one arrived. */
function tillsHeard({ tally, heardAt }: Agreement, rows: readonly PlainRecord[]): Map<string, string> {
  const theirs = rows.filter((row) => isTally(row) && row.id !== tally?.rowId)
  const stamps = theirs.map((row): [string, string] => [toTrimmedText(row.id), toTrimmedText(row.updated_at)])
  return new Map(stamps.filter(([id, stamp]) => timeOf(stamp) > timeOf(heardAt?.get(id)?.[0])))
}

async function fetchStoreProductsPaged(link: SyncLink, since: string, columnLists = COLUMN_LISTS): Promise<PulledRows> {
  const [select = '*', ...fewer] = columnLists
  const pulled = await readPages(link, 'products', { select, filters: since ? { updated_at: `gte.${since}` } : {} })
  const isAboutColumns = pulled.error?.message.includes('[400]') && fewer.length > 0
  return isAboutColumns ? fetchStoreProductsPaged(link, since, fewer) : trusted(pulled)
}

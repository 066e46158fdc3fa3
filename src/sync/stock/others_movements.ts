import {
  inChunks,
  normalizeStockMutationRecord,
  type PlainRecord,
  type StockMutationRecord,
} from '../../domain/index.js'
import { inFilter } from '../connection/rest_request.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { findRecords } from '../pending/unsent.js'
import { readEveryRow } from '../pull/read_pages.js'
import { timeOf } from '../rows/row_context.js'

const IDS_A_REQUEST = 50
/** Of more products than this, as after a count of the whole shop, all movements are read sooner. */
const MOST_IDS = 500

/**
 * What the other tills have moved of these products since then, and maybe of others, each under the primary's id. All of
 * it, or an error.
 */
export async function othersMovements(
  link: SyncLink,
  since: string,
  rowIds: readonly string[],
): Promise<StockMutationRecord[]> {
  const rows: PlainRecord[] = []
  const select = 'id,product_id,type,qty,cost_price,note,created_at'
  for (const ids of rowIds.length > MOST_IDS ? [undefined] : inChunks(rowIds, IDS_A_REQUEST)) {
    const filters = { created_at: `gte.${since}`, ...(ids && { product_id: inFilter(ids) }) }
    rows.push(...((await readEveryRow(link, 'stock_mutations', { select, filters })) ?? []))
  }
  const movements = rows.map((row) => normalizeStockMutationRecord(row))
  const own = new Set(findRecords('mutations', new Set(movements.map(({ id }) => id))).map(({ id }) => id))
  return movements.filter(({ id }) => !own.has(id))
}

/** Movements are told before their stock. What is newer than the last parcel comes with the next one. */
export function isInStock({ timestamp }: StockMutationRecord, heardUntil: string | undefined): boolean {
  return !heardUntil || timeOf(timestamp) <= timeOf(heardUntil)
}

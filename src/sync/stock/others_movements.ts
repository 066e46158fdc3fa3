import {
  inChunks,
  normalizeStockMutationRecord,
  type PlainRecord,
  type StockMutationRecord,
} from '../../domain/index.js'
import { inFilter } from '../connection/rest_request.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { findRecords } from '../pending/unsent.js'
import { readPages, trusted } from '../pull/read_pages.js'
import { isMissingTableError } from '../rows/backend_errors.js'

const IDS_A_REQUEST = 50

/** What the other tills have moved since then, each product under the primary's id: of some products, or of all. */
export async function othersMovements(
  link: SyncLink,
  since: string,
  rowIds?: readonly string[],
): Promise<StockMutationRecord[]> {
  const rows: PlainRecord[] = []
  for (const ids of rowIds ? inChunks(rowIds, IDS_A_REQUEST) : [undefined]) {
    const filters = { created_at: `gt.${since}`, ...(ids && { product_id: inFilter(ids) }) }
    const query = { select: 'id,product_id,type,qty,note,created_at', filters, order: 'created_at.desc,id.desc' }
    const pulled = await readPages(link, 'stock_mutations', query)
    if (pulled.error && isMissingTableError(pulled.error)) break
    rows.push(...trusted(pulled).rows)
  }
  const movements = rows.map((row) => normalizeStockMutationRecord(row))
  const own = new Set(findRecords('mutations', new Set(movements.map(({ id }) => id))).map(({ id }) => id))
  return movements.filter(({ id }) => !own.has(id))
}

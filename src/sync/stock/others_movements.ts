import {
  inChunks,
  normalizeStockMutationRecord,
  type PlainRecord,
  type StockMutationRecord,
} from '../../domain/index.js'
import { inFilter } from '../connection/rest_request.js'
import type { Filters } from '../connection/types.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { findRecords } from '../pending/unsent.js'
import { readPages, trusted } from '../pull/read_pages.js'
import { isMissingTableError } from '../rows/backend_errors.js'

const IDS_A_REQUEST = 50

/** What other tills have moved since then, each product under the primary's id. */
export async function othersMovements(
  link: SyncLink,
  rowIds: readonly string[],
  since: string,
  kinds: Filters = {},
): Promise<StockMutationRecord[]> {
  const rows: PlainRecord[] = []
  for (const ids of inChunks(rowIds, IDS_A_REQUEST)) {
    const filters = { product_id: inFilter(ids), created_at: `gt.${since}`, ...kinds }
    const query = { select: 'id,product_id,type,qty,note,created_at', filters, order: 'created_at.desc,id.desc' }
    const pulled = await readPages(link, 'stock_mutations', query)
    if (pulled.error && isMissingTableError(pulled.error)) break
    rows.push(...trusted(pulled).rows)
  }
  const movements = rows.map((row) => normalizeStockMutationRecord(row))
  const own = new Set(findRecords('mutations', new Set(movements.map(({ id }) => id))).map(({ id }) => id))
  return movements.filter(({ id }) => !own.has(id))
}

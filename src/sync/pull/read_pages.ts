import { isPlainObject, type PlainRecord } from '../../domain/index.js'
import type { SupabaseClient } from '../connection/rest_client.js'
import type { Filters } from '../connection/types.js'
import { isMissingTableError } from '../rows/backend_errors.js'
import { timeOf } from '../rows/row_context.js'

const PAGE_SIZE = 1_000
/** A thousand sales with all their lines would take minutes on a slow line, and be cut before their end. */
export const DOCUMENTS_A_PAGE = 200
const PAGE_LIMIT = 10
const MOST_PAGES = 1_000

export interface PagedQuery {
  select?: string
  filters?: Filters
  /** The order must end in a unique column, or rows may fall between two pages. */
  order?: string
  pageSize?: number
  pageLimit?: number
}

export interface PulledRows {
  rows: PlainRecord[]
  /** Only of the first page; a later failure makes the rows `truncated`. */
  error: Error | null
  truncated: boolean
  isMirror: boolean
  /** Without the store's token the backend answers that there are no rows. */
  hadToken: boolean
}

/** The rows of one store, page after page, all from one endpoint. */
export async function readPages(
  { client, storeId }: { client: SupabaseClient; storeId: string },
  table: string,
  { select = '*', filters, order = 'id.asc', pageSize = PAGE_SIZE, pageLimit = PAGE_LIMIT }: PagedQuery = {},
): Promise<PulledRows> {
  const query = { select, order, limit: pageSize, filters: { store_id: `eq.${storeId}`, ...filters } }
  const pulled: PulledRows = { rows: [], error: null, truncated: true, isMirror: false, hadToken: true }
  for (let page = 0; page < pageLimit && pulled.truncated; page++) {
    const { data, error, isMirror, hadToken } = await client.select(table, { ...query, offset: page * pageSize })
    if (!Array.isArray(data)) {
      return page > 0 ? pulled : { ...pulled, isMirror, error: error ?? new Error(`Jawaban ${table} tidak terbaca.`) }
    }
    if (page > 0 && isMirror !== pulled.isMirror) break
    pulled.rows.push(...data.filter(isPlainObject).map(withUtcCreation))
    Object.assign(pulled, { isMirror, hadToken: pulled.hadToken && hadToken, truncated: data.length >= pageSize })
  }
  return pulled
}

/** The primary's rows, all of them or an error. Nothing where it has no such table or column. */
export async function readEveryRow(
  link: { client: SupabaseClient; storeId: string },
  table: string,
  query: Omit<PagedQuery, 'pageLimit'>,
): Promise<PlainRecord[] | undefined> {
  const pageSize = query.select && query.select !== '*' ? PAGE_SIZE : DOCUMENTS_A_PAGE
  const pulled = await readPages(link, table, { pageSize, ...query, pageLimit: MOST_PAGES })
  if (pulled.error && isMissingTableError(pulled.error)) return undefined
  if (trusted(pulled).truncated || pulled.isMirror) throw new Error(`Jawaban ${table} tidak lengkap.`)
  return pulled.rows
}

/** Raises unless the rows are the answer to this store's own question. */
export function trusted(pulled: PulledRows): PulledRows {
  if (pulled.error) throw pulled.error
  if (!pulled.hadToken) throw new Error('Sesi toko tidak tersedia [401].')
  return pulled
}

/** Histories are sorted by this text, and the backend writes it in a time zone of its own. */
function withUtcCreation(row: PlainRecord): PlainRecord {
  const time = timeOf(row.created_at)
  return time === 0 ? row : { ...row, created_at: new Date(time).toISOString() }
}

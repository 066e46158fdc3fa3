import { inChunks, type PlainRecord, toTrimmedText } from '../../domain/index.js'
import { terminalSlotFromText } from '../../store/closing/klerk_ownership.js'
import type { DocumentField } from '../../store/disk/collections.js'
import { inFilter } from '../connection/rest_request.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { findRecords } from '../pending/unsent.js'
import { documentTables } from '../push/document_tables.js'
import { type PagedQuery, readPages } from './read_pages.js'

const MOST_PAGES = 1_000
export const IDS_A_REQUEST = 100
/** In one pull, so that it doesn't keep what this till has to send waiting. The next one goes on. */
const MOST_ROWS = 1_000

/** Compares the ids first, as `query` selects them, and then reads only the rows that are wanted and not held here. */
export async function readUnknownRows(
  link: SyncLink,
  field: DocumentField,
  query: Omit<PagedQuery, 'pageLimit'>,
  isWanted: (row: PlainRecord) => boolean,
): Promise<PlainRecord[]> {
  const { table } = documentTables[field]
  const { rows } = await readPages(link, table, { ...query, pageLimit: MOST_PAGES })
  const unknown = unknownIds(field, rows.filter(isWanted)).slice(0, MOST_ROWS)
  const read: PlainRecord[] = []
  for (const chunk of inChunks(unknown, IDS_A_REQUEST)) {
    read.push(...(await readPages(link, table, { filters: { id: inFilter(chunk) } })).rows)
  }
  return read
}

/** The ids of the rows that this till doesn't hold. */
export function unknownIds(field: DocumentField, rows: readonly PlainRecord[]): string[] {
  const ids = rows.map(({ id }) => toTrimmedText(id))
  const known = new Set(findRecords(field, new Set(ids)).map(({ id }) => id))
  return ids.filter((id) => !known.has(id))
}

/** The till that has made a row; empty where it doesn't tell. */
export function terminalOf(row: PlainRecord): string {
  return toTrimmedText(row.terminal_id).toUpperCase() || terminalSlotFromText(row.id)
}

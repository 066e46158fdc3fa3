import {
  CLOSING_STAMPS,
  formatLocalIsoDate,
  isPlainObject,
  normalizeTransactionRecord,
  type PlainRecord,
  resolveActiveTerminalSlot,
  type TransactionRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { optional } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import type { SupabaseClient } from '../connection/rest_client.js'
import { SyncLink } from '../cycle/sync_link.js'
import { timeOf } from '../rows/row_context.js'
import { moveCursor, readCursor } from './pull_cursor.js'
import { type PagedQuery, readPages } from './read_pages.js'
import { readUnknownRows, terminalOf } from './unknown_rows.js'

const HOUR_MS = 3_600_000
const RECENT_MS = 48 * HOUR_MS
const PAGE_SIZE = 300
const DAY_MS = 24 * HOUR_MS
/** How far back all ids are compared: at a start or by hand, and in the pulls between. */
const LATE_DAYS = { full: 31, silent: 7 }
const NEWEST_FIRST = 'created_at.desc,id.desc'

/** Adds the sales of the store's other tills, and answers how many were new. */
export async function pullOtherTerminalTransactions(
  client?: SupabaseClient | null,
  storeId?: string,
  isFull = false,
): Promise<number> {
  const link = SyncLink.open(client, storeId)
  if (!link) return 0
  await pos.loaded.sales
  const cursor = pos.transactions.length === 0 ? '' : readCursor(link, 'transactions')
  const isRecent = timeOf(cursor) > Date.now() - RECENT_MS
  const query = cursor === '' || (isFull && isRecent) ? recentSales() : salesSince(cursor)
  const pulled = await readPages(link, 'transactions', { ...query, pageSize: PAGE_SIZE })
  if (pulled.error) return 0

  const added = await addSales(link, pulled.rows)
  const newest = pulled.rows.reduce((time, row) => Math.max(time, timeOf(row.created_at)), timeOf(cursor))
  // A sale from a till whose clock is ahead would hide all that follow it.
  moveCursor(link, 'transactions', pulled, Math.min(newest || Date.now(), Date.now()))
  const compared = daysAgo(isFull ? LATE_DAYS.full : LATE_DAYS.silent)
  const since = isFull ? ((await olderGap(link, compared)) ?? compared) : compared
  return added + (await addSales(link, await readLateSales(link, since)))
}

function recentSales(): PagedQuery {
  const since = formatLocalIsoDate(new Date(Date.now() - RECENT_MS))
  return { filters: { date: `gte.${since}` }, order: NEWEST_FIRST }
}

/** The overlap is for sales that were sent a little later than they were made. */
function salesSince(cursor: string): PagedQuery {
  const since = new Date(Math.max(0, timeOf(cursor) - 2 * HOUR_MS)).toISOString()
  return { filters: { created_at: `gte.${since}` }, order: 'created_at.asc,id.asc' }
}

/** A row doesn't tell when it has arrived, so what another till has sent days late is found by comparing the ids. */
function readLateSales(link: SyncLink, since: string): Promise<PlainRecord[]> {
  const filters = { created_at: `gte.${since}`, or: fromOthers() }
  const query = { select: 'id,terminal_id', filters, order: NEWEST_FIRST }
  return readUnknownRows(link, 'transactions', query, isFromOtherTill)
}

/**
 * Where this till's history begins, if the backend has more of the other tills' sales between then and `before` than are
 * held here. A history is too long to compare its ids each time, so only the first sale beyond their number is asked for.
 */
async function olderGap(link: SyncLink, before: string): Promise<string | undefined> {
  const older = pos.transactions.filter(({ createdAt }) => createdAt !== '' && createdAt < before)
  const begin = older.at(-1)?.createdAt
  if (begin === undefined) return undefined
  const slot = resolveActiveTerminalSlot(pos)
  const { data } = await link.client.select('transactions', {
    select: 'created_at',
    filters: { store_id: `eq.${link.storeId}`, created_at: `lt.${before}`, or: fromOthers() },
    order: NEWEST_FIRST,
    offset: older.filter(({ terminalId, synced }) => synced && terminalId !== slot).length,
    limit: 1,
  })
  const [beyond] = Array.isArray(data) ? data.filter(isPlainObject) : []
  return timeOf(beyond?.created_at) >= timeOf(begin) ? begin : undefined
}

function fromOthers(): string {
  return `(terminal_id.is.null,terminal_id.neq.${resolveActiveTerminalSlot(pos)})`
}

function daysAgo(days: number): string {
  return new Date(Date.now() - days * DAY_MS).toISOString()
}

function isFromOtherTill(row: PlainRecord): boolean {
  return Boolean(row.id) && terminalOf(row) !== resolveActiveTerminalSlot(pos)
}

async function addSales(link: SyncLink, pulled: readonly PlainRecord[]): Promise<number> {
  const rows = pulled.filter(isFromOtherTill)
  if (rows.length === 0) return 0
  let transactions: TransactionRecord[] = []
  await link.write(['transactions'], async (stored) => {
    const known = await stored.getMany(
      'transactions',
      rows.map(({ id }) => toTrimmedText(id)),
    )
    transactions = rows
      .filter(({ id }) => !known.has(toTrimmedText(id)))
      .map((row) => toOtherTillsSale(row, link.storeId))
    return { transactions }
  })
  if (transactions.length === 0) return 0
  pos.transactions.sort(newestFirst)
  if (optional('tab-reports')?.classList.contains('hidden') === false) refreshScreens('renderReports')
  return transactions.length
}

function toOtherTillsSale(row: PlainRecord, storeId: string): TransactionRecord {
  const sale = normalizeTransactionRecord(row, storeId)
  return { ...sale, klerkId: sale.klerkId || CLOSING_STAMPS.OTHER_TERMINAL, synced: true }
}

function newestFirst(a: TransactionRecord, b: TransactionRecord): number {
  const first = a.createdAt || a.date
  const second = b.createdAt || b.date
  if (first === second) return b.time.localeCompare(a.time)
  return first < second ? 1 : -1
}

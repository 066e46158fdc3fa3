import {
  CLOSING_STAMPS,
  formatLocalIsoDate,
  inChunks,
  normalizeTransactionRecord,
  type PlainRecord,
  resolveActiveTerminalSlot,
  type TransactionRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { optional } from '../../shell/page_elements.js'
import { terminalSlotFromText } from '../../store/closing/klerk_ownership.js'
import { pos } from '../../store/state/pos.js'
import type { SupabaseClient } from '../connection/rest_client.js'
import { inFilter } from '../connection/rest_request.js'
import { SyncLink } from '../cycle/sync_link.js'
import { findRecords } from '../pending/unsent.js'
import { timeOf } from '../rows/row_context.js'
import { moveCursor, readCursor } from './pull_cursor.js'
import { type PagedQuery, readPages } from './read_pages.js'

const HOUR_MS = 3_600_000
const RECENT_MS = 48 * HOUR_MS
const PAGE_SIZE = 300
/** How far back late sales are looked for: at a start or by hand, and in the pulls between. */
const LATE_DAYS = { full: 31, silent: 7 }
const IDS_A_REQUEST = 100
/** In one pull, so that it doesn't keep what this till has to send waiting. The next one goes on. */
const MOST_LATE_SALES = 1_000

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
  return added + (await addSales(link, await readLateSales(link, isFull ? LATE_DAYS.full : LATE_DAYS.silent)))
}

function recentSales(): PagedQuery {
  const since = formatLocalIsoDate(new Date(Date.now() - RECENT_MS))
  return { filters: { date: `gte.${since}` }, order: 'created_at.desc,id.desc' }
}

/** The overlap is for sales that were sent a little later than they were made. */
function salesSince(cursor: string): PagedQuery {
  const since = new Date(Math.max(0, timeOf(cursor) - 2 * HOUR_MS)).toISOString()
  return { filters: { created_at: `gte.${since}` }, order: 'created_at.asc,id.asc' }
}

/** A row doesn't tell when it has arrived, so what another till has sent days late is found by comparing the ids. */
async function readLateSales(link: SyncLink, days: number): Promise<PlainRecord[]> {
  const since = new Date(Date.now() - days * 24 * HOUR_MS).toISOString()
  const isOthers = `(terminal_id.is.null,terminal_id.neq.${resolveActiveTerminalSlot(pos)})`
  const { rows } = await readPages(link, 'transactions', {
    select: 'id,terminal_id',
    filters: { created_at: `gte.${since}`, or: isOthers },
    order: 'created_at.desc,id.desc',
  })
  const ids = rows.filter(isFromOtherTill).map(({ id }) => toTrimmedText(id))
  const known = new Set(findRecords('transactions', new Set(ids)).map(({ id }) => id))
  const missing = ids.filter((id) => !known.has(id)).slice(0, MOST_LATE_SALES)
  const late: PlainRecord[] = []
  for (const chunk of inChunks(missing, IDS_A_REQUEST)) {
    late.push(...(await readPages(link, 'transactions', { filters: { id: inFilter(chunk) } })).rows)
  }
  return late
}

function isFromOtherTill(row: PlainRecord): boolean {
  return Boolean(row.id) && terminalOf(row) !== resolveActiveTerminalSlot(pos)
}

function terminalOf(row: PlainRecord): string {
  return toTrimmedText(row.terminal_id).toUpperCase() || terminalSlotFromText(row.id)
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

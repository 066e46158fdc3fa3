import {
  CLOSING_STAMPS,
  formatLocalIsoDate,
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
import { SyncLink } from '../cycle/sync_link.js'
import { timeOf } from '../rows/row_context.js'
import { moveCursor, readCursor } from './pull_cursor.js'
import { type PagedQuery, readPages } from './read_pages.js'

const HOUR_MS = 3_600_000
const PAGE_SIZE = 300

/** Adds the sales of the store's other tills, and answers how many were new. */
export async function pullOtherTerminalTransactions(
  client?: SupabaseClient | null,
  storeId?: string,
  isFull = false,
): Promise<number> {
  const link = SyncLink.open(client, storeId)
  if (!link) return 0
  await pos.loaded.sales
  const cursor = isFull || pos.transactions.length === 0 ? '' : readCursor(link, 'transactions')
  const pulled = await readPages(link, 'transactions', { ...queryFrom(cursor), pageSize: PAGE_SIZE })
  if (pulled.error) return 0

  const slot = resolveActiveTerminalSlot(pos)
  const added = await addSales(
    link,
    pulled.rows.filter((row) => row.id && terminalOf(row) !== slot),
  )
  const newest = pulled.rows.reduce((time, row) => Math.max(time, timeOf(row.created_at)), timeOf(cursor))
  // A sale from a till whose clock is ahead would hide all that follow it.
  moveCursor(link, 'transactions', pulled, Math.min(newest || Date.now(), Date.now()))
  return added
}

/** The overlap is for sales that were sent later than they were made. */
function queryFrom(cursor: string): PagedQuery {
  if (cursor === '') {
    const since = formatLocalIsoDate(new Date(Date.now() - 48 * HOUR_MS))
    return { filters: { date: `gte.${since}` }, order: 'created_at.desc,id.desc' }
  }
  const since = new Date(Math.max(0, timeOf(cursor) - 2 * HOUR_MS)).toISOString()
  return { filters: { created_at: `gte.${since}` }, order: 'created_at.asc,id.asc' }
}

function terminalOf(row: PlainRecord): string {
  return toTrimmedText(row.terminal_id).toUpperCase() || terminalSlotFromText(row.id)
}

async function addSales(link: SyncLink, rows: readonly PlainRecord[]): Promise<number> {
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

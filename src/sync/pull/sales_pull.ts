/*
 * Finds sales of the store's other tills that this one lacks and adds them to its list. A start
 * date is worked out first, then ids are compared from there on, and only unknown rows are read
 * whole. They are saved as already synced, and the list is sorted again, because the next pull
 * takes its oldest sale from the end.
 */
import {
  CLOSING_STAMPS,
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
import { daysAgo, sinceLastAgreed } from './late_rows.js'
import { readUnknownRows, terminalOf } from './unknown_rows.js'

/** What a new till gets of the others' history. */
const DAYS_ON_NEW_TILL = 2
/** How far back a start, or a sync by hand, compares all ids. */
const DAYS_OF_FULL_PULL = 31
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
  const slot = resolveActiveTerminalSlot(pos)
  const oldest = pos.transactions.filter(({ createdAt }) => createdAt !== '').at(-1)?.createdAt
  const lacking = await sinceLastAgreed(link, 'transactions', {
    held: pos.transactions.filter(({ synced, terminalId }) => synced && terminalId !== slot),
    begin: earlier(oldest, daysAgo(DAYS_ON_NEW_TILL)),
    filters: { terminal_id: `neq.${slot}` },
  })
  // A full pull only ever reaches further back: with `lacking` 10 days ago it starts 31 days ago,
  // with 40 it stays at 40.
  const since = isFull ? earlier(lacking, daysAgo(DAYS_OF_FULL_PULL)) : lacking
  // In SQL a null is not unequal to anything, so `neq` alone would drop rows that name no
  // terminal. `isFromOtherTill` then judges those by their id.
  const filters = { created_at: `gte.${since}`, or: `(terminal_id.is.null,terminal_id.neq.${slot})` }
  const query = { select: 'id,terminal_id', filters, order: NEWEST_FIRST }
  return addSales(link, await readUnknownRows(link, 'transactions', query, isFromOtherTill))
}

/**
 * Compares as text, which fits ISO times of one format. An empty `time` yields `other`.
 */
function earlier(time = '', other = ''): string {
  return time !== '' && time < other ? time : other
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
    // Checked against the store inside the write, since a sale may have been saved while the rows
    // were on their way.
    transactions = rows
      .filter(({ id }) => !known.has(toTrimmedText(id)))
      .map((row) => toOtherTillsSale(row, link.storeId))
    return { transactions }
  })
  if (transactions.length === 0) return 0
  pos.transactions.sort(newestFirst)
  // A page without the tab gives undefined, not false, and isn't refreshed.
  if (optional('tab-reports')?.classList.contains('hidden') === false) refreshScreens('renderReports')
  return transactions.length
}

function toOtherTillsSale(row: PlainRecord, storeId: string): TransactionRecord {
  const sale = normalizeTransactionRecord(row, storeId)
  // Being `synced` keeps it out of what this till has to send.
  return { ...sale, klerkId: sale.klerkId || CLOSING_STAMPS.OTHER_TERMINAL, synced: true }
}

function newestFirst(a: TransactionRecord, b: TransactionRecord): number {
  const first = a.createdAt || a.date
  const second = b.createdAt || b.date
  if (first === second) return b.time.localeCompare(a.time)
  return first < second ? 1 : -1
}

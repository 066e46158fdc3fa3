import {
  CLOSING_STAMPS,
  creditNote,
  inChunks,
  type PlainRecord,
  resolveActiveTerminalSlot,
  toFiniteNumber,
  toTrimmedText,
} from '../../domain/index.js'
import { collections, type DocumentField, isDocumentField } from '../../store/disk/collections.js'
import { lacksRecords, noteRecordsFound } from '../../store/state/lost_records.js'
import { pos } from '../../store/state/pos.js'
import { lastClosingAt } from '../../store/state/repairs/pos_heal.js'
import { inFilter } from '../connection/rest_request.js'
import type { Filters } from '../connection/types.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { listOf } from '../pending/unsent.js'
import { documentTables } from '../push/document_tables.js'
import { linkCountedRefunds } from '../push/restored_documents.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { isMovement } from '../stock/stock_rules.js'
import { pullKasbonFromCloud } from './document_pulls.js'
import { daysAgo } from './late_rows.js'
import { DOCUMENTS_A_PAGE, type PagedQuery, readEveryRow } from './read_pages.js'
import { IDS_A_REQUEST, readUnknownRows, terminalOf, unknownIds } from './unknown_rows.js'

/** What tells whose a row is, where its id may not. */
const OWNER_COLUMNS: Partial<Record<DocumentField, string>> = {
  transactions: ',terminal_id',
  klerkHistory: ',terminal_id',
  cashDrops: ',terminal_id',
  mutations: ',type',
}
const DAYS_BACK = 31

/** The kinds that a till without them asks for itself. */
export const ownFields = Object.keys(documentTables)
  .filter(isDocumentField)
  .filter((field) => documentTables[field].comesBack !== 'by a pull')

/**
 * After the browser has lost the database, and after a sign-in or a change of slot: brings back what this till, or the
 * one before it, has sent.
 */
export async function pullLostRecords(link: SyncLink): Promise<void> {
  if (link.isMirror) return
  await pos.loaded.documents
  const slot = resolveActiveTerminalSlot(pos)
  if (!(await lacksRecords(pos, slot))) return
  await pos.loaded.all
  try {
    for (const field of ownFields) await pullOwnRecords(link, field)
    await noteRecordsFound(pos, slot)
  } catch (error) {
    link.fail('lost_records', getErrorMessage(error))
  }
}

/** Of these, what nobody may have counted yet: for whoever is about to take the drawer over. */
export async function pullOpenDrawer(link: SyncLink): Promise<void> {
  if (link.isMirror || !(await lacksRecords(pos, resolveActiveTerminalSlot(pos)))) return
  const counted = ['transactions', 'returns', 'cashDrops', 'expenses'] as const
  const pullSince = (time: number) => {
    const filters = { created_at: `gte.${new Date(time).toISOString()}` }
    return Promise.all(counted.map((field) => pullOwnRecords(link, field, { filters })))
  }
  const today = new Date().setHours(0, 0, 0, 0)
  await Promise.all([pullOwnRecords(link, 'klerkHistory'), pullSince(today)])
  // What is older may be given up, unless the last closing tells that it is still to be counted.
  const lastClosing = lastClosingAt(pos) ?? today
  if (lastClosing < today) await pullSince(lastClosing)
}

/** The other tills' refunds, or a customer could be paid back for one receipt at each till. */
export async function pullOthersRefunds(link: SyncLink): Promise<void> {
  if (link.isMirror) return
  await pos.loaded.sales
  const notTheirs = [resolveActiveTerminalSlot(pos), '']
  const isTheirs = (row: PlainRecord) => !notTheirs.includes(terminalOf(row))
  const rows = await readUnknownRows(link, 'returns', { select: 'id', filters: madeLately() }, isTheirs)
  const counted = rows.map((row) => ({ ...row, klerkId: CLOSING_STAMPS.OTHER_TERMINAL }))
  if (counted.length > 0) await addMissing(link, 'returns', await withCredits(link, counted))
}

/** A portion at a time, each stored before the next is asked for: after a cut, the next cycle goes on where it was. */
async function pullOwnRecords(link: SyncLink, field: DocumentField, { filters = {} } = ownRows(field)): Promise<void> {
  const { table } = documentTables[field]
  const listed = (await readEveryRow(link, table, { select: `id${OWNER_COLUMNS[field] ?? ''}`, filters })) ?? []
  for (const ids of inChunks(unknownIds(field, ownRecords(field, listed)), IDS_A_REQUEST)) {
    const own = ownRecords(field, (await readEveryRow(link, table, { filters: { id: inFilter(ids) } })) ?? [])
    await addMissing(link, field, field === 'returns' ? await withCredits(link, own) : own)
    // The next closing counts today's open sales, not those of a shop that never closes its shifts.
    if (field === 'transactions') pos.sanitizeTransactions()
  }
  if (field === 'returns') await linkCountedRefunds(link)
}

/** Asks for the rows of a kind that may be this till's own. */
export function ownRows(field: DocumentField): Pick<PagedQuery, 'filters' | 'pageSize'> {
  const filters = documentTables[field].comesBack === 'always' ? {} : madeLately()
  return { filters, pageSize: DOCUMENTS_A_PAGE }
}

/** Of those rows, the ones that this till has made, or that don't tell which. */
export function ownRecords(field: DocumentField, rows: readonly PlainRecord[]): PlainRecord[] {
  const slot = resolveActiveTerminalSlot(pos)
  const isOwn = (row: PlainRecord) =>
    row.id && [slot, ''].includes(terminalOf(row)) && (field !== 'mutations' || isMovement(toTrimmedText(row.type)))
  // The row of a settled claim doesn't say whose drawer has its cash, so no closing may count it again.
  const counted = field === 'supplierReturns' && { klerked: true }
  return rows.filter(isOwn).map((row) => ({ ...row, ...counted }))
}

/** A refund's row doesn't tell what of it paid off a debt and never left the drawer. That payment names the refund. */
async function withCredits(link: SyncLink, refunds: readonly PlainRecord[]): Promise<PlainRecord[]> {
  await pos.loaded.documents
  await pullKasbonFromCloud(link)
  const credits = pos.kasbonPayments.filter(({ paymentMethod }) => paymentMethod === 'retur_credit')
  return refunds.map((row) => {
    const credit = credits.find(({ note }) => note === creditNote(toTrimmedText(row.id)))
    if (!credit) return row
    const cashRefundAmount = toFiniteNumber(row.total_refund) - credit.amount
    return { ...row, cashRefundAmount, kasbonCreditAmount: credit.amount }
  })
}

function madeLately(): Filters {
  return { created_at: `gte.${daysAgo(DAYS_BACK)}` }
}

export async function addMissing<Field extends DocumentField>(
  link: SyncLink,
  field: Field,
  rows: readonly PlainRecord[],
): Promise<void> {
  const { normalize, merge } = collections[field]
  await link.write([field], async (stored) => {
    const known = await stored.getMany(
      field,
      rows.map(({ id }) => toTrimmedText(id)),
    )
    const missing = rows.filter(({ id }) => !known.has(toTrimmedText(id)))
    return { [field]: missing.map((row) => normalize({ ...row, synced: true }, link.storeId)) }
  })
  // In order of time again.
  Object.assign(pos, { [field]: merge(listOf(field), []) })
}

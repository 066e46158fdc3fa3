import {
  CLOSING_STAMPS,
  type PlainRecord,
  resolveActiveTerminalSlot,
  toFiniteNumber,
  toTrimmedText,
} from '../../domain/index.js'
import { collections } from '../../store/disk/collections.js'
import { forgetLostRecords, hasLostRecords } from '../../store/state/lost_records.js'
import { pos } from '../../store/state/pos.js'
import type { Filters } from '../connection/types.js'
import { keptForSignIn, type SyncLink } from '../cycle/sync_link.js'
import { listOf } from '../pending/unsent.js'
import { documentTables } from '../push/document_tables.js'
import { linkCountedRefunds } from '../push/restored_documents.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { isMovement } from '../stock/stock_rules.js'
import { pullKasbonFromCloud } from './document_pulls.js'
import { readEveryRow } from './read_pages.js'
import { readUnknownRows, terminalOf } from './unknown_rows.js'

/** What no other pull brings. First what a drawer is counted by. */
const LOST_FIELDS = [
  ...(['klerkHistory', 'transactions', 'returns', 'cashDrops', 'expenses'] as const),
  ...(['mutations', 'lpbRecords', 'wasteRecords', 'supplierReturns', 'repackLogs'] as const),
]
const DAYS_BACK = 31
const DAY_MS = 86_400_000

type LostField = (typeof LOST_FIELDS)[number]

const slotsAsked = keptForSignIn(() => new Set<string>())

/** After the browser has lost the database: brings back this till's records that the mirrors didn't have. */
export async function pullLostRecords(link: SyncLink): Promise<void> {
  if (link.isMirror || !(await hasLostRecords())) return
  await pos.loaded.all
  try {
    for (const field of LOST_FIELDS) await pullOwnRecords(link, field)
    await forgetLostRecords()
  } catch (error) {
    link.fail('lost_records', getErrorMessage(error))
  }
}

/** For a slot that has no closing here: after a sign-in, the next float and the history are those of the ones before it. */
export async function pullOwnClosings(link: SyncLink): Promise<void> {
  await pos.loaded.sales
  const slot = resolveActiveTerminalSlot(pos)
  const isKnown = slotsAsked().has(slot) || pos.klerkHistory.some(({ terminalSlot }) => terminalSlot === slot)
  if (link.isMirror || isKnown) return
  await pullOwnRecords(link, 'klerkHistory')
  slotsAsked().add(slot)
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

async function pullOwnRecords(link: SyncLink, field: LostField): Promise<void> {
  const slot = resolveActiveTerminalSlot(pos)
  const isOwn = (row: PlainRecord) =>
    row.id && [slot, ''].includes(terminalOf(row)) && (field !== 'mutations' || isMovement(toTrimmedText(row.type)))
  const rows = (await readEveryRow(link, documentTables[field].table, { filters: madeLately() })) ?? []
  // The row of a settled claim doesn't say whose drawer has its cash, so no closing may count it again.
  const counted = field === 'supplierReturns' && { klerked: true }
  const own = rows.filter(isOwn).map((row) => ({ ...row, ...counted }))
  await addMissing(link, field, field === 'returns' ? await withCredits(link, own) : own)
  if (field === 'returns') await linkCountedRefunds(link)
}

/** A refund's row doesn't tell what of it paid off a debt and never left the drawer. That payment names the refund. */
async function withCredits(link: SyncLink, refunds: readonly PlainRecord[]): Promise<PlainRecord[]> {
  await pos.loaded.documents
  await pullKasbonFromCloud(link)
  const credits = pos.kasbonPayments.filter(({ paymentMethod }) => paymentMethod === 'retur_credit')
  return refunds.map((row) => {
    const credit = credits.find(({ note }) => note.endsWith(` ${row.id}`))
    if (!credit) return row
    const cashRefundAmount = toFiniteNumber(row.total_refund) - credit.amount
    return { ...row, cashRefundAmount, kasbonCreditAmount: credit.amount }
  })
}

function madeLately(): Filters {
  return { created_at: `gte.${new Date(Date.now() - DAYS_BACK * DAY_MS).toISOString()}` }
}

async function addMissing<Field extends LostField>(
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

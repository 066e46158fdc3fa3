import {
  calculateKasbonBalance,
  inChunks,
  normalizeLpbRecord,
  type PlainRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { collections, type ListRecord } from '../../store/disk/collections.js'
import { pos } from '../../store/state/pos.js'
import { inFilter, quoteFilterValue } from '../connection/rest_request.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { listOf } from '../pending/unsent.js'
import { documentTables } from '../push/document_tables.js'
import { sinceLastAgreed } from './late_rows.js'
import { isCopyOfReceipt, mergePayment, mergeReceipt, takeNewer } from './merge_rules.js'
import { type PagedQuery, type PulledRows, readPages } from './read_pages.js'
import { IDS_A_REQUEST } from './unknown_rows.js'

const BEGINNING = new Date(0).toISOString()
const MOST_PAGES = 1_000

type PulledField = 'lpbRecords' | 'attendance' | 'kasbonRecords' | 'kasbonPayments'
type MergeRule<Item> = (local: Item, pulled: Item) => Item | undefined

const NEWEST: PagedQuery = { order: 'created_at.desc', pageSize: 200, pageLimit: 1 }

export async function pullReceiptsFromCloud(link: SyncLink): Promise<void> {
  // The mirror names the column differently.
  const listed = await readPages(link, 'lpb_records', { ...NEWEST, select: link.isMirror ? 'id,notes' : 'id,note' })
  const rowIds = new Set(listed.rows.map(({ id }) => id))
  const ownIds = new Set<unknown>(pos.lpbRecords.map(({ id }) => id))
  // An invoice that was entered again after its void has a row of its own, and is no copy of the voided one.
  const withoutRow = pos.lpbRecords.filter(({ id, synced }) => synced && !rowIds.has(id))
  const asKnownHere = (row: PlainRecord) => {
    const receipt = normalizeLpbRecord(row)
    const known = withoutRow.find((local) => isCopyOfReceipt(local, receipt))
    return ownIds.has(row.id) ? row : { ...row, id: known?.id ?? row.id }
  }
  await takeChanges(link, 'lpbRecords', listed, mergeReceipt, asKnownHere)
}

export async function pullAttendanceFromCloud(link: SyncLink): Promise<void> {
  const oldest = pos.attendance.at(-1)?.createdAt
  const made = oldest ? { created_at: `gte.${await sinceAgreedOn(link, 'attendance', oldest)}` } : {}
  const listed = await readPages(link, 'attendance', { ...NEWEST, select: 'id,updated_at', filters: made })
  await takeChanges(link, 'attendance', listed, takeNewer)
}

export async function pullKasbonFromCloud(link: SyncLink, isFull = false): Promise<void> {
  const since = (field: PulledField) => (isFull ? BEGINNING : sinceAgreedOn(link, field, BEGINNING))
  const findPayments = async () => {
    const made = { created_at: `gte.${await since('kasbonPayments')}` }
    return readAll(link, 'kasbon_payments', { select: 'id,klerk_id', filters: made })
  }
  const findDebts = async () => {
    const from = quoteFilterValue(await since('kasbonRecords'))
    const changed = { or: `(created_at.gte.${from},updated_at.gte.${from})` }
    return readAll(link, 'kasbon_records', { select: 'id,updated_at', filters: changed })
  }
  const [payments, debts] = await Promise.all([findPayments(), findDebts()])
  // The payments first: a debt is reckoned from them, and would show as open without its own.
  await takeChanges(link, 'kasbonPayments', payments, mergePayment)
  await takeChanges(link, 'kasbonRecords', debts, takeNewer)
  await settlePaidDebts(link)
}

/** A debt without some of its payments would be collected once more. */
async function readAll(link: SyncLink, table: string, query: PagedQuery): Promise<PulledRows> {
  const pulled = await readPages(link, table, { ...query, pageLimit: MOST_PAGES })
  if (pulled.truncated) throw pulled.error ?? new Error(`Jawaban ${table} tidak lengkap.`)
  return pulled
}

/** When two tills have each taken a part of the debt, neither of them has seen it settled. */
async function settlePaidDebts(link: SyncLink): Promise<void> {
  const paid = pos.kasbonRecords.filter((debt) => {
    if (debt.status === 'PAID') return false
    const { status, paymentsCount } = calculateKasbonBalance(debt, pos.kasbonPayments)
    return status === 'PAID' && paymentsCount > 0
  })
  if (paid.length === 0) return
  const settled = { status: 'PAID', updatedAt: new Date().toISOString(), synced: false, cloudSynced: false } as const
  await link.write(['kasbonRecords'], async (stored) => {
    const debts = await stored.getMany(
      'kasbonRecords',
      paid.map(({ id }) => id),
    )
    return { kasbonRecords: [...debts.values()].map((debt) => ({ ...debt, ...settled })) }
  })
}

function sinceAgreedOn(link: SyncLink, field: PulledField, begin: string): Promise<string> {
  const held = listOf(field).filter((record) => record.synced && link.owns(record))
  return sinceLastAgreed(link, documentTables[field].table, { held, begin })
}

/** Takes the rows that are new here or would change a record, as far as the few columns of `listed` tell. Or raises. */
async function takeChanges<Field extends PulledField>(
  link: SyncLink,
  field: Field,
  listed: PulledRows,
  rule: MergeRule<ListRecord<Field>>,
  asKnownHere = (row: PlainRecord) => row,
): Promise<void> {
  if (listed.error) throw listed.error
  const { normalize } = collections[field]
  const known = new Map(listOf(field).map((record) => [record.id, record]))
  const isNews = (row: PlainRecord) => {
    const local = known.get(toTrimmedText(row.id))
    return !local || rule(local, normalize({ ...row, createdAt: local.createdAt, synced: true }, link.storeId))
  }
  for (const news of inChunks(listed.rows.filter(isNews), IDS_A_REQUEST)) {
    const filters = { id: inFilter(news.map(({ id }) => id)) }
    const pulled = await readPages(link, documentTables[field].table, { filters })
    if (pulled.error) throw pulled.error
    await mergeRows(link, field, { ...pulled, rows: pulled.rows.map(asKnownHere) }, rule)
  }
}

/** Adds what is new, and stores what the rule makes of a known record. */
async function mergeRows<Field extends PulledField>(
  link: SyncLink,
  field: Field,
  { rows, isMirror }: PulledRows,
  rule: MergeRule<ListRecord<Field>>,
): Promise<void> {
  const { normalize } = collections[field]
  const mergeInto = (local: ListRecord<Field> | undefined, pulled: ListRecord<Field>) => {
    const merged = local ? rule(local, pulled) : pulled
    // That the mirror has a record doesn't tell the primary of it.
    const isStillUnsent = isMirror && local && !local.synced
    return merged && isStillUnsent ? { ...merged, synced: false, cloudSynced: true } : merged
  }
  const listed = new Map(listOf(field).map((record) => [record.id, record]))
  const news = rows
    .filter(({ id }) => id)
    .map((row) => normalize({ ...row, synced: true }, link.storeId))
    .filter((pulled) => mergeInto(listed.get(pulled.id), pulled))
  if (news.length === 0) return

  await link.write([field], async (stored) => {
    const merged = news.map(async (pulled) => {
      const local = await stored.get(field, pulled.id)
      // What is stored but not listed, such as a debt from before a logout, comes back into the list by this write.
      return mergeInto(local, pulled) ?? local ?? pulled
    })
    return { [field]: await Promise.all(merged) }
  })
  listOf(field).sort((a, b) => b.createdAt.localeCompare(a.createdAt))
}

import {
  calculateKasbonBalance,
  inChunks,
  isClaimSettled,
  normalizeLpbRecord,
  type PlainRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { collections, type ListRecord } from '../../store/disk/collections.js'
import { pos } from '../../store/state/pos.js'
import { inFilter } from '../connection/rest_request.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { listOf } from '../pending/unsent.js'
import { claimSteps } from '../push/later_steps.js'
import { isCopyOfReceipt, mergePayment, mergeReceipt, takeNewer } from './merge_rules.js'
import { type PagedQuery, type PulledRows, readPages } from './read_pages.js'

type PulledField = 'lpbRecords' | 'attendance' | 'kasbonRecords' | 'kasbonPayments'
type MergeRule<Item> = (local: Item, pulled: Item) => Item | undefined

const IDS_A_REQUEST = 100
const NEWEST: PagedQuery = { order: 'created_at.desc', pageSize: 200, pageLimit: 1 }

export async function pullReceiptsFromCloud(link: SyncLink): Promise<void> {
  const pulled = await readPages(link, 'lpb_records', NEWEST)
  const rowIds = new Set(pulled.rows.map(({ id }) => id))
  const ownIds = new Set<unknown>(pos.lpbRecords.map(({ id }) => id))
  // An invoice that was entered again after its void has a row of its own, and is no copy of the voided one.
  const withoutRow = pos.lpbRecords.filter(({ id, synced }) => synced && !rowIds.has(id))
  const asKnownHere = (row: PlainRecord) => {
    const receipt = normalizeLpbRecord(row)
    const known = withoutRow.find((local) => isCopyOfReceipt(local, receipt))
    return ownIds.has(row.id) ? row : { ...row, id: known?.id ?? row.id }
  }
  await mergeRows(link, 'lpbRecords', { ...pulled, rows: pulled.rows.map(asKnownHere) }, mergeReceipt)
}

export async function pullAttendanceFromCloud(link: SyncLink): Promise<void> {
  await mergeRows(link, 'attendance', await readPages(link, 'attendance', NEWEST), takeNewer)
}

export async function pullKasbonFromCloud(link: SyncLink): Promise<void> {
  await mergeRows(link, 'kasbonRecords', await readPages(link, 'kasbon_records'), takeNewer)
  await mergeRows(link, 'kasbonPayments', await readPages(link, 'kasbon_payments'), mergePayment)
  await settlePaidDebts(link)
}

/** Older claims don't say whose they are, so two tills may have one. Its goods or its money must come once. */
export async function pullSettledClaims(link: SyncLink): Promise<void> {
  const open = pos.supplierReturns.filter((claim) => claim.synced && !isClaimSettled(claim)).map(({ id }) => id)
  for (const ids of inChunks(open, IDS_A_REQUEST)) {
    const { rows } = await readPages(link, 'supplier_returns', {
      filters: { id: inFilter(ids), status: 'neq.PENDING' },
    })
    if (rows.length === 0) continue
    await link.write(['supplierReturns'], async (stored) => {
      const claims = await stored.getMany(
        'supplierReturns',
        rows.map(({ id }) => toTrimmedText(id)),
      )
      const settled = rows.flatMap((row) => {
        const claim = claims.get(toTrimmedText(row.id))
        const steps = claim && claimSteps.missedBy(claim, row)
        return steps ? [{ ...claim, ...steps }] : []
      })
      return { supplierReturns: settled }
    })
  }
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

/*
 * Restores the store's records from the cloud into the device's lists. All rows are read first,
 * page by page, and planRestore then turns them and the current pos into new lists that
 * writeRestore saves in one go. Both happen within one catalogue turn. A refusal on the way
 * becomes an error, while a kind that came incompletely is only named in the result, so that the
 * caller can tell the user.
 */
import { formatLocalIsoDate, resolveActiveTerminalSlot } from '../../domain/index.js'
import { collections, type DocumentField } from '../../store/disk/collections.js'
import type { Refusal } from '../../store/disk/writing/write_records.js'
import { activeProducts } from '../../store/state/active_products.js'
import { pos } from '../../store/state/pos.js'
import { supabaseClient } from '../../sync/connection/rest_client.js'
import { syncRepository } from '../../sync/cycle/sync_repository.js'
import { hasPendingSyncChanges } from '../../sync/pending/pending_changes.js'
import { pullStoreCatalogAndLpbFromCloud } from '../../sync/pull/catalog_pull.js'
import { ownFields, ownRecords, ownRows } from '../../sync/pull/missing_records.js'
import { DOCUMENTS_A_PAGE, type PagedQuery, type PulledRows, readPages } from '../../sync/pull/read_pages.js'
import { documentTables } from '../../sync/push/document_tables.js'
import { isMissingTableError } from '../../sync/rows/backend_errors.js'
import { takeCatalogTurn } from '../../sync/stock/catalog_turn.js'
import { matchRows } from '../../sync/stock/row_matching.js'
import {
  areAllRows,
  restoreDocuments,
  restoreEmployees,
  restoreMembers,
  restoreProducts,
  restoreSales,
} from './cloud_rules.js'
import { type Restore, writeRestore } from './restore_write.js'

export const UNSENT_CHANGES =
  '⚠️ Masih ada transaksi/mutasi lokal yang belum tersinkron ke cloud. Sinkronkan dulu sebelum Restore Cloud agar data tidak tertimpa.'

const MOST_PAGES = 100
/**
 * Stands in for a read that wasn't made. It has no error, isn't cut off and claims a token, so it
 * never counts as failed.
 */
const NOT_ASKED: PulledRows = { rows: [], error: null, truncated: false, isMirror: false, hadToken: true }

/** A value for each kind of record, under the name that the toasts call it by. */
type Kinds<Value> = Record<'produk' | 'karyawan' | 'member' | 'transaksi', Value>

interface Pulled {
  kinds: Kinds<PulledRows>
  /** What else this till has sent. Without the refunds, a restored sale could be refunded again. */
  documents: ReadonlyMap<DocumentField, PulledRows>
}

type Progress = (percent: number, status: string) => void

export interface CloudRestoreResult {
  counts: Kinds<number>
  /** The kinds that didn't come, or not in full. The device has kept its own records of them. */
  failed: string[]
}

export function hasUnsentChanges(): boolean {
  return syncRepository.getPendingChangesCount() > 0 || hasPendingSyncChanges()
}

/** Reads everything first and then writes it at once. Without `days`, no sales. Rejects when nothing was written. */
export async function restoreFromCloud(
  storeId: string,
  days: number | undefined,
  tell: Progress,
): Promise<CloudRestoreResult> {
  // For 30 days on 10 November this is 11 October.
  const since = days === undefined ? '' : daysAgo(days)
  // In one turn, so that no reconciliation moves the stock between the reading and the writing.
  const { kinds, documents } = await takeCatalogTurn(async () => {
    const rows = await readRows(storeId, since, tell)
    // The plan is made only when writeRestore calls for it, so it works on pos as it is after the
    // download and not before.
    const saved = await writeRestore((rowIds) => planRestore(rows, { storeId, since, rowIds }))
    // Covers planRestore's own refusal too, which the dialog shows through its catch.
    if (!saved.success) throw new Error(saved.error)
    return rows
  })
  if (since) await pullStoreCatalogAndLpbFromCloud(supabaseClient, storeId)

  // Only an explicit false takes a row out; one without is_active counts as active.
  const activeRows = ({ rows }: PulledRows) => rows.filter((row) => row.is_active !== false).length
  // With a range, the catalogue has been pulled once more, so the products are counted in the
  // device's list. Without one, the rows that came are counted.
  const counts = {
    produk: since ? activeProducts().length : activeRows(kinds.produk),
    karyawan: kinds.karyawan.rows.length,
    member: activeRows(kinds.member),
    transaksi: kinds.transaksi.rows.length,
  }
  // Without the store's token the backend answers that there are no rows.
  const pulled = [
    ...Object.entries(kinds),
    ...[...documents].map(([field, rows]) => [collections[field].label, rows] as const),
  ]
  // An empty answer alone is no failure: a store may have no members. An error, a list cut off at
  // the page limit or a missing token is one.
  const failed = pulled.filter(([, { error, truncated, hadToken }]) => error || truncated || !hadToken)
  return { counts, failed: failed.map(([kind]) => kind) }
}

async function readRows(storeId: string, since: string, tell: Progress): Promise<Pulled> {
  const read = (table: string, query: PagedQuery = {}) =>
    readPages({ client: supabaseClient, storeId }, table, { ...query, pageLimit: MOST_PAGES })
  tell(20, '1/4 Mengambil seluruh produk & sisa stok fisik...')
  const produk = await read('products')
  tell(40, '2/5 Mengambil database member & poin loyalitas...')
  const member = await read('members')
  tell(55, '3/5 Mengambil data karyawan toko dari cloud...')
  const karyawan = await read('employees', { order: 'nik.asc' })
  tell(70, '4/5 Mengambil arsip transaksi...')
  const documents = new Map<DocumentField, PulledRows>()
  // Without a start date the other documents are skipped along with the sales, and the empty map
  // leaves the device's lists of them as they are.
  if (!since) return { kinds: { produk, karyawan, member, transaksi: NOT_ASKED }, documents }
  const recent = { filters: { date: `gte.${since}` }, order: 'date.desc,id.desc', pageSize: DOCUMENTS_A_PAGE }
  const transaksi = await read('transactions', recent)
  documents.set('returns', await read(documentTables.returns.table, recent))
  for (const field of ownFields) {
    // These two were read above for the chosen days. The others have their own query from ownRows
    // and don't follow the range.
    if (field === 'transactions' || field === 'returns') continue
    const pulled = await read(documentTables[field].table, ownRows(field))
    // An older backend lacks some of the tables.
    const isMissing = pulled.error && isMissingTableError(pulled.error)
    // A missing table counts as not asked, so it doesn't turn up among the failures. Other errors
    // stay in the result.
    documents.set(field, isMissing ? NOT_ASKED : { ...pulled, rows: ownRecords(field, pulled.rows) })
  }
  return { kinds: { produk, karyawan, member, transaksi }, documents }
}

/**
 * Works out the new lists without saving them. There is no await in it, so no sale can slip in
 * between the check for unsent changes and the finished lists.
 */
function planRestore(
  { kinds: { produk, member, karyawan, transaksi }, documents }: Pulled,
  { storeId, since, rowIds }: { storeId: string; since: string; rowIds: Map<string, string> },
): Restore | Refusal {
  // Asked again: something may have been saved while the rows were on their way.
  if (hasUnsentChanges()) return { error: UNSENT_CHANGES }
  const { products } = pos
  const scopedId = (id: string) => pos.ensureStoreScopedId(id, 'PRD', storeId)
  const matches = matchRows(produk.rows, areAllRows(produk), {
    products,
    agreement: { rowIds, masters: new Map() },
    scopedId,
  })
  // Notes in writeRestore's own map which backend row belongs to a product whose ID differs there.
  // Equal IDs need no entry.
  for (const { id, rowId } of matches) if (id !== rowId) rowIds.set(id, rowId)
  const slot = resolveActiveTerminalSlot(pos)
  // A kind without rows adds no key here, so an empty or failed answer can't replace the device's
  // list with an empty one. The documents do go through restoreDocuments even without rows.
  const lists = {
    ...(matches.length > 0 && { products: restoreProducts(products, matches, produk, storeId) }),
    ...(member.rows.length > 0 && { members: restoreMembers(pos.members, member, storeId) }),
    ...(karyawan.rows.length > 0 && { employees: restoreEmployees(pos.employees, karyawan, storeId) }),
    ...(transaksi.rows.length > 0 && {
      transactions: restoreSales(pos.transactions, transaksi, { storeId, slot, since }),
    }),
    ...Object.fromEntries([...documents].map(([field, { rows }]) => [field, restoreDocuments(field, rows, storeId)])),
  }
  return { lists, storeId, replacesStock: true }
}

function daysAgo(days: number): string {
  const day = new Date()
  // setDate carries over into earlier months by itself: day 10 less 30 is day -20, which lands in
  // the month before.
  day.setDate(day.getDate() - days)
  return formatLocalIsoDate(day)
}

import { formatLocalIsoDate, resolveActiveTerminalSlot } from '../../domain/index.js'
import type { Refusal } from '../../store/disk/writing/write_records.js'
import { activeProducts } from '../../store/state/active_products.js'
import { pos } from '../../store/state/pos.js'
import { supabaseClient } from '../../sync/connection/rest_client.js'
import { syncRepository } from '../../sync/cycle/sync_repository.js'
import { hasPendingSyncChanges } from '../../sync/pending/pending_changes.js'
import { pullStoreCatalogAndLpbFromCloud } from '../../sync/pull/catalog_pull.js'
import { type PagedQuery, type PulledRows, readPages } from '../../sync/pull/read_pages.js'
import { takeCatalogTurn } from '../../sync/stock/catalog_turn.js'
import { matchRows } from '../../sync/stock/row_matching.js'
import {
  areAllRows,
  restoreEmployees,
  restoreMembers,
  restoreProducts,
  restoreReturns,
  restoreSales,
} from './cloud_rules.js'
import { type Restore, writeRestore } from './restore_write.js'

export const UNSENT_CHANGES =
  '⚠️ Masih ada transaksi/mutasi lokal yang belum tersinkron ke cloud. Sinkronkan dulu sebelum Restore Cloud agar data tidak tertimpa.'

const MOST_PAGES = 100
const NOT_ASKED: PulledRows = { rows: [], error: null, truncated: false, isMirror: false, hadToken: true }

/** A value for each kind of record, under the name that the toasts call it by. */
type Kinds<Value> = Record<'produk' | 'karyawan' | 'member' | 'transaksi', Value>

/** Without its refunds, a restored sale could be refunded again. */
type Pulled = Kinds<PulledRows> & { retur: PulledRows }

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
  const since = days === undefined ? '' : daysAgo(days)
  // In one turn, so that no reconciliation moves the stock between the reading and the writing.
  const pulled = await takeCatalogTurn(async () => {
    const kinds = await readKinds(storeId, since, tell)
    const saved = await writeRestore((rowIds) => planRestore(kinds, { storeId, since, rowIds }))
    if (!saved.success) throw new Error(saved.error)
    return kinds
  })
  if (since) await pullStoreCatalogAndLpbFromCloud(supabaseClient, storeId)

  const activeRows = ({ rows }: PulledRows) => rows.filter((row) => row.is_active !== false).length
  const counts = {
    produk: since ? activeProducts().length : activeRows(pulled.produk),
    karyawan: pulled.karyawan.rows.length,
    member: activeRows(pulled.member),
    transaksi: pulled.transaksi.rows.length,
  }
  // Without the store's token the backend answers that there are no rows.
  const failed = Object.entries(pulled).filter(([, { error, truncated, hadToken }]) => error || truncated || !hadToken)
  return { counts, failed: failed.map(([kind]) => kind) }
}

async function readKinds(storeId: string, since: string, tell: Progress): Promise<Pulled> {
  const read = (table: string, query: PagedQuery = {}) =>
    readPages({ client: supabaseClient, storeId }, table, { ...query, pageLimit: MOST_PAGES })
  tell(20, '1/4 Mengambil seluruh produk & sisa stok fisik...')
  const produk = await read('products')
  tell(40, '2/5 Mengambil database member & poin loyalitas...')
  const member = await read('members')
  tell(55, '3/5 Mengambil data karyawan toko dari cloud...')
  const karyawan = await read('employees', { order: 'nik.asc' })
  tell(70, '4/5 Mengambil arsip transaksi...')
  if (!since) return { produk, karyawan, member, transaksi: NOT_ASKED, retur: NOT_ASKED }
  const recent = { filters: { date: `gte.${since}` }, order: 'date.desc,id.desc' }
  const transaksi = await read('transactions', recent)
  return { produk, karyawan, member, transaksi, retur: await read('returns', recent) }
}

function planRestore(
  { produk, member, karyawan, transaksi, retur }: Pulled,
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
  for (const { id, rowId } of matches) if (id !== rowId) rowIds.set(id, rowId)
  const slot = resolveActiveTerminalSlot(pos)
  const lists = {
    ...(matches.length > 0 && { products: restoreProducts(products, matches, produk, storeId) }),
    ...(member.rows.length > 0 && { members: restoreMembers(pos.members, member, storeId) }),
    ...(karyawan.rows.length > 0 && { employees: restoreEmployees(pos.employees, karyawan, storeId) }),
    ...(transaksi.rows.length > 0 && {
      transactions: restoreSales(pos.transactions, transaksi, { storeId, slot, since }),
    }),
    ...(retur.rows.length > 0 && { returns: restoreReturns(pos.returns, retur, storeId) }),
  }
  return { lists, storeId, replacesStock: true }
}

function daysAgo(days: number): string {
  const day = new Date()
  day.setDate(day.getDate() - days)
  return formatLocalIsoDate(day)
}

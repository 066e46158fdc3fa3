import { formatRupiah } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { hasPendingSyncChanges, listStockDeltaProductNames } from './pending_changes.js'
import { listPendingItems, type PendingSyncItem } from './pending_items.js'
import { areProductsDirty, type DocumentField } from './unsent.js'

const LISTED_ITEMS = 8
const NAMED_PRODUCTS = 3

export type PendingSyncDetails = ReturnType<typeof getPendingSyncDetails>

/** What the device has still to send, counted and in words. */
export function getPendingSyncDetails(storeId?: string) {
  const hasPending = hasPendingSyncChanges(storeId)
  const movedProducts = listStockDeltaProductNames(storeId)
  const dirtyFlags = [
    areProductsDirty() && 'Master Produk',
    pos._membersDirty && 'Data Member',
    pos._employeesDirty && 'Data Karyawan',
    pos._settingsDirty && 'Pengaturan Toko',
    movedProducts.length > 0 && `Delta Stok (${movedProducts.length} produk)`,
  ].filter((label) => label !== false)
  const items = listPendingItems()
  return {
    hasPending,
    transactionsCount: countOf('transactions'),
    mutationsCount: countOf('mutations'),
    returnsCount: countOf('returns'),
    klerkCount: countOf('klerkHistory'),
    lpbCount: countOf('lpbRecords'),
    wasteCount: countOf('wasteRecords'),
    expensesCount: countOf('expenses'),
    cashDropsCount: countOf('cashDrops'),
    attendanceCount: countOf('attendance'),
    supplierReturnsCount: countOf('supplierReturns'),
    repackCount: countOf('repackLogs'),
    dirtyFlags,
    items,
    detailLines: [...itemLines(items), ...masterDataLines(dirtyFlags, movedProducts)],
    summaryText: countedDocuments() || summaryWithoutDocuments(dirtyFlags, hasPending),
  }
}

const COUNT_LABELS: readonly [DocumentField, string][] = [
  ['transactions', 'Transaksi Kasir'],
  ['mutations', 'Mutasi Stok'],
  ['returns', 'Retur Penjualan'],
  ['klerkHistory', 'Tutup Shift (Klerk)'],
  ['lpbRecords', 'Faktur LPB'],
  ['wasteRecords', 'Data Waste'],
  ['expenses', 'Pengeluaran'],
  ['cashDrops', 'Cash Drop'],
  ['attendance', 'Absensi'],
  ['supplierReturns', 'Retur Supplier'],
  ['repackLogs', 'Log Repack'],
]

function countOf(field: DocumentField): number {
  return pos.unsentKeys(field).size
}

function countedDocuments(): string {
  return COUNT_LABELS.flatMap(([field, label]) => (countOf(field) > 0 ? `${countOf(field)} ${label}` : [])).join(', ')
}

function summaryWithoutDocuments(dirtyFlags: readonly string[], hasPending: boolean): string {
  if (dirtyFlags.length > 0) return `Pembaruan lokal: ${dirtyFlags.join(', ')}`
  return hasPending ? 'Pembaruan master data / stok offline' : 'Semua data tersinkron'
}

function itemLines(items: readonly PendingSyncItem[]): string[] {
  const lines = items.slice(0, LISTED_ITEMS).map(({ category, id, cashierName, cashierNik, amount = 0, detail }) => {
    const person = cashierNik === '-' ? cashierName : `${cashierName} (NIK: ${cashierNik})`
    return [`${category} ${id}`, person, amount > 0 && formatRupiah(amount), detail].filter(Boolean).join(' · ')
  })
  return items.length > lines.length ? [...lines, `... dan ${items.length - lines.length} dokumen lainnya`] : lines
}

function masterDataLines(dirtyFlags: readonly string[], movedProducts: readonly string[]): string[] {
  if (dirtyFlags.length === 0) return []
  const names =
    movedProducts.length > NAMED_PRODUCTS ? [...movedProducts.slice(0, NAMED_PRODUCTS), '...'] : movedProducts
  return [`Perubahan lokal belum terkirim: ${dirtyFlags.join(', ')}${names.length > 0 ? ` [${names.join(', ')}]` : ''}`]
}

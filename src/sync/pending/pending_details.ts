/*
 * Turns the unsent state into what a person can read: counts for each kind, a one-line summary and
 * a list of detail lines. The counts and the items are both taken from the documents' unsent
 * marks, while master data and moved stock share one list of labels. The summary names documents
 * first and falls back to those labels only when no document is unsent.
 */
import { formatRupiah } from '../../domain/index.js'
import {
  collections,
  type DirtyFlag,
  type DocumentField,
  isDocumentField,
  dirtyFlags as listedFlags,
} from '../../store/disk/collections.js'
import { pos } from '../../store/state/pos.js'
import { hasPendingSyncChanges, listStockDeltaProductNames } from './pending_changes.js'
import { listPendingItems, type PendingSyncItem } from './pending_items.js'
import { areProductsDirty } from './unsent.js'

const LISTED_ITEMS = 8
const NAMED_PRODUCTS = 3

/**
 * Derived from the function, so a field added to its result is part of the type at once.
 */
export type PendingSyncDetails = ReturnType<typeof getPendingSyncDetails>

/** What the device has still to send, counted and in words. */
export function getPendingSyncDetails(storeId?: string) {
  const hasPending = hasPendingSyncChanges(storeId)
  const movedProducts = listStockDeltaProductNames(storeId)
  const dirtyFlags = listedFlags.filter(isShownDirty).map((flag) => MASTER_DATA[flag])
  // Moved stock has no flag of its own here, so it joins the labels as text. This also makes sure
  // that the labels are not empty whenever there are product names to show.
  if (movedProducts.length > 0) dirtyFlags.push(`Delta Stok (${movedProducts.length} produk)`)
  const items = listPendingItems()
  const counts = countUnsent()
  return {
    hasPending,
    transactionsCount: counts.transactions,
    mutationsCount: counts.mutations,
    returnsCount: counts.returns,
    klerkCount: counts.klerkHistory,
    lpbCount: counts.lpbRecords,
    wasteCount: counts.wasteRecords,
    expensesCount: counts.expenses,
    cashDropsCount: counts.cashDrops,
    attendanceCount: counts.attendance,
    supplierReturnsCount: counts.supplierReturns,
    repackCount: counts.repackLogs,
    dirtyFlags,
    items,
    detailLines: [...itemLines(items), ...masterDataLines(dirtyFlags, movedProducts)],
    summaryText: inWords(counts) || summaryWithoutDocuments(dirtyFlags, hasPending),
  }
}

const MASTER_DATA: Record<DirtyFlag, string> = {
  _productsDirty: 'Master Produk',
  _membersDirty: 'Data Member',
  _employeesDirty: 'Data Karyawan',
  _settingsDirty: 'Pengaturan Toko',
}

/**
 * Products also count as dirty when a single one of them is unsent, even with the flag down. For
 * the other lists the flag in memory decides.
 */
function isShownDirty(flag: DirtyFlag): boolean {
  return flag === '_productsDirty' ? areProductsDirty() : pos[flag]
}

type Counts = Record<DocumentField, number>

/** In the order in which people are told. */
function countUnsent(): Counts {
  // The size of the set of unsent keys is enough, so no list is searched for a count.
  const countOf = (field: DocumentField) => pos.unsentKeys(field).size
  return {
    transactions: countOf('transactions'),
    mutations: countOf('mutations'),
    returns: countOf('returns'),
    klerkHistory: countOf('klerkHistory'),
    lpbRecords: countOf('lpbRecords'),
    wasteRecords: countOf('wasteRecords'),
    expenses: countOf('expenses'),
    cashDrops: countOf('cashDrops'),
    attendance: countOf('attendance'),
    supplierReturns: countOf('supplierReturns'),
    repackLogs: countOf('repackLogs'),
    kasbonRecords: countOf('kasbonRecords'),
    kasbonPayments: countOf('kasbonPayments'),
  }
}

function inWords(counts: Counts): string {
  // Kinds with nothing unsent are left out. With all counts at zero the text is empty, which sends
  // the caller on to the summary without documents.
  const told = Object.entries(counts).flatMap(([field, count]) =>
    count > 0 && isDocumentField(field) ? `${count} ${collections[field].label}` : [],
  )
  return told.join(', ')
}

function summaryWithoutDocuments(dirtyFlags: readonly string[], hasPending: boolean): string {
  if (dirtyFlags.length > 0) return `Pembaruan lokal: ${dirtyFlags.join(', ')}`
  // Something can be pending without a label, such as the kasbon flag, which has no entry in the
  // master data names. The general wording covers that case.
  return hasPending ? 'Pembaruan master data / stok offline' : 'Semua data tersinkron'
}

function itemLines(items: readonly PendingSyncItem[]): string[] {
  const lines = items.slice(0, LISTED_ITEMS).map(({ category, id, cashierName, cashierNik, amount = 0, detail }) => {
    // A dash stands for an unknown NIK and is not shown.
    const person = cashierNik === '-' ? cashierName : `${cashierName} (NIK: ${cashierNik})`
    // Empty parts fall away with their separator: a sale of 12500 reads "Transaksi T1 · sari (NIK:
    // 1001) · Rp 12.500", and a mutation without an amount goes straight from the person to the
    // product.
    return [`${category} ${id}`, person, amount > 0 && formatRupiah(amount), detail].filter(Boolean).join(' · ')
  })
  return items.length > lines.length ? [...lines, `... dan ${items.length - lines.length} dokumen lainnya`] : lines
}

function masterDataLines(dirtyFlags: readonly string[], movedProducts: readonly string[]): string[] {
  if (dirtyFlags.length === 0) return []
  // Four moved products give three names and "...", while three are named in full. The full number
  // stands in the label.
  const names =
    movedProducts.length > NAMED_PRODUCTS ? [...movedProducts.slice(0, NAMED_PRODUCTS), '...'] : movedProducts
  return [`Perubahan lokal belum terkirim: ${dirtyFlags.join(', ')}${names.length > 0 ? ` [${names.join(', ')}]` : ''}`]
}

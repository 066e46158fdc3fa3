import {
  dedupeById,
  fieldsOf,
  isCashDropMutation,
  isExpenseMutation,
  isKasbonMutation,
  isPlainObject,
  type LpbRecord,
  mergeAttendanceRecords,
  normalizeProductRecord,
  normalizeTransactionRecord,
  type PlainRecord,
  type ProductRecord,
  parseRecordList,
  type TransactionRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { collections } from '../../store/disk/collections.js'
import { DEMO_MBR_IDS } from '../../store/state/repairs/legacy_demo.js'
import { isTally } from '../../sync/rows/product_rows.js'
import { timeOf } from '../../sync/rows/row_context.js'
import { type DashboardLists, emptyLists } from '../data/state.js'
import { deduplicateOwnerProducts } from './product_list.js'

/* How the rows of any source become the dashboard's lists, and how two sources are joined. */

export type ListName = keyof DashboardLists
export type Item<Name extends ListName> = DashboardLists[Name][number]
export type Lists = { [Name in ListName]: Item<Name>[] }

/**
 * No day orders them. What was deleted here is just missing at the primary, and a mirror that is months behind would
 * bring it back.
 */
export const MASTER_LISTS: readonly ListName[] = ['products', 'members']

export const LIST_NAMES = Object.keys(emptyLists()).filter((name): name is ListName => name in collections)

/** A reader answers nothing for a row that the page doesn't show. */
const READERS: { readonly [Name in ListName]: (row: PlainRecord, storeId: string) => Item<Name> | null } = {
  transactions: normalizeOwnerTransaction,
  products: normalizeOwnerProduct,
  mutations: (row, storeId) =>
    isExpenseMutation(row) || isCashDropMutation(row) || isKasbonMutation(row)
      ? null
      : collections.mutations.normalize(row, storeId),
  members(row, storeId) {
    const member = collections.members.normalize(row, storeId)
    return member.isActive && !DEMO_MBR_IDS.has(member.id) ? member : null
  },
  returns: collections.returns.normalize,
  lpbRecords: collections.lpbRecords.normalize,
  repackLogs: collections.repackLogs.normalize,
  klerkHistory: collections.klerkHistory.normalize,
  wasteRecords: collections.wasteRecords.normalize,
  expenses: collections.expenses.normalize,
  kasbonRecords: collections.kasbonRecords.normalize,
  kasbonPayments: collections.kasbonPayments.normalize,
  supplierReturns: collections.supplierReturns.normalize,
  attendance: collections.attendance.normalize,
}

const JOINS: { readonly [Name in ListName]?: (first: Item<Name>[], second: Item<Name>[]) => Item<Name>[] } = {
  // Copies, since gaps are filled in place and the sources are joined again at the next load.
  products: (first, second) => deduplicateOwnerProducts(dedupeById([...first, ...second]).map((each) => ({ ...each }))),
  lpbRecords(first, second) {
    const keyOf = ({ id, invoiceNo }: LpbRecord) => id || invoiceNo
    const known = new Set(first.map(keyOf))
    return [...first, ...second.filter((receipt) => !known.has(keyOf(receipt)))]
  },
  attendance: mergeAttendanceRecords,
}

export function readRecords<Name extends ListName>(name: Name, rows: readonly PlainRecord[], storeId: string) {
  return rows.map((row) => READERS[name](row, storeId)).filter((record): record is Item<Name> => record !== null)
}

/** Of two copies of a record the first counts; of two attendance entries, the newer. */
export function joinList<Name extends ListName>(name: Name, first: Item<Name>[], second: Item<Name>[]): Item<Name>[] {
  return JOINS[name]?.(first, second) ?? dedupeById([...first, ...second])
}

/** As the primary gives a whole table. Rows that are asked for by their ids come in any order. */
export function newestFirst<Name extends ListName>(name: Name, records: Item<Name>[]): Item<Name>[] {
  // Attendance has an order of its own.
  if (MASTER_LISTS.includes(name) || name === 'attendance') return records
  const madeAt = new Map(records.map((record) => [record, timeOf(fieldsOf(record).createdAt)]))
  return records.toSorted((a, b) => (madeAt.get(b) ?? 0) - (madeAt.get(a) ?? 0))
}

export function buildLists(listOf: <Name extends ListName>(name: Name) => Item<Name>[]): Lists {
  const lists = emptyLists()
  for (const name of LIST_NAMES) Object.assign(lists, { [name]: listOf(name) })
  return lists
}

export function normalizeOwnerTransaction(row: unknown, storeId: string): TransactionRecord {
  const sale = fieldsOf(row)
  const hasItemsAsText = typeof sale.items === 'string'
  return normalizeTransactionRecord(hasItemsAsText ? { ...sale, items: parseRecordList(sale.items) } : sale, storeId)
}

export function normalizeOwnerProduct(row: unknown, storeId: string): ProductRecord | null {
  if (!isPlainObject(row) || isInactive(row) || isTally(row)) return null
  const [id, name] = [toTrimmedText(row.id), toTrimmedText(row.name)]
  return id || name ? normalizeProductRecord({ ...row, id: id || name, name: name || id }, storeId) : null
}

export function isInactive(product: PlainRecord): boolean {
  return product.isActive === false || product.is_active === false
}

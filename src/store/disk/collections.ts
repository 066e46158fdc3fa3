import {
  dedupeById,
  mergeAttendanceRecords,
  mergeCashDropRecords,
  normalizeAttendanceRecord,
  normalizeCashDropRecord,
  normalizeDetailedSale,
  normalizeEmployeeRecord,
  normalizeExpenseRecord,
  normalizeKasbonPaymentRecord,
  normalizeKasbonRecord,
  normalizeKlerkRecord,
  normalizeLpbRecord,
  normalizeMemberRecord,
  normalizeProductRecord,
  normalizeRepackRecord,
  normalizeReturnRecord,
  normalizeStockMutationRecord,
  normalizeSupplierReturnRecord,
  normalizeWasteRecord,
  STORAGE_KEYS,
  toPlainRecord,
} from '../../domain/index.js'
import { mergeSaleCopies, newestFirst, preferMirrored } from './merge_rules.js'
import type { StoreRecords } from './schema.js'

/** The lists of `pos` and the object store behind each. */
interface ListStores {
  products: 'products'
  transactions: 'transactions'
  mutations: 'mutations'
  klerkHistory: 'klerk'
  returns: 'returns'
  lpbRecords: 'lpb_records'
  wasteRecords: 'waste_records'
  supplierReturns: 'supplier_returns'
  repackLogs: 'repack_logs'
  cashDrops: 'cashdrops'
  expenses: 'expenses'
  holdCarts: 'hold_carts'
  members: 'members'
  employees: 'employees'
  attendance: 'attendance'
  kasbonRecords: 'kasbon_records'
  kasbonPayments: 'kasbon_payments'
}

export type ListField = keyof ListStores
export type ListRecord<Field extends ListField> = StoreRecords[ListStores[Field]]
export type PosLists = { [Field in ListField]: ListRecord<Field>[] }

export interface Collection<Field extends ListField> {
  readonly store: ListStores[Field]
  /** What people call its records, after their number. */
  readonly label: string
  /** A document is unsent by its own flag, master data by the flag of its list. */
  readonly sentAs: 'document' | 'master data' | 'nothing'
  /** Which backup files hold the list. A full restore empties what every file has, and this one lacks. */
  readonly backup: 'every file' | 'later files' | 'none'
  /** The keys of the mirror; those after the first are of older versions. */
  readonly keys: readonly string[]
  /** How many records the mirror keeps beside the unsent ones; 0 keeps all. Its length is bounded too. */
  readonly cap: number
  normalize(row: unknown, storeId?: unknown): ListRecord<Field>
  /** What the page starts with, from its mirror and from the object store. */
  merge(mirrored: ListRecord<Field>[], stored: ListRecord<Field>[]): ListRecord<Field>[]
  /** Other stores of this device keep their records in the object store; a wipe removes the mirror only. */
  readonly sharedByStores?: true
  /** New records go to the end. The other lists are histories, and newest first. */
  readonly growsAtEnd?: true
  /** The flag of `pos` that a local change sets. */
  readonly dirtyFlag?: DirtyFlag | '_kasbonDirty'
}

type Collections = { readonly [Field in ListField]: Collection<Field> }

/** Every persisted list: saving, loading, merging, sending, backups and wiping all read this table, backups in its order. */
const table = {
  products: {
    store: 'products',
    label: 'Produk',
    sentAs: 'master data',
    backup: 'every file',
    keys: [STORAGE_KEYS.PRODUCTS],
    // A small shop's whole catalogue. Writing a large one would hold the page at every sale.
    cap: 500,
    normalize: normalizeProductRecord,
    growsAtEnd: true,
    dirtyFlag: '_productsDirty',
    // The mirror may be cut short by a full store, and its stock may be old.
    merge: (mirrored, stored) =>
      dedupeById(stored.length > 0 ? [...stored, ...mirrored.filter(({ synced }) => synced === false)] : mirrored),
  },
  transactions: {
    store: 'transactions',
    label: 'Transaksi Kasir',
    sentAs: 'document',
    backup: 'every file',
    keys: [STORAGE_KEYS.TRANSACTIONS],
    cap: 120,
    normalize: normalizeDetailedSale,
    merge: newestFirst((mirrored, stored) => dedupeById([...mirrored, ...stored], mergeSaleCopies)),
  },
  mutations: {
    store: 'mutations',
    label: 'Mutasi Stok',
    sentAs: 'document',
    backup: 'every file',
    keys: [STORAGE_KEYS.MUTATIONS],
    cap: 200,
    normalize: normalizeStockMutationRecord,
    merge: newestFirst(preferMirrored),
  },
  members: {
    store: 'members',
    label: 'Member',
    sentAs: 'master data',
    backup: 'every file',
    keys: [STORAGE_KEYS.MEMBERS],
    cap: 0,
    normalize: normalizeMemberRecord,
    growsAtEnd: true,
    dirtyFlag: '_membersDirty',
    merge: preferMirrored,
  },
  employees: {
    store: 'employees',
    label: 'Karyawan',
    sentAs: 'master data',
    backup: 'every file',
    keys: [STORAGE_KEYS.EMPLOYEES],
    cap: 0,
    normalize: normalizeEmployeeRecord,
    growsAtEnd: true,
    dirtyFlag: '_employeesDirty',
    merge: preferMirrored,
  },
  lpbRecords: {
    store: 'lpb_records',
    label: 'Faktur LPB',
    sentAs: 'document',
    backup: 'every file',
    keys: [STORAGE_KEYS.LPB_RECORDS],
    cap: 100,
    normalize: normalizeLpbRecord,
    merge: newestFirst(preferMirrored),
  },
  returns: {
    store: 'returns',
    label: 'Retur Penjualan',
    sentAs: 'document',
    backup: 'every file',
    keys: [STORAGE_KEYS.RETURNS],
    cap: 100,
    normalize: normalizeReturnRecord,
    merge: newestFirst(preferMirrored),
  },
  klerkHistory: {
    store: 'klerk',
    label: 'Tutup Shift (Klerk)',
    sentAs: 'document',
    backup: 'every file',
    keys: [STORAGE_KEYS.KLERK_HISTORY],
    cap: 100,
    normalize: normalizeKlerkRecord,
    merge: newestFirst(preferMirrored),
  },
  wasteRecords: {
    store: 'waste_records',
    label: 'Data Waste',
    sentAs: 'document',
    backup: 'later files',
    keys: [STORAGE_KEYS.WASTE_RECORDS, STORAGE_KEYS.LEGACY_WASTE],
    cap: 100,
    normalize: normalizeWasteRecord,
    merge: newestFirst(preferMirrored),
  },
  expenses: {
    store: 'expenses',
    label: 'Pengeluaran',
    sentAs: 'document',
    backup: 'later files',
    keys: [STORAGE_KEYS.EXPENSES],
    cap: 100,
    normalize: normalizeExpenseRecord,
    merge: newestFirst(preferMirrored),
  },
  supplierReturns: {
    store: 'supplier_returns',
    label: 'Retur Supplier',
    sentAs: 'document',
    backup: 'later files',
    keys: [STORAGE_KEYS.SUPPLIER_RETURNS],
    cap: 100,
    normalize: normalizeSupplierReturnRecord,
    merge: newestFirst(preferMirrored),
  },
  repackLogs: {
    store: 'repack_logs',
    label: 'Log Repack',
    sentAs: 'document',
    backup: 'later files',
    keys: [STORAGE_KEYS.REPACK_LOGS],
    cap: 100,
    normalize: normalizeRepackRecord,
    merge: newestFirst(preferMirrored),
  },
  cashDrops: {
    store: 'cashdrops',
    label: 'Cash Drop',
    sentAs: 'document',
    backup: 'later files',
    keys: [STORAGE_KEYS.CASH_DROPS],
    cap: 100,
    normalize: normalizeCashDropRecord,
    merge: newestFirst(mergeCashDropRecords),
  },
  kasbonRecords: {
    store: 'kasbon_records',
    label: 'Kasbon',
    sentAs: 'document',
    backup: 'later files',
    keys: [STORAGE_KEYS.KASBON_RECORDS],
    cap: 150,
    normalize: normalizeKasbonRecord,
    merge: newestFirst(preferMirrored),
    sharedByStores: true,
    dirtyFlag: '_kasbonDirty',
  },
  kasbonPayments: {
    store: 'kasbon_payments',
    label: 'Pembayaran Kasbon',
    sentAs: 'document',
    backup: 'later files',
    keys: [STORAGE_KEYS.KASBON_PAYMENTS],
    cap: 200,
    normalize: normalizeKasbonPaymentRecord,
    merge: newestFirst(preferMirrored),
    sharedByStores: true,
    dirtyFlag: '_kasbonDirty',
  },
  attendance: {
    store: 'attendance',
    label: 'Absensi',
    sentAs: 'document',
    backup: 'later files',
    keys: [STORAGE_KEYS.ATTENDANCE],
    cap: 150,
    normalize: normalizeAttendanceRecord,
    merge: mergeAttendanceRecords,
  },
  holdCarts: {
    store: 'hold_carts',
    label: 'Keranjang Tertahan',
    sentAs: 'nothing',
    backup: 'none',
    keys: [STORAGE_KEYS.HOLD_CARTS],
    cap: 50,
    normalize: toPlainRecord,
    merge: (mirrored) => mirrored,
  },
} satisfies Collections

export const collections: Collections = table

type FieldsWith<Traits> = { [Field in ListField]: (typeof table)[Field] extends Traits ? Field : never }[ListField]

/** The lists whose records reach the backend one by one. */
export type DocumentField = FieldsWith<{ sentAs: 'document' }>
/** The lists that a backup file holds. */
export type BackupField = FieldsWith<{ backup: 'every file' | 'later files' }>

const fields = Object.keys(collections).filter(isListField)
export const documentFields = fields.filter(isDocumentField)
export const backupFields = fields.filter((field): field is BackupField => collections[field].backup !== 'none')

export function isListField(name: string): name is ListField {
  return Object.hasOwn(collections, name)
}

export function isDocumentField(name: string): name is DocumentField {
  return isListField(name) && collections[name].sentAs === 'document'
}

/** The flags of `pos` for changes that the backend hasn't seen; a key holds "true" or is absent. */
export const dirtyKeys = {
  _productsDirty: STORAGE_KEYS.PRODUCTS_DIRTY,
  _membersDirty: STORAGE_KEYS.MEMBERS_DIRTY,
  _employeesDirty: STORAGE_KEYS.EMPLOYEES_DIRTY,
  _settingsDirty: STORAGE_KEYS.SETTINGS_DIRTY,
} as const

export type DirtyFlag = keyof typeof dirtyKeys

export const dirtyFlags = Object.keys(dirtyKeys).filter((flag): flag is DirtyFlag => Object.hasOwn(dirtyKeys, flag))

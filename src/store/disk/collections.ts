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
  type TransactionRecord,
  toPlainRecord,
} from '../../domain/index.js'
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
  /** The keys of the mirror; those after the first are of older versions. */
  readonly keys: readonly string[]
  /** How many records the mirror keeps; 0 keeps all. */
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

/** Every persisted list: saving, loading, merging and wiping all read this table. */
export const collections: { readonly [Field in ListField]: Collection<Field> } = {
  products: {
    store: 'products',
    keys: ['drovi_pos_products'],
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
    keys: ['drovi_pos_transactions'],
    cap: 120,
    normalize: normalizeDetailedSale,
    merge: (mirrored, stored) => dedupeById([...mirrored, ...stored], mergeSaleCopies),
  },
  mutations: {
    store: 'mutations',
    keys: ['drovi_pos_mutations'],
    cap: 200,
    normalize: normalizeStockMutationRecord,
    merge: preferMirrored,
  },
  klerkHistory: {
    store: 'klerk',
    keys: ['drovi_pos_klerk_history'],
    cap: 100,
    normalize: normalizeKlerkRecord,
    merge: preferMirrored,
  },
  returns: {
    store: 'returns',
    keys: ['drovi_pos_returns'],
    cap: 100,
    normalize: normalizeReturnRecord,
    merge: preferMirrored,
  },
  lpbRecords: {
    store: 'lpb_records',
    keys: ['drovi_pos_lpb_records'],
    cap: 100,
    normalize: normalizeLpbRecord,
    merge: preferMirrored,
  },
  wasteRecords: {
    store: 'waste_records',
    keys: ['drovi_pos_waste_records', 'drovi_pos_waste'],
    cap: 100,
    normalize: normalizeWasteRecord,
    merge: preferMirrored,
  },
  supplierReturns: {
    store: 'supplier_returns',
    keys: ['drovi_pos_supplier_returns'],
    cap: 100,
    normalize: normalizeSupplierReturnRecord,
    merge: preferMirrored,
  },
  repackLogs: {
    store: 'repack_logs',
    keys: ['drovi_pos_repack_logs'],
    cap: 100,
    normalize: normalizeRepackRecord,
    merge: preferMirrored,
  },
  cashDrops: {
    store: 'cashdrops',
    keys: ['drovi_pos_cashdrops'],
    cap: 100,
    normalize: normalizeCashDropRecord,
    merge: mergeCashDropRecords,
  },
  expenses: {
    store: 'expenses',
    keys: ['drovi_pos_expenses'],
    cap: 100,
    normalize: normalizeExpenseRecord,
    merge: preferMirrored,
  },
  holdCarts: {
    store: 'hold_carts',
    keys: ['drovi_pos_hold_carts'],
    cap: 50,
    normalize: toPlainRecord,
    merge: (mirrored) => mirrored,
  },
  members: {
    store: 'members',
    keys: ['drovi_pos_members'],
    cap: 0,
    normalize: normalizeMemberRecord,
    growsAtEnd: true,
    dirtyFlag: '_membersDirty',
    merge: preferMirrored,
  },
  employees: {
    store: 'employees',
    keys: ['drovi_pos_employees'],
    cap: 0,
    normalize: normalizeEmployeeRecord,
    growsAtEnd: true,
    dirtyFlag: '_employeesDirty',
    merge: preferMirrored,
  },
  attendance: {
    store: 'attendance',
    keys: ['drovi_pos_attendance'],
    cap: 150,
    normalize: normalizeAttendanceRecord,
    merge: mergeAttendanceRecords,
  },
  kasbonRecords: {
    store: 'kasbon_records',
    keys: ['drovi_pos_kasbon_records'],
    cap: 150,
    normalize: normalizeKasbonRecord,
    merge: preferMirrored,
    sharedByStores: true,
    dirtyFlag: '_kasbonDirty',
  },
  kasbonPayments: {
    store: 'kasbon_payments',
    keys: ['drovi_pos_kasbon_payments'],
    cap: 200,
    normalize: normalizeKasbonPaymentRecord,
    merge: preferMirrored,
    sharedByStores: true,
    dirtyFlag: '_kasbonDirty',
  },
}

export function isListField(name: string): name is ListField {
  return Object.hasOwn(collections, name)
}

/** The flags of `pos` for changes that the backend hasn't seen; a key holds "true" or is absent. */
export const dirtyKeys = {
  _productsDirty: 'drovi_pos_products_dirty',
  _membersDirty: 'drovi_pos_members_dirty',
  _employeesDirty: 'drovi_pos_employees_dirty',
  _settingsDirty: 'drovi_pos_settings_dirty',
} as const

export type DirtyFlag = keyof typeof dirtyKeys

/** The earlier copy keeps its fields and takes those it lacks; what one copy knows as synced or closed stays so. */
export function mergeSaleCopies(kept: TransactionRecord, later: TransactionRecord): TransactionRecord {
  const sale = { ...later, ...kept, synced: kept.synced || later.synced }
  if (later.klerked) sale.klerked = true
  if (later.klerkId) sale.klerkId = kept.klerkId || later.klerkId
  return sale
}

interface Progress {
  id?: unknown
  nik?: unknown
  createdAt?: unknown
  updatedAt?: unknown
  klerkId?: unknown
  voidedAt?: unknown
  resolvedAt?: unknown
}

/** What both have is taken from the mirror, unless the object store knows better. */
function preferMirrored<Item extends Progress>(mirrored: Item[], stored: Item[]): Item[] {
  const copies = new Map<unknown, Item>()
  for (const record of mirrored) {
    const id = record.id ?? record.nik
    if (id && !copies.has(id)) copies.set(id, record)
  }
  // The object store has every id once, and so many records that looking at them twice would be felt.
  const missing = stored.filter((record) => {
    const id = record.id ?? record.nik
    const copy = copies.get(id)
    if (copy && isNewer(record, copy)) copies.set(id, record)
    return !copy
  })
  return [...copies.values(), ...missing]
}

/** Browsers write the key-value store up to a minute late: after a power cut it has forgotten more than the other. */
function isNewer(stored: Progress, mirrored: Progress): boolean {
  const milestones = ['klerkId', 'voidedAt', 'resolvedAt'] as const
  const reachedByOne = milestones.find((field) => Boolean(stored[field]) !== Boolean(mirrored[field]))
  if (reachedByOne) return Boolean(stored[reachedByOne])
  return stored.createdAt === mirrored.createdAt && String(stored.updatedAt) > String(mirrored.updatedAt)
}

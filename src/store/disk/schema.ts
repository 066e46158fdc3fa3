import type {
  AttendanceRecord,
  CashDropRecord,
  EmployeeRecord,
  ExpenseRecord,
  KasbonPaymentRecord,
  KasbonRecord,
  KlerkRecord,
  LpbRecord,
  MemberRecord,
  PlainRecord,
  ProductRecord,
  RepackRecord,
  ReturnRecord,
  StockMutationRecord,
  SupplierReturnRecord,
  TransactionRecord,
  WasteRecord,
} from '../../domain/index.js'

export const POS_DB_NAME = 'DroviPOS_DB'
export const POS_DB_VERSION = 4

/** The sealed PINs have a database of their own: the stores of the other are fixed. */
export const VAULT_DB_NAME = 'DroviPOS_Vault'
export const VAULT_STORE = 'pins'

/** What belongs to no list: the store's settings, and what a feature must write together with records. */
export interface SettingsEntry {
  key: string
  value: unknown
}

/** The stores of the database and what each one holds. */
export interface StoreRecords {
  products: ProductRecord
  transactions: TransactionRecord
  members: MemberRecord
  employees: EmployeeRecord
  returns: ReturnRecord
  klerk: KlerkRecord
  mutations: StockMutationRecord
  attendance: AttendanceRecord
  settings: SettingsEntry
  hold_carts: PlainRecord
  lpb_records: LpbRecord
  waste_records: WasteRecord
  supplier_returns: SupplierReturnRecord
  repack_logs: RepackRecord
  cashdrops: CashDropRecord
  expenses: ExpenseRecord
  kasbon_records: KasbonRecord
  kasbon_payments: KasbonPaymentRecord
}

export type StoreName = keyof StoreRecords
export type RecordKey = string | number

/** Indexes are named after their key path; none is unique. */
export const POS_DB_STORES: Readonly<Record<StoreName, { keyPath: string; indexes: readonly string[] }>> = {
  products: { keyPath: 'id', indexes: ['barcode', 'category'] },
  transactions: { keyPath: 'id', indexes: ['timestamp'] },
  members: { keyPath: 'id', indexes: [] },
  employees: { keyPath: 'nik', indexes: [] },
  returns: { keyPath: 'id', indexes: [] },
  klerk: { keyPath: 'id', indexes: [] },
  mutations: { keyPath: 'id', indexes: [] },
  attendance: { keyPath: 'id', indexes: [] },
  settings: { keyPath: 'key', indexes: [] },
  hold_carts: { keyPath: 'id', indexes: [] },
  lpb_records: { keyPath: 'id', indexes: [] },
  waste_records: { keyPath: 'id', indexes: [] },
  supplier_returns: { keyPath: 'id', indexes: [] },
  repack_logs: { keyPath: 'id', indexes: [] },
  cashdrops: { keyPath: 'id', indexes: [] },
  expenses: { keyPath: 'id', indexes: [] },
  kasbon_records: { keyPath: 'id', indexes: ['date', 'memberId'] },
  kasbon_payments: { keyPath: 'id', indexes: ['kasbonId', 'date'] },
}

/** The key that a record is stored under; without one it isn't stored. */
export function keyOf(store: StoreName, record: object): RecordKey | undefined {
  const key: unknown = Reflect.get(record, POS_DB_STORES[store].keyPath)
  if (typeof key === 'number') return key
  return typeof key === 'string' && key.trim() !== '' ? key : undefined
}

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

interface StoreShape {
  readonly keyPath: string
  /** Named after their key path; none is unique. */
  readonly indexes: readonly string[]
  /** The version of the database that is sure to have the store. A new one takes the next number. */
  readonly since: number
}

export const POS_DB_STORES: Readonly<Record<StoreName, StoreShape>> = {
  products: { keyPath: 'id', indexes: ['barcode', 'category'], since: 4 },
  transactions: { keyPath: 'id', indexes: ['timestamp'], since: 4 },
  members: { keyPath: 'id', indexes: [], since: 4 },
  employees: { keyPath: 'nik', indexes: [], since: 4 },
  returns: { keyPath: 'id', indexes: [], since: 4 },
  klerk: { keyPath: 'id', indexes: [], since: 4 },
  mutations: { keyPath: 'id', indexes: [], since: 4 },
  attendance: { keyPath: 'id', indexes: [], since: 4 },
  settings: { keyPath: 'key', indexes: [], since: 4 },
  hold_carts: { keyPath: 'id', indexes: [], since: 4 },
  lpb_records: { keyPath: 'id', indexes: [], since: 4 },
  waste_records: { keyPath: 'id', indexes: [], since: 4 },
  supplier_returns: { keyPath: 'id', indexes: [], since: 4 },
  repack_logs: { keyPath: 'id', indexes: [], since: 4 },
  cashdrops: { keyPath: 'id', indexes: [], since: 4 },
  expenses: { keyPath: 'id', indexes: [], since: 4 },
  kasbon_records: { keyPath: 'id', indexes: ['date', 'memberId'], since: 4 },
  kasbon_payments: { keyPath: 'id', indexes: ['kasbonId', 'date'], since: 4 },
}

export const POS_DB_VERSION = Math.max(...Object.values(POS_DB_STORES).map(({ since }) => since))

/** The key that a record is stored under; without one it isn't stored. */
export function keyOf(store: StoreName, record: object): RecordKey | undefined {
  const key: unknown = Reflect.get(record, POS_DB_STORES[store].keyPath)
  if (typeof key === 'number') return key
  return typeof key === 'string' && key.trim() !== '' ? key : undefined
}

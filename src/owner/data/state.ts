import type {
  AttendanceRecord,
  ExpenseRecord,
  KasbonPaymentRecord,
  KasbonRecord,
  KlerkRecord,
  LpbRecord,
  MemberRecord,
  ProductRecord,
  RepackRecord,
  ReturnRecord,
  StockMutationRecord,
  StoreSettings,
  SupplierReturnRecord,
  TransactionRecord,
  WasteRecord,
} from '../../domain/index.js'

export interface DashboardLists {
  transactions: TransactionRecord[]
  /** Active ones only, each once. */
  products: ProductRecord[]
  returns: ReturnRecord[]
  /** Without the rows that stand for expenses, cash drops and debts. */
  mutations: StockMutationRecord[]
  lpbRecords: LpbRecord[]
  repackLogs: RepackRecord[]
  klerkHistory: KlerkRecord[]
  members: MemberRecord[]
  wasteRecords: WasteRecord[]
  expenses: ExpenseRecord[]
  kasbonRecords: KasbonRecord[]
  kasbonPayments: KasbonPaymentRecord[]
  supplierReturns: SupplierReturnRecord[]
  /** The newest day first. */
  attendance: AttendanceRecord[]
}

export interface DashboardData extends DashboardLists {
  /** The till's, on the shop's own device; empty elsewhere. */
  settings: Partial<StoreSettings>
  /** How many tills the store has; unknown before the first load. */
  maxTerminals?: number
}

/** What every view reads. A load assigns its fields and never replaces the object, which is published. */
export const dashboardData: DashboardData = { ...emptyLists(), settings: {} }

export function emptyLists(): DashboardLists {
  return {
    transactions: [],
    products: [],
    returns: [],
    mutations: [],
    lpbRecords: [],
    repackLogs: [],
    klerkHistory: [],
    members: [],
    wasteRecords: [],
    expenses: [],
    kasbonRecords: [],
    kasbonPayments: [],
    supplierReturns: [],
    attendance: [],
  }
}

import {
  type AttendanceRecord,
  type CartItemData,
  type CashDropRecord,
  dedupeById,
  defaultPermissions,
  type EmployeePermissions,
  type EmployeeRecord,
  type ExpenseRecord,
  INITIAL_SETTINGS,
  isLegacyDummyStoreId,
  isRealStoreId,
  type KasbonPaymentRecord,
  type KasbonRecord,
  type KlerkRecord,
  type LpbRecord,
  type MemberRecord,
  normalizeAttendanceRecord,
  normalizeSettingsRecord,
  type PlainRecord,
  type ProductRecord,
  type RepackRecord,
  type ReturnRecord,
  type StockMutationRecord,
  type StoreSettings,
  type SupplierReturnRecord,
  sanitizeStoreName,
  type TransactionRecord,
  type WasteRecord,
  withStoreId,
} from '../../domain/index.js'
import { callGlobal, type GlobalKeys, lookup } from '../../globals.js'
import {
  collections,
  type DirtyFlag,
  dirtyKeys,
  type ListField,
  mergeSaleCopies,
  type PosLists,
} from '../disk/collections.js'
import { removeStorageItem, writeStorageItem } from '../disk/key_value.js'
import type { IndexedDbHelper } from '../disk/object_store.js'
import { writeMirror } from '../disk/page_lists.js'
import type { StoreName, StoreRecords } from '../disk/schema.js'
import {
  ACTIVE_EMPLOYEE_KEY,
  type ActiveDiscount,
  type ActiveShiftRecord,
  type PendingCart,
} from '../disk/session_records.js'
import { betweenStockTurns } from '../disk/stock_turn.js'
import { normalizeEmployee, sanitizeTransactions, syncOwnerPinEverywhere } from './pos_heal.js'
import { loadPosState } from './pos_load.js'
import { mergeObjectStore } from './pos_merge.js'
import { repairIdsAndReceipts } from './receipt_repair.js'
import { ensureStoreScopedId, generateProductId } from './scoped_ids.js'
import { StartStages } from './start_stages.js'

/** The lists to save, each with what puts it in order first. */
type ListSaves = Map<ListField, () => void>

const NO_DISCOUNT: ActiveDiscount = { type: 'percent', value: 0, reason: '' }

/** The one state of a page. Whoever changes a list calls its save method, and reads the field again afterwards. */
export class POSStore implements PosLists {
  _productsDirty = false
  _membersDirty = false
  _employeesDirty = false
  _settingsDirty = false
  /** Whether the start has ended, well or not. To wait for records, use `loaded`. */
  _idbHydrated = false
  loaded = StartStages.ended()
  products: ProductRecord[] = []
  settings: StoreSettings = {}
  transactions: TransactionRecord[] = []
  mutations: StockMutationRecord[] = []
  holdCarts: PlainRecord[] = []
  lpbRecords: LpbRecord[] = []
  returns: ReturnRecord[] = []
  wasteRecords: WasteRecord[] = []
  expenses: ExpenseRecord[] = []
  cashDrops: CashDropRecord[] = []
  kasbonRecords: KasbonRecord[] = []
  kasbonPayments: KasbonPaymentRecord[] = []
  _kasbonDirty = false
  supplierReturns: SupplierReturnRecord[] = []
  members: MemberRecord[] = []
  cart: CartItemData[] = []
  activeMember: MemberRecord | null = null
  activeDiscount: ActiveDiscount = { ...NO_DISCOUNT }
  activeCartCashierNik: string | null = null
  lastScannedId: string | null = null
  employees: EmployeeRecord[] = []
  currentUser: EmployeeRecord | null = null
  activeShift: ActiveShiftRecord | null = null
  pendingCart: PendingCart | null = null
  attendance: AttendanceRecord[] = []
  klerkHistory: KlerkRecord[] = []
  repackLogs: RepackRecord[] = []

  /* What the features keep here as long as the page lives. */
  _mutationsDirty?: boolean
  currentMember?: MemberRecord | null
  license?: PlainRecord | null
  storeAuth?: PlainRecord | null
  currentTransaction?: object | null
  lastCompletedTransaction?: object | null
  currentRetur?: ReturnRecord | null
  currentKlerk?: KlerkRecord | null
  currentLpb?: LpbRecord | null
  currentCashDrop?: CashDropRecord | null
  lpbHistory?: LpbRecord[]
  stockOpnameHistory?: PlainRecord[]

  #batch: ListSaves | undefined

  get posStore(): GlobalKeys['posStore'] | undefined {
    return lookup('posStore')
  }

  /** Takes up what the device remembers: at once what the page needs to sell, then the whole history. */
  start(): void {
    this.initData()
    void this.initIndexedDB()
  }

  initData(): void {
    loadPosState(this)
  }

  initIndexedDB(): Promise<void> {
    return mergeObjectStore(this)
  }

  /** Lists that are saved while the work runs are written once, at its end: all of them, or none. */
  batch<Result>(work: () => Result): Result {
    if (this.#batch) return work()
    const saves: ListSaves = new Map()
    this.#batch = saves
    try {
      return work()
    } finally {
      this.#batch = undefined
      this.#write(saves, 'strict')
    }
  }

  saveProducts(markDirty = true): void {
    this.#markDirty('_productsDirty', markDirty || this.products.some((product) => product.synced === false))
    this.#save('products')
  }

  saveMembers(markDirty = true): void {
    this.#markDirty('_membersDirty', markDirty)
    this.#save('members')
  }

  saveEmployees(markDirty = true): void {
    this.#markDirty('_employeesDirty', markDirty)
    this.#save('employees')
  }

  saveSettings(markDirty = true): void {
    this.settings = normalizeSettingsRecord(this.settings)
    this.#markDirty('_settingsDirty', markDirty)
    writeStorageItem('drovi_pos_settings', JSON.stringify(this.settings))
    const db = this._getPosDB()
    if (db?.isAvailable) void db.put('settings', { key: 'store_config', value: this.settings })
  }

  saveTransactions(): void {
    this.#save('transactions', () => {
      const { storeId } = this.settings
      const sales = dedupeById(this.transactions, mergeSaleCopies)
      this.transactions = isRealStoreId(storeId)
        ? sales.map((sale) => (sale.storeId ? sale : withStoreId(sale, storeId)))
        : sales
    })
  }

  saveAttendance(triggerSync = true): void {
    this.#save('attendance', () => {
      this.attendance = this.attendance.filter(Boolean).map((record) => normalizeAttendanceRecord(record))
    })
    if (triggerSync) callGlobal('triggerBackgroundSync', 1500)
  }

  saveMutations(): void {
    this.#save('mutations')
  }

  saveLpbRecords(): void {
    this.#save('lpbRecords')
  }

  saveReturns(): void {
    this.#save('returns')
  }

  saveWasteRecords(): void {
    this.#save('wasteRecords')
  }

  saveExpenses(): void {
    this.#save('expenses')
  }

  saveCashDrops(): void {
    this.#save('cashDrops')
  }

  saveKasbonRecords(): void {
    this._kasbonDirty = true
    this.#save('kasbonRecords')
  }

  saveKasbonPayments(): void {
    this._kasbonDirty = true
    this.#save('kasbonPayments')
  }

  saveSupplierReturns(): void {
    this.#save('supplierReturns')
  }

  saveKlerkHistory(): void {
    this.#save('klerkHistory')
  }

  saveRepackLogs(): void {
    this.#save('repackLogs')
  }

  saveHoldCarts(): void {
    this.#save('holdCarts')
  }

  saveCurrentUser(employee: EmployeeRecord | null): void {
    const user = employee && this.normalizeEmployee(employee)
    this.currentUser = user
    const authStore = lookup('authStore')
    if (authStore) authStore.currentUser = user && { ...user }
    if (!user) {
      removeStorageItem(ACTIVE_EMPLOYEE_KEY, true)
      removeStorageItem(ACTIVE_EMPLOYEE_KEY)
      return
    }
    const text = JSON.stringify({ ...user, pin: undefined })
    writeStorageItem(ACTIVE_EMPLOYEE_KEY, text, true)
    writeStorageItem(ACTIVE_EMPLOYEE_KEY, text)
    writeStorageItem('drovi_pos_last_active_nik', user.nik)
  }

  saveActiveCart(): void {
    this.posStore?.saveCartState()
  }

  clearActiveCart(): void {
    this.cart = []
    this.activeMember = null
    this.activeDiscount = { ...NO_DISCOUNT }
    this.lastScannedId = null
    removeStorageItem('drovi_pos_active_cart')
  }

  savePendingCart(): void {
    const key = 'drovi_pos_pending_cart'
    if (this.pendingCart) writeStorageItem(key, JSON.stringify(this.pendingCart))
    else removeStorageItem(key)
  }

  /** Back to an empty store that keeps its id and name. */
  resetAllToDemo(): void {
    const { storeId } = this.settings
    const storeName = sanitizeStoreName(this.settings.storeName)
    this.settings = {
      ...INITIAL_SETTINGS,
      ...(storeId && !isLegacyDummyStoreId(storeId) && { storeId }),
      ...(storeName && { storeName }),
    }
    this.products = []
    this.transactions = []
    this.mutations = []
    this.holdCarts = []
    this.cart = []
    this.saveProducts()
    this.saveSettings()
    this.saveTransactions()
    this.saveMutations()
    this.saveHoldCarts()
  }

  getDefaultPermissions(role?: string): EmployeePermissions {
    return defaultPermissions(role)
  }

  normalizeEmployee(employee: object): EmployeeRecord {
    return normalizeEmployee(this, employee)
  }

  syncOwnerPinEverywhere(pin: string, markDirty?: boolean): void {
    syncOwnerPinEverywhere(this, pin, markDirty)
  }

  sanitizeTransactions(): void {
    sanitizeTransactions(this)
  }

  generateProductId(storeId?: string, slot?: string): string {
    return generateProductId(this, storeId, slot)
  }

  ensureStoreScopedId(id: string, prefix?: string, storeId?: string): string {
    return ensureStoreScopedId(this, id, prefix, storeId)
  }

  normalizeAndHealStoreCatalog(storeId?: string): boolean {
    return repairIdsAndReceipts(this, storeId)
  }

  _getPosDB(): IndexedDbHelper | undefined {
    return lookup('posDB')
  }

  _persistIdbCollection<Name extends StoreName>(store: Name, list: readonly StoreRecords[Name][]): void {
    this.#persist(new Map([[store, list]]))
  }

  #save(field: ListField, tidy = () => {}): void {
    if (this.#batch) this.#batch.set(field, tidy)
    else this.#write(new Map([[field, tidy]]))
  }

  #write(saves: ListSaves, durability?: IDBTransactionDurability): void {
    for (const tidy of saves.values()) tidy()
    const fields = [...saves.keys()]
    for (const field of fields) writeMirror(field, listOf(this, field))
    const persist = () => {
      this.#persist(new Map(fields.map((field) => [collections[field].store, listOf(this, field)])), durability)
    }
    if (saves.has('products')) {
      // A sale that is being saved still has to bring its stock into the list.
      betweenStockTurns(persist)
      lookup('inventoryStore')?.setProducts(this.products)
    } else {
      persist()
    }
  }

  #persist(lists: ReadonlyMap<StoreName, readonly object[]>, durability?: IDBTransactionDurability): void {
    const db = this._getPosDB()
    if (db?.isAvailable) void db.saveLists(lists, this._idbHydrated, durability)
  }

  /** A flag that is set stays set: only a push clears it. */
  #markDirty(flag: DirtyFlag, dirty: boolean): void {
    this[flag] ||= dirty
    if (dirty) writeStorageItem(dirtyKeys[flag], 'true')
    else if (!this[flag]) removeStorageItem(dirtyKeys[flag])
  }
}

function listOf<Field extends ListField>(lists: PosLists, field: Field): PosLists[Field] {
  return lists[field]
}

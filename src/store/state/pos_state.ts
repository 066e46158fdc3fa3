import {
  type AttendanceRecord,
  type CartItemData,
  type CashDropRecord,
  type EmployeePermissions,
  type EmployeeRecord,
  type ExpenseRecord,
  getDefaultPermissionsByRole,
  INITIAL_SETTINGS,
  isLegacyDummyStoreId,
  isOwner,
  type KasbonPaymentRecord,
  type KasbonRecord,
  type KlerkRecord,
  type LpbRecord,
  type MemberRecord,
  normalizeSettingsRecord,
  type PlainRecord,
  type ProductRecord,
  type RepackRecord,
  type ReturnRecord,
  STORAGE_KEYS,
  type StockMutationRecord,
  type StoreSettings,
  type SupplierReturnRecord,
  sanitizeStoreName,
  type TransactionRecord,
  toPlainRecord,
  type WasteRecord,
} from '../../domain/index.js'
import { callGlobal, type GlobalKeys, lookup } from '../../globals.js'
import { collections, type ListField, type PosLists } from '../disk/collections.js'
import { readJson, removeStorageItem, writeStorageItem } from '../disk/key_value.js'
import type { IndexedDbHelper } from '../disk/object_store.js'
import { endVisitEverywhere } from '../disk/owner_session.js'
import type { SaveResult } from '../disk/save_result.js'
import type { RecordKey, StoreName, StoreRecords } from '../disk/schema.js'
import type { ActiveDiscount, ActiveShiftRecord, PendingCart } from '../disk/session_records.js'
import { writeLists } from '../disk/writing/write_lists.js'
import type { RecordField, Records, WritePlan } from '../disk/writing/write_records.js'
import { loadPosState } from './loading/pos_load.js'
import { mergeObjectStore } from './loading/pos_merge.js'
import { StartStages } from './loading/start_stages.js'
import type { PinSealer } from './pin_sealer.js'
import { PosWriter, type SaveOptions } from './pos_writer.js'
import { normalizeEmployee, sanitizeTransactions, syncOwnerPinEverywhere } from './repairs/pos_heal.js'
import { repairIdsAndReceipts } from './repairs/receipt_repair.js'
import { ensureStoreScopedId, generateProductId } from './scoped_ids.js'
import { copySignedIn } from './signed_in.js'

const NO_DISCOUNT: ActiveDiscount = { type: 'percent', value: 0, reason: '' }

/** The one state of a page. Single records go through `saveRecords`; who changes a list itself calls its save method. */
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
  /** When the settings were saved that the page started with, and those that it has now. */
  settingsSavedAt = { loaded: 0, latest: 0 }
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
  /** Whether somebody has signed in or out on this very page, which knows it before the object store does. */
  hasChangedUser = false
  activeShift: ActiveShiftRecord | null = null
  pendingCart: PendingCart | null = null
  attendance: AttendanceRecord[] = []
  klerkHistory: KlerkRecord[] = []
  repackLogs: RepackRecord[] = []
  /** Told of every save that may hold a PIN. The engine's start sets it. */
  pinSealer?: PinSealer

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

  readonly #writer = new PosWriter(this)

  get posStore(): GlobalKeys['posStore'] | undefined {
    return lookup('posStore')
  }

  /** Takes up what the device remembers: at once what the page needs to sell, then the whole history. */
  start(): void {
    // First, so that what the load saves waits for the stages too.
    this.loaded = new StartStages()
    this.initData()
    void this.initIndexedDB()
  }

  initData(): void {
    loadPosState(this)
  }

  initIndexedDB(): Promise<void> {
    return mergeObjectStore(this)
  }

  /**
   * Writes new records and changed copies of any lists in one strict transaction, and only then shows them in the
   * lists. A failure changes nothing. What it costs doesn't depend on the length of the lists.
   */
  saveRecords(records: Records, options: SaveOptions = {}): Promise<SaveResult> {
    return this.#writer.saveRecords(records, options)
  }

  /**
   * As `saveRecords`, for a write that depends on what is stored: the plan reads records of `fields` inside the
   * transaction and answers whole records to write, or `{ error }` to refuse. `preview` is shown in the lists at once,
   * and then replaced by what the plan writes or taken back. A write of products waits for `loaded.products`.
   */
  updateRecords(
    fields: readonly RecordField[],
    plan: WritePlan,
    { preview, ...options }: SaveOptions & { preview?: Records } = {},
  ): Promise<SaveResult> {
    return this.#writer.writeRecords({ fields, plan, preview }, options)
  }

  /** The keys of a list's saved records whose `synced` isn't true, without a look at the list. */
  unsentKeys(field: ListField): ReadonlySet<RecordKey> {
    return this.#writer.idb.baselineOf(collections[field].store).unsent
  }

  /** A number that differs after every save that changed the list: what was derived from the list is old then. */
  revisionOf(field: ListField): number {
    return this.#writer.idb.baselineOf(collections[field].store).revision
  }

  /**
   * What the work saves through the list saves and `saveSettings` is written at its end: all of it, or none. Work that
   * throws writes nothing, but what it has changed in the lists stays there.
   */
  batch(work: () => undefined): Promise<SaveResult> {
    return this.#writer.batch(work)
  }

  saveProducts(markDirty = true): Promise<SaveResult> {
    return this.#save('products', markDirty || this.products.some((product) => product.synced === false))
  }

  saveMembers(markDirty = true): Promise<SaveResult> {
    return this.#save('members', markDirty)
  }

  saveEmployees(markDirty = true): Promise<SaveResult> {
    return this.#save('employees', markDirty)
  }

  saveSettings(markDirty = true): Promise<SaveResult> {
    this.settings = normalizeSettingsRecord(this.settings)
    this.#writer.markDirty('_settingsDirty', markDirty)
    return this.#writer.saveList('settings')
  }

  saveAttendance(triggerSync = true): Promise<SaveResult> {
    const saved = this.#save('attendance')
    if (triggerSync) callGlobal('triggerBackgroundSync', 1500)
    return saved
  }

  saveTransactions(): Promise<SaveResult> {
    return this.#save('transactions')
  }

  saveMutations(): Promise<SaveResult> {
    return this.#save('mutations')
  }

  saveLpbRecords(): Promise<SaveResult> {
    return this.#save('lpbRecords')
  }

  saveReturns(): Promise<SaveResult> {
    return this.#save('returns')
  }

  saveWasteRecords(): Promise<SaveResult> {
    return this.#save('wasteRecords')
  }

  saveExpenses(): Promise<SaveResult> {
    return this.#save('expenses')
  }

  saveCashDrops(): Promise<SaveResult> {
    return this.#save('cashDrops')
  }

  saveKasbonRecords(): Promise<SaveResult> {
    return this.#save('kasbonRecords')
  }

  saveKasbonPayments(): Promise<SaveResult> {
    return this.#save('kasbonPayments')
  }

  saveSupplierReturns(): Promise<SaveResult> {
    return this.#save('supplierReturns')
  }

  saveKlerkHistory(): Promise<SaveResult> {
    return this.#save('klerkHistory')
  }

  saveRepackLogs(): Promise<SaveResult> {
    return this.#save('repackLogs')
  }

  saveHoldCarts(): Promise<SaveResult> {
    return this.#save('holdCarts')
  }

  /**
   * Of the whole device: a copy in the tab would outlast the sign-out in another one. Whoever tells somebody that they are
   * signed out waits for the answer.
   */
  saveCurrentUser(employee: EmployeeRecord | null): Promise<SaveResult> {
    const user = employee && this.normalizeEmployee(employee)
    this.currentUser = user
    const authStore = lookup('authStore')
    if (authStore) authStore.currentUser = user && { ...user }
    const former = toPlainRecord(readJson(STORAGE_KEYS.ACTIVE_EMPLOYEE))
    const isOther = former.nik !== user?.nik
    if (isOther && !isOwner(user)) endVisitEverywhere()
    // The tab's copy is for others to read, and signs nobody in.
    for (const isOfTab of [false, true]) {
      if (user) writeStorageItem(STORAGE_KEYS.ACTIVE_EMPLOYEE, JSON.stringify({ ...user, pin: undefined }), isOfTab)
      else removeStorageItem(STORAGE_KEYS.ACTIVE_EMPLOYEE, isOfTab)
    }
    if (user) writeStorageItem(STORAGE_KEYS.LAST_ACTIVE_NIK, user.nik)
    return isOther ? copySignedIn(this, user) : Promise.resolve({ success: true })
  }

  saveActiveCart(): void {
    this.posStore?.saveCartState()
  }

  clearActiveCart(): void {
    this.cart = []
    this.activeMember = null
    this.activeDiscount = { ...NO_DISCOUNT }
    this.lastScannedId = null
    removeStorageItem(STORAGE_KEYS.ACTIVE_CART)
  }

  savePendingCart(): void {
    const key = STORAGE_KEYS.PENDING_CART
    if (this.pendingCart) writeStorageItem(key, JSON.stringify(this.pendingCart))
    else removeStorageItem(key)
  }

  /** Back to an empty store that keeps its id and name. */
  resetAllToDemo(): Promise<SaveResult> {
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
    return this.batch(() => {
      this.saveProducts()
      this.saveSettings()
      this.saveTransactions()
      this.saveMutations()
      this.saveHoldCarts()
    })
  }

  getDefaultPermissions(role?: string): EmployeePermissions {
    return getDefaultPermissionsByRole(role)
  }

  /** What is no record comes back as it is. */
  normalizeEmployee(employee: object): EmployeeRecord
  normalizeEmployee(employee: unknown): unknown
  normalizeEmployee(employee: unknown): unknown {
    return typeof employee === 'object' && employee !== null ? normalizeEmployee(this, employee) : employee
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

  _persistIdbCollection<Name extends StoreName>(store: Name, list: readonly StoreRecords[Name][]): Promise<SaveResult> {
    return writeLists(this.#writer.idb, new Map([[store, list]]))
  }

  #save(field: ListField, markDirty = true): Promise<SaveResult> {
    this.#writer.markDirty(collections[field].dirtyFlag, markDirty)
    return this.#writer.saveList(field)
  }
}

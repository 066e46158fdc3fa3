import {
  type EmployeeRecord,
  formatRupiah,
  isRealStoreId,
  KlerkModel,
  type KlerkRecord,
  messageOf,
  normalizeKlerkRecord,
  resolveActiveTerminalSlot,
  toFiniteNumber,
  USER_ROLES,
} from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import type { KeyValueStore } from '../disk/key_value.js'
import type { SaveResult } from '../disk/save_result.js'
import { type ActiveShiftRecord, closingDays } from '../disk/session_records.js'
import { POSStore } from '../state/pos_state.js'
import { recordsToLink, writeClosing } from './closing_write.js'
import { floatLeft, missingFloat, nextClosingNumber } from './drawer_float.js'
import { KlerkDao } from './klerk_dao.js'
import type { Cashier } from './klerk_ownership.js'
import { type CashLists, hasNone, isMadeHere, openRecords, openShiftRecords } from './open_records.js'
import { getPendingTransactionsInfo, type PendingTransactionsInfo } from './pending_carts.js'
import {
  computeReconciliation,
  drawerBalance,
  type ShiftReconciliation,
  type ShiftRecords,
} from './shift_reconciliation.js'

export type ClosingCashier = Pick<EmployeeRecord, 'nik' | 'name' | 'role' | 'canBlindKlerk'>

export interface KlerkReconciliationState extends ShiftReconciliation {
  activeUser: ClosingCashier
  shiftName: string
  terminalId: string
  /** Stays in the drawer for the next shift. */
  initialCash: number
  /** What the opening cash should have been, where somebody has typed another one. */
  recordedCash?: number
  /** All that lies in the drawer now, with the opening cash. */
  drawerCash: number
  /** What has left the drawer, as the records say, without ever having been in it. */
  overdrawnCash: number
  trxCount: number
  hasKlerkedToday: boolean
  latestKlerkToday: KlerkRecord | null
  isAlreadyClosed: boolean
  hasPendingTransactions: boolean
  pendingTransactionsInfo: PendingTransactionsInfo
}

export interface ClosingRequest {
  /** The cash counted in the drawer, as a number or as digits. */
  physicalCash: number | string
  notes?: string
  /** The official who approved the closing. */
  supervisor?: Partial<ClosingCashier> | null
  /** Says whose shift is closed. The figures are always reckoned anew: money may have moved since. */
  stateOverride?: KlerkReconciliationState | null
}

type CountedRequest = ClosingRequest & { physicalCash: number }

export interface Closing {
  success: true
  klerkDoc: KlerkRecord
  record: KlerkRecord
  diff: number
  targetCash: number
  inputCash: number
  /** What was closed, for whoever shows the figures. */
  state: KlerkReconciliationState
}

export interface SubmittedClosing extends Closing {
  /** Nothing is printed or called done before this has succeeded; a failure takes the closing back. */
  saved: Promise<SaveResult>
}

const STILL_LOADING = 'Data penjualan masih dimuat. Tunggu sebentar, lalu coba lagi.'

/** The cash count at the end of a shift. */
export class KlerkRepository {
  readonly dao: KlerkDao
  readonly Model: typeof KlerkModel

  constructor(dao = new KlerkDao(), Model = KlerkModel) {
    this.dao = dao
    this.Model = Model
  }

  /** Before the page has its state, there is nothing to close. */
  _getPos(): POSStore {
    return this.dao._getPos() ?? new POSStore()
  }

  _getStorage(): KeyValueStore {
    return this.dao._getStorage()
  }

  getPendingTransactionsInfo(): PendingTransactionsInfo {
    return getPendingTransactionsInfo(this._getPos(), this._getStorage())
  }

  hasPendingTransactions(): boolean {
    return this.getPendingTransactionsInfo().hasPending
  }

  getActiveUser(user?: ClosingCashier | null): ClosingCashier {
    const { currentUser, employees, settings } = this._getPos()
    const nik = settings.cashierNik || '1001'
    return (
      user ??
      currentUser ??
      employees.find((employee) => employee.nik === nik) ?? {
        nik,
        name: settings.cashierName || 'Kasir Utama',
        role: USER_ROLES.KASIR,
        canBlindKlerk: true,
      }
    )
  }

  /**
   * Whether this terminal's drawer holds anything of a cashier that no closing has counted yet; without a cashier, of
   * anybody. Who leaves the till, its store or its drawer asks here first.
   */
  hasAnythingToClose(cashier?: Cashier | null): boolean {
    // Until the sales are loaded, nobody can tell that there is nothing.
    if (!this._getPos().loaded.has('sales')) return true
    const { activeShift } = this._getPos()
    // All that lies in the drawer of an open shift is its cashier's to close.
    const holder = activeShift?.status === 'OPEN' ? activeShift.cashierNik : undefined
    if (holder && cashier && cashier.nik !== holder) return false
    const activeUser = holder ? null : cashier
    return !hasNone(openShiftRecords(this.#shiftRecords(), { activeUser, terminalSlot: this.#terminalSlot() }))
  }

  /** How much no closing has counted of what this very device has taken in or paid out. */
  countMadeHere(): number {
    return Object.values(this.#uncounted()).flat().filter(isMadeHere).length
  }

  /** What no closing has counted, for a float that is counted now. */
  inFloat(): Required<ActiveShiftRecord>['inFloat'] {
    return { ids: Object.values(this.#uncounted()).flatMap((records) => records.map(({ id }) => id)) }
  }

  getReconciliationState(user?: ClosingCashier | null): KlerkReconciliationState {
    const pos = this._getPos()
    const { activeShift, settings } = pos
    const activeUser = this.getActiveUser(user)
    const terminalId = this.#terminalSlot()
    const reconciliation = computeReconciliation(this.#shiftRecords(), terminalId)
    const balance = drawerBalance(pos, terminalId, reconciliation)
    const initialCash =
      activeShift?.initialCash ?? floatLeft(pos, terminalId) ?? toFiniteNumber(settings.defaultInitialCash)
    const recordedCash = Math.max(0, initialCash + missingFloat(pos, terminalId))
    const latestKlerkToday = this.dao.getLatestKlerkToday(activeUser.nik)
    const pendingTransactionsInfo = this.getPendingTransactionsInfo()
    const state: KlerkReconciliationState = {
      activeUser,
      shiftName: activeShift?.shift ? `Shift ${activeShift.shift}` : settings.shiftName || 'Shift 1',
      terminalId,
      initialCash,
      ...(recordedCash !== initialCash && { recordedCash }),
      ...reconciliation,
      drawerCash: Math.max(0, balance),
      overdrawnCash: Math.max(0, -balance),
      trxCount: reconciliation.todayTrxs.length,
      hasKlerkedToday: latestKlerkToday !== null,
      latestKlerkToday,
      isAlreadyClosed: this.#isAlreadyClosed(activeUser),
      hasPendingTransactions: pendingTransactionsInfo.hasPending,
      pendingTransactionsInfo,
    }
    Object.assign(globalThis, { velActiveKlerkState: state })
    return state
  }

  /** Closes the shift once the sales are loaded, and answers when it is on the disk. `error` is for the cashier. */
  async saveClosing(request: ClosingRequest | number): Promise<Closing | { success: false; error: string }> {
    await this._getPos().loaded.sales
    try {
      const { saved, ...closing } = this.submitClosingKlerk(request)
      const result = await saved
      return result.success ? closing : result
    } catch (error) {
      return { success: false, error: messageOf(error) }
    }
  }

  /** `saveClosing` with an answer at once. Throws what the cashier has to be told, before anything is written. */
  submitClosingKlerk(request: ClosingRequest | number): SubmittedClosing {
    if (!this._getPos().loaded.has('sales')) throw new Error(STILL_LOADING)
    const pending = this.getPendingTransactionsInfo()
    if (pending.hasPending) throw new Error(`Tidak dapat tutup shift! ${pending.message}`)

    const closing: ClosingRequest = typeof request === 'object' ? request : { physicalCash: request }
    const state = this.getReconciliationState(closing.stateOverride?.activeUser)
    if (state.isAlreadyClosed) {
      throw new Error('Sesi shift kasir sudah ditutup sebelumnya. Belum ada transaksi penjualan baru!')
    }
    const physicalCash = Number.parseInt(String(closing.physicalCash), 10)
    if (!(physicalCash >= 0)) throw new Error('Mohon input total uang fisik kasir terlebih dahulu!')

    const counted = recordsToLink(this.#shiftRecords(), state.todayTrxs, state.terminalId)
    const record = this.#recordOf(state, counted, { ...closing, physicalCash })
    return {
      success: true,
      klerkDoc: record,
      record,
      diff: record.variance,
      targetCash: record.expectedCash,
      inputCash: physicalCash,
      state,
      saved: this.#write(record, counted),
    }
  }

  /**
   * Tells the backend that the cashier's terminal is free; the next sync brings the closing itself. The row keeps its time:
   * the tills take a newer one for an edit of the person, and then doubt the PIN.
   */
  async _syncClosedShiftToCloud(closing: KlerkRecord): Promise<void> {
    if (navigator.onLine === false) return
    try {
      const client = callGlobal('getActiveSupabaseClient')
      const storeId = callGlobal('getEffectiveStoreId') ?? this._getPos().settings.storeId
      if (!client || !isRealStoreId(storeId)) return
      await client
        .from('employees')
        .update({ shift_status: 'CLOSED', active_terminal: null })
        .eq('store_id', storeId)
        .eq('nik', closing.cashierNik)
    } catch (error) {
      console.warn('[KlerkRepository] Status shift belum sampai ke cloud:', error)
    }
  }

  reprintKlerkById(id: string): { success: true; klerk: KlerkRecord } {
    const klerk = this.dao.getKlerkById(id)
    if (!klerk) throw new Error('Data closing klerk tidak ditemukan!')
    const print = lookup('printKlerkReceiptUniversal')
    if (print) void print(klerk)
    else globalThis.print()
    return { success: true, klerk }
  }

  #isAlreadyClosed(cashier: ClosingCashier): boolean {
    const isOpen = this._getPos().activeShift?.status === 'OPEN'
    // An owner may take and spend cash without a shift, which no lock waits for, but a closing counts.
    return !isOpen && this.dao.hasKlerkedToday(cashier.nik) && hasNone(this.#uncounted())
  }

  #uncounted(): CashLists {
    return openRecords(this.#shiftRecords(), { activeUser: null, terminalSlot: this.#terminalSlot() })
  }

  #recordOf(
    state: KlerkReconciliationState,
    { returns }: CashLists,
    { physicalCash, notes, supervisor }: CountedRequest,
  ): KlerkRecord {
    const { currentUser, settings } = this._getPos()
    const model = new this.Model({
      ...state,
      storeId: settings.storeId,
      cashierNik: state.activeUser.nik,
      cashierName: state.activeUser.name,
      shift: state.shiftName,
      terminal: state.terminalId,
      physicalCash,
      // No count can make up for cash that never was there.
      variance: physicalCash - state.expectedCash - state.overdrawnCash,
      notes: [notes?.trim(), aboutFloat(state)].filter(Boolean).join(' · '),
      supervisor: describeSupervisor(supervisor, currentUser),
    })
    // The model keeps less than the record: the slot and the number of sales come from the state.
    // The backend's row of a refund has no place for its closing, so the closing names its refunds.
    const closingNumber = nextClosingNumber(this._getPos(), state.terminalId)
    return normalizeKlerkRecord({ ...state, ...model.toJSON(), closingNumber, returnIds: returns.map(({ id }) => id) })
  }

  async #write(closing: KlerkRecord, counted: CashLists): Promise<SaveResult> {
    const pos = this._getPos()
    const { activeShift } = pos
    const saving = writeClosing(pos, closing, counted, closingDays(activeShift))
    // The device keeps the shift until the closing is safe: a reload before that finds it open.
    pos.activeShift = null
    showLastClosing(closing)

    const result = await saving
    if (!result.success) {
      pos.activeShift ??= activeShift
      showLastClosing(null)
      return result
    }
    pos.currentKlerk = closing
    if (!pos.activeShift) this.dao.clearActiveShift()
    void this._syncClosedShiftToCloud(closing)
    setTimeout(() => callGlobal('syncToSupabase', true), 200)
    return result
  }

  #terminalSlot(): string {
    return lookup('sessionGuard')?.getTerminalSlot() || resolveActiveTerminalSlot(this._getPos())
  }

  #shiftRecords(): ShiftRecords {
    return { ...this._getPos(), cashDrops: this.dao.getCashDrops() }
  }
}

export const klerkRepository = new KlerkRepository()

/** Where the print button of the closing dialog finds its record. */
function showLastClosing(closing: KlerkRecord | null): void {
  Object.assign(globalThis, { activeKlerkRecord: closing, lastCompletedKlerk: closing, velActiveKlerkState: null })
}

/** Nobody is kept from typing another float than the one offered, so whoever reads the closing hears of it. */
function aboutFloat({ initialCash, recordedCash }: KlerkReconciliationState): string {
  if (recordedCash === undefined) return ''
  return `Modal awal ${formatRupiah(initialCash)}, tercatat ${formatRupiah(recordedCash)}`
}

function describeSupervisor(
  supervisor: Partial<ClosingCashier> | null | undefined,
  currentUser: EmployeeRecord | null,
): string {
  if (supervisor) return `${supervisor.role || 'SUPERVISOR'} ${supervisor.name ?? ''} (${supervisor.nik ?? ''})`
  if (currentUser && currentUser.role !== USER_ROLES.KASIR) return `${currentUser.role} ${currentUser.name}`
  return 'Setoran Mandiri'
}

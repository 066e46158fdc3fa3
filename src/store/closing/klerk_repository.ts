import {
  type EmployeeRecord,
  isRealStoreId,
  KlerkModel,
  type KlerkRecord,
  normalizeKlerkRecord,
  resolveActiveTerminalSlot,
  type TransactionRecord,
  toFiniteNumber,
  USER_ROLES,
} from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { closingDays } from '../disk/session_records.js'
import { POSStore } from '../state/pos_state.js'
import { type KeyValueStore, KlerkDao } from './klerk_dao.js'
import { getPendingTransactionsInfo, type PendingTransactionsInfo } from './pending_carts.js'
import { computeReconciliation, type ShiftReconciliation } from './shift_reconciliation.js'

export type ClosingCashier = Pick<EmployeeRecord, 'nik' | 'name' | 'role' | 'canBlindKlerk'>

export interface KlerkReconciliationState extends ShiftReconciliation {
  activeUser: ClosingCashier
  shiftName: string
  terminalId: string
  /** Stays in the drawer for the next shift. */
  initialCash: number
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
  /** The state that the cashier was shown; by default the state as it is now. */
  stateOverride?: KlerkReconciliationState | null
}

export interface ClosingResult {
  success: true
  klerkDoc: KlerkRecord
  record: KlerkRecord
  diff: number
  targetCash: number
  inputCash: number
  /** What was closed, for whoever shows the figures. */
  state: KlerkReconciliationState
}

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

  getReconciliationState(user?: ClosingCashier | null): KlerkReconciliationState {
    const pos = this._getPos()
    const { activeShift, settings } = pos
    const activeUser = this.getActiveUser(user)
    const terminalId = lookup('sessionGuard')?.getTerminalSlot() || resolveActiveTerminalSlot(pos)
    const reconciliation = computeReconciliation(
      { ...pos, cashDrops: this.dao.getCashDrops() },
      { activeUser, terminalSlot: terminalId },
      closingDays(activeShift),
    )
    const latestKlerkToday = this.dao.getLatestKlerkToday(activeUser.nik)
    const pendingTransactionsInfo = this.getPendingTransactionsInfo()
    const state: KlerkReconciliationState = {
      activeUser,
      shiftName: activeShift?.shift ? `Shift ${activeShift.shift}` : settings.shiftName || 'Shift 1',
      terminalId,
      initialCash: activeShift?.initialCash ?? toFiniteNumber(settings.defaultInitialCash),
      ...reconciliation,
      trxCount: reconciliation.todayTrxs.length,
      hasKlerkedToday: latestKlerkToday !== null,
      latestKlerkToday,
      isAlreadyClosed: this.#isAlreadyClosed(activeUser, reconciliation.todayTrxs),
      hasPendingTransactions: pendingTransactionsInfo.hasPending,
      pendingTransactionsInfo,
    }
    Object.assign(globalThis, { velActiveKlerkState: state })
    return state
  }

  /** Throws what the cashier has to be told, before anything is written. */
  submitClosingKlerk(request: ClosingRequest | number): ClosingResult {
    const pending = this.getPendingTransactionsInfo()
    if (pending.hasPending) throw new Error(`Tidak dapat tutup shift! ${pending.message}`)

    const closing: ClosingRequest = typeof request === 'object' ? request : { physicalCash: request }
    const state = this.#stateToClose(closing.stateOverride)
    if (this.#isAlreadyClosed(state.activeUser, state.todayTrxs)) {
      throw new Error('Sesi shift kasir sudah ditutup sebelumnya. Belum ada transaksi penjualan baru!')
    }
    const physicalCash = Number.parseInt(String(closing.physicalCash), 10)
    if (!(physicalCash >= 0)) throw new Error('Mohon input total uang fisik kasir terlebih dahulu!')

    const record = this.#recordOf(state, { ...closing, physicalCash })
    // Together, and on the disk at once: tills are switched off right after a closing.
    this._getPos().batch(() => {
      this.dao.saveKlerkRecord(record)
      this.#linkRecords(record, state)
    })
    Object.assign(globalThis, { activeKlerkRecord: record, lastCompletedKlerk: record, velActiveKlerkState: null })
    this.dao.clearActiveShift()
    void this._syncClosedShiftToCloud(record)
    setTimeout(() => callGlobal('syncToSupabase', true), 200)
    return {
      success: true,
      klerkDoc: record,
      record,
      diff: record.variance,
      targetCash: record.expectedCash,
      inputCash: physicalCash,
      state,
    }
  }

  /** Tells the backend that the cashier's terminal is free; the next sync brings the closing itself. */
  async _syncClosedShiftToCloud(closing: KlerkRecord): Promise<void> {
    if (navigator.onLine === false) return
    try {
      const client = callGlobal('getActiveSupabaseClient')
      const storeId = callGlobal('getEffectiveStoreId') ?? this._getPos().settings.storeId
      if (!client || !isRealStoreId(storeId)) return
      await client
        .from('employees')
        .update({ shift_status: 'CLOSED', active_terminal: null, updated_at: new Date().toISOString() })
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

  /** A state whose sales were closed since would bring their money into a second closing. */
  #stateToClose(given: KlerkReconciliationState | null | undefined): KlerkReconciliationState {
    return given && !given.todayTrxs.some((sale) => sale.klerkId) ? given : this.getReconciliationState()
  }

  #isAlreadyClosed({ nik }: ClosingCashier, openSales: readonly TransactionRecord[]): boolean {
    return openSales.length === 0 && this._getPos().activeShift?.status !== 'OPEN' && this.dao.hasKlerkedToday(nik)
  }

  #recordOf(state: KlerkReconciliationState, { physicalCash, notes, supervisor }: ClosingRequest): KlerkRecord {
    const { currentUser, settings } = this._getPos()
    const model = new this.Model({
      ...state,
      storeId: settings.storeId,
      cashierNik: state.activeUser.nik,
      cashierName: state.activeUser.name,
      shift: state.shiftName,
      terminal: state.terminalId,
      physicalCash,
      notes,
      supervisor: describeSupervisor(supervisor, currentUser),
    })
    // The model keeps less than the record: the slot and the number of sales come from the state.
    return normalizeKlerkRecord({ ...state, ...model.toJSON() })
  }

  #linkRecords({ id, date }: KlerkRecord, { activeUser, terminalId, todayTrxs }: KlerkReconciliationState): void {
    const scope = { activeUser, terminalSlot: terminalId }
    this.dao.markTransactionsKlerked(todayTrxs, id)
    this.dao.markInstalmentsKlerked(id, scope)
    this.dao.markSupplierCashKlerked(id, scope)
    this.dao.markReturnsKlerked(date, id, scope)
    this.dao.markCashDropsKlerked(date, id, scope)
    this.dao.markDrawerExpensesKlerked(date, id, scope)
  }
}

export const klerkRepository = new KlerkRepository()

function describeSupervisor(
  supervisor: Partial<ClosingCashier> | null | undefined,
  currentUser: EmployeeRecord | null,
): string {
  if (supervisor) return `${supervisor.role || 'SUPERVISOR'} ${supervisor.name ?? ''} (${supervisor.nik ?? ''})`
  if (currentUser && currentUser.role !== USER_ROLES.KASIR) return `${currentUser.role} ${currentUser.name}`
  return 'Setoran Mandiri'
}

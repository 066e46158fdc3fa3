/*
 * Holds who is signed in, the open shift, the terminal slot and the approvals given since sign-in,
 * and passes changes on to `pos` and the device. Start-up values come from `restoreState`, where
 * `pos` takes precedence over the device. Each setter first updates the fields and their copies
 * elsewhere and then notifies, so a subscriber finds them in agreement. The user is shared with
 * `pos` and the financial unlock with a global flag, while supervisor approvals live in this
 * object.
 */
import { type EmployeeRecord, STORAGE_KEYS, toFiniteNumber, USER_ROLES } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { deviceStorage, type KeyValueStore } from '../disk/key_value.js'
import type { ActiveShiftRecord } from '../disk/session_records.js'
import { storeActiveShift } from '../state/active_shift.js'
import { ObservableStore } from './observable.js'
import { isPermittedInSession } from './session_permissions.js'

/** What this store knows of the open shift; `pos` and the device keep the whole record. */
export interface AuthShift {
  shift: number
  /**
   * The shift counts as open at exactly 'OPEN'; `isShiftOpen` and `setActiveShift` both test for
   * that word.
   */
  status: string
  cashierNik: string | null
  cashierName: string | null
  initialCash?: number
  openedAt?: string
}

export interface AuthState {
  currentUser: EmployeeRecord | null
  activeShift: AuthShift | null
  terminalSlot: string
  financialsUnlocked: boolean
  isAuthenticated: boolean
  isShiftOpen: boolean
}

interface OpenShiftOptions {
  shift?: number | string
  initialCash?: number
  cashierNik?: string
  cashierName?: string
}

/**
 * Stands in when the constructor gets null: reads find nothing and writes vanish, so the methods
 * need no check for a missing storage.
 */
const NO_STORAGE: KeyValueStore = { getItem: () => null, setItem() {}, removeItem() {} }

/** Who is signed in on this terminal, and what was approved since. */
export class AuthStore extends ObservableStore<AuthState> {
  readonly storage: KeyValueStore
  currentUser: EmployeeRecord | null = null
  activeShift: AuthShift | null = null
  terminalSlot = 'K1'
  financialsUnlocked = false
  /**
   * Approved action codes pile up here until `logout` empties the set.
   */
  readonly supervisorApprovedActions = new Set<string>()

  /**
   * Leaving out `storage` means the device's, while an explicit null means none. The field
   * initialisers have run by the time the body starts, so they can't overwrite what `restoreState`
   * sets.
   */
  constructor(storage: KeyValueStore | null = deviceStorage, restore = true) {
    super('AuthStore')
    this.storage = storage ?? NO_STORAGE
    if (restore) this.restoreState()
  }

  /** Takes up what the device and `pos` remember. */
  restoreState(): void {
    // An empty or missing entry leaves the slot as it is, 'K1' on a new store.
    this.terminalSlot = this.storage.getItem(STORAGE_KEYS.TERMINAL_SLOT) || this.terminalSlot
    // The mere presence of this entry means an open shift, because `setActiveShift` passes on null
    // for any other. The cashier's number and name are read from entries of their own.
    const shift = this.storage.getItem(STORAGE_KEYS.ACTIVE_SHIFT)
    if (shift) {
      this.activeShift = {
        shift: toShiftNumber(shift),
        status: 'OPEN',
        cashierNik: this.storage.getItem(STORAGE_KEYS.LOCKED_CASHIER_NIK),
        cashierName: this.storage.getItem(STORAGE_KEYS.ACTIVE_SHIFT_CASHIER),
      }
    }
    const pos = lookup('pos')
    if (pos?.currentUser) this.currentUser = pos.currentUser
    // Replaces the shift pieced together from the device, as the one in `pos` is more complete.
    // Its number is a string there and is converted here.
    if (pos?.activeShift) this.activeShift = { ...pos.activeShift, shift: toShiftNumber(pos.activeShift.shift) }
  }

  /**
   * User and shift are shallow copies, so a subscriber that changes a field of them doesn't change
   * the store. `getCurrentUser` and `getActiveShift` hand out the stored objects themselves.
   */
  getState(): AuthState {
    return {
      currentUser: this.currentUser && { ...this.currentUser },
      activeShift: this.activeShift && { ...this.activeShift },
      terminalSlot: this.terminalSlot,
      financialsUnlocked: this.financialsUnlocked,
      isAuthenticated: this.isAuthenticated(),
      isShiftOpen: this.isShiftOpen(),
    }
  }

  /**
   * The slot is kept in upper case: 'k3' becomes 'K3' in the field, on the device and in the
   * result.
   */
  setTerminalSlot(slot = 'K1'): string {
    this.terminalSlot = slot.toUpperCase()
    this.storage.setItem(STORAGE_KEYS.TERMINAL_SLOT, this.terminalSlot)
    this.notify()
    return this.terminalSlot
  }

  /**
   * Copies the user first, so later edits to the caller's object don't reach this store or `pos`.
   */
  setCurrentUser(user: EmployeeRecord | null): EmployeeRecord | null {
    this.#shareUser(user && { ...user })
    this.notify()
    return this.currentUser
  }

  getCurrentUser(): EmployeeRecord | null {
    return this.currentUser
  }

  /**
   * A user record with an empty `nik` doesn't count as signed in.
   */
  isAuthenticated(): boolean {
    return Boolean(this.currentUser?.nik)
  }

  /**
   * Case doesn't matter on either side. With nobody signed in the role is undefined, which matches
   * no name.
   */
  hasRole(...roles: string[]): boolean {
    const role = this.currentUser?.role.toUpperCase()
    return roles.some((name) => name.toUpperCase() === role)
  }

  /**
   * Passes the store itself along, so that the check can take the approvals and the unlock of this
   * session into account.
   */
  hasPermission(actionCode: string): boolean {
    return this.currentUser !== null && isPermittedInSession(this.currentUser, actionCode, this)
  }

  setActiveShift(shift: AuthShift | null): AuthShift | null {
    this.activeShift = shift && { ...shift }
    // A shift that is opened here takes the drawer over, so the lock to an earlier cashier goes.
    this.storage.removeItem(STORAGE_KEYS.LOCKED_CASHIER_NIK)
    // A shift with another status stays in `activeShift`, but `pos` and the device are told that
    // there is none.
    storeActiveShift(lookup('pos'), shift?.status === 'OPEN' ? this.#toShiftRecord(shift) : null, this.storage)
    this.notify()
    return this.activeShift
  }

  getActiveShift(): AuthShift | null {
    return this.activeShift
  }

  isShiftOpen(): boolean {
    return this.activeShift?.status === 'OPEN'
  }

  /**
   * Empty strings fall back like missing values: first to the signed-in user, then to '1001' and
   * 'Kasir'. A missing shift number becomes 1.
   */
  openShift(options: OpenShiftOptions = {}): AuthShift | null {
    return this.setActiveShift({
      shift: toShiftNumber(options.shift),
      initialCash: toFiniteNumber(options.initialCash),
      cashierNik: options.cashierNik || this.currentUser?.nik || '1001',
      cashierName: options.cashierName || this.currentUser?.name || 'Kasir',
      status: 'OPEN',
      openedAt: new Date().toISOString(),
    })
  }

  closeShift(): void {
    this.setActiveShift(null)
  }

  /** The shift has been ended in `pos` and on the device already. */
  forgetShift(): void {
    this.activeShift = null
    this.notify()
  }

  unlockFinancials(unlocked = true): void {
    this.#shareUnlock(unlocked)
    this.notify()
  }

  authorizeSupervisorAction(actionCode: string): void {
    this.supervisorApprovedActions.add(actionCode)
    this.notify()
  }

  /**
   * The shift is left alone, since it can outlast the person signed in. Subscribers hear once,
   * after user, unlock and approvals are all gone.
   */
  logout(): void {
    this.#shareUser(null)
    this.#shareUnlock(false)
    this.supervisorApprovedActions.clear()
    this.notify()
  }

  /**
   * `pos` may not be loaded yet; `restoreState` reads the user from there but doesn't write it.
   */
  #shareUser(user: EmployeeRecord | null): void {
    this.currentUser = user
    const pos = lookup('pos')
    if (pos) pos.currentUser = user
  }

  #shareUnlock(unlocked: boolean): void {
    this.financialsUnlocked = unlocked
    Object.assign(globalThis, { financialsTempUnlocked: unlocked })
  }

  /**
   * Fills every gap, because the full record has no optional cashier, cash or opening time as
   * `AuthShift` does.
   */
  #toShiftRecord(shift: AuthShift): ActiveShiftRecord {
    return {
      status: shift.status,
      shift: String(shift.shift),
      initialCash: shift.initialCash ?? 0,
      cashierNik: shift.cashierNik ?? '',
      cashierName: shift.cashierName ?? '',
      cashierRole: this.currentUser?.role || USER_ROLES.KASIR,
      terminalSlot: this.terminalSlot,
      openedAt: shift.openedAt ?? new Date().toISOString(),
    }
  }
}

/** The start-up restores it, when a device that changed hands has been wiped. */
export const authStore = new AuthStore(undefined, false)

/**
 * Reads the leading digits: '2' gives 2. Missing, unreadable or zero values give 1.
 */
function toShiftNumber(value: unknown): number {
  return Number.parseInt(String(value), 10) || 1
}

import { isPlainObject, type KlerkRecord, STORAGE_KEYS, toFiniteNumber, toTrimmedText } from '../../domain/index.js'
import { lookup, refreshScreens } from '../../globals.js'
import { deviceStorage, removeStorageItem } from '../disk/key_value.js'
import type { ActiveShiftRecord } from '../disk/session_records.js'
import { OPEN_SHIFT_KEY, type OpenShift } from '../disk/shift_entries.js'
import type { POSStore } from './pos_state.js'

const SHIFT_KEYS = [STORAGE_KEYS.ACTIVE_SHIFT, STORAGE_KEYS.ACTIVE_SHIFT_CASHIER, STORAGE_KEYS.LOCKED_CASHIER_NIK]

/** Makes this the terminal's open shift, also for the next start. With null it has none. */
export function storeActiveShift(
  pos: POSStore | undefined,
  shift: ActiveShiftRecord | null,
  storage = deviceStorage,
): void {
  if (shift) {
    storage.setItem(STORAGE_KEYS.ACTIVE_SHIFT, JSON.stringify(shift))
    storage.setItem(STORAGE_KEYS.ACTIVE_SHIFT_CASHIER, shift.cashierNik)
  } else {
    storage.removeItem(STORAGE_KEYS.ACTIVE_SHIFT)
    storage.removeItem(STORAGE_KEYS.ACTIVE_SHIFT_CASHIER)
  }
  if (!pos) return
  pos.activeShift = shift
  copyActiveShift(pos, shift)
}

/** Ends the open shift wherever it stands: in `pos`, in the auth store, on the device and on the shift button. */
export function clearActiveShift(
  pos: POSStore | undefined,
  removeKey: (key: string) => void = removeStorageItem,
): void {
  if (pos) pos.activeShift = null
  for (const key of SHIFT_KEYS) removeKey(key)
  if (pos) copyActiveShift(pos, null)
  lookup('authStore')?.forgetShift()
  refreshScreens('updateCashierShiftButtonState')
}

/** The float of a shift is nowhere else: without this copy, a lost key-value store would give it a false one. */
function copyActiveShift(pos: POSStore, shift: ActiveShiftRecord | null): void {
  // A wipe ends the shift as well, and leaves nothing of the store.
  const value: OpenShift | null = shift && {
    storeId: pos.settings.storeId,
    shift,
    laterClosings: closingsSince(pos, shift),
  }
  void pos.saveRecords({ settings: [{ key: OPEN_SHIFT_KEY, value }] })
}

/** The terminal's closings that are dated after the opening of a shift. */
export function closingsSince({ klerkHistory }: POSStore, { terminalSlot, openedAt }: ActiveShiftRecord): string[] {
  const isLater = (closing: KlerkRecord) => closing.terminalSlot === terminalSlot && closing.createdAt > openedAt
  return klerkHistory.filter(isLater).map(({ id }) => id)
}

export function toActiveShift(stored: unknown): ActiveShiftRecord | null {
  if (!isPlainObject(stored)) return null
  const text = (field: string) => toTrimmedText(stored[field])
  return {
    ...stored,
    status: text('status'),
    shift: text('shift'),
    initialCash: toFiniteNumber(stored.initialCash),
    cashierNik: text('cashierNik'),
    cashierName: text('cashierName'),
    cashierRole: text('cashierRole'),
    terminalSlot: text('terminalSlot'),
    openedAt: text('openedAt'),
  }
}

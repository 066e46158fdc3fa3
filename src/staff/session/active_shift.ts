import type { ActiveShiftRecord } from '../../store/disk/session_records.js'
import { storeActiveShift } from '../../store/state/active_shift.js'
import { pos } from '../../store/state/pos.js'

/** Whether the signed-in employee has an open shift of their own; nobody sells without one. */
export function isShiftActive(): boolean {
  const { currentUser, activeShift } = pos
  return currentUser !== null && activeShift?.status === 'OPEN' && String(activeShift.cashierNik) === currentUser.nik
}

/** Stores the open shift, and its number with the cashier who is signed in. */
export function keepShift(shift: ActiveShiftRecord): void {
  storeActiveShift(pos, shift)
  if (pos.currentUser?.nik === shift.cashierNik)
    pos.saveCurrentUser({ ...pos.currentUser, shift: `Shift ${shift.shift}` })
}

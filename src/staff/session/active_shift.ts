import { pos } from '../../store/state/pos.js'

/** Whether the signed-in employee has an open shift of their own; nobody sells without one. */
export function isShiftActive(): boolean {
  const { currentUser, activeShift } = pos
  return currentUser !== null && activeShift?.status === 'OPEN' && String(activeShift.cashierNik) === currentUser.nik
}

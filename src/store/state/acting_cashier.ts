import { normalizeShiftLabel, resolveActiveTerminalSlot } from '../../domain/index.js'
import { shiftMark } from '../disk/session_records.js'
import { pos } from './pos.js'

export interface ActingCashier {
  nik: string
  name: string
  /** Such as "Shift 2". */
  shift: string
  /** Of the open shift, or that there is none. */
  shiftOpenedAt: string
  /** The terminal, such as "K1". */
  slot: string
}

/** Whose name goes on a record that is made now: who is signed in, else the cashier of the settings. */
export function actingCashier(state = pos): ActingCashier {
  const { currentUser, activeShift, settings } = state
  return {
    nik: currentUser?.nik || settings.cashierNik || '1001',
    name: currentUser?.name || settings.cashierName || 'Kasir',
    shift: normalizeShiftLabel(activeShift?.shift || settings.shiftName),
    shiftOpenedAt: shiftMark(activeShift),
    slot: resolveActiveTerminalSlot(state),
  }
}

import { normalizeShiftLabel, resolveActiveTerminalSlot } from '../../domain/index.js'
import { pos } from './pos.js'

export interface ActingCashier {
  nik: string
  name: string
  /** Such as "Shift 2". */
  shift: string
  /** Missing where no shift is open. */
  shiftOpenedAt: string | undefined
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
    shiftOpenedAt: activeShift?.openedAt,
    slot: resolveActiveTerminalSlot(state),
  }
}

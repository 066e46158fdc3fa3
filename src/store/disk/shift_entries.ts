import type { KlerkRecord } from '../../domain/index.js'
import type { ActiveShiftRecord } from './session_records.js'

/* What the object store keeps of a terminal's shifts, among the settings. */

/** What a terminal has closed last. It is written with the closing, so one is never there without the other. */
export interface ClosedShift extends Pick<KlerkRecord, 'cashierNik' | 'date'> {
  /** Missing where the drawer was counted without an open shift. */
  openedAt: string | undefined
}

/** The copy of the open shift, should the key-value store be lost or behind. */
export interface OpenShift {
  storeId: string | undefined
  shift: ActiveShiftRecord
}

export function closedShiftKey(terminalSlot: string): string {
  return `closed_shift_${terminalSlot}`
}

export function openShiftKey(terminalSlot: string): string {
  return `open_shift_${terminalSlot}`
}

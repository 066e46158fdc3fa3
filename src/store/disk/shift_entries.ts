import type { KlerkRecord } from '../../domain/index.js'
import type { ActiveShiftRecord } from './session_records.js'

/* What the object store keeps of a terminal's shifts, among the settings. */

/** A device has one open shift, whichever slot it moves to meanwhile. */
export const OPEN_SHIFT_KEY = 'open_shift'

/** What a terminal has closed last. It is written with the closing, so one is never there without the other. */
export interface ClosedShift extends Pick<KlerkRecord, 'cashierNik' | 'date'> {
  /** Missing where the drawer was counted without an open shift. */
  openedAt: string | undefined
}

/** The copy of the open shift, should the key-value store be lost or behind. */
export interface OpenShift {
  storeId: string | undefined
  shift: ActiveShiftRecord
  /** The closings before it that a wrong clock has dated after it. */
  laterClosings: string[]
}

export function closedShiftKey(terminalSlot: string): string {
  return `closed_shift_${terminalSlot}`
}

import type { KlerkRecord } from '../../domain/index.js'

/** What a terminal has closed last. It is written with the closing, so one is never there without the other. */
export interface ClosedShift extends Pick<KlerkRecord, 'cashierNik' | 'date'> {
  /** Missing where the drawer was counted without an open shift. */
  openedAt: string | undefined
}

/** Where the object store keeps it, among the settings. */
export function closedShiftKey(terminalSlot: string): string {
  return `closed_shift_${terminalSlot}`
}

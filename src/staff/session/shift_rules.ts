/*
 * Tells which of three shifts an hour falls in, and builds the record of an open shift from a
 * cashier and the terms of its opening. Apart from the clock that dates a new shift, the results
 * depend on the arguments alone.
 */
import { digitsOf, type EmployeeRecord, USER_ROLES } from '../../domain/index.js'
import type { ActiveShiftRecord } from '../../store/disk/session_records.js'

const DAY_PARTS = { 1: 'Pagi', 2: 'Siang', 3: 'Malam' } as const

/** The shift of somebody who signs in at this hour: people come up to an hour early. */
export function shiftAtHour(hour: number): keyof typeof DAY_PARTS {
  if (hour >= 6 && hour < 14) return 1
  // The night runs over midnight, so it is what the two ranges leave: 22, 23 and 0 to 5.
  return hour >= 14 && hour < 22 ? 2 : 3
}

export function shiftLabelAtHour(hour: number): string {
  const shift = shiftAtHour(hour)
  return `Shift ${shift} (${DAY_PARTS[shift]})`
}

/** "Shift 2" is "2". */
export function shiftNumberOf(text: string): string {
  // Text without a digit counts as the first shift.
  return digitsOf(text) || '1'
}

export type ShiftTerms = Pick<ActiveShiftRecord, 'shift' | 'initialCash' | 'terminalSlot'> & {
  openedAt?: string | undefined
  inFloat?: ActiveShiftRecord['inFloat'] | undefined
}

export function newShift(cashier: EmployeeRecord, { openedAt, inFloat, ...terms }: ShiftTerms): ActiveShiftRecord {
  return {
    status: 'OPEN',
    ...terms,
    cashierNik: cashier.nik,
    cashierName: cashier.name,
    cashierRole: cashier.role || USER_ROLES.KASIR,
    openedAt: openedAt || new Date().toISOString(),
    ...(inFloat && { inFloat }),
  }
}

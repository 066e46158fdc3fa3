import {
  type AttendanceRecord,
  attendanceId,
  type EmployeeRecord,
  type KlerkRecord,
  normalizeAttendanceRecord,
  resolveCurrentStoreId,
  runningClockIn,
  toTrimmedText,
} from '../../domain/index.js'
import { terminalSlotFromText } from './klerk_ownership.js'

/** The clock-out that goes with a closing; none when the cashier has clocked out of that shift already. */
export function clockOutOf(
  closing: KlerkRecord,
  attendance: readonly AttendanceRecord[],
  user: EmployeeRecord | null,
  firstDay: string,
): AttendanceRecord | undefined {
  const nik = toTrimmedText(closing.cashierNik || user?.nik)
  if (nik === '') return undefined

  // Hours are reckoned between entries of one day and shift, so the clock-out takes both from its clock-in.
  const clockIn = runningClockIn(attendance, nik, firstDay)
  const date = clockIn?.date ?? closing.date
  const shift = clockIn?.shift ?? (toTrimmedText(closing.shift) || '1')
  const isClockedOut =
    !clockIn &&
    attendance.some(
      (entry) => entry.type === 'PULANG' && entry.date >= firstDay && entry.nik === nik && entry.shift === shift,
    )
  if (isClockedOut) return undefined

  return normalizeAttendanceRecord({
    id: attendanceId({ storeId: resolveCurrentStoreId(closing.storeId), date, nik }, `OUT-${closing.id.slice(-4)}`),
    date,
    time: closing.time,
    nik,
    name: closing.cashierName || user?.name,
    role: user?.role,
    shift,
    type: 'PULANG',
    terminalId: terminalSlotFromText(closing.terminalSlot || closing.terminal || closing.posNumber),
    notes: `Klerk ${closing.id}`,
  })
}

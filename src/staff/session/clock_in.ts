/*
 * Records that an employee has come to work. `clockIn` looks through the attendance in `pos` for
 * an entry that already covers the day or the open shift, and saves one only if it is new or has
 * to change. The save is awaited before the sync is triggered and the table redrawn, so both find
 * the entry.
 */
import {
  type AttendanceRecord,
  attendanceId,
  type EmployeeRecord,
  formatDottedTimeWithSeconds,
  formatLocalIsoDate,
  normalizeAttendanceRecord,
  resolveActiveTerminalSlot,
  runningClockIn,
} from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { type ActiveShiftRecord, closingDays } from '../../store/disk/session_records.js'
import { pos } from '../../store/state/pos.js'
import { effectiveStoreId } from '../../store/state/scoped_ids.js'
import { renderAttendanceTable } from '../employees/settings_tables.js'

/**
 * Notes that an employee is at work, and in which shift once that is known. A device that can't keep the entry says so
 * itself.
 */
export async function clockIn(employee: EmployeeRecord, shift: ActiveShiftRecord | null): Promise<void> {
  // Before the shift is known, one entry a day is enough; with a shift, each shift needs its own.
  const entry = shift ? entryForShift(employee, shift) : firstEntryOfDay(employee)
  if (!entry) return
  await pos.saveRecords({ attendance: [entry] })
  callGlobal('triggerBackgroundSync', 1500)
  renderAttendanceTable()
}

export function clockInOf({ nik, name, role, shift }: EmployeeRecord, idEnding: string): AttendanceRecord {
  const [storeId, date] = [effectiveStoreId(pos), formatLocalIsoDate()]
  return normalizeAttendanceRecord({
    id: attendanceId({ storeId, date, nik }, idEnding),
    storeId,
    date,
    time: formatDottedTimeWithSeconds(new Date()),
    nik,
    name,
    role,
    shift,
    type: 'MASUK',
    terminalId: resolveActiveTerminalSlot(pos),
  })
}

function firstEntryOfDay(employee: EmployeeRecord): AttendanceRecord | undefined {
  return todaysClockIns(employee).length > 0 ? undefined : newClockIn(employee)
}

/** The sign-in knows only the usual shift, and one after midnight goes on with the evening's entry. */
function entryForShift(employee: EmployeeRecord, open: ActiveShiftRecord): AttendanceRecord | undefined {
  const shift = `Shift ${open.shift}`
  // Searched from the first of the shift's closing days, not from today, so an entry made before
  // midnight is still found.
  const running = runningClockIn(pos.attendance, employee.nik, closingDays(open).first)
  if (running?.shift === shift) return undefined
  // The spread keeps the entry's id, so the shift is corrected without a second entry; the cleared
  // flags mark it as not yet synced.
  if (running) return { ...running, shift, updatedAt: new Date().toISOString(), synced: false, cloudSynced: false }
  // With no running entry, one of today's for the same shift still prevents a duplicate.
  return todaysClockIns(employee).some((entry) => entry.shift === shift)
    ? undefined
    : newClockIn({ ...employee, shift })
}

function todaysClockIns(employee: EmployeeRecord): AttendanceRecord[] {
  const today = formatLocalIsoDate()
  return pos.attendance.filter(({ type, nik, date }) => type === 'MASUK' && nik === employee.nik && date === today)
}

function newClockIn(employee: EmployeeRecord): AttendanceRecord {
  // The last four digits of the clock in milliseconds tell apart entries of one employee on one
  // day: 1700000012345 gives 2345.
  return clockInOf(employee, String(Date.now()).slice(-4))
}

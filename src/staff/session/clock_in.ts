import {
  type AttendanceRecord,
  attendanceId,
  type EmployeeRecord,
  formatDottedTimeWithSeconds,
  formatLocalIsoDate,
  normalizeAttendanceRecord,
  resolveActiveTerminalSlot,
} from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { effectiveStoreId } from '../../store/state/scoped_ids.js'
import { renderAttendanceTable } from '../employees/settings_tables.js'

/** The first sign-in of a day is the employee's attendance. A device that can't keep it says so itself. */
export async function clockInOnce(employee: EmployeeRecord): Promise<void> {
  const today = formatLocalIsoDate()
  if (pos.attendance.some(({ type, nik, date }) => type === 'MASUK' && nik === employee.nik && date === today)) return
  await pos.saveRecords({ attendance: [clockInOf(employee, String(Date.now()).slice(-4))] })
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

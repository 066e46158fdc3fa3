/*
 * Writes one attendance row for the signed-in employee, or for the first employee when nobody is
 * signed in. The sync call, the redrawn table and the toast follow only once the row is saved; a
 * failed save ends in its error message.
 */
import { normalizeAttendanceRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { toast } from '../../shell/notices/toast.js'
import { refuse } from '../../shell/page_elements.js'
import { renderAttendanceTable } from '../../staff/employees/settings_tables.js'
import { clockInOf } from '../../staff/session/clock_in.js'
import { pos } from '../../store/state/pos.js'

export async function recordAttendance(type = 'MASUK'): Promise<void> {
  const employee = pos.currentUser ?? pos.employees[0]
  if (!employee) return refuse('⚠️ Belum ada kasir yang aktif login!')
  const rowEndingIn = (ending: number) =>
    normalizeAttendanceRecord({ ...clockInOf(employee, String(ending).padStart(4, '0')), type })

  // Starts between 0 and 9999 and is padded to four digits, so 42 gives 0042. A clash with a
  // stored id adds one and builds the row anew.
  let ending = Date.now() % 10_000
  let row = rowEndingIn(ending)
  const saved = await pos.updateRecords(['attendance'], async (stored) => {
    // The last digits of the clock repeat every ten seconds.
    while (await stored.get('attendance', row.id)) row = rowEndingIn(++ending)
    return { attendance: [row] }
  })
  if (!saved.success) return refuse(saved.error)
  callGlobal('triggerBackgroundSync')
  renderAttendanceTable()
  toast(`Absensi ${row.type} berhasil dicatat: ${row.name} (${row.time} WIB)`)
}

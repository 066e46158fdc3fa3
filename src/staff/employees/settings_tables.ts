/*
 * Draws the settings tab's employee and attendance tables from the records in pos, along with
 * their badges.
 */
import { byId, renderInto, writeText } from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import { pos } from '../../store/state/pos.js'
import { attendanceRows, employeeRows } from './employee_markup.js'

export function renderEmployeeTable(): void {
  // Deactivated employees stay in pos.employees, so they are left out here, and of the count too.
  const employees = pos.employees.filter(({ isActive }) => isActive)
  renderInto('employee-list-tbody', employeeRows(employees))
  writeText('badge-employees-count', `${employees.length} Karyawan`)
}

export function renderAttendanceTable(): void {
  const { attendance } = pos
  drawInPortions(byId('attendance-list-tbody'), attendance, attendanceRows)
  // With an empty log the badge keeps the text it already has.
  if (attendance.length > 0) writeText('badge-attendance-status', `${attendance.length} Log Absen`)
}

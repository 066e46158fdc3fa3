/*
 * Turns employees and attendance entries into markup: cards for the staff dialog, table rows for
 * the lists. Three exported functions each take a whole list, answer a single text when it is
 * empty, and otherwise draw it record by record. The buttons carry an action and the NIK, by which
 * a click finds its employee again. Nothing is read from the store, so the caller decides which
 * records appear and in what order.
 */
import {
  type AttendanceRecord,
  deployment,
  type EmployeeRecord,
  formatDayAndTime,
  isOwner,
  joinSafeHtml,
  normalizeShiftLabel,
  type SafeHtml,
  safeHtml,
  USER_ROLES,
} from '../../domain/index.js'
import { iconButton } from '../../markup/controls.js'
import { badge, emptyState, item, notice, type Tone } from '../../markup/records.js'
import { countActivePermissions, hasWeakPin, SWITCHED_RIGHTS } from './employee_rules.js'

const WEAK_PIN = deployment.defaultCashierPin
/** The table is drawn at every sign-in, and years of attendance would be felt there. */
const MOST_ATTENDANCE_ROWS = 300

/**
 * Compares the exact role names, so a role in another spelling gets the plain tone.
 */
export function roleTone(role: string): Tone {
  if (role === USER_ROLES.OWNER) return 'brand'
  return role === USER_ROLES.KEPALA_TOKO ? 'info' : 'plain'
}

export function staffCards(employees: readonly EmployeeRecord[]): SafeHtml {
  if (employees.length === 0) return emptyState('Belum ada karyawan terdaftar', '', { icon: 'users' })
  const warning = notice(
    safeHtml`Akun kasir ber-PIN bawaan <strong>${WEAK_PIN}</strong> ditemukan. Disarankan segera ganti PIN masing-masing kasir lewat tombol edit agar akses kasir lebih aman.`,
    { tone: 'warn', icon: 'warning' },
  )
  // One warning stands above the cards, however many employees have such a PIN.
  return safeHtml`${employees.some(hasWeakPin) ? warning : ''}${employees.map(staffCard)}`
}

export function employeeRows(employees: readonly EmployeeRecord[]): SafeHtml {
  if (employees.length === 0) return textRow('Belum ada user karyawan terdaftar.')
  return joinSafeHtml(employees.map(employeeRow))
}

export function attendanceRows(entries: readonly AttendanceRecord[]): SafeHtml {
  if (entries.length === 0) {
    return textRow('Belum ada catatan absensi karyawan toko. Masuk kasir dengan NIK & PIN untuk mencatat absensi.')
  }
  // Cuts from the front and calls the result the newest, so the entries have to come newest first.
  // Of 450, 300 are drawn and the last row names both numbers; with exactly 300 that row is left
  // out.
  const newest = entries.slice(0, MOST_ATTENDANCE_ROWS)
  const rest = textRow(`Menampilkan ${newest.length} catatan terbaru dari ${entries.length}.`)
  return safeHtml`${newest.map(attendanceRow)}${newest.length < entries.length ? rest : ''}`
}

function staffCard(employee: EmployeeRecord): SafeHtml {
  const { nik, name, role } = employee
  const data = { 'emp-nik': nik }
  const weakPin = safeHtml`<span title="PIN kasir masih bawaan ${WEAK_PIN} — disarankan segera diganti">${badge(`PIN Bawaan ${WEAK_PIN}`, { tone: 'warn' })}</span>`
  // Spreading the name splits it by code points, so a first character outside the basic range is
  // not cut in half. An empty name gives K. An owner gets the PIC badge and no delete button.
  return item({
    picture: safeHtml`<b aria-hidden="true">${[...name][0]?.toUpperCase() ?? 'K'}</b>`,
    title: safeHtml`${name} ${roleBadge(role)} ${isOwner(employee) ? badge('PIC') : ''} ${hasWeakPin(employee) ? weakPin : ''}`,
    lines: [`NIK ${nik} · ${countActivePermissions(employee)} dari ${SWITCHED_RIGHTS.length} hak akses`],
    actions: safeHtml`
      ${iconButton('edit', `Edit ${name}`, { title: 'Edit Karyawan & Hak Akses', click: 'edit-vel-staff', data })}
      ${isOwner(employee) ? '' : iconButton('delete', `Hapus ${name}`, { title: 'Hapus Karyawan', click: 'delete-vel-staff', data })}`,
  })
}

function employeeRow({ nik, name, role, shift, canVoid, canRetur, canStockOpname }: EmployeeRecord): SafeHtml {
  const data = { 'emp-nik': nik }
  // The order here is the order of the columns, since the badges say only Boleh or Dilarang and
  // not which right they mean.
  const rights = [canVoid, canRetur, canStockOpname].map((isAllowed) =>
    isAllowed ? badge('Boleh', { tone: 'ok' }) : badge('Dilarang', { tone: 'bad' }),
  )
  return row(
    safeHtml`<strong>${name}</strong><br /><small>NIK: ${nik} • ${shift}</small>`,
    roleBadge(role),
    ...rights,
    safeHtml`<span class="together">
      ${iconButton('edit', 'Edit Karyawan', { click: 'open-employee-modal', data })}
      ${iconButton('delete', 'Hapus Karyawan', { click: 'delete-employee', data })}
    </span>`,
  )
}

function attendanceRow({ date, time, nik, name, role, shift }: AttendanceRecord): SafeHtml {
  // Looks for the digit anywhere in the text, 2 before 3: "Shift 3" becomes 'info', a text with
  // both digits 'warn', and one with neither stays plain.
  const tone = shift.includes('2') ? 'warn' : shift.includes('3') ? 'info' : 'plain'
  const shiftBadge = badge(normalizeShiftLabel(shift), { tone })
  return row(formatDayAndTime(date, time), nik, name, roleBadge(role), shiftBadge, badge('Hadir', { tone: 'ok' }))
}

function roleBadge(role: string): SafeHtml {
  return badge(role, { tone: roleTone(role) })
}

function row(...cells: (SafeHtml | string)[]): SafeHtml {
  // Plain strings and finished markup may be mixed: a string is put in as text, while `SafeHtml`
  // keeps its tags.
  return safeHtml`<tr>${cells.map((cell) => safeHtml`<td>${cell}</td>`)}</tr>`
}

function textRow(text: string): SafeHtml {
  // Spans six columns, the number of cells that `employeeRow` and `attendanceRow` each fill. A
  // column added to one of them has to be counted here too.
  return safeHtml`<tr><td colspan="6">${text}</td></tr>`
}

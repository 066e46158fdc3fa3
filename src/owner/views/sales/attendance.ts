/*
 * Shows the shifts worked in the period as figures and cards, and exports them as CSV. Table and
 * export both get their rows from getFilteredAttendanceShifts, so the file follows the same
 * employee choice and search as the page. The chosen employee is kept in the select itself, which
 * each draw fills again.
 */
import {
  type AttendanceShiftRow,
  compareNames,
  formatDurationMinutes,
  formatLocalIsoDate,
  normalizeShiftLabel,
  type SafeHtml,
  safeHtml,
  sumBy,
  summarizeAttendanceShifts,
} from '../../../domain/index.js'
import { selectChoice } from '../../../markup/controls.js'
import { badge } from '../../../markup/records.js'
import { downloadFile } from '../../../shell/files/download_file.js'
import { byId, readText, renderInto, writeText } from '../../../shell/page_elements.js'
import { redrawInPlace } from '../../../shell/redraw.js'
import { getFilteredAttendance } from '../../data/filters.js'
import { formatDmyDateLoose } from '../../data/formats.js'
import { buildAttendanceCsv } from '../../figures/attendance_csv.js'
import { cardRow, cardRows, dotted, figureGrid } from '../../ui/card_table.js'
import { matching, readSearch } from '../../ui/search.js'
import { showToast } from '../../ui/toast.js'

const EMPLOYEE = 'owner-att-employee-filter'
/** Further shifts get no card, but count in the figures and in the exported file. */
const MOST_CARDS = 120

type Shifts = readonly AttendanceShiftRow[]

export function renderAttendanceTable(): void {
  const { allPaired, filtered, employee } = getFilteredAttendanceShifts()
  // Gets the shifts from before the employee choice and the search, so the owner can still switch
  // to anyone who worked in the period.
  renderEmployeeChoices(allPaired, employee)
  // A shift without a duration adds nothing to the hours, though it counts as a shift.
  const minutes = sumBy(filtered, ({ durationMinutes }) => durationMinutes ?? 0)
  writeText('owner-attendance-badge-count', `${filtered.length} Shift`)
  writeText('owner-att-kpi-shifts', `${filtered.length} Shift`)
  // Counts people, not shifts: three shifts under one NIK are one employee.
  writeText('owner-att-kpi-staff', `${new Set(filtered.map(({ nik }) => nik)).size} Karyawan aktif periode ini`)
  writeText('owner-att-kpi-active', `${filtered.filter(({ status }) => status === 'BERTUGAS').length} Kasir`)
  writeText('owner-att-kpi-hours', minutes > 0 ? formatDurationMinutes(minutes) : '0j 0m')
  renderInto(
    'owner-attendance-tbody',
    cardRows(filtered.slice(0, MOST_CARDS), shiftRow, 'Belum ada log presensi kasir pada periode ini.'),
  )
}

export function exportAttendanceCsv(): void {
  const { filtered } = getFilteredAttendanceShifts()
  // Stops here, so that no file is made with nothing in it.
  if (filtered.length === 0) return showToast('Tidak ada data presensi pada periode ini untuk diekspor.', 'info', 2_500)
  const name = `rekap-presensi-kasir-${formatLocalIsoDate()}.csv`
  downloadFile(buildAttendanceCsv(filtered), name, 'text/csv;charset=utf-8;')
}

/** An employee who has no shift in the period can't stay chosen. */
function getFilteredAttendanceShifts(): { allPaired: Shifts; filtered: Shifts; employee: string } {
  const allPaired = summarizeAttendanceShifts(getFilteredAttendance())
  const chosen = readText(EMPLOYEE)
  // 'all' belongs to no NIK, so it ends in the same empty list as an employee without shifts, and
  // both fall back to everyone.
  const own = allPaired.filter(({ nik }) => nik === chosen)
  // Searched only after the employee is settled. A search that finds nothing therefore empties the
  // list but doesn't reset the choice.
  const filtered = matching(own.length > 0 ? own : allPaired, readSearch('owner-tx-search'), (row) => [
    [row.nik, row.name, row.status, row.shift, row.terminalId].join(' '),
  ])
  return { allPaired, filtered, employee: own.length > 0 ? chosen : 'all' }
}

function renderEmployeeChoices(shifts: Shifts, employee: string): void {
  const names = new Map<string, string>()
  // One entry for each NIK, under the first name met, even if later shifts carry another spelling.
  for (const { nik, name } of shifts) if (!names.has(nik)) names.set(nik, name)
  // Sorted by name; the NIK in the text tells people of the same name apart.
  const people = [...names].sort(([, a], [, b]) => compareNames(a, b))
  const choices = [
    { value: 'all', text: `Semua Karyawan (${names.size})` },
    ...people.map(([nik, name]) => ({ value: nik, text: `${name} (NIK ${nik})` })),
  ]
  const select = byId(EMPLOYEE, HTMLSelectElement)
  // A sale at the till redraws the page, maybe while the owner is choosing.
  redrawInPlace(select, safeHtml`${choices.map(selectChoice)}`)
  // Must follow the redraw, as a select can only take a value it has an option for. This one is
  // there, being either 'all' or the NIK of someone with a shift in the period.
  select.value = employee
}

/**
 * A missing check-in or check-out time shows as a dash, so a shift still running has a full card;
 * any status but SELESAI gets the warning tone.
 */
function shiftRow(row: AttendanceShiftRow): SafeHtml {
  const { name, nik, status, date, shift, terminalId } = row
  return cardRow({
    title: safeHtml`${name} ${badge(`NIK ${nik}`)}`,
    lines: [dotted(formatDmyDateLoose(date), normalizeShiftLabel(shift), `Terminal ${terminalId}`)],
    figure: badge(status, { tone: status === 'SELESAI' ? 'ok' : 'warn' }),
    details: [
      figureGrid(
        ['Masuk:', row.checkInTime || '—'],
        ['Pulang:', row.checkOutTime || '—'],
        ['Durasi:', formatDurationMinutes(row.durationMinutes)],
      ),
    ],
  })
}

/*
 * Turns attendance shifts into CSV text from one table that pairs a heading with the function that
 * reads its value. The header and the rows both come from that table, so they can't drift apart.
 */
import { type AttendanceShiftRow, csvEscape, formatDurationMinutes, normalizeShiftLabel } from '../../domain/index.js'
import { formatDmyDateLoose } from '../data/formats.js'

/**
 * The order of the keys is the order of the columns. A shift that is still running shows '-' as
 * its time of leaving.
 */
const COLUMNS: Readonly<Record<string, (row: AttendanceShiftRow) => unknown>> = {
  Tanggal: ({ date }) => formatDmyDateLoose(date),
  NIK: ({ nik }) => nik,
  'Nama Karyawan': ({ name }) => name,
  Role: ({ role }) => role,
  Shift: ({ shift }) => normalizeShiftLabel(shift),
  Terminal: ({ terminalId }) => terminalId,
  'Jam Masuk': ({ checkInTime }) => checkInTime || '-',
  'Jam Pulang': ({ checkOutTime }) => checkOutTime || '-',
  'Durasi (Menit)': ({ durationMinutes }) => durationMinutes,
  Durasi: ({ durationMinutes }) => formatDurationMinutes(durationMinutes),
  Status: ({ status }) => status,
}

/** The shifts for whoever works out the wages; every field is quoted. */
export function buildAttendanceCsv(shifts: readonly AttendanceShiftRow[]): string {
  const rows = shifts.map((shift) => Object.values(COLUMNS).map((read) => read(shift)))
  return [Object.keys(COLUMNS), ...rows].map((fields) => fields.map(csvEscape).join(',')).join('\n')
}

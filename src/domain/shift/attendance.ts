/*
 * Turns loose attendance rows into complete records, and from these makes database rows, merged
 * lists and one summary per shift. Rows of unknown shape pass through `normalizeAttendanceRecord`
 * first, so later steps can rely on filled fields and on dates that sort as text. Clock-ins and
 * clock-outs meet through `shiftKey`, which both the search for a running clock-in and the summary
 * use. No state is kept between calls; the present time is read only to fill gaps.
 */
import { formatLocalIsoDate, formatTimeIso, normalizeRecordDate, twoDigits } from '../base/dates.js'
import {
  buildRecord,
  dedupeById,
  filledText,
  firstNonBlankText,
  nonBlankText,
  parseRecordList,
  presentText,
  readCloudSynced,
  toTrimmedText,
} from '../base/fields.js'
import { toPlainRecord } from '../base/plain_record.js'
import { resolveCurrentStoreId } from '../base/store_identity.js'

/** Clocking in or clocking out. */
export type AttendanceType = 'MASUK' | 'PULANG'

export interface AttendanceRecord {
  id: string
  storeId: string
  date: string
  time: string
  nik: string
  name: string
  role: string
  shift: string
  type: AttendanceType
  terminalId: string
  notes: string
  timestamp: string
  createdAt: string
  updatedAt: string
  synced: boolean
  cloudSynced?: boolean
}

/**
 * A null time means that no such entry exists. A null duration means that at least one side is
 * missing or has no readable time, so it doesn't prove that the shift still runs; `status` tells
 * that.
 */
export interface AttendanceShiftRow {
  key: string
  date: string
  nik: string
  name: string
  role: string
  shift: string
  terminalId: string
  checkInTime: string | null
  checkOutTime: string | null
  durationMinutes: number | null
  status: 'SELESAI' | 'BERTUGAS'
}

/** With the store in it: every store has a NIK 1000, and the backend has one table for all. */
export function attendanceId(
  { storeId, date, nik }: Pick<AttendanceRecord, 'storeId' | 'date' | 'nik'>,
  ending: string,
): string {
  // Empty parts are left out, so a missing store leaves no double dash. STR-AB12, 2026-07-05, 1002
  // and IN give ABS-STR-AB12-20260705-1002-IN. Shift and time are not part of it, so rows that
  // agree in store, day, person and ending share one generated id and are merged as one.
  return ['ABS', storeId, date.replaceAll('-', ''), nik, ending].filter(Boolean).join('-')
}

/**
 * Accepts both the app's names and the column names of the backend, which is what lets a database
 * row be read back. The store named in the row comes before the argument, and the current store is
 * the last resort. An id that is already there is kept, even if the other fields would generate a
 * different one.
 */
export function normalizeAttendanceRecord(row: unknown, storeId?: unknown): AttendanceRecord {
  const record = toPlainRecord(row)
  // Resolved before the date, which is derived from it when the row has no date of its own.
  const timestamp = firstNonBlankText(record, 'timestamp', 'created_at', 'createdAt') ?? new Date().toISOString()
  const date = normalizeRecordDate(record.date, timestamp) || formatLocalIsoDate()
  const nik = filledText(record, ['nik', 'cashier_nik', 'cashierNik'], '0000')
  // Anything but PULANG, in whatever case, counts as a clock-in, a missing type included.
  const type = toTrimmedText(record.type).toUpperCase() === 'PULANG' ? 'PULANG' : 'MASUK'
  const store = presentText(record, ['storeId', 'store_id']) || toTrimmedText(storeId) || resolveCurrentStoreId()
  return buildRecord<AttendanceRecord>({
    id: nonBlankText(record.id) ?? attendanceId({ storeId: store, date, nik }, type === 'PULANG' ? 'OUT' : 'IN'),
    storeId: store,
    date,
    time: nonBlankText(record.time) ?? formatTimeIso(),
    nik,
    name: filledText(record, ['name', 'employeeName', 'cashier_name'], 'Kasir'),
    role: filledText(record, ['role'], 'KASIR').toUpperCase(),
    shift: filledText(record, ['shift'], '1'),
    type,
    terminalId: filledText(record, ['terminalId', 'terminal_id', 'terminal'], 'K1').toUpperCase(),
    notes: presentText(record, ['notes']),
    timestamp,
    createdAt: timestamp,
    updatedAt: firstNonBlankText(record, 'updatedAt', 'updated_at') ?? timestamp,
    synced: Boolean(record.synced),
    cloudSynced: readCloudSynced(record),
  })
}

/**
 * Normalises first, so a partial record gets its id and defaults. `store_id` is the argument even
 * where the record names another store, and the sync flags are not written.
 */
export function toAttendanceDatabaseRow(attendance: Partial<AttendanceRecord>, storeId: string) {
  const record = normalizeAttendanceRecord(attendance, storeId)
  return {
    id: record.id,
    store_id: storeId,
    date: record.date,
    // Not the normalised time, which is now when there is none.
    time: toTrimmedText(toPlainRecord(attendance).time),
    nik: record.nik,
    name: record.name,
    role: record.role,
    shift: record.shift,
    type: record.type,
    terminal_id: record.terminalId,
    notes: record.notes,
    created_at: record.timestamp,
    updated_at: record.updatedAt,
  }
}

/** One entry per id, newest first; of two copies the later change wins, and of equal ones the later in the lists. */
export function mergeAttendanceRecords(...lists: unknown[]): AttendanceRecord[] {
  // The arrow function matters: `map` would otherwise pass the index as the second argument, which
  // is the store id. Rows without an id get one here, before the search for duplicates.
  const records = lists.flatMap(parseRecordList).map((row) => normalizeAttendanceRecord(row))
  // ISO dates sort correctly as text. Equal dates compare as 0, which hands the decision to the
  // change time.
  return dedupeById(records, mergePair).sort((a, b) => b.date.localeCompare(a.date) || changedAt(b) - changedAt(a))
}

/** The newest clock-in of an employee since a day that no clock-out has answered. The list is newest first. */
export function runningClockIn(
  attendance: readonly AttendanceRecord[],
  nik: string,
  firstDay: string,
): AttendanceRecord | undefined {
  // The first day itself is included; `firstDay` must be written like the record dates, year
  // first, for the text comparison to hold.
  const own = attendance.filter((entry) => entry.nik === nik && entry.date >= firstDay)
  // A clock-out answers its whole key of date, NIK and shift, wherever it stands in the list.
  const ended = new Set(own.filter(({ type }) => type === 'PULANG').map(shiftKey))
  return own.find((entry) => entry.type === 'MASUK' && !ended.has(shiftKey(entry)))
}

/** One row per person, day and shift, newest first. */
export function summarizeAttendanceShifts(attendance: readonly unknown[]): AttendanceShiftRow[] {
  // The tuple type says that a group is never empty, which is why `summarizeShift` may read the
  // first record without a check.
  const shifts = new Map<string, [AttendanceRecord, ...AttendanceRecord[]]>()
  for (const row of parseRecordList(attendance)) {
    const record = normalizeAttendanceRecord(row)
    const key = shiftKey(record)
    const shift = shifts.get(key)
    if (shift) shift.push(record)
    else shifts.set(key, [record])
  }
  // Sorted only after the times are known. A shift without a clock-in compares as empty text and
  // so comes last within its day.
  return [...shifts]
    .map(([key, records]) => summarizeShift(key, records))
    .sort((a, b) => b.date.localeCompare(a.date) || (b.checkInTime ?? '').localeCompare(a.checkInTime ?? ''))
}

export function formatDurationMinutes(duration: number | null | undefined): string {
  // Written as a negated `>=` so that NaN is caught too; `duration < 0` would let it through.
  if (typeof duration !== 'number' || !(duration >= 0)) return 'Berjalan'
  // Rounding comes before the split into hours and minutes: 59.6 becomes 60 and reads "1j", where
  // rounding afterwards would give "60m".
  const rounded = Math.round(duration)
  const hours = Math.floor(rounded / 60)
  const minutes = rounded % 60
  if (hours === 0) return `${minutes}m`
  return minutes === 0 ? `${hours}j` : `${hours}j ${minutes}m`
}

/**
 * A clock-out after midnight pairs with its clock-in only when it carries the same date, since the
 * date is part of the key.
 */
function shiftKey({ date, nik, shift }: AttendanceRecord): string {
  return `${date}|${nik}|${shift}`
}

/**
 * `>=` lets the later copy win a tie. The sync flags are joined separately, so a flag set on the
 * losing copy isn't lost.
 */
function mergePair(kept: AttendanceRecord, later: AttendanceRecord): AttendanceRecord {
  return normalizeAttendanceRecord({
    ...(changedAt(later) >= changedAt(kept) ? later : kept),
    synced: kept.synced || later.synced,
    cloudSynced: kept.cloudSynced || later.cloudSynced,
  })
}

function changedAt(record: AttendanceRecord): number {
  // An unreadable change time counts as 0 and loses to a copy changed at a readable time after
  // 1970.
  return Date.parse(record.updatedAt) || 0
}

function summarizeShift(key: string, records: [AttendanceRecord, ...AttendanceRecord[]]): AttendanceShiftRow {
  // Date, NIK and shift are equal throughout the group. Name, role and terminal may differ, and
  // the first record in the list decides.
  const { date, nik, name, role, shift, terminalId } = records[0]
  // With repeated entries the widest span counts: clock-ins at 08.10 and 07:55 give 07:55,
  // clock-outs at 15:00 and 16:05 give 16:05.
  const checkIn = pickTime(records, 'MASUK', Math.min)
  const checkOut = pickTime(records, 'PULANG', Math.max)
  return {
    key,
    date,
    nik,
    name,
    role,
    shift,
    terminalId,
    checkInTime: checkIn.text,
    checkOutTime: checkOut.text,
    durationMinutes: durationBetween(checkIn.minutes, checkOut.minutes),
    status: checkOut.text === null ? 'BERTUGAS' : 'SELESAI',
  }
}

/**
 * `text` without `minutes` is an entry whose time can't be read: it can be shown but not
 * calculated with.
 */
interface ShiftTime {
  text: string | null
  minutes?: number
}

/** The earliest or latest readable time; without one, the last text as it was written. */
function pickTime(records: readonly AttendanceRecord[], type: AttendanceType, pick: typeof Math.min): ShiftTime {
  const times = records.filter((record) => record.type === type).map((record) => record.time)
  const readable = times.map(minutesOfDay).filter((minutes) => minutes !== undefined)
  // Returns before `pick` runs, because `Math.min` without arguments is Infinity. With no entry at
  // all the text is null.
  if (readable.length === 0) return { text: times.at(-1) ?? null }
  const minutes = pick(...readable)
  // Built anew from the minutes, so mixed spellings look alike: "8:05:30" is minute 485 and reads
  // "08:05".
  return { text: `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`, minutes }
}

/** Indonesian locale times have a dot: 08.10. */
function minutesOfDay(time: string): number | undefined {
  // Anchored at the start only, so seconds may follow and are ignored. "25:00" doesn't match, and
  // the empty array then leaves `hours` undefined.
  const [, hours, minutes] = /^([01]?\d|2[0-3])[.:]([0-5]\d)/.exec(time) ?? []
  return hours === undefined ? undefined : Number(hours) * 60 + Number(minutes)
}

/**
 * The result stays between 0 and 1439, so equal times mean 0 minutes, not a full day. From 22:00
 * to 06:00 is 1440 - 1320 + 360 = 480.
 */
function durationBetween(start: number | undefined, end: number | undefined): number | null {
  if (start === undefined || end === undefined) return null
  // A clock-out before the clock-in is one after midnight.
  return end >= start ? end - start : 24 * 60 - start + end
}

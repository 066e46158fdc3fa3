/*
 * Pins how loose attendance rows are filled in, written to the database and read back, merged, and
 * summed up per shift. The fake clock is set before each test and released after it, because
 * missing dates, times and moments are taken from now. Expected values mix local dates and times
 * with UTC timestamps.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  formatDurationMinutes,
  mergeAttendanceRecords,
  normalizeAttendanceRecord,
  summarizeAttendanceShifts,
  toAttendanceDatabaseRow,
} from './attendance.js'

// This moment is 19:15:30 on 4 July in UTC, so the local day and the UTC day differ. A date cut
// from the ISO timestamp would come out as 2026-07-04 and fail the tests.
beforeEach(() => {
  vi.useFakeTimers()
  vi.setSystemTime('2026-07-05T02:15:30+07:00')
})
afterEach(() => vi.useRealTimers())

test('a bare row is a clock-in of today', () => {
  expect(normalizeAttendanceRecord({ nik: 1002 }, 'STR-AB12')).toEqual({
    id: 'ABS-STR-AB12-20260705-1002-IN',
    storeId: 'STR-AB12',
    date: '2026-07-05',
    time: '02:15:30',
    nik: '1002',
    name: 'Kasir',
    role: 'KASIR',
    shift: '1',
    type: 'MASUK',
    terminalId: 'K1',
    notes: '',
    timestamp: '2026-07-04T19:15:30.000Z',
    createdAt: '2026-07-04T19:15:30.000Z',
    updatedAt: '2026-07-04T19:15:30.000Z',
    synced: false,
  })
})

// The second call gets no store id and has to find it in `store_id`. The dotted time must survive
// as text.
test('a row comes back from the backend as it was', () => {
  const record = normalizeAttendanceRecord({ nik: '1002', type: 'pulang', time: '16.05', notes: 'Klerk' }, 'STR-AB12')
  expect(record).toMatchObject({ id: 'ABS-STR-AB12-20260705-1002-OUT', type: 'PULANG' })
  expect(normalizeAttendanceRecord(toAttendanceDatabaseRow(record, 'STR-AB12'))).toEqual(record)
})

// B has equal change times, so the copy in the later list wins. A changed last but sorts last,
// because the date counts before the change time.
test('merging keeps the latest change of each record, newest first', () => {
  const early = '2026-07-05T01:00:00Z'
  const late = '2026-07-05T02:00:00Z'
  const merged = mergeAttendanceRecords(
    [
      { id: 'A', date: '2026-07-04', updatedAt: late, notes: 'kept', synced: true },
      { id: 'B', date: '2026-07-05', updatedAt: early, notes: 'old' },
    ],
    undefined,
    [
      { id: 'A', date: '2026-07-04', updatedAt: early, notes: 'old', cloudSynced: true },
      { id: 'B', date: '2026-07-05', updatedAt: early, notes: 'kept' },
      { id: 'C', date: '2026-07-05', updatedAt: late, notes: 'kept' },
    ],
  )
  expect(merged.map(({ id, notes }) => [id, notes])).toEqual([
    ['C', 'kept'],
    ['B', 'kept'],
    ['A', 'kept'],
  ])
  expect(merged[2]).toMatchObject({ synced: true, cloudSynced: true })
})

// 07:55 is minute 475 and 16:05 is minute 965, which makes 490. The night shift is 1440 - 1320 +
// 360 = 480.
test.each([
  ['the first clock-in and the last clock-out', ['08.10', '07:55'], ['15:00', '16:05'], '07:55', '16:05', 490],
  ['a night shift', ['22:00'], ['06:00'], '22:00', '06:00', 480],
  ['a shift that still runs', ['8:05:30'], [], '08:05', null, null],
  ['a clock-out alone', [], ['16:05'], null, '16:05', null],
  ['a readable time before an unreadable one', ['pagi', '07:55', '25:00'], ['sore'], '07:55', 'sore', null],
])('a shift shows %s', (_, ins, outs, checkInTime, checkOutTime, durationMinutes) => {
  const times = [...ins.map((time) => ({ time, type: 'MASUK' })), ...outs.map((time) => ({ time, type: 'PULANG' }))]
  const shifts = summarizeAttendanceShifts(times.map((entry) => ({ ...entry, nik: '1002', date: '2026-07-05' })))
  // An unreadable clock-out such as "sore" still ends the shift; only the duration stays null.
  const status = checkOutTime === null ? 'BERTUGAS' : 'SELESAI'
  expect(shifts).toMatchObject([{ key: '2026-07-05|1002|1', checkInTime, checkOutTime, durationMinutes, status }])
})

test.each([
  [490, '8j 10m'],
  [59.6, '1j'],
  [45, '45m'],
  [0, '0m'],
  [null, 'Berjalan'],
  [Number.NaN, 'Berjalan'],
  [-5, 'Berjalan'],
])('%s minutes read %s', (minutes, expected) => {
  expect(formatDurationMinutes(minutes)).toBe(expected)
})

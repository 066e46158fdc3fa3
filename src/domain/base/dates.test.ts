/*
 * Checks the day and time helpers against a clock frozen at `SMALL_HOURS`, a moment whose local
 * day and UTC day differ, so that code which slips into UTC gives the wrong day. The expectations
 * hold only where local time is seven hours ahead of UTC. Arguments in a `test.each` table are
 * evaluated while the tests are being collected, before the clock is frozen; whatever depends on
 * the present moment therefore has to be called inside a test body.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import {
  formatDateIndonesian,
  formatDateIso,
  formatDateIsoLocal,
  formatDayAndTime,
  formatDottedTime,
  formatDottedTimeWithSeconds,
  formatNumericDate,
  formatShortDate,
  formatTimeIso,
  isDateInRange,
  isDateMatchingToday,
  normalizeDateKey,
  normalizeRecordDate,
  resolveRecordTimestamps,
} from './dates.js'

// Half past two in the night of 6 July; in UTC it is still the 5th.
const SMALL_HOURS = '2026-07-05T19:30:15.120Z'

beforeEach(() => {
  vi.useFakeTimers()
  vi.setSystemTime(SMALL_HOURS)
})

// The real clock and globals come back after each test, so a stubbed `__localDate` can't reach the
// next one.
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// These calls run under the real clock, so each row passes its own value. Where `formatDayAndTime`
// can't read a day or a time it keeps the text as given, and an empty day leaves no stray comma.
test.each([
  [formatDateIso(SMALL_HOURS), '2026-07-06'],
  [formatDateIsoLocal(new Date(2026, 11, 31, 23, 30)), '2026-12-31'],
  [formatTimeIso(SMALL_HOURS), '02:30:15'],
  [formatTimeIso('kemarin'), '00:00:00'],
  [formatDateIndonesian(new Date(2026, 6, 5, 8, 5)), '5 Juli 2026'],
  [formatDateIndonesian(new Date(2026, 6, 5, 8, 5), true), '5 Juli 2026, 08:05 WIB'],
  [formatDateIndonesian('kemarin'), '-'],
  [formatDottedTime(SMALL_HOURS), '02.30'],
  [formatDottedTimeWithSeconds(SMALL_HOURS), '02.30.15'],
  [formatShortDate(new Date(2026, 7, 5)), '5 Agu 2026'],
  [formatDayAndTime('2026-08-05', '02:30:15'), '5 Agu 2026, 02.30'],
  [formatDayAndTime('2026-08-05'), '5 Agu 2026'],
  [formatDayAndTime('05/08/2026', 'pagi'), '05/08/2026, pagi'],
  [formatDayAndTime('', '14.05'), '14.05'],
  [formatNumericDate(SMALL_HOURS), '6/7/2026'],
])('formats %s', (text, expected) => {
  expect(text).toBe(expected)
})

// Undefined, null and an empty text all mean now. The unreadable "kemarin" does so too in
// `formatDateIsoLocal`, by its local day; `formatDateIso` would answer with the UTC day, here the
// 5th.
test('formats now when nothing is given', () => {
  expect([formatDateIso(), formatDateIsoLocal(''), formatDateIsoLocal('kemarin'), formatTimeIso(null)]).toEqual([
    '2026-07-06',
    '2026-07-06',
    '2026-07-06',
    '02:30:15',
  ])
})

// Only a text with a "T" is converted to the local day. Others are padded when they start with
// year, month and day, or else cut at the first space.
test.each([
  [undefined, ''],
  [new Date('kemarin'), ''],
  [new Date(SMALL_HOURS), '2026-07-06'],
  [' 2026/7/5 08:00', '2026-07-05'],
  [SMALL_HOURS, '2026-07-06'],
  ['kemarin sore', 'kemarin'],
])('normalizeDateKey(%s) is "%s"', (value, key) => {
  expect(normalizeDateKey(value)).toBe(key)
})

// The stamp counts only when the value is blank or missing: "kemarin" is kept although it is no
// date, whereas an unreadable stamp gives an empty day.
test.each([
  ['2026-07-05', undefined, '2026-07-05'],
  ['2026/7/5', undefined, '2026-07-05'],
  [SMALL_HOURS, undefined, '2026-07-06'],
  ['kemarin', SMALL_HOURS, 'kemarin'],
  [' ', SMALL_HOURS, '2026-07-06'],
  [undefined, 'kemarin', ''],
  [undefined, undefined, ''],
])('normalizeRecordDate(%s, %s) is "%s"', (value, stamp, key) => {
  expect(normalizeRecordDate(value, stamp)).toBe(key)
})

// 17:00 UTC is local midnight, so it opens 6 July and the second before still belongs to the 5th.
// One matching text is enough, and empty ones are passed over.
describe('isDateMatchingToday', () => {
  test.each([
    [['2026-07-06'], true],
    [['2026-07-06 02:00'], true],
    [['2026-07-05'], false],
    [['2026-07-05T17:00:00Z'], true],
    [['2026-07-05T16:59:59Z'], false],
    [['2026-07-05', SMALL_HOURS], true],
    [['', undefined], false],
  ])('%j: %s', (texts, expected) => {
    expect(isDateMatchingToday(...texts)).toBe(expected)
  })

  // The clock still says 6 July here; the page's day is accepted beside it, not instead of it.
  test("follows the page's own today", () => {
    vi.stubGlobal('__localDate', () => '2026-07-01')
    expect(isDateMatchingToday('2026-07-01')).toBe(true)
  })
})

// Both ends count: 29 June is exactly 7 days before 6 July and 6 June exactly 30, while one day
// more falls out. Tomorrow is -1 days ago and falls out as well.
test.each([
  ['2020-01-01', 'all', true],
  ['', 'today', false],
  ['2026-07-06', 'today', true],
  ['2026-07-05', 'today', false],
  [SMALL_HOURS, 'today', true],
  ['2026-06-29', '7days', true],
  ['2026-06-28', '7days', false],
  ['2026-07-07', '7days', false],
  ['2026-06-06', '30days', true],
  ['2026-06-05', '30days', false],
  ['kemarin', '30days', false],
])('%s lies in "%s": %s', (date, range, expected) => {
  expect(isDateInRange(date, range)).toBe(expected)
})

// A blank bound leaves that side open, within 2000 to 2099. Bounds are normalised before the text
// comparison: since "-" sorts before "/", a raw "2026/7/4" would wrongly let 5 July in.
test.each([
  ['', '', true],
  ['2026-07-05', '2026-07-05', true],
  ['2026-07-06', '', false],
  ['', '2026/7/4', false],
])('2026-07-05 lies between "%s" and "%s": %s', (from, to, expected) => {
  expect(isDateInRange('2026-07-05', 'custom', from, to)).toBe(expected)
})

// A time is derived only from a stamp the record really has, so the empty record gets today's date
// and the present `createdAt` but a blank time.
test.each([
  [{ created_at: SMALL_HOURS }, { date: '2026-07-06', time: '02:30:15', createdAt: SMALL_HOURS }],
  [
    { date: '2026-07-01T00:00:00', time: ' 09:00 ', createdAt: '2026-07-05' },
    { date: '2026-07-01', time: '09:00', createdAt: '2026-07-05' },
  ],
  [{}, { date: '2026-07-06', time: '', createdAt: SMALL_HOURS }],
])('resolves the timestamps of %j', (record, expected) => {
  expect(resolveRecordTimestamps(record)).toEqual(expected)
})

import { callGlobal } from '../../globals.js'
import { firstNonBlankText, nonBlankText, toTrimmedText } from './fields.js'
import type { PlainRecord } from './plain_record.js'

type DateOrText = Date | string | null | undefined

export type DateLike = DateOrText | number

const DAY_MS = 86_400_000

const MONTHS = [
  'Januari',
  'Februari',
  'Maret',
  'April',
  'Mei',
  'Juni',
  'Juli',
  'Agustus',
  'September',
  'Oktober',
  'November',
  'Desember',
]

const YEAR_MONTH_DAY = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})/

/** The local calendar day as YYYY-MM-DD. */
export function formatLocalIsoDate(date: Date = new Date()): string {
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

/** The local day of a value, today without one. A value that is no date gives today in UTC. */
export function formatDateIso(value?: DateLike): string {
  const date = toDate(value)
  return isValid(date) ? formatLocalIsoDate(date) : new Date().toISOString().slice(0, 10)
}

/** As `formatDateIso`, but a value that is no date gives the local today. Published as `__localDate`. */
export function formatDateIsoLocal(value?: DateLike): string {
  const date = toDate(value)
  return formatLocalIsoDate(isValid(date) ? date : new Date())
}

export function formatTimeIso(value?: DateLike): string {
  const date = toDate(value)
  return isValid(date) ? `${hoursAndMinutes(date)}:${twoDigits(date.getSeconds())}` : '00:00:00'
}

export function formatDateIndonesian(value?: DateLike, withTime = false): string {
  const date = toDate(value)
  if (!isValid(date)) return '-'
  const day = `${date.getDate()} ${MONTHS[date.getMonth()]} ${date.getFullYear()}`
  return withTime ? `${day}, ${hoursAndMinutes(date)} WIB` : day
}

/** "14.05", as a time is written in Indonesia. */
export function formatDottedTime(value?: DateLike): string {
  return formatDottedTimeWithSeconds(value).slice(0, 5)
}

/** "14.05.09" */
export function formatDottedTimeWithSeconds(value?: DateLike): string {
  return formatTimeIso(value).replaceAll(':', '.')
}

/** "5 Des 2026" */
export function formatShortDate(value?: DateLike): string {
  const date = toDate(value)
  return isValid(date) ? `${date.getDate()} ${MONTHS[date.getMonth()]?.slice(0, 3)} ${date.getFullYear()}` : '-'
}

/** "5 Des 2026, 14.05" from a record's own day and time, however these were written. Either may be missing. */
export function formatDayAndTime(day: string, time = ''): string {
  const midnight = localMidnight(day)
  const clock = time.replace(/^(\d\d)[:.](\d\d)(?:[:.]\d\d)?$/, '$1.$2')
  return [Number.isNaN(midnight) ? day : formatShortDate(midnight), clock].filter(Boolean).join(', ')
}

/** "5/12/2026" */
export function formatNumericDate(value?: DateLike): string {
  const date = toDate(value)
  return isValid(date) ? `${date.getDate()}/${date.getMonth() + 1}/${date.getFullYear()}` : '-'
}

/** A day as YYYY-MM-DD. A timestamp counts as the local day it falls on: in UTC, the small hours are yesterday's. */
export function normalizeDateKey(value: DateOrText): string {
  if (value instanceof Date) return isValid(value) ? formatLocalIsoDate(value) : ''
  const text = toTrimmedText(value)
  return localDayOfStamp(text) ?? paddedDateKey(text) ?? text.split('T', 1)[0]?.split(' ', 1)[0] ?? ''
}

/** A record's day: a full timestamp counts as the local day it falls on. */
export function normalizeRecordDate(value: unknown, fallbackStamp?: unknown): string {
  const text = nonBlankText(value)
  if (text) return localDayOfStamp(text) ?? paddedDateKey(text) ?? text
  const stamp = nonBlankText(fallbackStamp)
  return stamp ? localDay(stamp) : ''
}

/** For fields that hold a day of exactly this form, or none. */
export function readDateKey(value: unknown): string | undefined {
  const text = nonBlankText(value)
  return text && /^\d{4}-\d{2}-\d{2}$/.test(text) ? text : undefined
}

export function isDateMatchingToday(...texts: (string | null | undefined)[]): boolean {
  const now = new Date()
  const today = [formatLocalIsoDate(now), pageToday(now)]
  return texts.some((text) => {
    if (!text) return false
    const day = localDayOfStamp(text) ?? text
    return today.some((key) => key !== '' && day.startsWith(key))
  })
}

export function isDateInRange(
  date: DateOrText,
  range: string,
  from: DateOrText = '',
  to: DateOrText = '',
  now: Date = new Date(),
): boolean {
  if (range === 'all') return true
  const key = normalizeDateKey(date)
  if (key === '') return false
  const today = formatLocalIsoDate(now)
  if (range === 'today') return key === today
  if (range === 'custom') {
    return key >= (normalizeDateKey(from) || '2000-01-01') && key <= (normalizeDateKey(to) || '2099-12-31')
  }
  const daysAgo = (localMidnight(today) - localMidnight(key)) / DAY_MS
  if (Number.isNaN(daysAgo)) return false
  // Today and the seven (thirty) days before it.
  if (range === '7days') return daysAgo >= 0 && daysAgo <= 7
  if (range === '30days') return daysAgo >= 0 && daysAgo <= 30
  return true
}

export interface RecordTimestamps {
  date: string
  time: string
  createdAt: string
}

/** A record that has only its creation stamp gets the local day and time of that moment. */
export function resolveRecordTimestamps(record: PlainRecord): RecordTimestamps {
  const stamp = firstNonBlankText(record, 'createdAt', 'created_at') ?? ''
  const day = nonBlankText(record.date) ?? (stamp.length >= 10 ? stamp : formatLocalIsoDate())
  return {
    date: localDayOfStamp(day) ?? day.slice(0, 10),
    time: nonBlankText(record.time) ?? (localDayOfStamp(stamp) ? formatTimeIso(stamp) : ''),
    createdAt: stamp || new Date().toISOString(),
  }
}

function toDate(value: DateLike): Date {
  return value ? new Date(value) : new Date()
}

function isValid(date: Date): boolean {
  return !Number.isNaN(date.getTime())
}

export function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}

function hoursAndMinutes(date: Date): string {
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}

function paddedDateKey(text: string): string | undefined {
  const [, year, month, day] = YEAR_MONTH_DAY.exec(text) ?? []
  return year && month && day ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : undefined
}

function localDayOfStamp(text: string): string | undefined {
  return text.includes('T') ? localDay(text) || undefined : undefined
}

function localDay(stamp: string): string {
  const date = new Date(stamp)
  return isValid(date) ? formatLocalIsoDate(date) : ''
}

function localMidnight(key: string): number {
  return new Date(`${key}T00:00:00`).getTime()
}

/** An embedding page may bring its own `__localDate`; what it calls today counts as today too. */
function pageToday(now: Date): string {
  return toTrimmedText(callGlobal('__localDate', now))
}

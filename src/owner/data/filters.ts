import { formatLocalIsoDate, isDateInRange, normalizeDateKey, readDateKey, toTrimmedText } from '../../domain/index.js'
import { presentTime } from '../../sync/connection/server_clock.js'
import { dashboardData } from './state.js'
import { extractTerminalSlot } from './terminal_slot.js'

export const PERIODS = ['today', '7days', '30days', 'custom', 'all'] as const

export type Period = (typeof PERIODS)[number]

const PERIOD_NAMES: Readonly<Record<Period, string>> = {
  today: 'Hari Ini',
  '7days': '7 Hari',
  '30days': '30 Hari',
  custom: 'Kustom',
  all: 'Semua',
}

type Dated = Partial<Record<'date' | 'createdAt' | 'timestamp', unknown>>

export interface OwnerFilterState {
  dateFilter: Period
  /** "all", or a slot such as "K2". */
  terminalFilter: string
  customStart: string
  customEnd: string
}

const AT_FIRST: OwnerFilterState = { dateFilter: 'today', terminalFilter: 'all', customStart: '', customEnd: '' }

/** What the owner has chosen to look at; it lasts until the lock. */
export const filters: OwnerFilterState = { ...AT_FIRST }

export function resetFilters(): void {
  Object.assign(filters, AT_FIRST)
}

export function getChartFilterContext(): OwnerFilterState {
  return { ...filters }
}

export function periodName(): string {
  return PERIOD_NAMES[filters.dateFilter] ?? PERIOD_NAMES.today
}

/** Changes whenever the period does. */
export function periodKey(): string {
  return [filters.dateFilter, filters.customStart, filters.customEnd].join('|')
}

/** The moment from which records are needed for the last 30 days, with a day to spare for a shop in another zone. */
export function startOfRecentRecords(): number {
  return new Date().setHours(-24 * 31, 0, 0, 0)
}

/** The moment from which records are needed: the last 30 days, or the chosen period where that begins earlier. */
export function startOfNeededRecords(): number {
  if (filters.dateFilter === 'all') return 0
  if (filters.dateFilter !== 'custom') return startOfRecentRecords()
  const start = new Date(`${filters.customStart}T00:00:00`).setHours(-24) || 0
  return Math.max(0, Math.min(start, startOfRecentRecords()))
}

/** The records of the chosen period, by the first of `dateFields` that each has. */
export function inPeriod<Item extends Dated>(
  list: readonly Item[],
  dateFields: readonly (keyof Dated)[],
  undated: 'stays' | 'drops',
  now = new Date(),
): Item[] {
  return keepByDate(list, dateFields, (date) => (date === '' ? undated === 'stays' : isInPeriod(date, now)))
}

/** For the stock ledger: its last 7 or 30 days also hold what a till with a wrong clock has dated ahead. */
export function inPeriodOrLater<Item extends Dated>(list: readonly Item[]): Item[] {
  const isRolling = filters.dateFilter === '7days' || filters.dateFilter === '30days'
  const today = formatLocalIsoDate()
  return keepByDate(list, ['date', 'createdAt'], (date) => {
    const day = readDateKey(normalizeDateKey(date))
    return date === '' || isInPeriod(date) || (isRolling && (day === undefined || day > today))
  })
}

function isInPeriod(date: string, now?: Date): boolean {
  return isDateInRange(date, filters.dateFilter, filters.customStart, filters.customEnd, now)
}

function keepByDate<Item extends Dated>(
  list: readonly Item[],
  dateFields: readonly (keyof Dated)[],
  keeps: (date: string) => boolean,
): Item[] {
  if (filters.dateFilter === 'all') return [...list]
  // Thousands of records share one day, and reading a date is the dear part.
  const verdicts = new Map<string, boolean>()
  return list.filter((record) => {
    const date = toTrimmedText(record[dateFields.find((field) => record[field]) ?? 'date'])
    if (!verdicts.has(date)) verdicts.set(date, keeps(date))
    return verdicts.get(date)
  })
}

export function atTerminal<Item>(list: readonly Item[]): readonly Item[] {
  const { terminalFilter } = filters
  return terminalFilter === 'all' ? list : list.filter((record) => extractTerminalSlot(record) === terminalFilter)
}

export function getFilteredTransactions(list = dashboardData.transactions) {
  return atTerminal(inPeriod(list, ['date', 'createdAt'], 'stays'))
}

export function getFilteredReturns(list = dashboardData.returns) {
  return inPeriod(list, ['date', 'createdAt'], 'stays')
}

export function getFilteredKlerk(list = dashboardData.klerkHistory) {
  return atTerminal(inPeriod(list, ['date', 'createdAt'], 'drops', new Date(presentTime())))
}

export function getFilteredAttendance(list = dashboardData.attendance) {
  return atTerminal(inPeriod(list.filter(Boolean), ['date', 'timestamp', 'createdAt'], 'drops'))
}

export function getFilteredExpenses(list = dashboardData.expenses) {
  return inPeriod(list.filter(Boolean), ['date', 'createdAt', 'timestamp'], 'stays')
}

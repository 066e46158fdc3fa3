import { firstNonBlankText, isDateInRange, toPlainRecord } from '../../domain/index.js'
import { dashboardData } from './state.js'
import { extractTerminalSlot } from './terminal_slot.js'

export const PERIODS = ['today', '7days', '30days', 'custom', 'all'] as const

export type Period = (typeof PERIODS)[number]

export interface OwnerFilterState {
  dateFilter: Period
  /** "all", or a slot such as "K2". */
  terminalFilter: string
  customStart: string
  customEnd: string
}

/** What the owner has chosen to look at; it lasts as long as the page. */
export const filters: OwnerFilterState = { dateFilter: 'today', terminalFilter: 'all', customStart: '', customEnd: '' }

export function getChartFilterContext(): OwnerFilterState {
  return { ...filters }
}

/** The records of the chosen period, by the first of `dateFields` that each has. */
export function inPeriod<Item>(
  list: readonly Item[],
  dateFields: readonly string[],
  undated: 'stays' | 'drops',
): Item[] {
  const { dateFilter, customStart, customEnd } = filters
  if (dateFilter === 'all') return [...list]
  // Thousands of records share one day, and reading a date is the dear part.
  const verdicts = new Map([['', undated === 'stays']])
  return list.filter((record) => {
    const date = firstNonBlankText(toPlainRecord(record), ...dateFields) ?? ''
    const verdict = verdicts.get(date) ?? isDateInRange(date, dateFilter, customStart, customEnd)
    verdicts.set(date, verdict)
    return verdict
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
  return atTerminal(inPeriod(list, ['date', 'createdAt'], 'drops'))
}

export function getFilteredAttendance(list = dashboardData.attendance) {
  return atTerminal(inPeriod(list.filter(Boolean), ['date', 'timestamp', 'createdAt'], 'drops'))
}

export function getFilteredExpenses(list = dashboardData.expenses) {
  return inPeriod(list.filter(Boolean), ['date', 'createdAt', 'timestamp'], 'stays')
}

import { formatLocalIsoDate, formatNumericDate, isStockOpnameMutation } from '../domain/index.js'
import type { PosLists } from '../store/disk/collections.js'
import { recordsOfDay } from '../store/repositories/record_day.js'

const DAY_MS = 86_400_000
const DAYS = new Map([
  ['7days', 7],
  ['30days', 30],
])

/** What the tab, its print and the exports cover: "today", "7days", "30days"; any other text is everything. */
export const reportPeriod = { chosen: '30days' }

/** What a profit is worked out from. Of the movements, only those of a stock opname. */
export type PeriodRecords = Pick<
  PosLists,
  'transactions' | 'returns' | 'lpbRecords' | 'mutations' | 'wasteRecords' | 'expenses'
>

/** As a report's head names it; today's report is that of the shift. */
export function periodTitle(period: string): string | undefined {
  if (period === 'today') return undefined
  const days = DAYS.get(period)
  return days ? `${days} hari s.d. ${formatNumericDate()}` : 'Semua tanggal'
}

/** Voided records are selected too: whoever sums them decides whether they count. */
export function selectByPeriod<Item extends { date: string; createdAt: string }>(
  records: readonly Item[],
  period: string,
  now = new Date(),
): Item[] {
  if (period === 'today') return recordsOfDay(records, formatLocalIsoDate(now))
  const days = DAYS.get(period)
  if (!days) return [...records]
  const since = now.getTime() - days * DAY_MS
  return records.filter(({ date, createdAt }) => !(date || createdAt) || Date.parse(date || createdAt) >= since)
}

export function recordsOfPeriod(lists: PeriodRecords, period: string): PeriodRecords {
  return {
    transactions: selectByPeriod(lists.transactions, period),
    returns: selectByPeriod(lists.returns, period),
    lpbRecords: selectByPeriod(lists.lpbRecords, period),
    mutations: selectByPeriod(lists.mutations.filter(isStockOpnameMutation), period),
    wasteRecords: selectByPeriod(lists.wasteRecords, period),
    expenses: selectByPeriod(lists.expenses, period),
  }
}

/*
 * Spreads sales over the 24 hours of a day and finds the busiest one. The buckets come out in hour
 * order with the empty hours included, and the search for the busiest relies on that order to
 * settle ties.
 */
import type { TransactionRecord } from '../../domain/index.js'
import { getTrxPayable } from './sale_money.js'

export interface HourlyRevenueBucket {
  hour: number
  /** "07:00" */
  label: string
  omzet: number
  trxCount: number
}

const CLOCK_TIME = /^(\d{1,2})[:.]([0-5]\d)(?:[:.]\d{2})?(?:\s*([AP])M)?(?:\s|$)/i

/** The hour of a sale's own time, else of the moment when it was stored. */
export function extractTransactionHour(
  sale: Partial<Pick<TransactionRecord, 'time' | 'createdAt'>>,
): number | undefined {
  const [, hours, , half] = CLOCK_TIME.exec(sale.time?.trim() ?? '') ?? []
  // Without a match this is NaN, which fails the comparison below just as 24 does, so both fall
  // back to createdAt in local time.
  const stated = half ? toDayHour(Number(hours), half.toUpperCase() === 'P') : Number(hours)
  const hour = stated <= 23 ? stated : new Date(sale.createdAt ?? '').getHours()
  return Number.isNaN(hour) ? undefined : hour
}

export function aggregateHourlyRevenue(sales: readonly TransactionRecord[]): HourlyRevenueBucket[] {
  const buckets = Array.from({ length: 24 }, (_, hour) => {
    return { hour, label: `${String(hour).padStart(2, '0')}:00`, omzet: 0, trxCount: 0 }
  })
  for (const sale of sales) {
    // A sale without a readable hour looks up index -1, finds no bucket and is left out of both
    // sums.
    const bucket = buckets[extractTransactionHour(sale) ?? -1]
    if (!bucket) continue
    bucket.omzet += getTrxPayable(sale)
    bucket.trxCount++
  }
  return buckets.map((bucket) => ({ ...bucket, omzet: Math.round(bucket.omzet) }))
}

/** The earliest of the hours that took the most; none while nothing was taken. */
export function busiestHour(buckets: readonly HourlyRevenueBucket[]): HourlyRevenueBucket | undefined {
  // An empty list gives -Infinity here, which also ends as undefined.
  const most = Math.max(...buckets.map(({ omzet }) => omzet))
  return most > 0 ? buckets.find(({ omzet }) => omzet === most) : undefined
}

/**
 * Twelve is the exception on both sides: 12 PM stays 12 and 12 AM becomes 0, while 7 PM becomes
 * 19.
 */
function toDayHour(hour: number, isAfternoon: boolean): number {
  if (isAfternoon) return hour < 12 ? hour + 12 : hour
  return hour === 12 ? 0 : hour
}

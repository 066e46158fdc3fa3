/*
 * Builds the daily bars of the turnover chart and its title. Empty bars are laid out first, one
 * for each day, and each sale is then added to the bar of its day; a sale without a bar is passed
 * over. Bars and sales meet through the text of the date, so formatLocalIsoDate and
 * normalizeDateKey have to write a day alike.
 */
import { formatLocalIsoDate, formatShortDate, normalizeDateKey, type TransactionRecord } from '../../domain/index.js'
import type { OwnerFilterState } from '../data/filters.js'
import { getTrxPayable } from './sale_money.js'

export interface HeroTrendBar {
  dateIso: string
  /** "5 Agu" */
  labelShort: string
  /** "Sen, 5 Agu" */
  labelFull: string
  omzet: number
  trxCount: number
}

export interface HeroTrend {
  title: string
  bars: HeroTrendBar[]
}

const WEEKDAYS = ['Min', 'Sen', 'Sel', 'Rab', 'Kam', 'Jum', 'Sab']
const DAY_MS = 86_400_000
/** More would be too thin for a finger. */
const MOST_BARS = 62

/** A bar for each of the last 7 or 30 days, or for the end of a custom range. */
export function buildHeroTrend(
  sales: readonly TransactionRecord[],
  chosen: OwnerFilterState,
  today = new Date(),
): HeroTrend {
  const custom = customSpan(chosen)
  const days = custom?.days ?? (chosen.dateFilter === '7days' ? 7 : 30)
  const last = custom?.last ?? today
  // The last day is included: with 7 days the first bar lies 6 days before it.
  const bars = Array.from({ length: days }, (_, index) => emptyBar(daysBefore(last, days - 1 - index)))

  const barOfDay = new Map<string, HeroTrendBar | undefined>(bars.map((bar) => [bar.dateIso, bar]))
  for (const sale of sales) {
    // A day without a bar is kept as undefined, and has() tells it from a text that hasn't been
    // looked up yet.
    const date = sale.date || sale.createdAt
    // Most sales are older than the bars: each of their days is read once.
    if (!barOfDay.has(date)) barOfDay.set(date, barOfDay.get(normalizeDateKey(date)))
    const bar = barOfDay.get(date)
    if (!bar) continue
    bar.omzet += getTrxPayable(sale)
    bar.trxCount++
  }
  // Rounded only after adding up, so that the fractions of single sales are not lost one by one.
  for (const bar of bars) bar.omzet = Math.round(bar.omzet)
  return { bars, title: custom ? `${bars[0]?.labelShort} – ${bars.at(-1)?.labelShort}` : `Tren ${days} hari` }
}

export function daysBefore(day: Date, days: number): Date {
  // A day below 1 carries over into the month before. Counting in calendar days keeps the result
  // at midnight when the clocks change.
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() - days)
}

function customSpan({ dateFilter, customStart, customEnd }: OwnerFilterState) {
  const last = localMidnight(customEnd)
  // Both ends count, so the 1st to the 7th are 7 days. Rounding evens out a day of 23 or 25 hours.
  const days = Math.round((last.getTime() - localMidnight(customStart).getTime()) / DAY_MS) + 1
  // A date that can't be read gives NaN, which fails the comparison just as a reversed range does;
  // buildHeroTrend then shows 30 days up to today.
  return dateFilter === 'custom' && days >= 1 ? { last, days: Math.min(days, MOST_BARS) } : undefined
}

function localMidnight(day: string): Date {
  return new Date(`${normalizeDateKey(day)}T00:00:00`)
}

function emptyBar(day: Date): HeroTrendBar {
  const labelShort = formatShortDate(day).replace(/ \d+$/, '')
  const labelFull = `${WEEKDAYS[day.getDay()]}, ${labelShort}`
  return { dateIso: formatLocalIsoDate(day), labelShort, labelFull, omzet: 0, trxCount: 0 }
}

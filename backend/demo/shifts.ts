/*
 * Plans two shifts a day, keeps those that have begun, and finds the shift and closing that a
 * moment belongs to.
 */
import { DAYS_AGO, dayAt, documentId, TILL_HOURS, upTo } from './calendar.js'
import type { Clerk } from './sales.js'
import { CASHIER, STORE_HEAD } from './shop.js'

export interface Shift {
  clerk: Clerk
  at: Date
  ends: Date
  /** Null while the shift is running. */
  closingId: string | null
}

/** Every shift that has begun, the oldest first. */
export function demoShifts(now: Date): Shift[] {
  const { opens, changes, closes } = TILL_HOURS
  const shift = (clerk: Clerk, daysAgo: number, from: number, to: number) => {
    const ends = dayAt(now, daysAgo, to)
    return { clerk, at: dayAt(now, daysAgo, from), ends, closingId: ends <= now ? documentId('KLR', ends) : null }
  }
  const planned = DAYS_AGO.flatMap((day) => [
    shift(CASHIER, day, opens, changes),
    shift(STORE_HEAD, day, changes, closes),
  ])
  return upTo(now, planned)
}

/**
 * The end is excluded, so a sale at 14:00 belongs to the second shift alone.
 */
export function isDuring({ at, ends }: Shift, moment: Date): boolean {
  return moment >= at && moment < ends
}

/**
 * Null has two meanings: no shift covers the moment, or its shift is still running.
 */
export function closingAt(shifts: Shift[], moment: Date): string | null {
  return shifts.find((shift) => isDuring(shift, moment))?.closingId ?? null
}

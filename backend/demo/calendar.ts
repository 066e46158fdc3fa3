import { SHOP } from './shop.js'

const DAYS = 14
/** The days of the shop's history, the oldest first; today is 0. */
export const DAYS_AGO = Array.from({ length: DAYS }, (_, index) => DAYS - 1 - index)
/** The history was made on the second till, so that the first is free for the visitor, who gets these sales by sync. */
export const TILL = 'K2'
export const TILL_HOURS = { opens: 7, changes: 14, closes: 21 }

/** However early the shop is filled, what is planned for today up to this hour has happened. */
const MORNING_ENDS = 11
const HOUR_MS = 3_600_000

/** The hour may have a fraction. Today's morning is pressed into the time since midnight, where that is shorter. */
export function dayAt(now: Date, daysAgo: number, hour = 0): Date {
  const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo).getTime()
  const isThisMorning = daysAgo === 0 && hour < MORNING_ENDS
  const lengthOfHour = isThisMorning ? Math.min(HOUR_MS, (now.getTime() - midnight) / MORNING_ENDS) : HOUR_MS
  return new Date(midnight + hour * lengthOfHour)
}

export function localDate(at: Date): string {
  return [at.getFullYear(), at.getMonth() + 1, at.getDate()].map((part) => String(part).padStart(2, '0')).join('-')
}

export function dayDigits(at: Date): string {
  return localDate(at).replaceAll('-', '')
}

/** The columns that say whose a row is, and when it was made. */
export function moment(at: Date) {
  return { store_id: SHOP.id, date: localDate(at), time: localTime(at), created_at: at.toISOString() }
}

export function documentId(prefix: string, at: Date): string {
  return [prefix, SHOP.id, TILL, dayDigits(at), localTime(at).replaceAll(':', '')].join('-')
}

/** What is planned for later today hasn't happened yet. */
export function upTo<Event extends { at: Date }>(now: Date, events: Event[]): Event[] {
  return events.filter(({ at }) => at <= now)
}

function localTime(at: Date): string {
  return at.toTimeString().slice(0, 8)
}

import { claimsOf } from './jwt.js'

const WRONG_BY_MS = 3_600_000
/** A closing that is less off still shows among the last seven days. */
const DAYS_OFF_MS = 2 * 86_400_000
/** Nobody takes the time of a sign-in, which may be long on its way. */
const LONGEST_SIGN_IN_MS = 30_000

/** By how much the server's clock is ahead of the device's. Not stored: the device's may be put right. */
let leadMs = 0

/** A token that has just arrived was issued at the server's present time. */
export function readServerTime(token: unknown): void {
  const issuedAt = claimsOf(token)?.iat
  if (typeof issuedAt === 'number') hear(issuedAt * 1_000, Date.now() - LONGEST_SIGN_IN_MS)
}

/** An answer that has just arrived says when it was given. Not every backend lets a page read it. */
export function readAnswerTime({ headers }: Response, askedAt: number): void {
  const time = Date.parse(headers.get('date') ?? '')
  if (time) hear(time, askedAt)
}

/** The server tells the second only, and not when since `askedAt` it did. A clock that may be right is. */
function hear(second: number, askedAt: number): void {
  leadMs = Math.min(Math.max(leadMs, second - Date.now()), second + 999 - askedAt)
}

/** By so much that sales land on the wrong day. */
export function isClockWrong(): boolean {
  return Math.abs(leadMs) > WRONG_BY_MS
}

/** For rows that the other tills find by their time: by a clock that is behind, an edit would pass them by. */
export function serverStamp(): string {
  return new Date(Date.now() + leadMs).toISOString()
}

/** The server's time at a moment of the device's. The tills' movements are compared by it, whatever their clocks say. */
export function inServerTime(stamp: string): string {
  return leadMs === 0 ? stamp : new Date(Date.parse(stamp) + leadMs).toISOString()
}

/** The device's time, or the server's where that is days off: by this one the owner looks for closings. */
export function presentTime(): number {
  return Date.now() + (Math.abs(leadMs) < DAYS_OFF_MS ? 0 : leadMs)
}

/** In seconds since the epoch, as tokens expire. */
export function serverTime(): number {
  return (Date.now() + leadMs) / 1_000
}

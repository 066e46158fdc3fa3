import { claimsOf } from './jwt.js'

const WRONG_BY_SECONDS = 3_600

/** By how many seconds the server's clock is ahead of the device's. Not stored: the device's may be put right. */
let lead = 0

/** A token that has just arrived was issued at the server's present time. */
export function readServerTime(token: unknown): void {
  const issuedAt = claimsOf(token)?.iat
  if (typeof issuedAt === 'number') lead = issuedAt - Date.now() / 1_000
}

/** An answer that has just arrived says when it was given. Not every backend lets a page read it. */
export function readAnswerTime({ headers }: Response): void {
  const time = Date.parse(headers.get('date') ?? '')
  if (time) lead = (time - Date.now()) / 1_000
}

/** By so much that sales land on the wrong day. */
export function isClockWrong(): boolean {
  return Math.abs(lead) > WRONG_BY_SECONDS
}

/**
 * For rows that the other tills find by their time: by a clock that is behind, an edit would pass them by. The server's time
 * is known to the second only, and no edit may seem older than what this till has sent before it.
 */
export function serverStamp(): string {
  return new Date(Math.max(Date.now(), serverTime() * 1_000)).toISOString()
}

/** In seconds since the epoch, as tokens expire. */
export function serverTime(): number {
  return Date.now() / 1_000 + lead
}

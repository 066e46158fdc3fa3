import { claimsOf } from './jwt.js'

/** By how many seconds the server's clock is ahead of the device's. Not stored: the device's may be put right. */
let lead = 0

/** A token that has just arrived was issued at the server's present time. */
export function readServerTime(token: unknown): void {
  const issuedAt = claimsOf(token)?.iat
  if (typeof issuedAt === 'number') lead = issuedAt - Date.now() / 1_000
}

/** In seconds since the epoch, as tokens expire. */
export function serverTime(): number {
  return Date.now() / 1_000 + lead
}

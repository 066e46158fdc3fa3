import { formatLocalIsoDate } from '../../domain/index.js'

/** What the rows of a batch share. They must share their keys too, so a missing value is null and never undefined. */
export interface RowContext {
  storeId: string
  isMirror: boolean
  now: string
  today: string
}

export function rowContext(storeId: string, isMirror: boolean, at = new Date()): RowContext {
  return { storeId, isMirror, now: at.toISOString(), today: formatLocalIsoDate(at) }
}

/** A timestamp in milliseconds; 0 when it is missing or unreadable. The backend and the till write them differently. */
export function timeOf(stamp: unknown): number {
  return Date.parse(String(stamp)) || 0
}

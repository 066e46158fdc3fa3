import { formatLocalIsoDate, type PlainRecord } from '../../domain/index.js'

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

/** The newest `updated_at`, unless the given one is newer. */
export function newestStamp(rows: readonly PlainRecord[], since = ''): string {
  return rows.reduce(
    (newest, row) => (timeOf(row.updated_at) > timeOf(newest) ? String(row.updated_at) : newest),
    since,
  )
}

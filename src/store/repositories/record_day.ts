import { normalizeRecordDate } from '../../domain/index.js'

/** A timestamp counts as the local day it falls on: in UTC, what is sold before seven in the morning is yesterday's. */
export function isOfDay(record: { date: string; createdAt: string }, date: string): boolean {
  const day = date.slice(0, 10)
  return record.date === day || normalizeRecordDate(record.createdAt) === day
}

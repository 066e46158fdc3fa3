import { formatDateIso, normalizeRecordDate } from '../../domain/index.js'

const DAY_MS = 86_400_000

/** A timestamp counts as the local day it falls on: in UTC, what is sold before seven in the morning is yesterday's. */
export function isOfDay(record: { date: string; createdAt: string }, date: string): boolean {
  const day = date.slice(0, 10)
  return record.date === day || normalizeRecordDate(record.createdAt) === day
}

/** The records of one day out of a long history. Only timestamps near that day are worth parsing. */
export function recordsOfDay<Item extends { date: string; createdAt: string }>(
  records: readonly Item[],
  date: string,
): Item[] {
  const day = date.slice(0, 10)
  const shifted = (days: number) => formatDateIso(new Date(`${day}T12:00:00`).getTime() + days * DAY_MS)
  const [from, until] = [shifted(-1), shifted(2)]
  return records.filter(
    (record) => record.date === day || (record.createdAt >= from && record.createdAt < until && isOfDay(record, day)),
  )
}

import { isPlainObject } from '../../domain/index.js'
import { serverTime } from '../connection/server_clock.js'
import type { Filters } from '../connection/types.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { timeOf } from '../rows/row_context.js'

const DAY_MS = 24 * 3_600_000
/** Each pull compares the ids of so many days, and of more when the backend has more rows than this till. */
const RECENT_DAYS = 1
const LATE_DAYS = [366, 31, 7]

/** A row bears the time when it left its till, and may be on its way for so long. */
const LONGEST_WAY_SECONDS = 60

interface Dated {
  createdAt: string
}

/**
 * Since when the ids have to be compared. A row doesn't tell when it has arrived, so what another till sends days late is
 * noticed by the number of rows: the backend is asked for the first one beyond the `held`, which this till has of them.
 * Raises without an answer, which says nothing about older rows.
 */
export async function sinceLastAgreed(
  link: SyncLink,
  table: string,
  { held, begin, filters }: { held: readonly Dated[]; begin: string; filters?: Filters },
): Promise<string> {
  const lacksRowsBefore = async (end: string) => {
    const { data, error } = await link.client.select(table, {
      select: 'created_at',
      filters: { store_id: `eq.${link.storeId}`, ...filters, created_at: `lt.${end}` },
      order: 'created_at.desc,id.desc',
      offset: held.filter(({ createdAt }) => createdAt >= begin && createdAt < end).length,
      limit: 1,
    })
    if (!Array.isArray(data)) throw error ?? new Error(`Jawaban ${table} tidak terbaca.`)
    const [beyond] = data.filter(isPlainObject)
    return beyond !== undefined && timeOf(beyond.created_at) >= timeOf(begin)
  }
  const recent = daysAgo(RECENT_DAYS)
  if (begin >= recent || !(await lacksRowsBefore(recent))) return recent
  let since = begin
  for (const end of LATE_DAYS.map(daysAgo)) {
    if (end <= begin) continue
    if (await lacksRowsBefore(end)) break
    since = end
  }
  return since
}

/** Up to when all rows have arrived that were stamped before: no pull may take itself to be further. */
export function arrivedUntil(): string {
  return new Date((serverTime() - LONGEST_WAY_SECONDS) * 1_000).toISOString()
}

export function daysAgo(days: number): string {
  return new Date(Date.now() - days * DAY_MS).toISOString()
}

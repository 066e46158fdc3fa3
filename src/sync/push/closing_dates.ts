import { pos } from '../../store/state/pos.js'
import { presentTime } from '../connection/server_clock.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { findRecords } from '../pending/unsent.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { closingTime } from '../rows/closing_time.js'
import { timeOf } from '../rows/row_context.js'

/**
 * Notes the true time of closings that a wrong clock has dated. The till itself goes on by its own clock, as its sales do.
 * Only before the first sending: a later one must not date them anew.
 */
export async function dateClosings(link: SyncLink, ids: readonly string[]): Promise<void> {
  const closings = findRecords('klerkHistory', new Set(ids)).filter(
    ({ synced, cloudSynced, serverTime }) => !synced && !cloudSynced && !serverTime,
  )
  if (closings.length === 0) return
  await pos.loaded.sales
  const clocks = { device: Date.now(), server: presentTime() }
  const misdated = closings.flatMap((closing) => {
    const madeAt = timeOf(closing.createdAt)
    const counted = pos.transactions.filter(({ klerkId }) => klerkId === closing.id)
    const time = closingTime(
      madeAt,
      counted.map(({ createdAt }) => timeOf(createdAt)),
      clocks,
    )
    return time === madeAt ? [] : [{ ...closing, serverTime: new Date(time).toISOString() }]
  })
  if (misdated.length === 0) return
  try {
    await link.write(['klerkHistory'], async () => ({ klerkHistory: misdated }))
  } catch (error) {
    // They go all the same, by the till's clock.
    link.fail('klerk_records', getErrorMessage(error))
  }
}

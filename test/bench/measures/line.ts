/*
 * Counts the kilobytes that the till's `/rest/v1/` calls bring in, first for a sync without news
 * and then for the question to the other tills. In the large shop, the one shop it measures, the
 * backend first gets thousands of rows from terminal K2 and the till pulls them, so both figures
 * come from a till that is up to date. The sizes come from the browser's network events and add up
 * in one running counter. A figure is the counter's growth during a piece of work, so the two
 * pieces must run one after the other.
 */
import type { JourneyBackend } from '../../journeys/support/backend.js'
import { inPage } from '../../journeys/support/till.js'
import { measure } from '../measure.js'
import type { BenchShop } from '../shops.js'

const PULL = 'a pull without news brings KB'
const QUESTION = 'the question to the other till brings KB'

/**
 * The runs of a measure in one shop share one backend, so the rows are inserted before the first
 * run alone.
 */
const withOtherTill = new Set<BenchShop>()

/** What a village's line has to carry, in KB and not in milliseconds, however old the shop is. */
export const line = measure({ [PULL]: { under: 40 }, [QUESTION]: { under: 30 } }, async ({ till, backend, shop }) => {
  // NaN is printed as a dash and can't miss an aim.
  if (shop.name !== 'large') return { [PULL]: Number.NaN, [QUESTION]: Number.NaN }
  if (!withOtherTill.has(shop)) await fillOtherTill(backend)
  withOtherTill.add(shop)
  await inPage(till, async ({ pullOtherTerminalTransactions, syncToSupabase, syncStore }) => {
    // Goes on until a call has nothing more to report, then waits for a running cycle to end
    // before it starts its own. What they bring would otherwise be counted as the quiet pull's.
    while (await pullOtherTerminalTransactions());
    while (syncStore.status === 'syncing') await new Promise((resolve) => setTimeout(resolve, 100))
    await syncToSupabase(true, false, { pullUpdates: true })
  })

  const session = await till.context().newCDPSession(till)
  const paths = new Map<string, string>()
  let bytes = 0
  // The event that tells the size has no address, so the address is kept here under the request's
  // id.
  session.on('Network.requestWillBeSent', ({ requestId, request }) => paths.set(requestId, request.url))
  session.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    if (paths.get(requestId)?.includes('/rest/v1/')) bytes += encodedDataLength
  })
  await session.send('Network.enable')
  const kilobytesOf = async (work: Promise<unknown>) => {
    // The work has already been started by the caller, but nothing is awaited in between, so no
    // event can change `bytes` before it is read here.
    const before = bytes
    await work
    return (bytes - before) / 1_000
  }
  const pull = inPage(till, ({ syncToSupabase }) => syncToSupabase(true, false, { pullUpdates: true }).then(() => {}))
  const figures = { [PULL]: await kilobytesOf(pull), [QUESTION]: 0 }
  figures[QUESTION] = await kilobytesOf(inPage(till, ({ hearOtherTills }) => hearOtherTills()))
  await session.detach()
  return figures
})

/** K2 has sold 100 times a day, and its customers have paid 1,500 debts. */
async function fillOtherTill({ primary }: JourneyBackend): Promise<void> {
  const [store] = await primary.sql('select store_id from store_licenses')
  const values = [store?.store_id]
  const made = `to_char(at, 'YYYY-MM-DD') as date, to_char(at, 'HH24:MI:SS') as time, at as created_at`
  // Gives a piece of SQL, not an id. Debts and payments use the same n and the same step of 8
  // hours, which is how a payment's `kasbon_id` comes to name its debt.
  const idOf = (prefix: string) =>
    `'${prefix}-' || $1 || '-K2-' || to_char(at, 'YYYYMMDD') || '-' || lpad(n::text, 8, '0')`
  // A day has 86,400 seconds, so a step of 864 makes 100 sales a day, and 3,500 of them reach back
  // 35 days.
  await primary.sql(
    `insert into transactions(id, store_id, terminal_id, date, time, created_at, items, subtotal, grand_total)
     select ${idOf('TRX')}, $1, 'K2', ${made}, '[{"id":"P1","name":"Barang 1","qty":1,"price":5000}]', 5000, 5000
     from (select n, now() - n * interval '864 seconds' as at from generate_series(1, 3500) n) sales`,
    values,
  )
  await primary.sql(
    `insert into kasbon_records(id, store_id, terminal_id, date, time, created_at, updated_at, principal_amount, status)
     select ${idOf('KBN')}, $1, 'K2', ${made}, at, 5000, 'PAID'
     from (select n, now() - n * interval '8 hours' as at from generate_series(1, 1500) n) debts`,
    values,
  )
  await primary.sql(
    `insert into kasbon_payments(id, store_id, terminal_id, date, time, created_at, kasbon_id, amount, klerk_id)
     select ${idOf('KBP')}, $1, 'K2', ${made}, ${idOf('KBN')}, 5000, 'KLERK-K2'
     from (select n, now() - n * interval '8 hours' as at from generate_series(1, 1500) n) payments`,
    values,
  )
  // The bench's goods all have one time, so until the first of them moves, every pull brings them all.
  await primary.sql(`update products set updated_at = now() where id = (select min(id) from products)`)
}

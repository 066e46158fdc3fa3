/*
 * Runs the device's reader against a shop with 130 sent sales, more than the 120 that the short
 * mirror gives, to see when it yields early and when it must read the whole history.
 */
import { expect, test } from 'vitest'
import { daysAgo, kopi, STORE_ID, saleOf } from '../../../test/support/owner_records.js'
import { testShop } from '../../../test/support/shop.js'
import { emptyLists } from '../data/state.js'
import { readLocalRecords } from './local_records.js'

// The early read needs a sent sale of a former day in the mirror. When all 130 are of today there
// is none, so the only read is the whole one.
test.for([
  ['first, and then the long history', [0, 1], ['120 of 130', '130 of 130']],
  ['with the history, when they are more than the mirror holds', [0, 0], ['130 of 130']],
] as const)('today’s sales come %s', async ([, [today, others], reads]) => {
  const sales = Array.from({ length: 130 }, (_, index) =>
    saleOf(kopi, 1, { date: daysAgo(index === 0 ? today : others), synced: true }),
  )
  await testShop({ transactions: sales })
  const seen: string[] = []
  for await (const { lists } of readLocalRecords(STORE_ID)) {
    expect(lists.transactions.filter(({ date }) => date === daysAgo(0)).length).toBe(others === 0 ? 130 : 1)
    seen.push(`${lists.transactions.length} of ${sales.length}`)
  }
  expect(seen).toEqual(reads)
})

test('a sale that was unsent at the last read, and has left the mirror since, is read anew', async () => {
  const sales = Array.from({ length: 130 }, () => saleOf(kopi, 1, { date: daysAgo(1), synced: true }))
  await testShop({ transactions: sales })
  // Ten of these unsent copies are no longer in the mirror, so the earlier list can't be reused.
  const earlier = { ...emptyLists(), transactions: sales.map((sale) => ({ ...sale, synced: false })) }
  for await (const { lists } of readLocalRecords(STORE_ID, earlier)) {
    expect(lists.transactions.filter(({ synced }) => !synced)).toEqual([])
  }
})

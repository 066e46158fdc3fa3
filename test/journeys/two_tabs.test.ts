/*
 * Two tabs of one device share its database, while each has a page of its own. One tab changes the
 * stock or the sales, the other then acts on them, and the result is read from the database or
 * from the answers of both.
 */
import { expect } from 'vitest'
import { normalizeWasteRecord } from '../../src/domain/index.js'
import { inPage, kopi, openTab, STORE_ID, sell, storedStock, test } from './support/fixture.js'

test.for([
  ['a delivery adds to', { type: 'IN_SUPPLIER', qty: 10 }, 19],
  ['a count replaces', { type: 'ADJUST', newPhysicalStock: 5 }, 5],
] as const)('%s the stock that another tab has left', async ([, request, stock], { openShop }) => {
  const till = await openShop()
  const secondTab = await openTab(till.context())
  await sell(till, 'TRX-1', [kopi, 3])

  // The sale leaves 12 - 3 = 9, so the delivery must end at 9 + 10 = 19. An answer of 22 would
  // mean that the second tab had counted from the 12 before the sale. The count gives 5 whatever
  // was there.
  const movement = { ...request, productId: kopi.id }
  await inPage(secondTab, (app, movement) => app.applyStockMutations(movement).saved, movement)

  expect(await storedStock(till, kopi)).toBe(stock)
})

test('a write-off takes from the stock that another tab has left', async ({ openShop }) => {
  const till = await openShop()
  const secondTab = await openTab(till.context())
  await sell(till, 'TRX-1', [kopi, 3])

  await inPage(
    secondTab,
    ({ posDB, applyStockMutations }, record) => {
      const request = { type: 'OUT_DAMAGE', productId: record.productId, qty: record.qty }
      // With `skipLocalPersistence` the changed products and movements are only handed back, and
      // are then saved in one call with the write-off they belong to.
      const { products, mutations } = applyStockMutations(request, { skipLocalPersistence: true })
      return posDB.saveWasteAndStock(record, [...products], [...mutations])
    },
    normalizeWasteRecord({ id: 'WST-1', productId: kopi.id, qty: 1 }, STORE_ID),
  )

  // 12 - 3 sold - 1 written off.
  expect(await storedStock(till, kopi)).toBe(8)
})

test('a sale that two tabs know is closed once', async ({ openShop }) => {
  const till = await openShop()
  await sell(till, 'TRX-1', [kopi, 2])
  const tabs = [till, await openTab(till.context())]

  const answers = await Promise.all(
    tabs.map((tab) => inPage(tab, (app) => app.klerkRepository.submitClosingKlerk(110_000).saved)),
  )

  // Either tab may win. Sorting puts `false` before `true`, so the check does not depend on which
  // one did.
  expect(answers.map(({ success }) => success).sort()).toEqual([false, true])
  const [closings, sales] = await inPage(till, ({ posDB }) =>
    Promise.all([posDB.getAll('klerk'), posDB.getAll('transactions')]),
  )
  // The list must hold exactly one closing, the one that the sale points to, with 2 × 5.000 in
  // cash.
  expect(closings).toMatchObject([{ id: sales[0]?.klerkId, cashSales: 10_000 }])
})

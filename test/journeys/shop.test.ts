/*
 * Checks that the till's records survive refusals, repeats, older copies and restarts. The tests
 * skip the screens: they call the repositories and stores inside the page, then open the till
 * again and compare the database, the loaded lists and the copies in localStorage. Several depend
 * on a stale state being made first, such as a tab opened before a sale or a snapshot taken before
 * it. Where a pull could repair the damage, the backend's requests are lost on purpose.
 */
import { expect } from 'vitest'
import { LOST_REQUEST } from './support/backend.js'
import { cashier, gula, inPage, kopi, openTab, openTill, sell, storedStock, test } from './support/fixture.js'

test('a sale is written whole or not at all', async ({ openShop }) => {
  const till = await openShop({ products: [kopi, gula] })
  // Kopi comes first and is in stock; the second line asks for 2 of 1. Whatever was begun for the
  // first must leave no trace.
  expect(await sell(till, 'TRX-1', [kopi, 1], [gula, 2])).toEqual({
    success: false,
    error: 'Stok "Gula B" tidak mencukupi (tersedia: 1, diminta: 2).',
  })
  const stored = () =>
    inPage(till, async (app) => [
      (await app.posDB.getAll('transactions')).map(({ id }) => id),
      (await app.posDB.getAll('mutations')).map(({ type, qty }) => [type, qty]),
    ])
  expect(await stored()).toEqual([[], []])
  expect(await storedStock(till, kopi)).toBe(12)

  // The same product on two lines must be added up: 7 + 5 takes exactly the 12 in stock, while
  // each line keeps a movement of its own.
  expect(await sell(till, 'TRX-2', [kopi, 7], [kopi, 5])).toMatchObject({ success: true })
  expect(await stored()).toEqual([
    ['TRX-2'],
    [
      ['OUT_SALE', -7],
      ['OUT_SALE', -5],
    ],
  ])
  expect(await storedStock(till, kopi)).toBe(0)

  await openTill(till)
  const loaded = await inPage(till, (app) => app.pos.products.map(({ id, stock }) => [id, stock]))
  // Made into an object, so that the order in which the products load does not matter.
  expect(Object.fromEntries(loaded)).toEqual({ [kopi.id]: 0, [gula.id]: 1 })
})

test('a sale that is sent twice counts once', async ({ openShop }) => {
  const till = await openShop()
  // Both are under way together, so the second cannot count on the first having finished. It still
  // has to be told that the sale is already saved.
  const answers = await Promise.all([sell(till, 'TRX-1', [kopi, 2]), sell(till, 'TRX-1', [kopi, 2])])
  expect(answers).toEqual([
    { success: true, alreadySaved: false },
    { success: true, alreadySaved: true },
  ])
  // The same id with another quantity is no repeat but a conflict, and is refused. Stock ends at
  // 12 - 2 = 10.
  expect(await sell(till, 'TRX-1', [kopi, 3])).toMatchObject({ success: false })
  expect(await storedStock(till, kopi)).toBe(10)
})

test('what the quick copies of the lists lack is not lost', async ({ openShop, backend, errors }) => {
  errors.allow(LOST_REQUEST)
  const till = await openShop({ attendance: [{ id: 'ABS', nik: cashier.nik }] })
  // A pull would bring back the records that the copies replace.
  await backend.loseAllRequests()
  await sell(till, 'TRX', [kopi, 1])
  await inPage(till, ({ pos }) => {
    // Makes many rows out of the one there is, each with an id of its own so that none replaces
    // another, and marked as synced so that they do not pass for unsent work.
    const repeat = <Row extends { id: string }>(rows: Row[], count: number): Row[] =>
      Array.from({ length: count }, (_, index) =>
        rows.map((row) => ({ ...row, id: `${row.id}-${index}`, synced: true })),
      ).flat()
    pos.transactions = repeat(pos.transactions, 300)
    pos.attendance = repeat(pos.attendance, 400)
    return Promise.all([pos.saveTransactions(), pos.saveAttendance()])
  })
  await openTill(till)
  const counts = await inPage(till, async ({ pos, posDB }) => {
    const lengthOf = (key: string) => JSON.parse(localStorage.getItem(key) ?? '[]').length
    // Saved once more after the restart: had the till loaded only the shortened copies, this is
    // where the rest could be lost.
    await Promise.all([pos.saveTransactions(), pos.saveAttendance()])
    return {
      mirrored: [lengthOf('drovi_pos_transactions'), lengthOf('drovi_pos_attendance')],
      stored: [(await posDB.getAll('transactions')).length, (await posDB.getAll('attendance')).length],
    }
  })
  // The localStorage copies stop at 120 and 150 rows, while the database keeps all 300 and 400.
  expect(counts).toEqual({ mirrored: [120, 150], stored: [300, 400] })
})

test('a second tab with older lists takes nothing back', async ({ openShop }) => {
  const till = await openShop()
  // Opened before the sale, so its lists still say 12 in stock and know of no sale.
  const secondTab = await openTab(till.context())
  await sell(till, 'TRX-1', [kopi, 4])
  // Saves those old lists together with one real change, the minimum stock.
  await inPage(secondTab, ({ pos }) => {
    for (const product of pos.products) product.minStock = 3
    return Promise.all([pos.saveTransactions(), pos.saveProducts()])
  })
  await openTill(till)
  expect(await inPage(till, (app) => app.pos.transactions.map(({ id }) => id))).toEqual(['TRX-1'])
  const loaded = await inPage(till, (app, id) => app.pos.products.find((product) => product.id === id), kopi.id)
  // Each tab's change survives: stock 12 - 4 = 8 from the sale, and the minimum of 3 from the
  // older tab.
  expect(loaded).toMatchObject({ stock: 8, minStock: 3 })
})

test('old receipts bring nothing back', async ({ openShop, backend, errors }) => {
  errors.allow(LOST_REQUEST)
  const till = await openShop({
    products: [kopi, gula],
    lpbRecords: [{ id: 'LPB-1', items: [{ productId: kopi.id, name: 'Kopi A', qty: 24 }] }],
  })
  // A pull would fill the emptied catalogue again.
  await backend.loseAllRequests()
  const reload = async () => {
    await openTill(till)
    return inPage(till, (app) => app.pos.products.map(({ id, stock }) => [id, stock]))
  }
  // Sells all 12, so that a receipt for 24 pieces counted again would show at once.
  await sell(till, 'TRX-1', [kopi, 12])
  const stocks = [
    [gula.id, 1],
    [kopi.id, 0],
  ]
  // Loaded twice, since the first load might itself write something that appears only at the
  // second.
  expect([await reload(), await reload()]).toEqual([stocks, stocks])
  await inPage(till, (app) => {
    app.pos.products = []
    return app.pos.saveProducts()
  })
  // An old receipt still names kopi, but must not put it back into the emptied catalogue.
  expect([await reload(), await reload()]).toEqual([[], []])
})

test('a power cut takes back nothing that was finished', async ({ openShop }) => {
  const till = await openShop({
    returns: [{ id: 'RET-1', cashierNik: cashier.nik, totalRefund: 5000 }],
  })
  const finished = await inPage(
    till,
    async ({ pos, posStore, transactionRepository, klerkRepository }, id) => {
      posStore.addItem(
        pos.products.find((product) => product.id === id),
        4,
      )
      // What the browser has on the disk by then; it writes the key-value store late.
      const onDisk = Object.entries(localStorage)
      const items = posStore.items.map((line) => line.toJSON())
      await transactionRepository.processTransaction({ id: 'TRX-1', cashier: 'Sari', items })
      posStore.clearCart()
      // The closing is usable at once, but only `saved` tells that it is written; without that
      // wait it would not count as finished.
      const { record, saved } = klerkRepository.submitClosingKlerk(15_000)
      await saved
      return { onDisk, klerkId: record.id }
    },
    kopi.id,
  )

  // Leaves the till first, so that none of its code writes to localStorage while the older state
  // is put back. The database is left as it is.
  await till.goto('/privacy.html')
  await till.evaluate((onDisk) => {
    localStorage.clear()
    for (const [key, value] of onDisk) localStorage.setItem(key, value)
  }, finished.onDisk)
  await openTill(till)

  const restarted = await inPage(till, ({ pos, posStore, klerkRepository }) => {
    const linked = [...pos.transactions, ...pos.returns].map(({ klerkId }) => klerkId)
    const { expectedCash, isAlreadyClosed } = klerkRepository.getReconciliationState()
    return { linked, expectedCash, isAlreadyClosed, cart: posStore.items.length }
  })
  const { klerkId } = finished
  // The database must win over the older copies: sale and return both carry the closing's id, no
  // cash is left to count, and the sold items are not back in the cart.
  expect(restarted).toEqual({ linked: [klerkId, klerkId], expectedCash: 0, isAlreadyClosed: true, cart: 0 })
})

test('cash taken out before midnight counts in the closing after it', async ({ openShop }) => {
  const midnight = new Date().setHours(0, 0, 0, 0)
  // Takes minutes before midnight: 60 gives 23:00 for the shift and 20 gives 23:40 for the cash
  // drop, so both fall on the day before the closing.
  const lastNight = (time: number) => new Date(midnight - time * 60_000).toISOString()
  const till = await openShop({
    shift: { openedAt: lastNight(60) },
    cashDrops: [{ id: 'DROP-1', cashierNik: cashier.nik, amount: 500_000, timestamp: lastNight(20) }],
  })
  const closing = await inPage(till, (app) => {
    // `saved` is not awaited, so the drop must already bear the closing's id in memory when the
    // call returns.
    const { state, klerkDoc } = app.klerkRepository.submitClosingKlerk(100_000)
    const [drop] = app.pos.cashDrops
    return { dropped: state.cashDropAmount, isLinked: drop?.klerkId === klerkDoc.id }
  })
  expect(closing).toEqual({ dropped: 500_000, isLinked: true })
})

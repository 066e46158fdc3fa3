import { afterAll, beforeAll, expect, test } from 'vitest'
import { type BuiltPages, servePages } from './pages.js'
import { GULA, KOPI, openShift, openShop, openTill, readStock, sell, untilLoaded } from './shop.js'

let pages: BuiltPages

beforeAll(async () => {
  pages = await servePages()
})

afterAll(() => pages.close())

test('a sale is written whole or not at all', async () => {
  const till = await openShop(pages)
  expect(await sell(till, 'TRX-1', [KOPI, 1], [GULA, 2])).toEqual({
    success: false,
    error: 'Stok "Gula B" tidak mencukupi (tersedia: 1, diminta: 2).',
  })
  const stored = () =>
    till.evaluate(async () => [
      (await globalThis.posDB.getAll('transactions')).map(({ id }) => id),
      (await globalThis.posDB.getAll('mutations')).map(({ type, qty }) => [type, qty]),
    ])
  expect(await stored()).toEqual([[], []])
  expect(await readStock(till, KOPI)).toBe(12)

  expect(await sell(till, 'TRX-2', [KOPI, 7], [KOPI, 5])).toMatchObject({ success: true })
  expect(await stored()).toEqual([
    ['TRX-2'],
    [
      ['OUT_SALE', -7],
      ['OUT_SALE', -5],
    ],
  ])
  expect(await readStock(till, KOPI)).toBe(0)

  await till.reload()
  await untilLoaded(till)
  const loaded = await till.evaluate(() => globalThis.pos.products.map(({ id, stock }) => [id, stock]))
  expect(Object.fromEntries(loaded)).toEqual({ [KOPI]: 0, [GULA]: 1 })
})

test('a sale that is sent twice counts once', async () => {
  const till = await openShop(pages)
  const answers = await Promise.all([sell(till, 'TRX-1', [KOPI, 2]), sell(till, 'TRX-1', [KOPI, 2])])
  expect(answers).toEqual([
    { success: true, alreadySaved: false },
    { success: true, alreadySaved: true },
  ])
  expect(await sell(till, 'TRX-1', [KOPI, 3])).toMatchObject({ success: false })
  expect(await readStock(till, KOPI)).toBe(10)
})

test('what the quick copies of the lists lack is not lost', async () => {
  const till = await openShop(pages, { drovi_pos_attendance: [{ id: 'ABS', storeId: 'TOKO1', nik: '1001' }] })
  await sell(till, 'TRX', [KOPI, 1])
  await till.evaluate(() => {
    const { pos } = globalThis
    const repeat = <Row extends { id: string }>(rows: Row[], count: number): Row[] =>
      Array.from({ length: count }, (_, index) =>
        rows.map((row) => ({ ...row, id: `${row.id}-${index}`, synced: true })),
      ).flat()
    pos.transactions = repeat(pos.transactions, 300)
    pos.attendance = repeat(pos.attendance, 400)
    pos.saveTransactions()
    pos.saveAttendance()
  })
  await till.reload()
  await untilLoaded(till)
  const counts = await till.evaluate(async () => {
    const { pos, posDB } = globalThis
    const lengthOf = (key: string) => JSON.parse(localStorage.getItem(key) ?? '[]').length
    pos.saveTransactions()
    pos.saveAttendance()
    return {
      mirrored: [lengthOf('drovi_pos_transactions'), lengthOf('drovi_pos_attendance')],
      stored: [(await posDB.getAll('transactions')).length, (await posDB.getAll('attendance')).length],
    }
  })
  expect(counts).toEqual({ mirrored: [120, 150], stored: [300, 400] })
})

test('a second tab with older lists takes nothing back', async () => {
  const till = await openShop(pages)
  const secondTab = await openTill(till.context())
  await sell(till, 'TRX-1', [KOPI, 4])
  await secondTab.evaluate(() => {
    const { pos } = globalThis
    for (const product of pos.products) product.minStock = 3
    pos.saveTransactions()
    pos.saveProducts()
  })
  await till.reload()
  await untilLoaded(till)
  expect(await till.evaluate(() => globalThis.pos.transactions.map(({ id }) => id))).toEqual(['TRX-1'])
  const kopi = await till.evaluate((id) => globalThis.pos.products.find((product) => product.id === id), KOPI)
  expect(kopi).toMatchObject({ stock: 8, minStock: 3 })
})

test('old receipts bring nothing back', async () => {
  const till = await openShop(pages, {
    drovi_pos_lpb_records: [{ id: 'LPB-1', storeId: 'TOKO1', items: [{ productId: KOPI, name: 'Kopi A', qty: 24 }] }],
  })
  const reload = async () => {
    await till.reload()
    await untilLoaded(till)
    return till.evaluate(() => globalThis.pos.products.map(({ id, stock }) => [id, stock]))
  }
  await sell(till, 'TRX-1', [KOPI, 12])
  const stocks = [
    [GULA, 1],
    [KOPI, 0],
  ]
  expect([await reload(), await reload()]).toEqual([stocks, stocks])
  await till.evaluate(() => {
    globalThis.pos.products = []
    globalThis.pos.saveProducts()
  })
  expect([await reload(), await reload()]).toEqual([[], []])
})

test('a power cut takes back nothing that was finished', async () => {
  const till = await openShop(pages, {
    drovi_pos_returns: [{ id: 'RET-1', storeId: 'TOKO1', cashierNik: '1001', totalRefund: 5000 }],
  })
  const finished = await till.evaluate(async (id) => {
    const { pos, posStore, transactionRepository, klerkRepository } = globalThis
    posStore.addItem(
      pos.products.find((product) => product.id === id),
      4,
    )
    // What the browser has on the disk by then; it writes the key-value store late.
    const onDisk = Object.entries(localStorage)
    const items = posStore.items.map((line) => line.toJSON())
    await transactionRepository.processTransaction({ id: 'TRX-1', cashier: 'Sari', items })
    posStore.clearCart()
    const { record } = klerkRepository.submitClosingKlerk(15_000)
    return { onDisk, klerkId: record.id }
  }, KOPI)

  await till.goto('/privacy.html')
  await till.evaluate((onDisk) => {
    localStorage.clear()
    for (const [key, value] of onDisk) localStorage.setItem(key, value)
  }, finished.onDisk)
  await till.goto('/?from=owner')
  await untilLoaded(till)

  const restarted = await till.evaluate(() => {
    const { pos, posStore, klerkRepository } = globalThis
    const linked = [...pos.transactions, ...pos.returns].map(({ klerkId }) => klerkId)
    const { expectedCash, isAlreadyClosed } = klerkRepository.getReconciliationState()
    return { linked, expectedCash, isAlreadyClosed, cart: posStore.items.length }
  })
  const { klerkId } = finished
  expect(restarted).toEqual({ linked: [klerkId, klerkId], expectedCash: 0, isAlreadyClosed: true, cart: 0 })
})

test('cash taken out before midnight counts in the closing after it', async () => {
  const midnight = new Date().setHours(0, 0, 0, 0)
  const lastNight = (time: number) => new Date(midnight - time * 60_000)
  const till = await openShop(pages, {
    drovi_pos_active_shift: openShift(lastNight(60)),
    drovi_pos_cashdrops: [
      { id: 'DROP-1', storeId: 'TOKO1', cashierNik: '1001', amount: 500_000, timestamp: lastNight(20) },
    ],
  })
  const closing = await till.evaluate(() => {
    const { state, klerkDoc } = globalThis.klerkRepository.submitClosingKlerk(100_000)
    const [drop] = globalThis.pos.cashDrops
    return { dropped: state.cashDropAmount, isLinked: drop?.klerkId === klerkDoc.id }
  })
  expect(closing).toEqual({ dropped: 500_000, isLinked: true })
})

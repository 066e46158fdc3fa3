/*
 * Drives one till through real syncs with a backend and checks that counts, voids and late news of
 * another till end in the expected stock. A test sets up the shop with syncedShop, books here
 * through moveStock or sellPastScreens, and plays the other till with moveElsewhere, or with a
 * stock_mutations row and a separate deliverElsewhere where the order of the two matters. A sale
 * of mie elsewhere before a count makes that till known, so that the count has somebody to wait
 * for. The pair from stocksOf must then agree, and the request log shows what was asked or sent.
 * Both pos and the backend carry state from step to step, so the awaits can't be reordered.
 */
import { expect, onTestFinished, test } from 'vitest'
import { kopi, mie, product, STORE_ID } from '../../../test/support/shop.js'
import { DELTAS, holdAnswer, moveStock, sellPastScreens, syncedShop, syncNow } from '../../../test/support/sync.js'
import { fieldsOf, STORAGE_KEYS } from '../../domain/index.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { pos } from '../../store/state/pos.js'
import { readAnswerTime } from '../connection/server_clock.js'
import { reconcileStockWithCloud } from './reconcile.js'

/** What the other till has done without a line, before or after a moment here. */
const aMoment = () => new Promise((passed) => setTimeout(passed, 20))

test('a counted article that is gone by now holds no other stock back', async () => {
  const { primary, moveElsewhere, stocksOf } = await syncedShop()
  await moveElsewhere(mie, -1)
  await syncNow()
  // Told as a movement, but without a delivery of its stock: the count that follows therefore
  // still has something to wait for when its product disappears.
  await primary.insert('stock_mutations', [{ id: 'K2', product_id: kopi.id, type: 'OUT_SALE', qty: -3 }])
  await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: 3, counted: 9 })
  await syncNow()
  await primary.sql('delete from products where id = $1', [kopi.id])
  // The count stays in pos.mutations while its product goes. settleCounts then finds no product
  // for that id and books nothing for it, where an error would stop the pull for mie too.
  pos.products = pos.products.filter(({ id }) => id !== kopi.id)
  await pos.saveProducts(false)

  await moveElsewhere(mie, -1)
  expect(await reconcileStockWithCloud()).toBe(true)
  expect(await stocksOf(mie)).toEqual([98, 98])
})

test('after a long day without a line, all movements are told before their stock', async () => {
  const { primary } = await syncedShop()
  // 200 sales of an article with a stock of 100 go below 0, which allowNegative lets through.
  const sale = { type: 'OUT_SALE', productId: mie.id, qty: 1, allowNegative: true }
  await moveStock(...Array.from({ length: 200 }, () => sale))
  await reconcileStockWithCloud()
  const posts = (await primary.requests()).filter(({ method }) => method === 'POST')
  // Keeps what was posted ahead of the first stock delta. A movement that followed its stock would
  // fall out of this slice and be missing from the 200.
  const before = posts.slice(
    0,
    posts.findIndex(({ path }) => path === DELTAS.path),
  )
  // One post may carry many movements, so the bodies are flattened and the rows counted, not the
  // requests.
  expect(before.flatMap(({ path, body }) => (path === '/rest/v1/stock_mutations' ? body : []))).toHaveLength(200)
})

test('goods that two tills have entered are told under the id that both know, or a count there would miss their sales', async () => {
  const { primary } = await syncedShop()
  // Not synced yet, and with the same barcode as THEIRS: the barcode is what the two records
  // share, as their ids differ. The first sync has to link them before the sale is made.
  const tea = product('TEH', { barcode: '899100', stock: 5, synced: false })
  await pos.saveRecords({ products: [tea] })
  await primary.insert('products', [{ id: 'THEIRS', name: 'Teh', barcode: '899100', stock: 10 }])
  await syncNow()
  await sellPastScreens(tea, 1)
  await syncNow()
  expect(await primary.rows('stock_mutations')).toMatchObject([{ product_id: 'THEIRS', qty: -1 }])
})

// Sold and left add up to the 12 that kopi starts with, as in 8 + 4, so the count finds exactly
// what the other till has sold.
test.each([
  ['all', 12, 0],
  ['most', 8, 4],
  ['some', 3, 9],
])(
  'a shelf is counted after a till without a line has sold %s of it, which sends no stock below 0',
  async (_, sold, left) => {
    const { primary, deliverElsewhere, moveElsewhere, stocksOf } = await syncedShop()
    await moveElsewhere(mie, -1)
    await syncNow()
    await primary.insert('stock_mutations', [{ id: 'K2', product_id: kopi.id, type: 'OUT_SALE', qty: -sold }])
    await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: sold, newPhysicalStock: left, counted: left })
    await syncNow()
    // By now the count has brought the stock down to what is left, and the late sale can take no
    // more than that without going below 0. With 8 sold and 4 left it takes 4, with 3 sold and 9
    // left all 3.
    await deliverElsewhere(kopi, -Math.min(left, sold))
    // The second pass shows that the result holds: a correction booked or sent once more would
    // move the stock away from what was counted.
    for (const _ of [1, 2]) await syncNow()
    expect(await stocksOf(kopi)).toEqual([left, left])
  },
)

test.each([
  ['a count', 'SO_PLUS', 'Stock Opname'],
  ['"Stok baru"', 'ADJUST', 'Koreksi Stok Manual (12 → 36)'],
])('goods that the other till had received before %s are no loss afterwards, nor a find', async (_, type, note) => {
  const { primary, deliverElsewhere, moveElsewhere, stocksOf } = await syncedShop()
  await moveElsewhere(mie, -1)
  await syncNow()
  // Dated before the count, though the backend gets the row only after the count has synced. The
  // time, not the order of arrival, tells that these 24 were already on the shelf.
  const came = { id: 'K2', product_id: kopi.id, type: 'IN_SUPPLIER', qty: 24, created_at: new Date().toISOString() }
  await aMoment()
  await moveStock({ type, note, productId: kopi.id, qty: 24, counted: 36 })
  await syncNow()
  await primary.insert('stock_mutations', [came])
  await deliverElsewhere(kopi, 24)
  for (const _ of [1, 2]) await syncNow()
  // 12 + 24 found makes 36. The late delivery would raise that to 60, so 24 are booked off again.
  expect(await stocksOf(kopi)).toEqual([36, 36])
  // The newest movement comes first, so the correction precedes the count. A count that found 24
  // is corrected by SO_MINUS, while an ADJUST keeps its type and only changes sign. The other
  // till's own delivery doesn't enter this list.
  const booked = pos.mutations.map((movement) => `${movement.type} ${movement.qty}`)
  expect(booked).toEqual([type === 'ADJUST' ? 'ADJUST -24' : 'SO_MINUS -24', `${type} 24`])
})

test('a count is asked about until each till has been heard out since, and no sale after that', async () => {
  const { primary, moveElsewhere, stocksOf } = await syncedShop()
  await moveElsewhere(mie, -1)
  await syncNow()
  await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: 2, counted: 10 })
  await syncNow()
  // These sales come after the count and must all be taken off: 10 - 3 = 7. Along the way the
  // other till is heard out, which closes the count.
  for (const _ of [1, 2, 3]) {
    await moveElsewhere(kopi, -1)
    await syncNow()
  }
  expect(await stocksOf(kopi)).toEqual([7, 7])
  // Empties the request log, so that the reads below are those of the last reconcile alone.
  await primary.handle('DELETE /__test/log')
  await moveElsewhere(kopi, -1)
  await sellPastScreens(kopi, 1)
  await reconcileStockWithCloud()
  const reads = (await primary.requests()).filter(({ method }) => method === 'GET').map(({ path }) => path)
  // With the count closed, a pull needs only the products. A read of stock_mutations here would
  // mean that the count is still being asked about.
  expect(new Set(reads)).toEqual(new Set(['/rest/v1/products']))
  expect(await stocksOf(kopi)).toEqual([5, 5])
})

test('after an update, a till asks about no count of long ago', async () => {
  const longAgo = new Date(Date.now() - 40 * 86_400_000).toISOString()
  const count = { id: 'SO', productId: kopi.id, type: 'SO_PLUS', qty: 2, soData: { counted: 12 } }
  const mutations = [{ ...count, createdAt: longAgo, synced: true }]
  const { primary, moveElsewhere, stocksOf } = await syncedShop({ mutations })
  await moveElsewhere(mie, -1)
  await syncNow()
  const key = STORAGE_KEYS.STOCK_BASELINE_PREFIX + STORE_ID
  // Rewrites the stored agreement without heardAt and with one till in heardTills. The pull that
  // follows has to cope with such a record, and not take the count of 40 days ago for an open one.
  const { heardAt: _, ...former } = fieldsOf((await indexedDbHelper.get('settings', key))?.value)
  const value = { ...former, heardTills: new Map([['0-TALLY-K2', '2026-12-28T06:45:54.123+00:00']]) }
  await pos.saveRecords({ settings: [{ key, value }] })
  await primary.handle('DELETE /__test/log')
  await moveElsewhere(kopi, -1)
  await reconcileStockWithCloud()
  const reads = (await primary.requests()).filter(({ method }) => method === 'GET').map(({ path }) => path)
  expect(reads).not.toContain('/rest/v1/stock_mutations')
  expect(await stocksOf(kopi)).toEqual([11, 11])
})

test('after a count of the whole shop, what the other tills have moved is read as one list', async () => {
  const products = Array.from({ length: 600 }, (_, n) => product(`GOODS-${n}`, { stock: 5 }))
  const [first = kopi] = products
  const { primary, moveElsewhere, stocksOf } = await syncedShop({ products })
  await moveStock(...products.map(({ id }) => ({ type: 'SO_MINUS', productId: id, qty: 1, counted: 4 })))
  await moveElsewhere(first, -1)
  await syncNow()
  const reads = (await primary.requests()).filter(
    ({ method, path }) => method === 'GET' && path === '/rest/v1/stock_mutations',
  )
  // One question for each counted article would make 600 reads. settleCounts asks once for all
  // open articles, from the earliest of their times on.
  expect(reads.length).toBeLessThan(5)
  expect(await stocksOf(first)).toEqual([3, 3])
})

test('what another till has sold and received without a line counts by its time, though it sums to nothing', async () => {
  const { primary, posted, deliverElsewhere, moveElsewhere, stocksOf } = await syncedShop()
  await moveElsewhere(mie, -1)
  await syncNow()
  // The time is taken when this is called: K2-1 is dated before the count and K2-2 after it,
  // although both are inserted together.
  const theirs = (id: string, type: string, qty: number) => {
    return { id, type, qty, product_id: kopi.id, created_at: new Date().toISOString() }
  }
  const sold = theirs('K2-1', 'OUT_SALE', -4)
  await aMoment()
  await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: 4, counted: 8 })
  await syncNow()
  await aMoment()
  await primary.insert('stock_mutations', [sold, theirs('K2-2', 'IN_SUPPLIER', 4)])
  // -4 and +4 leave the stock as it was, but the delivery still has to be noticed as a sign of
  // that till.
  await deliverElsewhere(kopi, 0)
  for (const _ of [1, 2]) await syncNow()
  // The 4 sold are already in the count of 8, the 4 received came later: 8 + 4 = 12. Going by the
  // sum alone would leave 8.
  expect(await stocksOf(kopi)).toEqual([12, 12])

  const parcels = (await posted('rpc/apply_stock_delta')).length
  await sellPastScreens(kopi, 2)
  await moveStock({ type: 'IN_SUPPLIER', productId: kopi.id, qty: 2 })
  for (const _ of [1, 2]) await syncNow()
  // The sale of 2 and the delivery of 2 cancel out, yet one parcel goes out so that the others
  // hear of this till. The second sync has nothing to add.
  expect(await posted('rpc/apply_stock_delta')).toHaveLength(parcels + 1)
})

test.each([
  ['today', 0, -2],
  ['last week', 7, 0],
])('what two tills have sold too much of stays missing behind a void of %s, or not', async (_, days, stock) => {
  const createdAt = new Date(Date.now() - days * 86_400_000).toISOString()
  const takenBack = { type: 'ADJUST', productId: kopi.id, qty: -5, note: 'Pembatalan LPB 1 (-5 pcs)', createdAt }
  const { moveElsewhere, stocksOf } = await syncedShop({
    products: [{ ...kopi, stock: 2 }],
    mutations: [{ ...takenBack, id: 'V', synced: true }],
  })
  await moveElsewhere(kopi, -2)
  await sellPastScreens(kopi, 2)
  for (const _ of [1, 2]) await syncNow()
  // 2 - 2 - 2 = -2. Behind a void that still awaits its replacement, settleCounts treats the
  // article like a counted one and leaves it below 0. After seven days the void no longer has that
  // effect, and the stock is brought back to 0.
  expect(await stocksOf(kopi)).toEqual([stock, stock])
})

test('what is written off behind a void at the other till is brought back once, and not with each pull', async () => {
  const { primary, deliverElsewhere, moveElsewhere, stocksOf } = await syncedShop({ products: [{ ...kopi, stock: 0 }] })
  await moveElsewhere(kopi, 24)
  await moveElsewhere(kopi, -10)
  const note = 'Pembatalan LPB 1 (-24 pcs)'
  await primary.insert('stock_mutations', [{ id: 'V', product_id: kopi.id, type: 'ADJUST', qty: -24, note }])
  await deliverElsewhere(kopi, -24)
  await syncNow()
  await moveStock({ type: 'OUT_DAMAGE', productId: kopi.id, qty: 2, allowNegative: true })
  for (const _ of [1, 2, 3]) await syncNow()
  await moveElsewhere(kopi, 24)
  for (const _ of [1, 2, 3]) await syncNow()
  // 24 - 10 - 24 = -10, and the 2 written off make it -12. Those 2 are brought back once, to -10,
  // and 24 more give 14. Bringing them back with each pull would end higher, never doing so at 12.
  expect(await stocksOf(kopi)).toEqual([14, 14])
})

test('what is written off below 0 is brought back, also what follows before the answer to the first', async () => {
  const { stocksOf } = await syncedShop({ products: [{ ...kopi, stock: 0 }] })
  const writeOff = () => moveStock({ type: 'OUT_DAMAGE', productId: kopi.id, qty: 4, allowNegative: true })
  await writeOff()
  // Has to be in place before the run starts. Waiting for held puts the second write-off between
  // the sending of the first delta and its answer.
  const { held, release } = holdAnswer('POST', 'rpc/apply_stock_delta')
  const run = reconcileStockWithCloud()
  await held
  await writeOff()
  release()
  await run
  for (const _ of [1, 2]) await syncNow()
  expect(await stocksOf(kopi)).toEqual([0, 0])
})

test('a till is heard also when the first that it sells and receives sums to nothing', async () => {
  const { posted } = await syncedShop()
  await sellPastScreens(kopi, 4)
  await moveStock({ type: 'IN_SUPPLIER', productId: kopi.id, qty: 4 })
  for (const _ of [1, 2]) await syncNow()
  expect(await posted('rpc/apply_stock_delta')).toHaveLength(1)
})

test('a count here stays booked when another till that has heard of it counts the same goods later', async () => {
  const { primary, deliverElsewhere, moveElsewhere, stocksOf } = await syncedShop()
  await moveElsewhere(mie, -1)
  await syncNow()
  // Taken before the entry, so that the count carries the moment of counting and not that of
  // booking.
  const countedAt = new Date().toISOString()
  await aMoment()
  await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: 2, counted: 10, countedAt })
  await syncNow()
  await aMoment()
  await primary.insert('stock_mutations', [{ id: 'K2', product_id: kopi.id, type: 'SO_MINUS', qty: -1 }])
  await deliverElsewhere(kopi, -1)
  for (const _ of [1, 2]) await syncNow()
  // 12 - 2 - 1 = 9. The later count started from the 10 found here, so it adds to this one and
  // doesn't replace it.
  expect(await stocksOf(kopi)).toEqual([9, 9])
})

test('a stock that was set to 0 is not brought back by an older count, when the other till is heard', async () => {
  const { moveElsewhere, stocksOf } = await syncedShop()
  await moveElsewhere(mie, -1)
  await syncNow()
  await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: 2, counted: 10 })
  for (const _ of [1, 2]) await syncNow()
  await aMoment()
  const note = 'Koreksi stok manual: reset stok'
  await moveStock({ type: 'ADJUST', note, productId: kopi.id, qty: -10, newStockExact: 0, counted: 0 })
  await syncNow()
  await aMoment()
  await moveElsewhere(kopi, 5)
  for (const _ of [1, 2]) await syncNow()
  // The reset to 0 is now the last count, so only the 5 received after it remain. The older count
  // of 10 has no more say.
  expect(await stocksOf(kopi)).toEqual([5, 5])
})

test('a new device whose clock is behind takes back its first delivery, and goes on syncing', async () => {
  const { stocksOf } = await syncedShop()
  const inAMinute = new Date(Date.now() + 60_000).toUTCString()
  // An answer dated a minute ahead makes this device's clock count as a minute slow.
  readAnswerTime(new Response('', { headers: { date: inAMinute } }), Date.now())
  await moveStock({ type: 'IN_SUPPLIER', productId: kopi.id, qty: 24 })
  // The newest movement is first, so this is the delivery's own time by the device's clock. The
  // void is dated with it, and mixing it up with server time could put the two in the wrong order.
  const countedAt = pos.mutations[0]?.timestamp ?? ''
  await aMoment()
  await moveStock({ type: 'ADJUST', productId: kopi.id, qty: -24, countedAt, note: 'Pembatalan LPB 1 (' })
  expect(await reconcileStockWithCloud()).toBe(true)
  expect(await stocksOf(kopi)).toEqual([12, 12])
})

test('a movement that the backend refuses keeps no count open', async () => {
  const { primary, moveElsewhere } = await syncedShop()
  await moveElsewhere(mie, -1)
  await syncNow()
  await primary.sql("alter table stock_mutations add constraint no_damage check (type <> 'OUT_DAMAGE')")
  // Registered at once, so that the constraint is dropped even if an expectation fails, and
  // doesn't refuse movements in later tests.
  onTestFinished(async () => void (await primary.sql('alter table stock_mutations drop constraint no_damage')))
  await moveStock({ type: 'OUT_DAMAGE', productId: mie.id, qty: 1 })
  await syncNow()
  await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: 2, counted: 10 })
  for (const _ of [1, 2]) await syncNow()
  await primary.handle('DELETE /__test/log')
  await syncNow()
  const reads = (await primary.requests()).filter(({ method }) => method === 'GET').map(({ path }) => path)
  expect(reads).not.toContain('/rest/v1/stock_mutations')
})

test('what a till has sold without a line before a count is in it, also where it arrives in several parcels', async () => {
  const { primary, deliverElsewhere, moveElsewhere, stocksOf } = await syncedShop()
  await moveElsewhere(mie, -1)
  await syncNow()
  const sale = { type: 'OUT_SALE', qty: -3, created_at: new Date().toISOString() }
  await aMoment()
  await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: 3, counted: 9 })
  for (const _ of [1, 2]) await syncNow()
  await aMoment()
  await primary.insert('stock_mutations', [{ ...sale, id: 'K2-1', product_id: mie.id }])
  // The first of two parcels. If it were enough to count the till as heard out, the count would
  // close before the sale of kopi is told.
  await deliverElsewhere(mie, -3, true)
  await syncNow()
  await primary.insert('stock_mutations', [{ ...sale, id: 'K2-2', product_id: kopi.id }])
  await deliverElsewhere(kopi, -3)
  for (const _ of [1, 2]) await syncNow()
  // The sale is older than the count and already part of the 9. Taken for a new one, it would
  // leave 6.
  expect(await stocksOf(kopi)).toEqual([9, 9])
})

test('of several parcels, each but the last says that another one follows', async () => {
  const goods = Array.from({ length: 201 }, (_, index) => product(`P${index}`, { barcode: `7${index}`, stock: 5 }))
  const [first = kopi] = goods
  const { primary } = await syncedShop({ products: goods })
  await moveStock({ type: 'OUT_SALE', productId: first.id, qty: 1 })
  await reconcileStockWithCloud()
  await primary.handle('DELETE /__test/log')
  await moveStock(...goods.map(({ id }) => ({ type: 'OUT_SALE', productId: id, qty: 1 })))
  await reconcileStockWithCloud()
  const sent = (await primary.requests()).filter(({ path }) => path === DELTAS.path)
  const marks = sent.map(({ body }) => Number(/TALLY[^}]*"delta":(-?\d+)/.exec(JSON.stringify(body))?.[1]))
  // Each of the two parcels moves the tally by an odd number. From an even start it is odd after
  // the first, while another follows, and even again after the last, as checked below.
  expect(marks.map((mark) => mark % 2 !== 0)).toEqual([true, true])
  const [tally] = (await primary.rows('products')).filter(({ id }) => String(id).startsWith('0-TALLY'))
  expect(Number(tally?.stock) % 2).toBe(0)
})

/*
 * Puts the till's stock and catalogue through whole syncs against a primary and a mirror that can
 * be made to refuse, to lose requests or to lose answers, while a second till changes the same
 * rows. A test brings the shop to a known state, sells or edits here, moves stock elsewhere, and
 * then compares both sides after one or more runs. The pairs from stocksOf hold this till's stock
 * first and the primary's second; mie starts at 100 and kopi at 12. Where the order of events
 * matters, an answer is held so that something can happen in the middle of a run.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import {
  failNextWrite,
  gula,
  kopi,
  member,
  mie,
  product,
  reloadShop,
  STORE_ID,
  withPowerCut,
} from '../../../test/support/shop.js'
import {
  connectedShop,
  DELTAS,
  holdAnswer,
  listedProduct,
  moveStock,
  sellPastScreens as sell,
  syncedShop,
  syncNow,
} from '../../../test/support/sync.js'
import { type ProductRecord, sumBy, toPlainRecord } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { syncToSupabase } from '../cycle/sync_cycle.js'
import { SyncLink } from '../cycle/sync_link.js'
import { hasLocalStockDelta, hasPendingSyncChanges } from '../pending/pending_changes.js'
import { syncStockMutationToCloud } from '../push/single_pushes.js'
import { setStockBaselineAfterRestore } from './agreement.js'
import { pushProductsToCloud } from './product_push.js'
import { reconcileStockWithCloud, STOCK_RECON } from './reconcile.js'

/** In a parcel of deltas. */
const ITS_NUMBER = { id: expect.stringMatching(/TALLY-/), delta: expect.any(Number) }
/**
 * Limits a fault to reading the catalogue, so that writes to the same path still go through.
 */
const READS = { method: 'GET', path: '/rest/v1/products', query: 'store_id' } as const

/**
 * Without a cost price this moves stock and nothing else. A new cost also changes the product's
 * row, which then has to be sent: the test with the price an hour old relies on that difference.
 */
const receive = ({ id }: ProductRecord, qty: number, costPrice = 0) =>
  moveStock({ type: 'IN_SUPPLIER', productId: id, qty, costPrice })

/**
 * Changes fields of the product and moves no stock, so any stock that a test sees moving
 * afterwards doesn't come from here.
 */
async function edit(id: string, fields: Partial<ProductRecord>): Promise<void> {
  await saveStockDocument(({ upsert }) => {
    upsert({ id, ...fields })
    // Leaves the sending to the test, which decides what the line does before the edit goes out.
    return { skipCloudSync: true }
  })
}

/**
 * The quantity comes in as a delivery rather than as a field of the product, so a new article has
 * a movement to account for its stock, as in the shop.
 */
async function create(barcode: string, qty: number): Promise<{ id: string }> {
  let id = ''
  await saveStockDocument(({ upsert }) => {
    id = upsert({ name: 'Teh', barcode, priceA: 4000 }).id
    return { requests: [{ type: 'IN_SUPPLIER', productId: id, qty }], skipCloudSync: true }
  })
  return { id }
}

/** This till has heard of the other one before. */
async function tradingShop() {
  const shop = await syncedShop()
  // Mie is the one that moves, which leaves kopi at its 12 for the tests that count it.
  await shop.moveElsewhere(mie, -1)
  await syncNow()
  return shop
}

/**
 * The quantity is what goes out, without a sign: the test negates it for the other till's records.
 */
type Movement = [whose: 'ours' | 'theirs', type: string, qty: number]

describe('stock', () => {
  test('the first run counts what was sold before it, here and elsewhere', async () => {
    // This shop hasn't reconciled yet, so it has no baseline to count its sale of 5 from.
    const { moveElsewhere, stocksOf, posted } = await connectedShop()
    await sell(mie, 5)
    await moveElsewhere(mie, -3)
    expect(await reconcileStockWithCloud()).toBe(true)
    expect(await stocksOf(mie)).toEqual([92, 92])
    // One parcel with this till's own -5. The other till's -3 is in the primary's stock already
    // and mustn't be sent again: 100 - 3 - 5 = 92.
    expect(await posted('rpc/apply_stock_delta')).toEqual([
      { p_store_id: STORE_ID, p_deltas: [{ id: mie.id, delta: -5 }, ITS_NUMBER] },
    ])
  })

  test('movements wait for the first baseline, which is worked out from them', async () => {
    const { primary, stocksOf } = await connectedShop()
    await sell(mie, 5)
    await primary.refuse(READS, 400)
    // The sale itself goes out, but its movement is held back: without a baseline the till can't
    // tell what the primary has counted.
    expect(await syncNow()).toMatchObject({ success: false, transactions: 1, mutations: 0 })
    await primary.recover()
    await syncNow()
    expect(await stocksOf(mie)).toEqual([95, 95])
    expect(hasPendingSyncChanges()).toBe(false)
  })

  test('a sale made while a delta is on its way is kept, and a second run is refused', async () => {
    const { stocksOf } = await syncedShop()
    await sell(mie, 4)
    const { held, release } = holdAnswer('POST', 'rpc/apply_stock_delta')
    const run = reconcileStockWithCloud()
    await held
    // The parcel of -4 is packed by now. Its answer may move the baseline by 4 and no more, so
    // that this last -1 is still a difference for the next run: 100 - 4 - 1 = 95.
    await sell(mie, 1)
    expect(await reconcileStockWithCloud()).toBe(false)
    release()
    await run
    await reconcileStockWithCloud()
    expect(await stocksOf(mie)).toEqual([95, 95])
  })

  test('a refused delta goes again, and a power cut after it counts nothing twice', async () => {
    const { primary, mirror, stocksOf } = await syncedShop()
    await sell(mie, 4)
    // The refusal comes once, so the next sync finds the primary well again.
    await primary.refuse({ ...DELTAS, times: 1 }, 503)
    expect(await syncNow()).toMatchObject({ success: false, error: expect.stringMatching(/^stock_delta: .*\[503\]/) })
    // The sale stands on the till while the primary has none of it yet.
    expect(await stocksOf(mie)).toEqual([96, 100])
    await withPowerCut(syncNow)
    await syncNow()
    expect(await stocksOf(mie)).toEqual([96, 96])
    // One refused delta is no outage: nothing has been sent to the mirror instead.
    expect(await mirror.requests()).toEqual([])
  })

  test('an answer that the device fails to store is not asked for twice', async () => {
    const { stocksOf } = await syncedShop()
    await sell(mie, 4)
    const { held, release } = holdAnswer('POST', 'rpc/apply_stock_delta')
    const run = reconcileStockWithCloud()
    await held
    // The primary has the parcel, but the till can't write down that it has. After the reload it
    // must find that out from the tally, or the 4 would go twice and leave 92.
    failNextWrite()
    release()
    await run
    await reloadShop()
    await syncNow()
    expect(await stocksOf(mie)).toEqual([96, 96])
  })

  // The other till's numbers are chosen to mislead. With a lost request and theirs at -4, the
  // stock reads 96 as if our parcel had arrived. With a lost answer and theirs at 4, it reads 100
  // as if it hadn't. The tally settles both, since it moves by our parcel's own number: the ends
  // are 95 - 4 = 91 and 95 + 4 = 99.
  test.each([
    ['loseAnswers', 0],
    ['loseRequests', 0],
    ['loseAnswers', -4],
    ['loseRequests', -4],
    ['loseAnswers', 4],
    ['loseRequests', -7],
  ] as const)('the line fails (%s) under a delta of -4, and the other till sends %i', async (lose, theirs) => {
    const { primary, moveElsewhere, stocksOf } = await syncedShop()
    await sell(mie, 4)
    await primary[lose]({ ...DELTAS, times: 1 })
    // The till gets no answer in either case, so the run fails alike whether the primary has added
    // the parcel or not.
    expect(await reconcileStockWithCloud()).toBe(false)
    await moveElsewhere(mie, theirs)
    // What was sent has to be known from storage, not from memory, when the next sync explains the
    // tally.
    await reloadShop()
    await sell(mie, 1)
    await syncNow()
    expect(await stocksOf(mie)).toEqual([95 + theirs, 95 + theirs])
  })

  test.each([
    ['before it is asked', 0],
    ['when the delta has gone again', 1],
    ['never', 2],
  ])('a delta that has timed out, and that the backend adds %s', async (_, syncsBefore) => {
    const { primary, posted, stocksOf } = await syncedShop()
    await sell(mie, 4)
    await primary.refuse({ ...DELTAS, times: 1 }, 504)
    await reconcileStockWithCloud()
    // Keeps the body of the first request, so that the backend can add exactly this parcel later.
    const [late] = await posted('rpc/apply_stock_delta')
    // Run 0 finds the parcel unanswered. With 1 in the table the late parcel is added after the
    // till has sent its delta again: the primary falls to 100 - 8 = 92, the tally shows both
    // arrivals, the baseline follows, and the till sends 4 back to reach 96.
    for (const run of [0, 1, 2]) {
      if (run === syncsBefore && run < 2) {
        // Adds every entry of the parcel in one statement, the tally's number with the stock, as
        // the primary takes a parcel whole or not at all.
        const add = 'update products set stock = stock + delta, updated_at = now() from json_to_recordset($1)'
        await primary.sql(`${add} as late(id text, delta int) where late.id = products.id`, [
          JSON.stringify(toPlainRecord(late).p_deltas),
        ])
      }
      await reconcileStockWithCloud()
    }
    expect(await stocksOf(mie)).toEqual([96, 96])
  })

  test('a count made during an outage survives the return of the primary', async () => {
    const { primary, mirror, stocksOf } = await syncedShop()
    // An old row with no stock, which the till would show if it took the mirror's word during the
    // outage.
    await mirror.insert('products', [{ id: mie.id, name: 'Mie lama', stock: 0, updated_at: '2020-01-01' }])
    await primary.loseRequests({ path: '/rest/' })
    await moveStock({ type: 'SO_PLUS', productId: mie.id, qty: 10, newPhysicalStock: 110 })
    await syncToSupabase(false)
    // A reconciliation needs the primary; the mirror's stock is no base for counting.
    expect(await reconcileStockWithCloud()).toBe(false)
    expect(listedProduct(mie)).toMatchObject({ name: mie.name, stock: 110 })
    await primary.recover()
    await syncNow()
    expect(await stocksOf(mie)).toEqual([110, 110])
    expect(hasPendingSyncChanges()).toBe(false)
  })

  // Twelve in the books. The tills hear of each other's movements at the end.
  test.each<[string, stock: number, ...Movement[]]>([
    ['two counts', 9, ['theirs', 'SO_MINUS', 3], ['ours', 'SO_MINUS', 3]],
    [
      "the other till's sales before a count and after it",
      7,
      ['theirs', 'OUT_SALE', 3],
      ['ours', 'SO_MINUS', 3],
      ['theirs', 'OUT_SALE', 2],
    ],
    ['two sales', 9, ['ours', 'OUT_SALE', 2], ['theirs', 'OUT_SALE', 1]],
  ])('what was counted last is the stock: %s', async (_, stock, ...movements) => {
    const { primary, deliverElsewhere, stocksOf } = await tradingShop()
    for (const [whose, type, qty] of movements) {
      // What was counted last is decided by time, so the movements must not share a moment.
      await new Promise((passed) => setTimeout(passed, 20))
      // In the first case both tills count 9, and the second count must not take another 3 off. In
      // the second case our count of 9 already has their first 3 in it, and their later 2 come
      // off: 7.
      if (whose === 'ours') await moveStock({ type, productId: kopi.id, qty, counted: kopi.stock - qty })
      else await primary.insert('stock_mutations', [{ id: `K2-${qty}`, product_id: kopi.id, type, qty: -qty }])
    }
    // Their stock arrives after the records of their movements, all in one go, so the till has to
    // tell from the records which part its count already includes.
    await deliverElsewhere(kopi, -sumBy(movements, ([whose, , qty]) => (whose === 'ours' ? 0 : qty)))
    for (const _ of [1, 2]) await syncNow()
    expect(await stocksOf(kopi)).toEqual([stock, stock])
  })

  test('a count that meets the sales of the other till on its way has them in it', async () => {
    const { moveElsewhere, stocksOf } = await tradingShop()
    const { held, release } = holdAnswer('GET', 'products')
    const run = reconcileStockWithCloud()
    await held
    await moveElsewhere(kopi, -3)
    // The count of 9 was made with the other till's 3 already gone from the shelf. Taking both off
    // would leave 6.
    await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: 3, counted: 9 })
    release()
    await run
    await syncNow()
    expect(await stocksOf(kopi)).toEqual([9, 9])
  })

  test("a count's movement is there before its stock, or the other till would take it for a sale", async () => {
    const { primary } = await syncedShop()
    await moveStock({ type: 'SO_MINUS', productId: mie.id, qty: -2 })
    await syncNow()
    const posts = (await primary.requests()).filter(({ method }) => method === 'POST').map(({ path }) => path)
    expect(posts.filter((path) => /stock/.test(String(path)))).toEqual(['/rest/v1/stock_mutations', DELTAS.path])
  })

  test('goods that two tills have sold without a line end as none, whichever of them went below', async () => {
    const { moveElsewhere, stocksOf } = await syncedShop()
    // 12 - 14 leaves the primary at -2. The other till went below, so the 2 that bring it back to
    // none are its own to send.
    await moveElsewhere(kopi, -14)
    for (const _ of [1, 2]) await syncNow()
    await moveElsewhere(kopi, 2)
    await syncNow()
    expect(await stocksOf(kopi)).toEqual([0, 0])

    const { held, release } = holdAnswer('GET', 'products')
    await sell(mie, 60)
    const run = reconcileStockWithCloud()
    await held
    // The primary is at 30 when this till's 60 reach it, which makes -30. Those 30 are this till's
    // to bring back.
    await moveElsewhere(mie, -70)
    release()
    await run
    // A third till has gone below too, and brings back its own part.
    await moveElsewhere(mie, -5)
    await syncNow()
    await moveElsewhere(mie, 5)
    await syncNow()
    expect(await stocksOf(mie)).toEqual([0, 0])
  })

  test('what is written off beyond the books takes nothing from the next delivery', async () => {
    const { stocksOf } = await syncedShop()
    await moveStock({ type: 'OUT_DAMAGE', productId: gula.id, qty: -2, allowNegative: true })
    for (const _ of [1, 2]) await syncNow()
    // The 5 must arrive in full, without the shortfall of the write-off being taken from them.
    await receive(gula, 5)
    for (const _ of [1, 2]) await syncNow()
    expect(await stocksOf(gula)).toEqual([5, 5])
  })

  test('fractions stay on the device and add up', async () => {
    const { stocksOf } = await syncedShop()
    for (const _ of [1, 2, 3, 4]) {
      // Four times 0.75 is 3, a whole number at last, so both sides end at 97. If each piece were
      // rounded for good, the sum would drift.
      await moveStock({ type: 'OUT_DAMAGE', productId: mie.id, qty: 0.75 })
      await syncNow()
    }
    expect(await stocksOf(mie)).toEqual([97, 97])
  })

  test('restored counts are no movements', async () => {
    const { stocksOf } = await syncedShop()
    // Written straight into the records, with no movement behind it, so at first it looks like a
    // large unsent difference.
    await pos.saveRecords({ products: [{ ...mie, stock: 4.6 }] })
    expect(hasLocalStockDelta()).toBe(true)
    await setStockBaselineAfterRestore(STORE_ID, pos.products)
    expect(hasLocalStockDelta()).toBe(false)
    await syncNow()
    // The restored 4.6 lies 0.4 below a whole 5, and that fraction is all that remains of it here:
    // 100 - 0.4 = 99.6.
    expect(await stocksOf(mie)).toEqual([99.6, 100])
  })

  test('the catalogue pull finds a change that the cursor has passed', async () => {
    const { primary, moveElsewhere, stocksOf } = await syncedShop()
    await moveElsewhere(kopi, 1)
    await syncNow()
    // The statement leaves updated_at alone, so a pull that asks for rows by time has no reason to
    // bring this one.
    await primary.sql('update products set stock = 90 where id = $1', [mie.id])
    await syncToSupabase(false)
    expect(await stocksOf(mie)).toEqual([90, 90])
  })
})

describe('the catalogue', () => {
  test('a full pull removes what the primary has deleted, and brings it a new product with its stock', async () => {
    const { primary, stocksOf } = await syncedShop()
    await primary.sql('delete from products where id = $1', [gula.id])
    const teh = await create('899100', 20)
    await syncStockMutationToCloud(pos.mutations[0], listedProduct(teh))
    await reloadShop()
    expect(listedProduct(gula)).toBeUndefined()
    // The delivery may reach the primary in the new row or as a delta. Both together would make
    // 40.
    expect(await stocksOf(teh)).toEqual([20, 20])
    expect(hasPendingSyncChanges()).toBe(false)
  })

  test('an empty answer removes nothing and doubles nothing', async () => {
    const { primary, stocksOf } = await connectedShop()
    await sell(mie, 5)
    // A successful answer without rows. Believed, it would empty the catalogue, or have each
    // product made anew with its stock on top.
    await primary.refuse({ ...READS, times: 1 }, 200, [])
    await reconcileStockWithCloud()
    await syncNow()
    expect(pos.products).toHaveLength(3)
    expect([await stocksOf(kopi), await stocksOf(mie)]).toEqual([
      [12, 12],
      [95, 95],
    ])
  })

  test('without a session nothing is taken for the truth', async () => {
    const { primary } = await connectedShop()
    await primary.refuse({ path: '/rest/v1/rpc/store_login' }, 200, { success: false })
    expect(await reconcileStockWithCloud()).toBe(false)
    expect(STOCK_RECON.lastError).toContain('[401]')
    expect(pos.products).toHaveLength(3)
  })

  test('products that the primary has lost come back with their stock', async () => {
    const { primary, stocksOf } = await syncedShop()
    // This takes the till's tally row along with the products, so the parcel after it has nothing
    // to count in until there is a new one.
    await primary.sql('delete from products where id <> $1', [gula.id])
    await sell(mie, 4)
    await syncNow()
    await syncToSupabase(false)
    // Mie is made with the 100 that its deltas count from, and then loses the 4 sold. Kopi comes
    // back with its 12.
    expect([await stocksOf(mie), await stocksOf(kopi)]).toEqual([
      [96, 96],
      [12, 12],
    ])
  })

  test('a barcode that two tills have entered stays one product with both deliveries', async () => {
    const { primary, moveElsewhere, stocksOf } = await syncedShop()
    const theirs = product('TEH')
    await primary.insert('products', [{ id: theirs.id, name: 'Teh', barcode: '899100', price: 4000, stock: 10 }])
    const ours = await create('899100', 5)
    await syncNow()
    await moveElsewhere(theirs, -2)
    await syncToSupabase(false)
    // 10 + 5 - 2 = 13. This till goes on using its own id for the article, so it lists nothing
    // under theirs, while the primary keeps the stock in their row.
    expect([listedProduct(ours)?.stock, await stocksOf(theirs)]).toEqual([13, [undefined, 13]])
    // The three products of the shop and one Teh. Tally rows have an empty name and drop out here.
    expect((await primary.rows('products')).filter(({ name }) => name)).toHaveLength(4)
  })

  test.each([
    ['before ours', -1, [15, 15]],
    ['after ours', 1, [5, 10]],
  ])('a row that another till makes for a new barcode just %s', async (_, seconds, [here, there]) => {
    const { primary, moveElsewhere, stocksOf } = await syncedShop()
    const theirs = product('TEH')
    const ours = await create('899100', 5)
    const { held, release } = holdAnswer('GET', 'products')
    const run = reconcileStockWithCloud()
    await held
    // Sets their row a minute before or after now. The older row is the one that the article
    // keeps: before ours, the stocks join to 10 + 5 = 15, while after ours this till stays at 5 in
    // this run and their row at 10.
    const created_at = new Date(Date.now() + seconds * 60_000).toISOString()
    await primary.insert('products', [{ id: theirs.id, name: 'Teh', barcode: '899100', stock: 10, created_at }])
    release()
    expect(await run).toBe(true)
    expect([listedProduct(ours)?.stock, await stocksOf(theirs)]).toEqual([here, [undefined, there]])
    if (seconds > 0) return
    await moveElsewhere(theirs, -2)
    await syncToSupabase(false)
    await reloadShop()
    expect([listedProduct(ours)?.stock, await stocksOf(theirs)]).toEqual([13, [undefined, 13]])
    const rows = (await primary.rows('products')).filter(({ barcode }) => barcode === '899100')
    // Our row stays behind as a retired double, off sale and without stock, so that the 13 are
    // counted once.
    expect(rows.map(({ is_active, stock }) => [is_active, stock]).sort()).toEqual([
      [false, 0],
      [true, 13],
    ])
  })

  test('goods that two tills have imported at the same time are one each, however many', async () => {
    const { primary } = await syncedShop()
    const barcodes = Array.from({ length: 450 }, (_, index) => String(8_990_000 + index))
    const list = await saveStockDocument(({ upsert }) => {
      for (const barcode of barcodes) upsert({ name: `Barang ${barcode}`, barcode, priceA: 4000 })
      return { skipCloudSync: true }
    })
    expect(list.success).toBe(true)
    const { held, release } = holdAnswer('GET', 'products')
    const run = reconcileStockWithCloud()
    await held
    // Older than the rows this till is about to make, so theirs have to win for all 450 barcodes.
    const created_at = new Date(Date.now() - 60_000).toISOString()
    const theirs = barcodes.map((barcode) => ({ ...product(`THEIRS-${barcode}`), barcode }))
    await primary.insert(
      'products',
      theirs.map(({ id, barcode }) => ({ id, barcode, name: `Barang ${barcode}`, created_at })),
    )
    release()
    expect(await run).toBe(true)
    // Retired doubles are still in the table; what counts is which rows are on sale.
    const onOffer = (await primary.rows('products')).filter(
      (row) => row.is_active && barcodes.includes(`${row.barcode}`),
    )
    expect(onOffer.map(({ id }) => id).sort()).toEqual(theirs.map(({ id }) => id).sort())
  })

  test('an article that the backend refuses has the catalogue read once, not after every sale', async () => {
    const { primary } = await syncedShop()
    // The backend now refuses this one article on each attempt, while other products are taken.
    await primary.sql(`alter table products add check (barcode <> '899100')`)
    await create('899100', 5)
    await reconcileStockWithCloud()
    // Clears the log, so that the reads below belong to the run after the sale.
    await primary.handle('DELETE /__test/log')
    await sell(kopi, 1)
    await reconcileStockWithCloud()
    const reads = (await primary.requests()).filter(({ method, path }) => method === 'GET' && path === READS.path)
    // Reads by time and by barcode are allowed. Any that remain would have fetched the whole
    // catalogue again.
    expect(reads.filter(({ query }) => !/updated_at=gte|barcode=in/.test(String(query)))).toEqual([])
  })

  test("a new product whose row got no answer is sent again without undoing the other till's delivery", async () => {
    const { primary, moveElsewhere, stocksOf } = await syncedShop()
    const teh = await create('899100', 10)
    await primary.loseAnswers({ method: 'POST', path: '/rest/v1/products', times: 1 })
    expect(await reconcileStockWithCloud()).toBe(true)
    await moveElsewhere(teh, 5)
    const link = SyncLink.open()
    // Pushes straight from the stored agreement, without reading the products first. A row that
    // carried its first stock of 10 again would wipe out the other till's 5.
    if (link) await pushProductsToCloud(link, false)
    await syncNow()
    expect(await stocksOf(teh)).toEqual([15, 15])
  })

  test.each(['priceA', 'isActive'] as const)('%s stays corrected when the mistake got no answer', async (field) => {
    const { primary } = await syncedShop()
    await edit(kopi.id, { priceA: 500, isActive: false })
    await primary.loseAnswers({ method: 'POST', path: '/rest/v1/products' })
    await reconcileStockWithCloud()
    await primary.recover()
    // These are the values that were agreed before the mistake. Compared with that agreement
    // alone, nothing would seem to need sending, and the primary would keep 500. That is why
    // noteOnTheWay changes the digest before a row goes out.
    await edit(kopi.id, { priceA: kopi.priceA, isActive: true })
    await syncNow()
    expect(listedProduct(kopi)?.[field]).toBe(kopi[field])
    const rows = await primary.rows('products')
    expect(rows.find(({ id }) => id === kopi.id)).toMatchObject({ price: kopi.priceA, is_active: true })
  })

  test('a new product whose row got no answer keeps the price that is mended next, also when that is lost', async () => {
    const { primary } = await syncedShop()
    const teh = await create('899100', 0)
    const sent = { method: 'POST', path: '/rest/v1/products' } as const
    await primary.loseAnswers(sent)
    await reconcileStockWithCloud()
    await primary.recover()
    // The primary already has this product at 4000, though the till got no word of it. A pull that
    // meets that row must not put 4000 back over the unsent 4500.
    await edit(teh.id, { priceA: 4500 })
    await primary.loseRequests(sent)
    await reconcileStockWithCloud()
    await primary.recover()
    await syncNow()
    expect(listedProduct(teh)?.priceA).toBe(4500)
    expect((await primary.rows('products')).find(({ id }) => id === teh.id)?.price).toBe(4500)
  })

  test("another till's later price stays when ours got no answer", async () => {
    const { primary } = await syncedShop()
    await edit(kopi.id, { priceA: 6000 })
    await primary.loseAnswers({ method: 'POST', path: '/rest/v1/products' })
    await reconcileStockWithCloud()
    await primary.recover()
    // Stamped after our edit was sent, so 7000 is the later price although ours is still
    // unanswered here.
    await primary.sql('update products set price = 7000, updated_at = now() where id = $1', [kopi.id])
    await syncNow()
    expect(listedProduct(kopi)?.priceA).toBe(7000)
    expect((await primary.rows('products')).find(({ id }) => id === kopi.id)?.price).toBe(7000)
  })

  test("another till's price arrives after a later sale here, and a delivery here doesn't undo it", async () => {
    const { primary, posted } = await syncedShop()
    // Raises the price of all rows but dates the change an hour back, before the sales and
    // deliveries that follow here. Stock that moves later must not make the old price win.
    await primary.sql(`update products set price = price + 500, updated_at = now() - interval '1 hour'`)
    await sell(gula, 1)
    await receive(kopi, 6)
    await receive(mie, 6, 2600)
    await syncToSupabase(false)
    expect([gula, kopi, mie].map((each) => listedProduct(each)?.priceA)).toEqual([15_500, 5500, 4000])
    // The one row sent is mie's, for its new cost, and it carries the other till's 4000 instead of
    // the 3500 known before. Gula and kopi have moved stock only and send no row.
    expect((await posted('products'))[0]).toMatchObject([{ id: mie.id, price: 4000, cost_price: 2600 }])
    expect(hasPendingSyncChanges()).toBe(false)
  })

  test('an edit made while the one before it is on its way goes too, stamped when it is sent', async () => {
    const { primary, posted } = await syncedShop()
    // Saved directly, so the product keeps its old updatedAt, and the stamp in the request can be
    // told from it.
    await pos.saveRecords({ products: [{ ...kopi, price: 6000, priceA: 6000, synced: false }] })
    const { held, release } = holdAnswer('POST', 'products')
    const run = reconcileStockWithCloud()
    await held
    expect(await posted('products')).toMatchObject([[{ updated_at: expect.not.stringMatching(/^2025-01-01/) }]])
    // The answer for 6000 comes back to a product that no longer matches what was sent, so
    // acknowledge leaves it unsent and the next sync takes 7000.
    await edit(kopi.id, { priceA: 7000 })
    release()
    await run
    await syncNow()
    expect((await primary.rows('products')).find(({ id }) => id === kopi.id)?.price).toBe(7000)
    expect(listedProduct(kopi)).toMatchObject({ priceA: 7000, synced: true })
  })

  test('a price that only the mirror took reaches the primary', async () => {
    const { primary, mirror } = await syncedShop()
    await primary.loseRequests({ path: '/rest/' })
    await edit(mie.id, { priceA: 3700 })
    // An answer from the mirror sets cloudSynced but not synced, which is what keeps the price due
    // for the primary.
    expect(await syncNow()).toMatchObject({ mode: 'CLOUD_MIRROR' })
    expect(await mirror.rows('products')).toMatchObject([{ price: 3700, price_b: 3200, description: '' }])
    await primary.recover()
    await syncNow()
    // The stock is checked too: a row sent for its price must leave the primary's 100 untouched.
    expect((await primary.rows('products')).find(({ id }) => id === mie.id)).toMatchObject({ price: 3700, stock: 100 })
  })
})

test('what a till with a clock an hour behind has changed is found by the other tills', async () => {
  const { primary } = await syncedShop()
  const aMinuteAgo = new Date(Date.now() - 60_000).toISOString()
  // Replaces the date alone. Timers go on as usual, or the waits within a sync would hang.
  vi.useFakeTimers({ now: Date.now() - 3_600_000, toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await edit(kopi.id, { priceA: 9000 })
  await pos.saveRecords({ members: [{ ...member, updatedAt: new Date().toISOString() }] })
  await syncNow()
  // Asks as another till would, for what has changed since a minute ago. A row stamped with this
  // till's own clock would be an hour too old to be found.
  const news = (table: string) =>
    primary.sql(`select id from ${table} where updated_at > $1 and name <> ''`, [aMinuteAgo])
  expect([await news('products'), await news('members')]).toEqual([[{ id: kopi.id }], [{ id: member.id }]])
})

test('a price that was long on its way is taken, though the stock has moved meanwhile', async () => {
  const { primary, moveElsewhere } = await syncedShop()
  await moveElsewhere(mie, -1)
  await syncNow()
  // The stamp is older than the movement just synced, so a pull that began at the newest stamp it
  // had seen would pass this price by.
  await primary.sql(`update products set price = 9000, updated_at = now() - interval '10 seconds' where id = $1`, [
    kopi.id,
  ])
  await syncNow()
  expect(listedProduct(kopi)?.price).toBe(9000)
})

/*
 * Checks `applyStockMutations`, which changes the lists in `pos` before it returns and hands out
 * `saved`, a promise for the write that follows. The tests look at both moments: what the page
 * shows at once, and what the store holds when `saved` has settled. The first ones cover how a
 * request becomes a movement and a stock. The later ones let a sale, a save, another tab, a reload
 * or a failed write come in between.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { failNextWrite, product, reloadShop, STORE_ID, stored, testShop } from '../../../test/support/shop.js'
import { normalizeWasteRecord, type ProductRecord } from '../../domain/index.js'
import { indexedDbHelper as posDB } from '../disk/object_store.js'
import { transactionRepository } from '../repositories/transaction_repository.js'
import { pos } from '../state/pos.js'
import type { StockMutationRequest } from './move_stock.js'
import { applyStockMutations } from './stock_ledger.js'

const kopi = product('1', { barcode: '899', name: 'Kopi', costPrice: 1000, price: 1500, stock: 2 })
/**
 * Its cost price counts as 0, so the cases below show when the selling price of 5000 is booked
 * instead: for damage and for a delivery without a cost, but not for a sale. Only the delivery
 * writes it into the product.
 */
const gula = product('2', { barcode: '777', name: 'Gula', price: 5000, stock: 10 })
const KOPI = { productId: kopi.id }
const GULA = { productId: gula.id }

beforeEach(() => testShop({ products: [kopi, gula] }))
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/** The stock of the sugar on the page and in the object store. */
async function stocks() {
  return [pos.products, await stored('products')].map((list) => list.find(({ id }) => id === gula.id)?.stock)
}

// A loss of 3 from a stock of 2 is booked in full, while the stock stops at 0, or at -1 with
// `allowNegative`. The type decides the sign: `IN` with -5 books 5 and gives 2 + 5 = 7, whereas
// `qtyDelta` without a type keeps its own. The cost of a repack becomes the product's unless
// `updateProductCost` is false.
it.each<[StockMutationRequest, { qty: number; costPrice: number }, Partial<ProductRecord>]>([
  [{ ...KOPI, type: 'OUT_DAMAGE', qty: 3 }, { qty: -3, costPrice: 1000 }, { stock: 0 }],
  [{ ...KOPI, type: 'OUT_DAMAGE', qty: 3, allowNegative: true }, { qty: -3, costPrice: 1000 }, { stock: -1 }],
  [
    { ...GULA, type: 'OUT_DAMAGE', qty: 1 },
    { qty: -1, costPrice: 5000 },
    { stock: 9, costPrice: 0 },
  ],
  [
    { ...GULA, type: 'OUT_SALE', qty: 1 },
    { qty: -1, costPrice: 0 },
    { stock: 9, costPrice: 0 },
  ],
  [
    { ...KOPI, type: 'in_supplier', qty: 10, cost: 1200 },
    { qty: 10, costPrice: 1200 },
    { stock: 12, costPrice: 1200 },
  ],
  [{ ...GULA, type: 'IN_SUPPLIER', qty: 1 }, { qty: 1, costPrice: 5000 }, { costPrice: 5000 }],
  [{ ...KOPI, type: 'IN', qty: -5 }, { qty: 5, costPrice: 1000 }, { stock: 7 }],
  [{ ...KOPI, type: 'IN_REPACK', qty: 4, costPrice: 900 }, { qty: 4, costPrice: 900 }, { costPrice: 900 }],
  [
    { ...KOPI, type: 'IN_REPACK', qty: 4, costPrice: 900, updateProductCost: false },
    { qty: 4, costPrice: 900 },
    { stock: 6, costPrice: 1000 },
  ],
  [{ ...KOPI, type: 'SO_MINUS', qty: 3, newPhysicalStock: 7 }, { qty: -3, costPrice: 1000 }, { stock: 7 }],
  [
    { ...KOPI, qtyDelta: -1 },
    { qty: -1, costPrice: 1000 },
    { stock: 1, costPrice: 1000 },
  ],
])('books %o', async (request, mutation, after) => {
  const result = applyStockMutations(request)
  expect(result.mutations).toMatchObject([mutation])
  expect(result.products).toMatchObject([{ ...after, synced: false }])
  expect(await result.saved).toEqual({ success: true })
  // `toContain` compares by identity: the answer must still be the listed record after the write,
  // not an equal copy.
  expect(pos.products).toContain(result.products[0])
  expect(await stored('products')).toContainEqual(result.products[0])
})

it('writes who moved what, when and why, the last one first', () => {
  // The `null` is skipped, so three entries give two movements. The coffee is found by its barcode
  // alone, and the unknown `PRD-9` is booked under the name that the request brings.
  applyStockMutations(
    [
      null,
      { barcode: '899', qty: 1, reason: 'Salah hitung', invoiceNo: '' },
      { id: 'SO-7', productId: 'PRD-9', productName: 'Teh', type: 'SO_PLUS', qty: 2, totalCostDiff: 0 },
    ],
    { now: new Date('2026-03-02T00:05:09+07:00') },
  )
  // Five past midnight at +07:00 is 17:05 of the day before in UTC, so `date` and `timestamp`
  // rightly show different days.
  expect(pos.mutations).toEqual([
    expect.objectContaining({ id: `SO-${STORE_ID}-7`, productId: 'PRD-9', productName: 'Teh', totalCostDiff: 0 }),
    {
      id: expect.stringMatching(/^MUT-STR-UJI1-\d{13}-1$/),
      storeId: STORE_ID,
      date: '2026-03-02',
      time: '00.05.09',
      type: 'ADJUST',
      productId: kopi.id,
      productName: 'Kopi',
      barcode: '899',
      qty: 1,
      costPrice: 1000,
      sellPrice: 1500,
      note: 'Salah hitung',
      reason: 'Salah hitung',
      operator: 'Sari',
      timestamp: '2026-03-01T17:05:09.000Z',
      createdAt: '2026-03-01T17:05:09.000Z',
      synced: false,
    },
  ])
})

// `toISOString` throws on an invalid `Date`, so it has to be replaced before the timestamps are
// made.
it('takes the present time for one that is no date', () => {
  expect(applyStockMutations(GULA, { now: new Date('kemarin') }).mutations).toHaveLength(1)
})

it('keeps every movement of a quick run, beside a sale and saves of the lists', async () => {
  const writes: Promise<unknown>[] = [
    transactionRepository.processTransaction({ id: 'TRX-1', items: [{ ...GULA, price: 5000, qty: 3 }] }),
  ]
  // Nothing is awaited in the loop, so saves of whole lists stand between the movements and must
  // not bring back an older stock. The count has to come out at 10 - 3 + 20 = 27, with 20
  // movements and one more for the sale.
  for (let round = 0; round < 20; round++) {
    writes.push(applyStockMutations({ ...GULA, type: 'IN', qty: 1 }).saved, pos.saveProducts(), pos.saveMutations())
  }
  await Promise.all(writes)
  expect(await stocks()).toEqual([27, 27])
  expect([pos.mutations.length, (await stored('mutations')).length]).toEqual([21, 21])
})

it('drops a movement with its stock when the page goes while it waits behind another', async () => {
  await applyStockMutations({ ...GULA, type: 'IN', qty: 1 }).saved
  const { products, mutations, saved } = applyStockMutations({ ...GULA, type: 'IN', qty: 50 })
  await saved
  // The mirrors have shown it already, but its write has never ended.
  for (const { id } of mutations) await posDB.delete('mutations', id)
  // The store goes back to the 10 + 1 = 11 of the first movement, while the page has already shown
  // 61. The reload must side with the store.
  for (const product of products) await posDB.put('products', { ...product, stock: 11 })
  await reloadShop()
  expect([await stocks(), pos.mutations.map(({ qty }) => qty)]).toEqual([[11, 11], [1]])
})

it('adds to the stock that another tab has left', async () => {
  // The page still holds 10. The write adds to the stored 0, so both end at 10 and not at 20.
  await posDB.put('products', { ...gula, stock: 0 })
  await applyStockMutations({ ...GULA, type: 'IN', qty: 10 }).saved
  expect(await stocks()).toEqual([10, 10])
})

it('waits for a product that the start has not read yet', async () => {
  const teh = product('3', { name: 'Teh', stock: 90 })
  await posDB.put('products', teh)
  pos.start()
  // `start` isn't awaited, so the request comes before the product is listed. The movement must
  // still get its name, and the stock must become 90 + 5 = 95 instead of starting from nothing.
  await applyStockMutations({ productId: teh.id, type: 'IN', qty: 5 }).saved
  await pos.loaded.all
  expect(await posDB.get('products', teh.id)).toMatchObject({ stock: 95 })
  expect(await stored('mutations')).toMatchObject([{ productName: 'Teh', qty: 5 }])
})

it('takes back a movement whose write fails, and sends only what is written', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const push = vi.fn()
  vi.stubGlobal('syncStockMutationToCloud', push)
  failNextWrite('mutations')
  const lost = applyStockMutations({ ...GULA, type: 'IN', qty: 50, costPrice: 4000 })
  // Starts while the failing write is under way, and must not save the movement that is about to
  // be taken back.
  void pos.saveMutations()
  expect(await lost.saved).toMatchObject({ success: false })
  expect(pos).toMatchObject({ products: [kopi, gula], mutations: [] })
  expect((await reloadShop()).pos).toMatchObject({ products: [kopi, gula], mutations: [] })

  const { mutations, products, saved } = applyStockMutations([{ ...GULA, qty: 1 }, { productId: 'PRD-9' }])
  await saved
  // The first push belongs to the second call, so the lost movement was never sent. A movement
  // without a known product goes out with `undefined` in its place.
  expect(push.mock.calls).toEqual([
    [mutations[0], products[0]],
    [mutations[1], undefined],
  ])
})

it.each([
  [10, 9],
  [4, 3],
  [0, 0],
])('lets an embedder write off one by itself, of the %d that are stored', async (stock, left) => {
  await posDB.put('products', { ...gula, stock })
  const options = { skipLocalPersistence: true, skipCloudSync: true }
  const { products, mutations } = applyStockMutations({ ...GULA, type: 'OUT_DAMAGE', qty: 1 }, options)
  // With `skipLocalPersistence` the movement shows in `pos` only, and the write is left to the
  // caller.
  expect(await stored('mutations')).toEqual([])
  await posDB.saveWasteAndStock(normalizeWasteRecord({ id: 'BAP-1' }), [...products], [...mutations])
  // The page counts 10 - 1 = 9, but the store takes one off its own stock: 4 becomes 3, and 0
  // stays 0. This save of the list must not put the 9 of the page over it.
  await pos.saveProducts()
  expect(await stocks()).toEqual([9, left])
})

/*
 * Runs `saveStockDocument` against IndexedDB and compares its answer, the lists in `pos` and what
 * is stored. A document, its movements and its further records share one transaction, so a failure
 * in one of them must leave both the page and the store as they were. Further tests check that
 * stock is counted from the stored product and not from the page, that a document waits for the
 * sales before it, and that it counts once.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { failNextWrite, gula, kopi, member, product, reloadShop, stored, testShop } from '../../../test/support/shop.js'
import {
  isCancelledRecord,
  normalizeKasbonPaymentRecord,
  normalizeLpbRecord,
  normalizeRepackRecord,
  normalizeReturnRecord,
  normalizeWasteRecord,
} from '../../domain/index.js'
import { transactionRepository } from '../repositories/transaction_repository.js'
import { pos } from '../state/pos.js'
import type { StockMutationRequest } from './move_stock.js'
import { saveStockDocument } from './stock_document.js'

// The stubs sit on the global object and the spies on shared prototypes, so a `put` that throws
// would otherwise reach into the next test.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const stockOf = (products: readonly { id: string; stock: number }[], { id }: { id: string }) =>
  products.find((candidate) => candidate.id === id)?.stock

/**
 * The defaults are spread first, so a request may name another type or product. The document id is
 * fixed: a second call in the same shop would be refused as already saved.
 */
const writeOff = (...requests: StockMutationRequest[]) =>
  saveStockDocument(() => ({
    requests: requests.map((request) => ({ type: 'OUT_DAMAGE', productId: kopi.id, ...request })),
    document: { list: 'wasteRecords', record: normalizeWasteRecord({ id: 'BAP-1' }) },
  }))

/**
 * One call touches five lists, products and mutations among them, so a test can break the write of
 * one and look at the others.
 */
const takeBackGoods = () =>
  saveStockDocument(() => ({
    requests: [{ type: 'RETURN_SALE', productId: kopi.id, qty: 2 }],
    document: { list: 'returns', record: normalizeReturnRecord({ id: 'RTR-1' }) },
    records: {
      members: [{ ...member, points: 7 }],
      kasbonPayments: [normalizeKasbonPaymentRecord({ id: 'PAY-1', amount: 10_000 }, kopi.storeId)],
    },
  }))

it('saves a document with all that belongs to it, shows it and sends its movements', async () => {
  await testShop({ members: [member] })
  const push = vi.fn()
  vi.stubGlobal('syncStockMutationToCloud', push)
  expect(await takeBackGoods()).toMatchObject({ success: true, mutations: [{ qty: 2 }], products: [{ stock: 14 }] })
  // The push gets the product as it is after the write, with 12 + 2 = 14. `sendMovements` reaches
  // the push before its first wait, so the call shows here although the save doesn't wait for the
  // sending.
  expect(push).toHaveBeenCalledExactlyOnceWith(pos.mutations[0], expect.objectContaining({ stock: 14 }))
  const whole = {
    returns: [{ id: 'RTR-1' }],
    members: [{ points: 7 }],
    kasbonPayments: [{ id: 'PAY-1' }],
    mutations: [{ type: 'RETURN_SALE' }],
  }
  expect(pos).toMatchObject({ ...whole, _membersDirty: true })
  for (const list of ['returns', 'members', 'kasbonPayments', 'mutations'] as const) {
    expect(await stored(list)).toMatchObject(whole[list])
  }
  expect(stockOf(await stored('products'), kopi)).toBe(14)
})

it('leaves no trace of a document whose write fails, whatever is saved meanwhile', async () => {
  await testShop({ members: [member] })
  vi.spyOn(console, 'error').mockReturnValue()
  const push = vi.fn()
  vi.stubGlobal('syncStockMutationToCloud', push)
  failNextWrite('kasbonPayments')
  // Not awaited yet: the save of the movements below has to start while the document is still
  // under way, and must not carry its movement to the disk.
  const saving = takeBackGoods()
  await pos.saveMutations()
  expect(await saving).toMatchObject({ success: false, alreadySaved: false })
  const untouched = { returns: [], mutations: [], members: [member], products: expect.arrayContaining([kopi]) }
  expect(pos).toMatchObject(untouched)
  expect((await reloadShop()).pos).toMatchObject(untouched)
  expect(push).not.toHaveBeenCalled()
})

// In the second case each request is checked against what the one before it leaves: 12 - 7 = 5,
// too few for the 6 that follow. The refusal covers the first request too, so the stock still
// reads 12.
it.each<[StockMutationRequest[], string]>([
  [[{ qty: 1 }, { productId: 'PRD-9', qty: 1 }], 'Produk "PRD-9" tidak ditemukan.'],
  [[{ qty: 7 }, { qty: 6 }], 'Stok "Kopi A" tidak mencukupi (tersedia: 5, diminta: 6).'],
])('refuses %o', async (requests, error) => {
  await testShop()
  expect(await writeOff(...requests)).toEqual({ success: false, error, alreadySaved: false })
  expect([await stored('wasteRecords'), await stored('mutations'), stockOf(pos.products, kopi)]).toEqual([[], [], 12])
})

// The stored 3 counts, not the 12 on the page. Taking 4 gives -1 where negative stock is allowed,
// while an adjustment by -4 stops at 0. A counted `newPhysicalStock` of 7 becomes the stock,
// whatever the quantity says.
it.each<[StockMutationRequest, number]>([
  [{ qty: 1 }, 2],
  [{ qty: 4, allowNegative: true }, -1],
  [{ type: 'ADJUST', qty: -4 }, 0],
  [{ type: 'SO_MINUS', qty: 5, newPhysicalStock: 7 }, 7],
])('applies %o to the 3 that another tab has left', async (request, stock) => {
  const { posDB } = await testShop()
  await posDB.put('products', { ...kopi, stock: 3, name: 'Kopi B' })
  await writeOff(request)
  expect(await posDB.get('products', kopi.id)).toMatchObject({ stock, name: 'Kopi B' })
  expect(stockOf(pos.products, kopi)).toBe(stock)
})

it('builds a document after the sales before it, and passes on its refusal', async () => {
  await testShop()
  const items = [{ productId: gula.id, price: 15_000, qty: 1 }]
  const selling = transactionRepository.processTransaction({ id: 'TRX-1', items })
  // The sale was started first, so `build` runs after it and reads the sugar as the sale has left
  // it, at 0. Reading the stock outside `build` would give the count from before the sale.
  const saving = saveStockDocument(() => ({ error: `Sisa ${stockOf(pos.products, gula)}` }))
  expect(await Promise.all([selling, saving])).toMatchObject([{ success: true }, { success: false, error: 'Sisa 0' }])
})

it('saves a document once, and its void once, though this page knows of neither', async () => {
  const receipt = normalizeLpbRecord({ id: 'INV-1' }, kopi.storeId)
  const voided = { ...receipt, note: '[DIBATALKAN] Oleh Budi' }
  const repack = normalizeRepackRecord({ id: 'RPK-1' })
  const { posDB } = await testShop({ lpbRecords: [receipt] })
  const requests = [{ productId: kopi.id, qty: -5 }]
  // The open receipt is stored under the same id, so without `isSaved` even the first void would
  // be refused as a repetition. `isCancelledRecord` tells the two states apart: the first void
  // passes and takes the stock from 12 to 7, the second finds the voided copy and moves nothing.
  const voidReceipt = () =>
    saveStockDocument(() => ({
      requests,
      document: { list: 'lpbRecords', record: voided, isSaved: isCancelledRecord },
    }))
  // Goes into the store only, so the check inside the transaction has to find it; the lists of the
  // page can't.
  await posDB.put('repack_logs', repack)
  expect([
    await saveStockDocument(() => ({ requests, document: { list: 'repackLogs', record: repack } })),
    await voidReceipt(),
    await voidReceipt(),
  ]).toMatchObject([{ alreadySaved: true }, { success: true }, { success: false, alreadySaved: true }])
  expect(pos.lpbRecords).toEqual([voided])
  expect(stockOf(await stored('products'), kopi)).toBe(7)
})

it('stores a product of an older version under its new id only', async () => {
  await testShop({ products: [] })
  await pos.saveRecords({ products: [product('TEH', { id: 'PRD-7', stock: 4 })] })
  // Both requests use the old id and must reach the same renamed record: 4 - 1 - 1 = 2. The reload
  // would show a second product if the old id were still stored.
  await writeOff({ productId: 'PRD-7', qty: 1 }, { productId: 'PRD-7', qty: 1 })
  expect((await reloadShop()).pos.products).toMatchObject([{ id: `PRD-${kopi.storeId}-7`, stock: 2 }])
})

it('imports products with their stock in one transaction and one push', async () => {
  await testShop()
  const push = vi.fn()
  vi.stubGlobal('syncProductsStockToCloud', push)
  vi.stubGlobal('syncStockMutationToCloud', vi.fn())
  // Set up after `testShop`, so the transactions of the setup don't count.
  const transaction = vi.spyOn(IDBDatabase.prototype, 'transaction')
  await saveStockDocument(({ upsert }) => {
    // The 0 in the fields is ignored and the request adds 3, so the stock ends at 12 + 3 = 15.
    // `dusQty` is set on the answer and is saved along with it.
    upsert({ id: kopi.id, price: 6000, stock: 0 }).dusQty = 24
    const created = Array.from({ length: 1000 }, (_, row) => upsert({ name: `Teh ${row}` }))
    // Names a product that exists only in the draft of this save, so `upsert` has to find it there
    // and not create another.
    upsert({ id: created[999]?.id ?? '', price: 700 })
    return { requests: [kopi, ...created].map(({ id }) => ({ type: 'IN', productId: id, qty: 3 })) }
  })
  expect([transaction.mock.calls.length, push.mock.calls.length]).toEqual([1, 1])
  expect(pos.products[0]).toMatchObject({ name: 'Teh 999', price: 700, stock: 3 })
  const products = await stored('products')
  expect([products.length, (await stored('mutations')).length]).toEqual([1003, 1001])
  expect(products.find(({ id }) => id === kopi.id)).toMatchObject({ price: 6000, stock: 15, dusQty: 24 })
})

it('stores none of thousands of products when the last of them is refused', async () => {
  await testShop({ products: [kopi] })
  // Taken before the spy replaces it, or the replacement would call itself.
  const { put } = IDBObjectStore.prototype
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, record) {
    if (record.name === 'Barang 2499') throw new DOMException('The quota has been exceeded.', 'QuotaExceededError')
    return put.call(this, record)
  })
  const create = (count: number) =>
    saveStockDocument(({ upsert }) => {
      for (let number = 0; number < count; number++) upsert({ name: `Barang ${number}` })
      return {}
    })
  const outcome = async ({ success }: { success: boolean }) => [success, (await stored('products')).length]
  // Of 2500 products the last is `Barang 2499`, whose `put` throws, so only `kopi` is stored. The
  // next run ends at `Barang 2498` and leaves 1 + 2499 = 2500.
  expect(await outcome(await create(2500))).toEqual([false, 1])
  expect(await outcome(await create(2499))).toEqual([true, 2500])
})

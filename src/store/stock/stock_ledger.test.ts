/*
 * Runs stock movements against a fresh state for each test and checks the movement that is booked,
 * the product it leaves behind, and whether saving and sending follow. The clock stands still and
 * two products are listed beforehand, so ids, dates and stock can be compared exactly. A table
 * covers how type, sign and cost are read from a request; the later tests stub globals to watch
 * what goes out, and these are removed again after each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { normalizeProductRecord, type ProductRecord } from '../../domain/index.js'
import { POSStore } from '../state/pos_state.js'
import type { StockMutationRequest } from './move_stock.js'
import { applyStockMutationBatch, applyStockMutations, StockLedgerService } from './stock_ledger.js'

let pos: POSStore

beforeEach(() => {
  // Five past midnight at +07:00 is still 17:05:09 of the day before in UTC. A movement dated by
  // UTC would read 2026-03-01 and fail the comparison below.
  vi.useFakeTimers({ now: new Date('2026-03-02T00:05:09+07:00') })
  pos = new POSStore()
  pos.settings = { storeId: 'TOKO1', cashierName: 'Ani' }
  pos.products = [
    normalizeProductRecord({ id: 'PRD-1', barcode: '899', name: 'Kopi', costPrice: 1000, price: 1500, stock: 2 }),
    normalizeProductRecord({ id: 'PRD-2', barcode: '777', name: 'Gula', price: 5000, stock: 10 }),
  ]
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const KOPI = { productId: 'PRD-1' }
const GULA = { productId: 'PRD-2' }

// Each row holds a request, the movement expected and the product fields expected. Kopi starts at
// 2, so damage of 3 is booked as -3 while stock stops at 0, or reaches -1 with allowNegative. The
// type outranks the sign: IN with -5 adds 5 and gives 7. A counted newPhysicalStock of 7 wins over
// 2 - 3. Gula has no cost, so its damage is valued at its price of 5000, but a sale keeps cost 0.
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
])('books %o', (request, mutation, product) => {
  const result = applyStockMutations(pos, [request])
  expect(result.mutations).toMatchObject([mutation])
  expect(result.products).toMatchObject([{ ...product, synced: false }])
  // For an array, toContain compares by identity, so the returned product has to be the listed
  // object and not an equal copy.
  expect(pos.products).toContain(result.products[0])
})

it('writes who moved what, when and why, the last one first', () => {
  applyStockMutations(pos, [
    { barcode: '899', qty: 1, reason: 'Salah hitung', invoiceNo: '' },
    { id: 'SO-7', productId: 'PRD-9', productName: 'Teh', type: 'SO_PLUS', qty: 2, totalCostDiff: 0 },
  ])
  // The second request stands in front. Its zero totalCostDiff survives, whereas the empty
  // invoiceNo of the first leaves no value behind. The first had no type and becomes ADJUST.
  expect(pos.mutations).toEqual([
    expect.objectContaining({ id: 'SO-TOKO1-7', productId: 'PRD-9', productName: 'Teh', totalCostDiff: 0 }),
    {
      id: `MUT-TOKO1-${Date.now()}-0`,
      storeId: 'TOKO1',
      date: '2026-03-02',
      time: '00.05.09',
      type: 'ADJUST',
      productId: 'PRD-TOKO1-1',
      productName: 'Kopi',
      barcode: '899',
      qty: 1,
      costPrice: 1000,
      sellPrice: 1500,
      note: 'Salah hitung',
      reason: 'Salah hitung',
      operator: 'Ani',
      timestamp: '2026-03-01T17:05:09.000Z',
      createdAt: '2026-03-01T17:05:09.000Z',
      synced: false,
    },
  ])
})

it('moves a product twice that is named twice, though its id changes on the way', () => {
  // The first movement turns PRD-2 into PRD-TOKO1-2, yet the second request still says PRD-2 and
  // must find it: 10 - 4 - 5 = 1.
  const { products } = applyStockMutations(pos, [
    { ...GULA, type: 'OUT', qty: 4 },
    { ...GULA, type: 'OUT', qty: 5 },
  ])
  expect(products).toMatchObject([{ id: 'PRD-TOKO1-2', stock: 1 }])
})

describe('afterwards', () => {
  const saveProducts = () => vi.spyOn(pos, 'saveProducts')
  const stubGlobals = () => {
    const stubs = {
      syncStockMutationToCloud: vi.fn(),
      syncProductsStockToCloud: vi.fn(),
      triggerBackgroundSync: vi.fn(),
    }
    for (const [name, stub] of Object.entries(stubs)) vi.stubGlobal(name, stub)
    return stubs
  }

  it('saves once and sends each movement with its product', () => {
    const saved = saveProducts()
    const { syncStockMutationToCloud, syncProductsStockToCloud } = stubGlobals()
    // PRD-9 isn't listed, so its movement goes out with undefined in place of a product.
    const { mutations, products } = applyStockMutations(pos, [{ ...GULA, qty: 1 }, { productId: 'PRD-9' }])
    expect(saved).toHaveBeenCalledOnce()
    expect(syncStockMutationToCloud.mock.calls).toEqual([
      [mutations[0], products[0]],
      [mutations[1], undefined],
    ])
    expect(syncProductsStockToCloud).not.toHaveBeenCalled()
  })

  it('saves an import once and leaves the sending to one sync', () => {
    const saved = saveProducts()
    const { syncStockMutationToCloud, triggerBackgroundSync } = stubGlobals()
    applyStockMutationBatch(pos, [KOPI, GULA])
    expect([saved, syncStockMutationToCloud, triggerBackgroundSync].map((fn) => fn.mock.calls.length)).toEqual([
      1, 0, 1,
    ])
  })

  it('neither saves nor sends what a document does itself', () => {
    const saved = saveProducts()
    const { syncStockMutationToCloud } = stubGlobals()
    applyStockMutations(pos, [GULA], { skipLocalPersistence: true, skipCloudSync: true })
    expect([saved, syncStockMutationToCloud].map((fn) => fn.mock.calls.length)).toEqual([0, 0])
  })

  it('answers for the records that the list holds after the save', () => {
    vi.stubGlobal('inventoryStore', {
      setProducts: (products: ProductRecord[]) => {
        pos.products = products.map((product) => ({ ...product }))
      },
    })
    // The stubbed setProducts swaps the list for copies, so a result gathered before the save
    // would hold objects that are no longer listed.
    const { products } = applyStockMutations(pos, [GULA])
    expect(pos.products).toContain(products[0])
  })
})

it('does nothing on a page without a state', () => {
  const service = StockLedgerService.getInstance()
  expect(service.applyStockMutations(GULA)).toEqual({ mutations: [], products: [] })
  expect(service.upsertProduct({ name: 'Teh' })).toBeUndefined()
  expect(service.normalizeLogisticsCatalogAndLpb()).toBe(false)
})

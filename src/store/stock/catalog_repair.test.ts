/*
 * Runs the catalogue repair on a real POSStore whose settings hold just a store id. Products,
 * receipts, mutations and sales are put straight into the store, and the products are compared
 * after the call. One test starts from an empty catalogue, the other from listed products.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import {
  normalizeLpbRecord,
  normalizeProductRecord,
  normalizeStockMutationRecord,
  normalizeTransactionRecord,
  type PlainRecord,
} from '../../domain/index.js'
import { POSStore } from '../state/pos_state.js'
import { normalizeLogisticsCatalogAndLpb } from './catalog_repair.js'

let pos: POSStore

beforeEach(() => {
  pos = new POSStore()
  pos.settings = { storeId: 'TOKO1' }
})

const product = (id: string, changes: PlainRecord = {}) => normalizeProductRecord({ id, storeId: 'TOKO1', ...changes })
const mutation = (changes: PlainRecord) => normalizeStockMutationRecord({ id: 'MUT-1', storeId: 'TOKO1', ...changes })

it('adds the products that only receipts and mutations know, with their stock', () => {
  const saveProducts = vi.spyOn(pos, 'saveProducts')
  pos.mutations = [mutation({ type: 'IN_SUPPLIER', barcode: '899', productName: 'Kopi', qty: 10, costPrice: 500 })]
  pos.lpbRecords = [
    normalizeLpbRecord({
      id: 'LPB-1',
      items: [{ productId: 'PRD-7', name: 'Gula', qty: 3, costPrice: 900, price: 1200 }],
    }),
  ]
  pos.transactions = [
    normalizeTransactionRecord({ id: 'TRX-1', items: [{ id: 'X', barcode: '899', name: 'Kopi', qty: 4 }] }),
  ]
  expect(normalizeLogisticsCatalogAndLpb(pos)).toBe(true)
  // Gula stands first since receipt lines are read before mutations. Kopi comes without a selling
  // price, so its cost of 500 serves as one, and 10 received less 4 sold leave 6.
  expect(pos.products).toMatchObject([
    { id: 'PRD-TOKO1-7', name: 'Gula', price: 1200, costPrice: 900, stock: 3 },
    { barcode: '899', category: 'Makanan Ringan & Biskuit', unit: 'Bks', price: 500, stock: 6 },
  ])
  // By now both products have prices and stock, so a second run finds nothing to change or save.
  expect(normalizeLogisticsCatalogAndLpb(pos)).toBe(false)
  expect(saveProducts).toHaveBeenCalledOnce()
})

it('counts the stock of an active product that has none', () => {
  pos.products = [
    product('PRD-TOKO1-1', { barcode: '899', isActive: false }),
    product('PRD-TOKO1-2', { barcode: '899' }),
    product('PRD-TOKO1-3', { stock: 7 }),
  ]
  const moves = (productId: string) => [
    mutation({ productId, barcode: '899', type: 'IN_SUPPLIER', qty: 10 }),
    mutation({ productId, barcode: '899', type: 'OUT_SALE', qty: -4 }),
  ]
  pos.mutations = ['PRD-TOKO1-1', 'PRD-TOKO1-2', 'PRD-TOKO1-3'].flatMap(moves)
  normalizeLogisticsCatalogAndLpb(pos)
  // The inactive product stays at 0, the second gets 10 - 4 = 6, and the third keeps its 7 because
  // it isn't at 0.
  expect(pos.products.map(({ stock }) => stock)).toEqual([0, 6, 7])
})

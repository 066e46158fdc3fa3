/*
 * Checks that the movement of a delivery stays when its document is stored and goes when it isn't.
 * The caller's `save` stands between the change in `pos` and the saving of the lists, and its
 * answer decides which of the two happens.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { normalizeProductRecord, normalizeStockMutationRecord } from '../../domain/index.js'
import { POSStore } from '../state/pos_state.js'
import { saveStockDocument } from './stock_document.js'

const DELIVERY = [{ type: 'IN_SUPPLIER', productId: 'PRD-TOKO1-1', qty: 5, costPrice: 1200 }]

let pos: POSStore

beforeEach(() => {
  pos = new POSStore()
  pos.settings = { storeId: 'TOKO1' }
  pos.products = [normalizeProductRecord({ id: 'PRD-TOKO1-1', storeId: 'TOKO1', costPrice: 1000, stock: 10 })]
  pos.mutations = [normalizeStockMutationRecord({ id: 'MUT-0' })]
})

it('keeps the movement when the document is stored, and saves the lists then', async () => {
  const saveProducts = vi.spyOn(pos, 'saveProducts')
  const save = vi.fn(async () => {
    // A list that was saved before the document could leave a movement on the disk whose document
    // is then refused.
    expect(saveProducts).not.toHaveBeenCalled()
    return true
  })
  const result = await saveStockDocument(pos, DELIVERY, {}, save)
  expect(save).toHaveBeenCalledExactlyOnceWith(pos.products, [pos.mutations[0]])
  expect(result).toEqual({ success: true, products: pos.products, mutations: [pos.mutations[0]] })
  expect(pos.products).toMatchObject([{ stock: 15, costPrice: 1200 }])
  expect(saveProducts).toHaveBeenCalledOnce()
})

// A document that was stored before counts as a success, and still the new movement is taken back,
// or the delivery would be counted twice.
it.each([
  ['is refused', async () => false, { success: false }],
  ['breaks', () => Promise.reject(new Error('Disk penuh')), { success: false, error: 'Disk penuh' }],
  ['was stored before', async () => ({ success: true, alreadySaved: true }), { success: true, alreadySaved: true }],
])('takes back only its own change when the document %s', async (_, answer, result) => {
  vi.spyOn(console, 'error').mockReturnValue()
  const before = { ...pos.products[0] }
  const sale = normalizeStockMutationRecord({ id: 'MUT-SALE', type: 'OUT_SALE', qty: -2 })
  const save = () => {
    // Meanwhile a sale replaces the record and the list.
    pos.products = pos.products.map((product) => ({ ...product, stock: product.stock - 2 }))
    pos.mutations = [sale, ...pos.mutations]
    return answer()
  }
  expect(await saveStockDocument(pos, DELIVERY, {}, save)).toEqual({ ...result, products: [], mutations: [] })
  // Putting the old list back would lose the sale. Only the 5 of the delivery go again, so 10 - 2
  // = 8 remain, and the cost price is 1000 as before.
  expect(pos.products).toEqual([{ ...before, stock: 8, synced: false }])
  expect(pos.mutations.map(({ id }) => id)).toEqual(['MUT-SALE', 'MUT-0'])
})

/*
 * Checks the repair of ids, stores and goods receipts on a bare POSStore that holds only the lists
 * a test gives it. Several tests run the repair twice or compare its answer, because it must
 * report a change only when it made one. The builders pass partial records through the
 * normalisers, so each test names just the fields that matter to it.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import {
  normalizeLpbRecord,
  normalizeProductRecord,
  normalizeStockMutationRecord,
  type PlainRecord,
} from '../../../domain/index.js'
import { POSStore } from '../pos_state.js'
import { repairIdsAndReceipts } from './receipt_repair.js'

let pos: POSStore

beforeEach(() => {
  pos = new POSStore()
  // The repair is mostly called without a store id, so new ids are built with this one.
  pos.settings = { storeId: 'TOKO1' }
})

const product = (id: string, changes: PlainRecord = {}) => normalizeProductRecord({ id, ...changes })
const receipt = (changes: PlainRecord) => normalizeLpbRecord({ id: 'LPB-1', ...changes })
const mutation = (changes: PlainRecord) => normalizeStockMutationRecord({ id: 'MUT-1', ...changes })

it('moves ids and what refers to them to the store, once', () => {
  pos.products = [product('PRD-0001', { storeId: 'STR-001', synced: true }), product('FMCG-7')]
  // FMCG-7 lacks the PRD- prefix, so this movement can follow its product only through the map of
  // moved ids.
  pos.mutations = [mutation({ productId: 'PRD-0001' }), mutation({ productId: 'FMCG-7' })]
  pos.lpbRecords = [receipt({ items: [{ productId: 'PRD-0001', qty: 1, costPrice: 500 }] })]
  expect(repairIdsAndReceipts(pos)).toBe(true)
  expect(pos.products).toMatchObject([
    { id: 'PRD-TOKO1-0001', storeId: 'TOKO1', synced: false },
    { id: 'PRD-TOKO1-FMCG-7', storeId: 'TOKO1' },
  ])
  expect(pos.mutations).toMatchObject([
    { productId: 'PRD-TOKO1-0001', storeId: 'TOKO1' },
    { productId: 'PRD-TOKO1-FMCG-7' },
  ])
  expect(pos.lpbRecords).toMatchObject([{ storeId: 'TOKO1', items: [{ productId: 'PRD-TOKO1-0001' }] }])
  // The ids now contain TOKO1, which is what stops a second prefix.
  expect(repairIdsAndReceipts(pos)).toBe(false)
})

it('retires a product whose new id is taken', () => {
  pos.products = [product('PRD-0001'), product('PRD-TOKO1-0001')]
  pos.mutations = [mutation({ productId: 'PRD-0001' })]
  repairIdsAndReceipts(pos)
  expect(pos.products).toMatchObject([
    { id: 'PRD-0001', isActive: false },
    { id: 'PRD-TOKO1-0001', isActive: true },
  ])
  expect(pos.mutations).toMatchObject([{ productId: 'PRD-TOKO1-0001' }])
  // The old product keeps its id, but it is inactive already, so nothing is left to change.
  expect(repairIdsAndReceipts(pos)).toBe(false)
})

describe('a goods receipt', () => {
  it('gets the cost that its product has, and totals to match', () => {
    pos.products = [product('PRD-TOKO1-1', { costPrice: 1500 })]
    // The line has no cost and both totals are wrong: 4 pieces at 1500 make 6000.
    pos.lpbRecords = [receipt({ items: [{ productId: 'PRD-TOKO1-1', qty: 4 }], totalQty: 1, totalValue: 1 })]
    repairIdsAndReceipts(pos)
    expect(pos.lpbRecords).toMatchObject([
      { totalItems: 1, totalQty: 4, totalValue: 6000, items: [{ costPrice: 1500, subtotal: 6000 }] },
    ])
  })

  it('gets lost lines back from its mutations', () => {
    const delivered = { type: 'IN_SUPPLIER', productName: 'Kopi', qty: 3, costPrice: 500 }
    // The first movement matches by the invoice number in its note and the second by lpbId. The
    // third names another invoice and the fourth is no delivery, so two lines of 3 x 500 remain,
    // 3000 in all.
    pos.mutations = [
      mutation({ ...delivered, note: 'LPB INV-7 | Distributor' }),
      mutation({ ...delivered, lpbId: 'LPB-1' }),
      mutation({ ...delivered, note: 'LPB INV-8' }),
      mutation({ ...delivered, type: 'ADJUST', lpbId: 'LPB-1' }),
    ]
    pos.lpbRecords = [receipt({ invoiceNo: 'INV-7' })]
    repairIdsAndReceipts(pos)
    expect(pos.lpbRecords).toMatchObject([{ totalItems: 2, totalValue: 3000, items: [{ name: 'Kopi' }, { qty: 3 }] }])
  })

  it('has its lines as a list again', () => {
    const stored = receipt({ storeId: 'TOKO1' })
    // Set after normalising, and through Reflect because the type allows only a list.
    Reflect.set(stored, 'items', '[{"name":"Kopi","qty":2,"costPrice":500}]')
    pos.lpbRecords = [stored]
    expect(repairIdsAndReceipts(pos)).toBe(true)
    expect(stored.items).toMatchObject([{ name: 'Kopi', qty: 2, subtotal: 1000 }])
  })
})

it('leaves sold-out and removed goods alone', () => {
  pos.products = [product('PRD-TOKO1-1', { stock: 0 })]
  // One product is sold out and the other no longer exists; a receipt for 10 of each must neither
  // refill the first nor recreate the second.
  const items = ['PRD-TOKO1-1', 'PRD-TOKO1-2'].map((productId) => ({ productId, qty: 10, costPrice: 500 }))
  pos.lpbRecords = [receipt({ items })]
  repairIdsAndReceipts(pos)
  expect(pos.products).toMatchObject([{ id: 'PRD-TOKO1-1', stock: 0 }])
  expect(pos.products).toHaveLength(1)
})

it('changes nothing without a real store', () => {
  pos.products = [product('PRD-0001')]
  // Refused before the first pass, so even the empty storeId stays.
  expect(repairIdsAndReceipts(pos, 'STR-GUEST')).toBe(false)
  expect(pos.products).toMatchObject([{ id: 'PRD-0001', storeId: '' }])
})

/*
 * Checks how a sale is planned against stored data, without a database. The `plan` helper builds
 * the sale through the same model and normaliser that the comparison with a stored sale uses, then
 * hands its stock lines to `planSale`. By default nothing of the sale is stored, so a test passes
 * a stored sale or mutation ids only to reach the path of a repeated save.
 */
import { expect, it } from 'vitest'
import {
  normalizeProductRecord,
  normalizeTransactionRecord,
  type ProductRecord,
  TransactionModel,
} from '../../../domain/index.js'
import { matchesTransaction, planSale, type StoredSale, stockLinesOf } from './sale_stock.js'

const SALE = {
  id: 'TRX-K1-20260705-1234',
  storeId: 'TOKO1',
  date: '2026-07-05',
  time: '10:00',
  createdAt: '2026-07-05T03:00:00.000Z',
  cashier: 'Sari',
}

/**
 * Name and cost price differ from those of the `kopi` line, so the expected mutation shows that
 * the product's values win over the line's.
 */
const KOPI = { ...normalizeProductRecord({ id: 'KOPI', name: 'Kopi A', barcode: '899', costPrice: 3500 }), stock: 12 }

function plan(items: object[], products: ProductRecord[], stored: Partial<StoredSale> = {}) {
  const model = new TransactionModel({ ...SALE, items })
  return planSale(normalizeTransactionRecord(model.toJSON()), stockLinesOf(model), {
    sale: undefined,
    products: new Map(products.map((product) => [product.id, product])),
    mutations: new Set(),
    ...stored,
  })
}

const kopi = (qty: number) => ({ productId: 'KOPI', name: 'Kopi', price: 5000, costPrice: 3000, qty })

// The quantities add up to 7 + 5 = 12, exactly the stock, which leaves 0. The service has no
// product and gets no mutation, yet it keeps its position, so the second coffee line has index 2
// in its id.
it('takes all lines of a product from its stock, and notes each line', () => {
  const result = plan([kopi(7), { name: 'Jasa', price: 2000 }, kopi(5)], [KOPI])
  expect(result).toMatchObject({
    success: true,
    alreadySaved: false,
    updatedProducts: [{ ...KOPI, stock: 0, updatedAt: expect.stringContaining('T') }],
    createdMutations: [{ qty: -7 }, { qty: -5 }],
  })
  expect(result.createdMutations[1]).toEqual({
    id: 'MUT-TRX-K1-20260705-1234-OUT_SALE-KOPI-2',
    storeId: 'TOKO1',
    type: 'OUT_SALE',
    productId: 'KOPI',
    productName: 'Kopi A',
    barcode: '899',
    qty: -5,
    costPrice: 3500,
    sellPrice: 5000,
    date: '2026-07-05',
    time: '10:00',
    note: 'Penjualan POS TRX-K1-20260705-1234',
    reason: 'Penjualan POS TRX-K1-20260705-1234',
    operator: 'Sari',
    timestamp: '2026-07-05T03:00:00.000Z',
    createdAt: '2026-07-05T03:00:00.000Z',
    synced: false,
  })
})

it.each([
  ['one more than there is', 12, 'Stok "Kopi A" tidak mencukupi (tersedia: 12, diminta: 13).'],
  ['a product that is sold out', 0, 'Stok "Kopi A" tidak mencukupi (tersedia: 0, diminta: 13).'],
])('refuses %s', (_, stock, error) => {
  // Neither line alone exceeds 12; only their sum of 13 does, so quantities must be added up per
  // product before the check.
  expect(plan([kopi(8), kopi(5)], [{ ...KOPI, stock }])).toEqual({
    success: false,
    error,
    updatedProducts: [],
    createdMutations: [],
  })
})

it('sells what has no counted stock', () => {
  // `Object.assign` gets a text past the type of `stock`. A text is not a finite number, so the
  // product is neither checked nor updated.
  const uncounted: ProductRecord = Object.assign({ ...KOPI }, { stock: '5' })
  const unknown = { productId: 'PRD A/1', name: 'Gula', barcode: '777', price: 15_000, costPrice: 12_000 }
  expect(plan([kopi(8), unknown], [uncounted])).toMatchObject({
    success: true,
    updatedProducts: [],
    createdMutations: [
      { productId: 'KOPI', qty: -8 },
      { id: `MUT-${SALE.id}-OUT_SALE-PRD%20A%2F1-1`, productName: 'Gula', barcode: '777', costPrice: 12_000 },
    ],
  })
})

it('adds only the missing mutations of a sale that is stored', () => {
  const sale = normalizeTransactionRecord(new TransactionModel({ ...SALE, items: [kopi(1), kopi(2)] }).toJSON())
  const mutations = new Set([`MUT-${SALE.id}-OUT_SALE-KOPI-0`])
  expect(plan([kopi(1), kopi(2)], [KOPI], { sale, mutations })).toMatchObject({
    success: true,
    alreadySaved: true,
    updatedProducts: [],
    createdMutations: [{ qty: -2 }],
  })
  expect(plan([kopi(1), kopi(3)], [KOPI], { sale })).toMatchObject({
    success: false,
    error: `ID transaksi ${SALE.id} sudah digunakan untuk data berbeda.`,
  })
})

// Sync state, shift, date and time are left out of the comparison, but `createdAt` counts, even by
// one second.
it.each([
  [{ synced: true, klerked: true, klerkId: 'KLR-1' }, true],
  [{ cashierNik: '1001', totalCost: 3000, discountLabel: 'Promo' }, true],
  [{ date: '2026-07-06', time: '10:01' }, true],
  [{ grandTotal: 4000 }, false],
  [{ createdAt: '2026-07-05T03:00:01.000Z' }, false],
])('a stored sale with %o is the same sale: %s', (changes, expected) => {
  const sale = normalizeTransactionRecord({ ...SALE, items: [kopi(1)] })
  expect(matchesTransaction({ ...sale, ...changes }, sale)).toBe(expected)
})

/*
 * Puts one small catalogue behind costOfLines and walks a line's cost down its fallbacks, from the
 * cost the line recorded itself to 0 for goods that can't be found.
 */
import { expect, test } from 'vitest'
import { catalogCosts, costOfLines } from './line_cost.js'

/**
 * Two products share barcode 8991, so a match by barcode has to give 1_000, the cost of the first.
 */
const costs = catalogCosts([
  { id: 'GULA', barcode: '', costPrice: 14_000 },
  { id: 'KOPI', barcode: '8991', costPrice: 1_000 },
  { id: 'KOPI-BARU', barcode: '8991', costPrice: 1_200 },
])

test.each([
  ['its own cost', { productId: 'KOPI', costPrice: 900 }, 1_800],
  ["its product's, when it recorded none", { productId: 'KOPI-BARU', barcode: '8991', costPrice: 0 }, 2_400],
  ['that of the product with its id', { productId: '', id: 'GULA' }, 28_000],
  ['that of the first product with its barcode', { productId: 'HILANG', barcode: '8991' }, 2_000],
  ['nothing, when only an empty barcode would match', { productId: 'HILANG', barcode: '' }, 0],
])('a line of two costs %s', (_, line, cost) => {
  expect(costOfLines([{ ...line, qty: 2 }], costs)).toBe(cost)
})

test("a damaged line doesn't spoil the sum", () => {
  // 500 × NaN has to count as 0, which leaves 3 × 500.
  expect(
    costOfLines([
      { costPrice: 500, qty: Number.NaN },
      { costPrice: 500, qty: 3 },
    ]),
  ).toBe(1_500)
})

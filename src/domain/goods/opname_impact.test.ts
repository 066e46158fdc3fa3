/*
 * Feeds normalized stock movements to the opname calculation and checks how surplus, loss and
 * profit come out. A row lists just the figures that matter to it; the others go unchecked.
 */
import { expect, it } from 'vitest'
import type { PlainRecord } from '../base/plain_record.js'
import { computeStockOpnameFinancialImpact, isStockOpnameMutation } from './opname_impact.js'
import { normalizeStockMutationRecord } from './stock_mutation.js'

const surplus = { type: 'SO_PLUS', qty: 2, costPrice: 1000 }

// A booked adjustment replaces quantity times cost: −500 gives a loss of 500, although four pieces
// at 9000 came in. The pieces still count as 4.
it.each<[string, PlainRecord[], object]>([
  ['never raises the profit', [surplus], { surplusCost: 2000, lossCost: 0, netPcs: 2, profitImpact: 0 }],
  [
    'sets surplus and loss against each other',
    [surplus, { type: 'SO_MINUS', qty: 5, costPrice: 1000 }],
    { surplusCost: 2000, lossCost: 5000, netPcs: -3, rawNetCost: -3000, profitImpact: -3000 },
  ],
  ['values goods without a cost', [{ type: 'SO_MINUS', qty: -3 }], { lossCost: 2100, netPcs: -3 }],
  [
    'takes the value that an opname booked itself',
    [{ type: 'SO_ADJUSTMENT', qty: 4, costPrice: 9000, soData: { financialAdjustment: -500 } }],
    { surplusCost: 0, lossCost: 500, netPcs: 4 },
  ],
  [
    'leaves out corrections and sales',
    [
      { type: 'SO_MINUS', qty: 5, costPrice: 1000, note: 'Koreksi stok manual (9 → 4)' },
      { type: 'OUT_SALE', qty: -5, costPrice: 1000 },
    ],
    { lossCost: 0, netPcs: 0 },
  ],
])('%s', (_, rows, impact) => {
  // The fixed 700 serves goods without a cost: three missing pieces make 2100.
  const mutations = rows.map((row) => normalizeStockMutationRecord({ id: 'MUT-1', ...row }))
  expect(computeStockOpnameFinancialImpact(mutations, () => 700)).toMatchObject(impact)
})

it('an empty entry is no opname', () => {
  expect(isStockOpnameMutation(null)).toBe(false)
})

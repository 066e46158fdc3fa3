/*
 * Checks how the costs of a repack are worked out and how a row with snake case keys is read. The
 * rows hold only what a case is about.
 */
import { expect, test } from 'vitest'
import { normalizeRepackRecord } from './repack.js'

const bale = { source_qty: 2, source_cost_price: 90_000 }

// Two bales at 90.000 cost 180.000, which is 1800 for each of 100 pieces and 2571 for each of 70,
// rounded from 2571.4. Without pieces the unit cost is 0, and costs that the row brings along are
// kept.
test.each([
  [
    { ...bale, target_qty: 100 },
    { totalCost: 180_000, unitHpp: 1800, appliedCostPrice: 1800 },
  ],
  [{ ...bale, target_qty: 70 }, { unitHpp: 2571 }],
  [
    { ...bale, target_qty: 0 },
    { totalCost: 180_000, unitHpp: 0, appliedCostPrice: 0 },
  ],
  [
    { ...bale, target_qty: 100, unit_hpp: 1900, appliedCostPrice: 1750 },
    { unitHpp: 1900, appliedCostPrice: 1750 },
  ],
])('reckons the costs of %o', (row, costs) => {
  expect(normalizeRepackRecord(row)).toMatchObject(costs)
})

// The row has no id and no date: the id is generated with the store's id in it, and the date comes
// from created_at.
test('reads a backend row', () => {
  const row = {
    store_id: 'STR-7K2Q',
    source_id: 'P1',
    source_name: 'Gula 50 kg',
    target_id: 'P2',
    target_name: 'Gula 1 kg',
    packaging_cost: 150,
    note: 'Kemas ulang',
    created_at: '2026-07-05T03:00:00.000Z',
    cloudSynced: true,
  }
  const record = normalizeRepackRecord(row)
  expect(record).toMatchObject({
    id: expect.stringMatching(/^RPK-STR-7K2Q-K1-\d{8}-[0-9A-F]{8}$/),
    date: '2026-07-05',
    sourceProductId: 'P1',
    sourceProductName: 'Gula 50 kg',
    sourceUnit: 'Bal',
    targetProductId: 'P2',
    targetProductName: 'Gula 1 kg',
    targetUnit: 'Pcs',
    packagingCostPerPcs: 150,
    notes: 'Kemas ulang',
    cloudSynced: true,
  })
  expect(record).not.toHaveProperty('weightedHpp')
  // Reading a finished record again must change nothing, not even the generated id.
  expect(normalizeRepackRecord(record)).toEqual(record)
})

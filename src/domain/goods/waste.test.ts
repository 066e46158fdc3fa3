/*
 * Checks that a write-off row gets its loss, defaults and local time, and that rows without an id
 * receive distinct ones.
 */
import { expect, test } from 'vitest'
import { normalizeWasteRecord } from './waste.js'

test('reckons the loss and names who wrote the goods off', () => {
  const row = {
    qty: 3,
    cost_price: 4000,
    authorized_by: 'Sari',
    date: '2026-07-05',
    created_at: '2026-07-05T03:00:00.000Z',
  }
  // The loss is reckoned as 3 × 4000 = 12,000, and 03:00 UTC becomes 10:00 local time. The
  // lower-case store id comes from the argument and is upper-cased.
  expect(normalizeWasteRecord({ id: 'WST-1', ...row, cloudSynced: false }, 'str-7k2q')).toEqual({
    id: 'WST-1',
    storeId: 'STR-7K2Q',
    date: '2026-07-05',
    time: '10:00:00',
    createdAt: '2026-07-05T03:00:00.000Z',
    productId: '',
    productName: '',
    barcode: '',
    qty: 3,
    unit: 'pcs',
    costPrice: 4000,
    totalLoss: 12_000,
    reason: 'Rusak / Kadaluarsa',
    operator: 'Kasir',
    authorizedBy: 'Sari',
    synced: false,
    cloudSynced: false,
  })
  // A stored loss is kept even where it differs from quantity times cost.
  expect(normalizeWasteRecord({ ...row, total_loss: 9000 }).totalLoss).toBe(9000)
})

test('gives every write-off of a list its own id', () => {
  const ids = Array.from({ length: 50 }, () => normalizeWasteRecord({}).id)
  expect(new Set(ids).size).toBe(50)
})

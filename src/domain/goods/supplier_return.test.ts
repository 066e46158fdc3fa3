/*
 * Pins down how supplier return claims are normalised, with one product or several, and how their
 * compensation is classed and labelled. The cases lean on the edges: empty texts, negative
 * quantities, null closing ids, and stamps whose UTC day differs from the local one.
 */
import { describe, expect, test } from 'vitest'
import { describeCompensation, isMonetaryCompensation, normalizeSupplierReturnRecord } from './supplier_return.js'

describe('normalizeSupplierReturnRecord', () => {
  test('reads a claim for one product', () => {
    const claim = {
      id: 'SRT-1',
      storeId: 'STR-7K2Q',
      supplierName: '',
      productId: 'P1',
      qty: 3,
      costPrice: 4000,
      totalClaim: 12_000,
      compensationType: 'REPLACE_GOODS',
      status: 'completed',
      operatorIn: '',
      createdAt: '2026-07-05T03:00:00.000Z',
      klerkId: null,
      synced: true,
      cloudSynced: true,
    }
    // The empty supplier name gets the default, while the empty `operatorIn` disappears. `klerkId:
    // null` disappears too, since `klerk_id` is absent and the lookup ends in undefined.
    expect(normalizeSupplierReturnRecord(claim)).toEqual({
      id: 'SRT-1',
      storeId: 'STR-7K2Q',
      date: '2026-07-05',
      createdAt: '2026-07-05T03:00:00.000Z',
      supplierName: 'Distributor / Supplier',
      productId: 'P1',
      qty: 3,
      costPrice: 4000,
      totalClaim: 12_000,
      compensationType: 'REPLACE_GOODS',
      status: 'COMPLETED',
      synced: true,
      cloudSynced: true,
    })
  })

  test('reads a claim for several products', () => {
    // The second line holds only a negative quantity, to show that it becomes 0 and that missing
    // names and prices get defaults.
    const items = [{ name: 'Kopi', qty: 2, cost_price: 500, compensation_type: 'CASH_DRAWER' }, { qty: -1 }]
    const record = normalizeSupplierReturnRecord({ items })
    // The claim stays 0 although the first line is worth 2 × 500 = 1000: line subtotals are not
    // added up into the total. The compensation type is borrowed from the first line.
    expect(record).toMatchObject({ totalClaim: 0, compensationType: 'CASH_DRAWER', status: 'PENDING' })
    expect(record.items).toEqual([
      {
        productId: '',
        productName: 'Kopi',
        barcode: '',
        qty: 2,
        costPrice: 500,
        subtotal: 1000,
        compensationType: 'CASH_DRAWER',
      },
      { productId: '', productName: 'Produk', barcode: '', qty: 0, costPrice: 0, subtotal: 0 },
    ])
    expect(normalizeSupplierReturnRecord({ items: [], total_refund: 50_000 })).toMatchObject({ totalClaim: 50_000 })
    // An empty list counts as no list, which keeps single-product claims free of an `items` field.
    expect(normalizeSupplierReturnRecord({ items: [] })).not.toHaveProperty('items')
  })

  // An explicit `klerked: false` holds even beside a closing id. A null `klerk_id` survives as
  // null, distinct from a row that lacks the field, yet neither sets `klerked`.
  test.each([
    [{ klerk_id: 'KLR-1' }, true, 'KLR-1'],
    [{ klerked: false, klerkId: 'KLR-1' }, false, 'KLR-1'],
    [{ klerk_id: null }, undefined, null],
    [{}, undefined, undefined],
  ])('knows whether %o was counted at a closing', (row, klerked, klerkId) => {
    const record = normalizeSupplierReturnRecord(row)
    expect([record.klerked, record.klerkId]).toEqual([klerked, klerkId])
  })

  test('dates a claim of the small hours by the local day', () => {
    // 20:00 UTC on the 4th is 03:00 on the 5th in local time, seven hours ahead.
    const returned_at = '2026-07-04T20:00:00.000Z'
    expect(normalizeSupplierReturnRecord({ returned_at, created_at: returned_at }).date).toBe('2026-07-05')
    // A date stated in the row wins over the day worked out from the return stamp.
    expect(normalizeSupplierReturnRecord({ returned_at, date: '2026-07-01' }).date).toBe('2026-07-01')
  })
})

// Spaces and letter case are ignored, and a missing type is described as an exchange of goods.
test.each([
  [' cash_drawer ', true, 'Tunai masuk laci kasir'],
  ['CREDIT_NOTE', true, 'Potong faktur / kas Owner'],
  ['REPLACE_GOODS', false, 'Tukar barang baru'],
  [undefined, false, 'Tukar barang baru'],
])('describes the compensation %o', (type, monetary, label) => {
  expect([isMonetaryCompensation(type), describeCompensation(type)]).toEqual([monetary, label])
})

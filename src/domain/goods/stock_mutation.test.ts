/*
 * Pins down how raw stock mutation rows are normalised and which of them count as manual
 * adjustments. The first group feeds rows through `normalizeStockMutationRecord`; the table at the
 * end calls `isManualAdjustmentMutation` directly with raw, unnormalised values.
 */
import { describe, expect, test } from 'vitest'
import { isManualAdjustmentMutation, normalizeStockMutationRecord } from './stock_mutation.js'

describe('normalizeStockMutationRecord', () => {
  test('reads a backend row', () => {
    const row = {
      id: ' MUT-1 ',
      store_id: 'str-ab12',
      type: 'out_damage',
      product_id: 'P1',
      product_name: 'Kopi A',
      qty: '2.5',
      cost_price: 3500,
      total_loss: 8750,
      reason: 'Kemasan bocor',
      created_at: '2026-07-05T08:15:30.120Z',
      cloudSynced: true,
    }
    // The stamp is 08:15:30 in UTC and the expected time 15:15:30, seven hours ahead, while
    // `timestamp` and `createdAt` keep the UTC text. The row has no note, so its reason fills both
    // fields. The row's own store id wins over the argument.
    expect(normalizeStockMutationRecord(row, 'STR-OTHER')).toEqual({
      id: 'MUT-1',
      storeId: 'STR-AB12',
      date: '2026-07-05',
      time: '15:15:30',
      timestamp: '2026-07-05T08:15:30.120Z',
      type: 'OUT_DAMAGE',
      productId: 'P1',
      productName: 'Kopi A',
      barcode: '',
      qty: 2.5,
      costPrice: 3500,
      sellPrice: 0,
      note: 'Kemasan bocor',
      reason: 'Kemasan bocor',
      operator: 'Admin Toko',
      totalLoss: 8750,
      createdAt: '2026-07-05T08:15:30.120Z',
      synced: false,
      cloudSynced: true,
    })
  })

  test('keeps an opname detail only when it is an object', () => {
    expect(normalizeStockMutationRecord({ soData: '{"financialAdjustment":5}' }).soData).toEqual({
      financialAdjustment: 5,
    })
    // An array is valid JSON but not a plain object, so the field is dropped altogether.
    expect(normalizeStockMutationRecord({ soData: '[1]' })).not.toHaveProperty('soData')
  })

  test('gives every record of a list its own id', () => {
    const ids = Array.from({ length: 50 }, () => normalizeStockMutationRecord({}).id)
    // Fifty empty rows are normalised in quick succession, so a bare millisecond stamp as id would
    // be likely to repeat.
    expect(new Set(ids).size).toBe(50)
  })
})

// "Batal LPB" counts in the reason but not in the note, and a matching note does not help a type
// such as OUT_SALE.
test.each([
  [{ type: 'adjustment' }, true],
  [{ type: 'SO_MINUS', note: 'Koreksi stok manual (rusak)' }, true],
  [{ type: 'so_plus', id: 'mut-void-1' }, true],
  [{ type: 'SO_MINUS', reason: 'Batal LPB 7' }, true],
  [{ type: 'SO_MINUS', note: 'Batal LPB 7', reason: 'lain' }, false],
  [{ type: 'SO_MINUS', note: 'selisih opname' }, false],
  [{ type: 'OUT_SALE', note: 'koreksi stok manual (x)' }, false],
  [undefined, false],
])('%o is a manual adjustment: %s', (mutation, expected) => {
  expect(isManualAdjustmentMutation(mutation)).toBe(expected)
})

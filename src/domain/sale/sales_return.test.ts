/*
 * Pins down how normalizeReturnRecord reads a return from a backend row, from loose input and from
 * its own output. The first test compares a whole record; the table after it checks only the
 * fields each case names.
 */
import { expect, test } from 'vitest'
import { normalizeReturnRecord } from './sales_return.js'

test('reads a backend row', () => {
  // The items come as JSON text. The null in it vanishes, the quantity of -1 becomes 0, and the
  // refund is 3 × 2000 = 6000 because the row names no total.
  const row = {
    id: 'RET-1',
    store_id: 'STR-7K2Q',
    original_trx_id: 'TRX-1',
    date: '2026-07-05',
    time: '10:00:00',
    terminal_id: 'K2',
    refund_method: 'kasbon_credit',
    restocked: false,
    items: '[{"id":"P1","returnQty":3,"unitPrice":2000,"buyPrice":1500},{"product_id":"P2","qty":-1},null]',
    created_at: '2026-07-05T03:00:00.000Z',
    klerk_id: 'KLR-1',
    cloudSynced: true,
  }
  const record = normalizeReturnRecord(row)
  expect(record).toEqual({
    id: 'RET-1',
    storeId: 'STR-7K2Q',
    originalTrxId: 'TRX-1',
    originalInvoiceId: 'TRX-1',
    refundMethod: 'KASBON_CREDIT',
    date: '2026-07-05',
    time: '10:00:00',
    cashier: 'Kasir',
    terminal: 'K2',
    terminalSlot: 'K2',
    shift: 'Shift 1',
    reason: '',
    totalRefund: 6000,
    restocked: false,
    items: [
      {
        id: 'P1',
        productId: 'P1',
        barcode: '',
        name: 'Produk',
        unit: 'pcs',
        qty: 3,
        price: 2000,
        costPrice: 1500,
        subtotal: 6000,
      },
      { productId: 'P2', barcode: '', name: 'Produk', unit: 'pcs', qty: 0, price: 0, subtotal: 0 },
    ],
    createdAt: '2026-07-05T03:00:00.000Z',
    synced: false,
    klerkId: 'KLR-1',
    cloudSynced: true,
  })
  // Normalizing a finished record again must change nothing, or records would drift each time they
  // are read.
  expect(normalizeReturnRecord(record)).toEqual(record)
})

const items = [
  { qty: 2, price: 5000 },
  { qty: 1, price: 3000 },
]

// The lines add up to 2 × 5000 + 3000 = 13,000, which a given total overrides. An unreadable cash
// part falls back to that total, while a credit part of -5 becomes 0.
test.each([
  [{ items }, { totalRefund: 13_000, refundMethod: 'TUNAI', restocked: true }],
  [{ items, total_refund: 12_000 }, { totalRefund: 12_000 }],
  [
    { items, cashRefundAmount: 'x', kasbonCreditAmount: -5 },
    { cashRefundAmount: 13_000, kasbonCreditAmount: 0 },
  ],
  [
    { items, cashRefundAmount: 0, kasbonCreditAmount: 13_000 },
    { cashRefundAmount: 0, kasbonCreditAmount: 13_000 },
  ],
  [{ originalInvoiceId: 'TRX-9' }, { originalTrxId: 'TRX-9', originalInvoiceId: 'TRX-9' }],
])('reckons the refund of %o', (row, expected) => {
  expect(normalizeReturnRecord(row)).toMatchObject(expected)
})

/*
 * Checks with worked numbers how `refundParts` splits a refund for goods of 50,000 with 4,500 tax.
 */
import { expect, test } from 'vitest'
import { normalizeTransactionRecord } from '../../domain/index.js'
import { Fields } from '../fields.js'
import { refundParts } from './refund_parts.js'

// In the second row 50,000 + 4,500 - 39,500 leaves 15,000 off; points take 15,000 × 10,000 /
// 30,000 = 5,000 and the discount the other 10,000.
test.each([
  ['a taxed sale', {}, 55_000, { taxShare: 5000 }],
  [
    'one with a discount and points',
    { discountAmount: 20_000, pointDiscount: 10_000 },
    39_500,
    { taxShare: 4500, discountShare: 10_000, pointShare: 5000 },
  ],
  ['a sale that this till no longer has', undefined, 49_500, { taxShare: 4500, discountShare: 5000, pointShare: 0 }],
])('the refund of %s adds up on its slip', (_, sale, totalRefund, parts) => {
  const transactions = sale ? [normalizeTransactionRecord({ id: 'TRX-1', ...sale })] : []
  const retur = { originalTrxId: 'TRX-1', totalRefund, items: [{ subtotal: 50_000, tax: 4500 }] }
  expect(refundParts(new Fields(retur), { transactions })).toEqual(parts)
})

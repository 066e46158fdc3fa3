/*
 * Runs calculateReturnRefund over variations of one sale and checks both the money given back and
 * the points taken back.
 */
import { expect, test } from 'vitest'
import { calculateReturnRefund } from './refund.js'

/**
 * Half of it returns 50_000 less 5_000 of discount, and 22.5 points, rounded up to 23.
 */
const sale = {
  trxSubtotal: 100_000,
  trxDiscountAmount: 10_000,
  trxPointDiscount: 0,
  trxPayableAmount: 90_000,
  alreadyRefundedAmount: 0,
  trxEarnedPoints: 45,
}
/**
 * The 11_000 paid above the subtotal is read as added tax, so a tenth of the goods brings 1_100 of
 * it back.
 */
const taxed = { ...sale, trxDiscountAmount: 0, trxPayableAmount: 111_000 }

// With points of 10_500 on 10_000, the share is 10_000 − 10_500 + 1_100 = 600. Without a subtotal
// no share can be formed, and the amount paid is the limit.
test.each([
  ['half of the sale', 50_000, sale, 45_000, 23],
  ['no more than is left', 50_000, { ...sale, alreadyRefundedAmount: 60_000 }, 30_000, 23],
  ['points count as a discount', 50_000, { ...sale, trxPointDiscount: 20_000, trxPayableAmount: 70_000 }, 35_000, 23],
  ['a sale that does not say what was paid', 100_000, { ...sale, trxPayableAmount: null }, 90_000, 45],
  ['all of a sale with tax on top', 100_000, taxed, 111_000, 45],
  ['a tenth of a sale with tax on top', 10_000, taxed, 11_100, 5],
  [
    'a sale whose points paid more than the price before tax',
    10_000,
    { ...taxed, trxSubtotal: 10_000, trxPointDiscount: 10_500, trxPayableAmount: 600 },
    600,
    45,
  ],
  ['a sale without subtotal', 50_000, { ...sale, trxSubtotal: 0, trxPayableAmount: 40_000 }, 40_000, 0],
  ['nothing returned', 0, sale, 0, 0],
])('%s', (_, returnedItemsGross, figures, netRefund, pointsToReverse) => {
  expect(calculateReturnRefund({ ...figures, returnedItemsGross })).toEqual({
    grossRefund: returnedItemsGross,
    netRefund,
    pointsToReverse,
  })
})

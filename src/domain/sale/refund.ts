import { toPositiveAmount } from '../base/fields.js'
import type { TransactionRecord } from './transaction_record.js'

export interface ReturnRefundInput {
  /** The returned lines at their sale prices. */
  returnedItemsGross: number
  trxSubtotal: number
  trxDiscountAmount: number
  trxPointDiscount: number
  /** What the customer paid in money; without it, the subtotal less the discounts. */
  trxPayableAmount?: number | null
  /** The earlier refunds of the same sale. */
  alreadyRefundedAmount: number
  trxEarnedPoints: number
}

/** What these goods of a sale carried of a tax on top of the prices. */
export function addedTaxOn(
  goods: number,
  { subtotal, discountAmount, grandTotal }: Pick<TransactionRecord, 'subtotal' | 'discountAmount' | 'grandTotal'>,
): number {
  return subtotal > 0 ? (Math.max(0, grandTotal - (subtotal - discountAmount)) * goods) / subtotal : 0
}

export interface ReturnRefundResult {
  grossRefund: number
  netRefund: number
  pointsToReverse: number
}

/** A return gives back its share of what was paid: less the sale's discounts, plus the tax added on top. */
export function calculateReturnRefund(input: ReturnRefundInput): ReturnRefundResult {
  const grossRefund = Math.round(toPositiveAmount(input.returnedItemsGross))
  const subtotal = toPositiveAmount(input.trxSubtotal)
  const discounts = toPositiveAmount(input.trxDiscountAmount) + toPositiveAmount(input.trxPointDiscount)
  // Below 0 when points paid for a part of the tax as well.
  const discounted = subtotal - discounts
  const payable = toPositiveAmount(input.trxPayableAmount, discounted)
  const addedTax = Math.max(0, payable - discounted)
  const refundable = Math.max(0, payable - toPositiveAmount(input.alreadyRefundedAmount))

  const returned = Math.min(grossRefund, subtotal)
  const shareOf = (amount: number) => (subtotal > 0 ? Math.round((amount * returned) / subtotal) : 0)
  const paidForGoods = Math.max(0, grossRefund - shareOf(discounts) + shareOf(addedTax))
  return {
    grossRefund,
    netRefund: Math.round(Math.min(paidForGoods, refundable)),
    pointsToReverse: shareOf(Math.floor(toPositiveAmount(input.trxEarnedPoints))),
  }
}

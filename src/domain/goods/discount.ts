import { toPositiveAmount, toTrimmedText } from '../base/fields.js'

export type DiscountType = 'percent' | 'fixed'

export function readDiscountType(value: unknown): DiscountType {
  return toTrimmedText(value).toLowerCase() === 'fixed' ? 'fixed' : 'percent'
}

/** A percentage up to 100, or whole Rupiah; 0 when there is no discount. */
export function readDiscountValue(type: DiscountType, value: unknown): number {
  const amount = toPositiveAmount(value)
  return type === 'fixed' ? Math.round(amount) : Math.min(100, amount)
}

/** What the discount takes off an amount, in whole Rupiah and never more than the amount. */
export function calculateDiscount(amount: number, type: DiscountType, value: number): number {
  return Math.min(amount, type === 'fixed' ? value : Math.round((amount * value) / 100))
}

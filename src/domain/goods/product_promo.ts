/*
 * Works out what a promotion takes off price A today and the badge that announces it. Everything
 * follows from the saving: once the end date has passed it is 0, which makes the promotion
 * inactive, leaves the price whole and empties the badge. Nothing is kept between calls.
 */
import { formatLocalIsoDate, readDateKey } from '../base/dates.js'
import { positiveAmountOf } from '../base/fields.js'
import { groupThousands } from '../base/money.js'
import { toPlainRecord } from '../base/plain_record.js'
import { calculateDiscount, type DiscountType, readDiscountType, readDiscountValue } from './discount.js'

/**
 * The value is the discount as it was set and stays after the end date, while savingsPerUnit is
 * what it takes off now.
 */
export interface ProductPromo {
  active: boolean
  type: DiscountType
  value: number
  endDate: string | null
  originalPriceA: number
  discountedPriceA: number
  savingsPerUnit: number
  badgeText: string
}

/** The promotion on price A of a product or a cart line, as it stands today. */
export function resolveProductPromo(product: unknown, today = formatLocalIsoDate()): ProductPromo {
  const record = toPlainRecord(product)
  const originalPriceA = Math.round(positiveAmountOf(record, ['priceA', 'price']))
  const type = readDiscountType(record.promoDiscountType)
  const value = readDiscountValue(type, record.promoDiscountValue)
  const endDate = readDateKey(record.promoEndDate) ?? null
  // Dates with the year first compare as text in the order of their days. The end date itself
  // still belongs to the promotion.
  const hasExpired = endDate !== null && today > endDate
  const savingsPerUnit = hasExpired ? 0 : calculateDiscount(originalPriceA, type, value)
  const active = savingsPerUnit > 0
  return {
    active,
    type,
    value,
    endDate,
    originalPriceA,
    discountedPriceA: originalPriceA - savingsPerUnit,
    savingsPerUnit,
    badgeText: active ? badgeOf(type, value, savingsPerUnit) : '',
  }
}

/**
 * A fixed discount shows what is really saved: 12.000 off a price of 10.000 reads "-Rp 10.000".
 */
function badgeOf(type: DiscountType, value: number, saving: number): string {
  return type === 'percent' ? `-${value}%` : `-Rp ${groupThousands(saving)}`
}

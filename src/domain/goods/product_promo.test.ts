/*
 * Checks the saving, the price and the badge that come from a promotion on a price of 10.000, and
 * on which day it ends.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { resolveProductPromo } from './product_promo.js'

afterEach(() => {
  vi.useRealTimers()
})

// No discount takes off more than the price, and 0.001 percent would save only 0.1, which counts
// as no promotion.
test.each([
  [{ promoDiscountValue: 15 }, 8500, '-15%'],
  [{ promoDiscountValue: 150 }, 0, '-100%'],
  [{ promoDiscountType: ' FIXED ', promoDiscountValue: 1000.4 }, 9000, '-Rp 1.000'],
  [{ promoDiscountType: 'fixed', promoDiscountValue: 12_000 }, 0, '-Rp 10.000'],
  [{ promoDiscountValue: 0.001 }, 10_000, ''],
  [{ promoDiscountValue: -5 }, 10_000, ''],
  [{}, 10_000, ''],
])('%o on a price of 10.000', (promo, discountedPriceA, badgeText) => {
  expect(resolveProductPromo({ priceA: 10_000, ...promo })).toMatchObject({
    active: badgeText !== '',
    originalPriceA: 10_000,
    discountedPriceA,
    savingsPerUnit: 10_000 - discountedPriceA,
    badgeText,
  })
})

// 00:30 on the 6th at +07:00 is still the 5th in UTC, so the day must be the local one. A date
// with slashes sets no end.
test.each([
  ['2026-07-05', '2026-07-05T23:59:00+07:00', true],
  ['2026-07-05', '2026-07-06T00:30:00+07:00', false],
  ['2026/07/05', '2026-08-01T12:00:00+07:00', true],
])('a promotion until %s at %s: %s', (promoEndDate, now, active) => {
  vi.useFakeTimers()
  vi.setSystemTime(now)
  expect(resolveProductPromo({ price: 10_000, promoDiscountValue: 10, promoEndDate }).active).toBe(active)
})

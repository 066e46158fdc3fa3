/*
 * Covers the pricing rules in two stages: raw settings are normalized into a complete set, and
 * that set is applied to a subtotal. The calculation cases pass their settings through
 * normalizeDiscountTaxSettings as well, so each one names just the settings it is about. The
 * discount comes off first, and the tax is worked out on what remains.
 */
import { describe, expect, test } from 'vitest'
import { calculateDiscountAndTax, normalizeDiscountTaxSettings } from './sale_rules.js'

describe('normalizeDiscountTaxSettings', () => {
  test('has no discount and no tax by default', () => {
    // The settings may be missing altogether; null still has to give a full set with both switches
    // off.
    expect(normalizeDiscountTaxSettings(null)).toEqual({
      autoDiscountEnabled: false,
      autoDiscountType: 'percent',
      autoDiscountValue: 0,
      autoDiscountMinSpend: 0,
      autoDiscountMemberOnly: false,
      autoDiscountLabel: 'Diskon Promo',
      taxEnabled: false,
      taxPercent: 0,
      taxMode: 'EXCLUSIVE',
      taxLabel: 'PPN',
    })
  })

  test('reads the names of the backend', () => {
    const settings = {
      auto_discount_enabled: true,
      auto_discount_type: ' Fixed ',
      auto_discount_value: '2500.6',
      auto_discount_min_spend: 50_000,
      auto_discount_member_only: true,
      auto_discount_label: ' Promo Gajian ',
      tax_enabled: true,
      tax_rate: 11,
      tax_mode: 'inclusive',
      tax_label: 'Pajak',
    }
    // Text is trimmed and brought to one case, and tax_rate arrives as taxPercent. The fixed value
    // is an amount in Rupiah: 2500.6 rounds to 2501 and isn't held to 100 as a percentage is.
    expect(normalizeDiscountTaxSettings(settings)).toEqual({
      autoDiscountEnabled: true,
      autoDiscountType: 'fixed',
      autoDiscountValue: 2501,
      autoDiscountMinSpend: 50_000,
      autoDiscountMemberOnly: true,
      autoDiscountLabel: 'Promo Gajian',
      taxEnabled: true,
      taxPercent: 11,
      taxMode: 'INCLUSIVE',
      taxLabel: 'Pajak',
    })
  })

  test('switches count only when exactly true, percentages up to 100', () => {
    // The string "true" and the number 1 both leave a switch off. No discount type is given, so
    // 250 is read as a percentage and capped at 100.
    const settings = { taxEnabled: 'true', autoDiscountEnabled: 1, taxPercent: 120, autoDiscountValue: 250 }
    expect(normalizeDiscountTaxSettings(settings)).toMatchObject({
      taxEnabled: false,
      autoDiscountEnabled: false,
      taxPercent: 100,
      autoDiscountValue: 100,
    })
  })
})

describe('calculateDiscountAndTax', () => {
  const autoFixed = { autoDiscountEnabled: true, autoDiscountType: 'fixed', autoDiscountValue: 20_000 }
  const fromFiftyThousand = { ...autoFixed, autoDiscountMinSpend: 50_000 }
  const membersOnly = { ...autoFixed, autoDiscountMemberOnly: true }
  const tenPercent = { manualDiscountValue: 10, manualDiscountType: 'percent' }

  // The automatic discount is worth 20_000, yet a manual 10% of 100_000 replaces it with 10_000:
  // the two are neither added nor compared. A manual value without a type is an amount in Rupiah.
  // 10% of 25 is 2.5, which becomes 3. The minimum spend is inclusive, so 49_999 gets nothing and
  // 50_000 does. Where no discount applies, the label is empty too.
  test.each([
    ['a manual discount wins even when smaller', 100_000, autoFixed, tenPercent, 10_000, 'Diskon'],
    ['a fixed discount stops at the subtotal', 100_000, {}, { manualDiscountValue: 150_000 }, 100_000, 'Diskon'],
    ['a percentage stops at 100', 100_000, {}, { ...tenPercent, manualDiscountValue: 150 }, 100_000, 'Diskon'],
    ['halves are rounded up', 25, {}, tenPercent, 3, 'Diskon'],
    ['below the minimum spend', 49_999, fromFiftyThousand, {}, 0, ''],
    ['at the minimum spend', 50_000, fromFiftyThousand, {}, 20_000, 'Diskon Promo'],
    ['for members, without one', 100_000, membersOnly, {}, 0, ''],
    ['for members, with one', 100_000, membersOnly, { hasMember: true }, 20_000, 'Diskon Promo'],
    ['an empty cart', 0, autoFixed, {}, 0, ''],
  ])('discount: %s', (_, subtotal, settings, options, discountAmount, discountLabel) => {
    const result = calculateDiscountAndTax(subtotal, normalizeDiscountTaxSettings(settings), options)
    // No case here switches the tax on, so dpp is simply the subtotal less the discount.
    expect(result).toMatchObject({ discountAmount, discountLabel, dpp: subtotal - discountAmount })
  })

  // Added: 19_950 − 10_000 = 9_950, of which 11% is 1094.5, rounded to 1095 and put on top. Held
  // in the price: 10_000 × 11 / 111 is about 990.99, so 991, and the total stays 10_000. With the
  // tax switched off, the result reports 0 percent although the settings say 11.
  test.each([
    ['added to the price, in whole rupiah', 19_950, { taxMode: 'EXCLUSIVE' }, { taxAmount: 1095, grandTotal: 11_045 }],
    ['held in the price, in whole rupiah', 20_000, { taxMode: 'INCLUSIVE' }, { taxAmount: 991, grandTotal: 10_000 }],
    ['switched off', 110_000, { taxEnabled: false }, { taxAmount: 0, taxPercent: 0, grandTotal: 100_000 }],
    ['nothing left to tax', 10_000, {}, { taxAmount: 0, grandTotal: 0 }],
  ])('tax after a discount of 10.000: %s', (_, subtotal, settings, expected) => {
    // The case's own settings are spread last, so that one of them can switch the tax off again.
    const rules = normalizeDiscountTaxSettings({ taxEnabled: true, taxPercent: 11, ...settings })
    expect(calculateDiscountAndTax(subtotal, rules, { manualDiscountValue: 10_000 })).toMatchObject(expected)
  })
})

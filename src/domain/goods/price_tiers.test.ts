/*
 * Checks that a quantity gets the cheapest tier it reaches, and price A when no other tier is
 * priced below it.
 */
import { expect, test } from 'vitest'
import { findPricingTier } from './price_tiers.js'

/**
 * Each case changes one or two of these fields and keeps the rest.
 */
const priced = { priceA: 5000, priceB: 4800, priceC: 4500, minQtyB: 10, minQtyC: 50 }

// At 50 pieces, C at 4900 is below A but loses to B at 4800; at equal prices C wins.
test.each([
  ['below every minimum', 9, priced, 'A'],
  ['at the minimum of B', 10, priced, 'B'],
  ['at the minimum of C', 50, priced, 'C'],
  ['C without a price', 50, { ...priced, priceC: 0 }, 'B'],
  ['C filled with price A', 50, { ...priced, priceC: 5000 }, 'B'],
  ['an unpriced C reached by every quantity', 1, { ...priced, priceC: 5000, minQtyC: 1 }, 'A'],
  ['B dearer than A', 10, { ...priced, priceB: 5200 }, 'A'],
  ['C dearer than B', 50, { ...priced, priceC: 4900 }, 'B'],
  ['C as cheap as B', 50, { ...priced, priceC: 4800 }, 'C'],
  ['a dearer B reached after C', 60, { ...priced, minQtyB: 60 }, 'C'],
  ['neither B nor C priced', 100, { ...priced, priceB: 5000, priceC: 5000 }, 'A'],
])('%s', (_, quantity, tiers, expected) => {
  expect(findPricingTier(quantity, tiers)).toBe(expected)
})

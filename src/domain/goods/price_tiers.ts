import type { PriceTier } from '../base/fields.js'

export interface TierPrices {
  priceA: number
  priceB: number
  priceC: number
  minQtyB: number
  minQtyC: number
}

/** The tier that prices a quantity by itself: the highest one that is reached and has a price of its own. */
export function findPricingTier(quantity: number, tiers: TierPrices): PriceTier {
  // A tier that nobody priced holds 0 or price A.
  const hasOwnPrice = (price: number) => price > 0 && price !== tiers.priceA
  if (quantity >= tiers.minQtyC && hasOwnPrice(tiers.priceC)) return 'C'
  if (quantity >= tiers.minQtyB && hasOwnPrice(tiers.priceB)) return 'B'
  return 'A'
}

import type { PriceTier } from '../base/fields.js'

export interface TierPrices {
  /** The price that applies today, with its promotion. */
  priceA: number
  priceB: number
  priceC: number
  minQtyB: number
  minQtyC: number
}

/** The tier that prices a quantity by itself: the cheapest that it reaches, so that more never costs more apiece. */
export function findPricingTier(quantity: number, tiers: TierPrices): PriceTier {
  const { priceA, priceB, priceC, minQtyB, minQtyC } = tiers
  // A tier that nobody priced holds 0 or price A.
  const earns = (price: number, minimum: number) => quantity >= minimum && price > 0 && price < priceA
  const earnsB = earns(priceB, minQtyB)
  if (earns(priceC, minQtyC) && !(earnsB && priceB < priceC)) return 'C'
  return earnsB ? 'B' : 'A'
}

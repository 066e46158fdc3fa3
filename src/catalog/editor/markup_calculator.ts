import { calculateMarkupPercent, calculatePriceFromMarkup } from '../../domain/index.js'
import { readNumber, writeFields } from '../../shell/page_elements.js'

const TIERS = ['a', 'b', 'c']

/** A markup was typed for one tier, or the rounding has changed for all. */
export function applyMarkupToTierPrice(tier?: string): void {
  // A price of 0 makes B or C follow A.
  if ((tier === 'b' || tier === 'c') && markupOf(tier) === undefined) writeFields({ [`vel-prod-price-${tier}`]: 0 })
  else for (const each of tiersNamedBy(tier)) writePrice(each)
}

/** The cost has changed: a tier with a markup gets a new price, one without gets the markup of its price. */
export function syncMarkupFromCost(): void {
  for (const tier of TIERS) {
    if (markupOf(tier) === undefined) writeMarkup(tier)
    else writePrice(tier)
  }
}

export function syncMarkupFromPrices(tier?: string): void {
  for (const each of tiersNamedBy(tier)) writeMarkup(each)
}

function writePrice(tier: string): void {
  const step = readNumber('vel-prod-markup-round')
  const price = calculatePriceFromMarkup(readNumber('vel-prod-cost'), markupOf(tier), step)
  if (price > 0) writeFields({ [`vel-prod-price-${tier}`]: price })
}

function writeMarkup(tier: string): void {
  const markup = calculateMarkupPercent(readNumber('vel-prod-cost'), readNumber(`vel-prod-price-${tier}`))
  writeFields({ [`vel-prod-markup-${tier}`]: markup ?? '' })
}

function markupOf(tier: string): number | undefined {
  return readNumber(`vel-prod-markup-${tier}`)
}

function tiersNamedBy(tier = ''): string[] {
  return TIERS.includes(tier) ? [tier] : TIERS
}

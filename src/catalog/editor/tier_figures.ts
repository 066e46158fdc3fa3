import { calculateMarkupPercent, calculatePriceFromMarkup } from '../../domain/index.js'

/** A tier's two fields as they stand. */
export interface TierFigures {
  price: string
  markup: string
  /** The price that was stored or typed, while the one in the field follows a markup that was typed later; else empty. */
  ownPrice: string
}

export interface PriceBasis {
  cost: number
  step: number
}

/** What one more key makes of a tier: its price follows a markup only once that was typed, and until a price is. */
export function figuresAfter(
  typed: 'price' | 'markup' | 'basis',
  tier: string,
  { price, markup, ownPrice }: TierFigures,
  { cost, step }: PriceBasis,
): TierFigures {
  const own = typed === 'markup' ? ownPrice || price || '0' : ownPrice
  if (typed === 'price' || own === '') {
    return { price, markup: `${calculateMarkupPercent(cost, price) ?? ''}`, ownPrice: '' }
  }
  if (markup !== '') return { price: `${calculatePriceFromMarkup(cost, markup, step) || own}`, markup, ownPrice: own }
  // A price of 0 makes B or C follow A.
  return tier === 'a' ? { price: own, markup, ownPrice: '' } : { price: '0', markup, ownPrice: own }
}

import { readNumber, readText, writeFields } from '../../shell/page_elements.js'
import { figuresAfter } from './tier_figures.js'

const TIERS = ['a', 'b', 'c']

/** By tier: the price behind one that follows a typed markup. */
const ownPrices = new Map<string, string | undefined>()

/** A markup was typed for one tier, or the rounding has changed for all. */
export function applyMarkupToTierPrice(tier = ''): void {
  if (TIERS.includes(tier)) refigure(tier, 'markup')
  else syncMarkupFromCost()
}

export function syncMarkupFromCost(): void {
  for (const tier of TIERS) refigure(tier, 'basis')
}

/** A price was typed, or the form has just been filled. */
export function syncMarkupFromPrices(tier = ''): void {
  for (const each of TIERS.includes(tier) ? [tier] : TIERS) refigure(each, 'price')
}

function refigure(tier: string, typed: 'price' | 'markup' | 'basis'): void {
  const fields = { price: `vel-prod-price-${tier}`, markup: `vel-prod-markup-${tier}` }
  const before = { price: readText(fields.price), markup: readText(fields.markup), ownPrice: ownPrices.get(tier) }
  const basis = { cost: readNumber('vel-prod-cost') ?? 0, step: readNumber('vel-prod-markup-round') ?? 0 }
  const { price, markup, ownPrice } = figuresAfter(typed, tier, before, basis)
  ownPrices.set(tier, ownPrice)
  // A field that is being typed in is left as it is.
  if (price !== before.price) writeFields({ [fields.price]: price })
  if (markup !== before.markup) writeFields({ [fields.markup]: markup })
}

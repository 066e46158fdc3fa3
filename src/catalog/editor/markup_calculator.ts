import { readNumber, readText, writeFields } from '../../shell/page_elements.js'
import { figuresAfter } from './tier_figures.js'

const TIERS = ['a', 'b', 'c']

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
  const ids = { price: `vel-prod-price-${tier}`, markup: `vel-prod-markup-${tier}`, own: `vel-prod-own-price-${tier}` }
  const before = { price: readText(ids.price), markup: readText(ids.markup), ownPrice: readText(ids.own) }
  const basis = { cost: readNumber('vel-prod-cost') ?? 0, step: readNumber('vel-prod-markup-round') ?? 0 }
  const { price, markup, ownPrice } = figuresAfter(typed, tier, before, basis)
  writeFields({ [ids.own]: ownPrice })
  // A field that is being typed in is left as it is.
  if (price !== before.price) writeFields({ [ids.price]: price })
  if (markup !== before.markup) writeFields({ [ids.markup]: markup })
}

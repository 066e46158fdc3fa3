/*
 * Types random costs, prices and markups key by key into one tier and checks the price that
 * figuresAfter leaves. The test keeps its own short account of the last price and markup, from
 * which the expected price is worked out, while shown is carried from key to key as the fields
 * would be. The seed sets the dice, so a failing run can be repeated, and story names its typings.
 */
import { expect, test } from 'vitest'
import { Dice } from '../../../test/journeys/support/dice.js'
import { calculatePriceFromMarkup } from '../../domain/index.js'
import { figuresAfter, type TierFigures } from './tier_figures.js'

const ARTICLES = { new: ['', '0'], imported: ['', '2500'], old: ['3600', '4500'] } as const
const TEXTS = {
  cost: ['400', '2000', '3000', '3250.5', ''],
  price: ['500', '4500', '12000'],
  markup: ['5', '12.5', '25', '100', '-5', ''],
}

/** What stands in a field after each key, whether its text was selected or is deleted first. */
function keysOf(text: string, before: string, dice: Dice): string[] {
  // Deleting "4500" first passes through "450", "45", "4" and an empty field; typing "500" then
  // gives "5", "50" and "500".
  const deleted = dice.falls(50) ? Array.from(before, (_, index) => before.slice(0, -1 - index)) : []
  return [...deleted, ...(text ? Array.from(text, (_, index) => text.slice(0, index + 1)) : [''])]
}

test('in whatever order cost, markup and price are typed, the later one of price and markup holds', () => {
  for (let seed = 1; seed <= 5000; seed++) {
    const dice = new Dice(seed)
    const tier = dice.pick(['a', 'b', 'c'])
    const step = dice.pick([0, 100, 500])
    let [cost, price] = ARTICLES[dice.pick(['new', 'imported', 'old'] as const)] as readonly [string, string]
    const story = [`${tier}, step ${step}: ${cost} → ${price}`]
    const basis = () => ({ cost: Number(cost), step })
    let shown: TierFigures = figuresAfter('price', tier, { price, markup: '', ownPrice: '' }, basis())
    let markup: string | undefined

    for (let typing = dice.between(1, 6); typing > 0; typing--) {
      const field = dice.pick(['cost', 'price', 'markup'] as const)
      const text = dice.pick(TEXTS[field])
      story.push(`${field} ${text}`)
      for (const value of keysOf(text, field === 'cost' ? cost : shown[field], dice)) {
        if (field === 'cost') cost = value
        else shown = { ...shown, [field]: value }
        shown = figuresAfter(field === 'cost' ? 'basis' : field, tier, shown, basis())
      }
      // A typed price ends the rule of an earlier markup, so undefined here differs from '', a
      // markup that was emptied.
      if (field === 'price') [price, markup] = [text, undefined]
      if (field === 'markup') markup = text
    }

    const followed = calculatePriceFromMarkup(cost, markup, step)
    // An emptied markup gives tier A its own price back but leaves B and C at 0.
    const expected = markup === '' ? (tier === 'a' ? price : '0') : `${followed || price}`
    expect(shown.price, story.join(', ')).toBe(expected)
  }
})

/*
 * Checks which counts of the drawer raise a doubt, first with a table of picked sums and then with
 * 5,000 random drawers.
 */
import { expect, test } from 'vitest'
import { Dice } from '../../../test/journeys/support/dice.js'
import { doubtAbout } from './klerk_rules.js'

// In the row with 220,000 counted, ten times the 20,000 due is only 20,000 away, but the full
// drawer is met exactly, so the doubt is the float.
test.each([
  [1_250_000, 200_000, 1_250_000, undefined],
  [1_250_000, 200_000, 1_200_000, undefined],
  [1_250_000, 200_000, 0, undefined],
  [1_250_000, 200_000, 125_000, 'zeros'],
  [1_250_000, 200_000, 12_500_000, 'zeros'],
  [1_250_000, 200_000, 1_450_000, 'float'],
  // With so small takings, the whole drawer is some ten times what is due.
  [20_000, 200_000, 220_000, 'float'],
  [20_000, 200_000, 200_000, 'zeros'],
  [0, 200_000, 0, undefined],
  [0, 200_000, 200_000, 'float'],
])('of %i due beside a float of %i, a count of %i raises the doubt %s', (due, float, count, doubt) => {
  expect(doubtAbout(count, { expectedCash: due, drawerCash: due + float })).toBe(doubt)
})

test('no honest count is doubted, and none with a zero too few or too many is locked unasked', () => {
  const dice = new Dice(44)
  for (let round = 0; round < 5000; round++) {
    const due = dice.between(1, 20_000) * 500
    const float = dice.between(1, 20) * 50_000
    const drawer = { expectedCash: due, drawerCash: due + float }
    // Somebody may have given wrong change, but not more than a tenth.
    const counted = due + dice.between(-1, 1) * Math.min(Math.floor(due / 10), float / 2 - 1)
    // The error stays below half the float, so the count lies nearer to the target than to the
    // full drawer.
    expect(doubtAbout(counted, drawer), `${counted} of ${due} + ${float}`).toBeUndefined()
    expect(doubtAbout(Math.floor(counted / 10), drawer), `a tenth of ${counted} of ${due}`).toBe('zeros')
    // Tenfold can also meet the full drawer: 22,000 counted of 20,000 beside 200,000 gives
    // 220,000, which is 'float'.
    expect(doubtAbout(counted * 10, drawer), `ten times ${counted} of ${due}`).toBeDefined()
  }
})

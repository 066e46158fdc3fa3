/*
 * Checks the two halves of earning points: first how stored settings, old and new, become a set of
 * rules, then how many points an amount earns under them. Each expected set of rules is written as
 * the defaults plus what the case changes.
 */
import { expect, test } from 'vitest'
import { calculatePointsEarned, resolvePointsRules } from './points.js'

const defaults = {
  pointsPerSpend: 200,
  pointsEarned: 1,
  spendThreshold: 200,
  pointValueRupiah: 1,
  minRedeemPoints: 100,
  isEnabled: true,
}
const fivePerTenThousand = { pointsPerSpend: 10_000, pointsEarned: 5 }

// Five points per 10_000 make one point per 2000. A stored threshold of 2001 is close enough to be
// kept, while 200 gives way to 2000. A minimum of 0 is a real setting; an empty string isn't.
test.each([
  ['nothing stored', undefined, defaults],
  ['an older step', { memberPointSpendStep: 1000 }, { ...defaults, pointsPerSpend: 1000, spendThreshold: 1000 }],
  ['points per step', fivePerTenThousand, { ...defaults, ...fivePerTenThousand, spendThreshold: 2000 }],
  [
    'a stored threshold one Rupiah apart',
    { ...fivePerTenThousand, pointsSpendThreshold: 2001 },
    { ...defaults, ...fivePerTenThousand, spendThreshold: 2001 },
  ],
  [
    'a stored threshold of another rule',
    { ...fivePerTenThousand, pointsSpendThreshold: 200 },
    { ...defaults, ...fivePerTenThousand, spendThreshold: 2000 },
  ],
  ['an older point value', { pointValueRupiah: 0, pointValue: '25' }, { ...defaults, pointValueRupiah: 25 }],
  ['no minimum for redeeming', { minRedeemPoints: 0 }, { ...defaults, minRedeemPoints: 0 }],
  ['an older minimum', { minRedeemPoints: '', minPointsRedeem: 50 }, { ...defaults, minRedeemPoints: 50 }],
  ['points switched off', { pointsEnabled: false }, { ...defaults, isEnabled: false }],
])('rules from %s', (_, settings, expected) => {
  expect(resolvePointsRules(settings)).toEqual(expected)
})

test.each([
  [10_000, {}, 50],
  [25_000, fivePerTenThousand, 12],
  [199, {}, 0],
  [-10_000, {}, 0],
  [10_000, { pointsEnabled: false }, 0],
])('Rp %i under %o earns %i points', (amount, settings, expected) => {
  expect(calculatePointsEarned(amount, resolvePointsRules(settings))).toBe(expected)
})

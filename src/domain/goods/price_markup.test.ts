/*
 * Checks both directions, from cost to price and from price back to markup, with rounding and
 * invalid input.
 */
import { expect, test } from 'vitest'
import { calculateMarkupPercent, calculatePriceFromMarkup } from './price_markup.js'

// 10,300 plus 20 % is 12,360, raised to 12,500 by the step of 500. A step of 1.4 is rounded to 1,
// yet still rounds upwards.
test.each([
  [10_000, 25, 0, 12_500],
  [999, 33.3, 0, 1332],
  [10_300, 20, 500, 12_500],
  [3000, 10, 100, 3300],
  [25_000, 28.8, 100, 32_200],
  [55_000, 10, 500, 60_500],
  [1000, 33.3, 1.4, 1333],
  [1001, 0.01, 1.4, 1002],
  [0, 25, 0, 0],
  [10_000, -1, 0, 0],
])('cost %d at %d %% with step %d sells for %d', (cost, percent, step, price) => {
  expect(calculatePriceFromMarkup(cost, percent, step)).toBe(price)
})

test.each([
  [8000, 10_000, 25],
  [3000, 3500, 16.7],
  [1000, 900, -10],
  [0, 900, null],
  [1000, 0, null],
])('cost %d sold for %d has a markup of %s', (cost, price, percent) => {
  expect(calculateMarkupPercent(cost, price)).toBe(percent)
})

/*
 * Checks that random codes keep their thirteen and ten digits at both ends of the range of
 * Math.random.
 */
import { expect, test, vi } from 'vitest'
import { randomBarcode, randomShortBarcode } from './random_barcode.js'

test.each([
  [0, '8991000000000', '8991000000'],
  [1 - 2 ** -40, '8999999999999', '8999999999'],
])('the codes keep their length at the draw %d', (draw, long, short) => {
  vi.spyOn(Math, 'random').mockReturnValueOnce(draw).mockReturnValueOnce(draw)
  expect([randomBarcode(), randomShortBarcode()]).toEqual([long, short])
})

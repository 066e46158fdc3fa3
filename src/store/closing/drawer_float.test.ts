/*
 * Checks how the float left in a terminal's drawer and the number of its next closing follow from
 * the stored closings.
 */
import { expect, test } from 'vitest'
import { normalizeKlerkRecord } from '../../domain/index.js'
import { floatLeft, nextClosingNumber } from './drawer_float.js'

test.each([
  ['the last float', [[200_000]], 200_000],
  ['what refunds and expenses have left of it', [[100_000, 60_000], [200_000]], 40_000],
  ['nothing once all of it is gone, also after a shift that began without', [[0], [100_000, 100_000]], 0],
  [
    'the float beneath a count without a shift, less what that paid out',
    [[0, 10_000], [0], [200_000, 50_000]],
    140_000,
  ],
  [
    'nothing after a shift that was given none',
    [
      [0, 0, 2],
      [200_000, 0, 1],
    ],
    0,
  ],
  ['unknown where no drawer was ever given one', [[0]], undefined],
])('the next shift begins with %s', (_, closings, left) => {
  // Each row is one closing, newest first: opening cash, what was paid out of the float, and its
  // number. Unnumbered ones tie at 0 and keep this order. In the fourth case the search passes two
  // closings without a float, then takes 10,000 + 0 + 50,000 from 200,000, which leaves 140,000.
  const klerkHistory = closings.map(([initialCash, cashRefundShortfall, closingNumber]) =>
    normalizeKlerkRecord({ terminalSlot: 'K1', initialCash, cashRefundShortfall, closingNumber }),
  )
  // Stands first in the history, yet must not count, as it belongs to another terminal.
  const other = normalizeKlerkRecord({ terminalSlot: 'K2', initialCash: 7000 })
  expect(floatLeft({ klerkHistory: [other, ...klerkHistory], settings: {} }, 'K1')).toBe(left)
})

test('the last closing is the one that was stored last, though an earlier one is dated next year', () => {
  const closing = (fields: object) => normalizeKlerkRecord({ terminalSlot: 'K1', ...fields })
  const misdated = closing({ closingNumber: 7, initialCash: 200_000, createdAt: '2027-07-05T05:00:00.000Z' })
  const last = closing({ closingNumber: 8, initialCash: 90_000, createdAt: '2026-07-05T05:00:00.000Z' })
  const klerkHistory = [misdated, last, closing({ initialCash: 50_000 })]
  // Number 8 outranks 7 whatever their dates, and the unnumbered closing sorts last, so 90,000 is
  // left and 9 comes next.
  expect([floatLeft({ klerkHistory, settings: {} }, 'K1'), nextClosingNumber({ klerkHistory }, 'K1')]).toEqual([
    90_000, 9,
  ])
})

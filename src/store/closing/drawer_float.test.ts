import { expect, test } from 'vitest'
import { normalizeKlerkRecord } from '../../domain/index.js'
import { floatLeft } from './drawer_float.js'

test.each([
  ['the last float', [[200_000]], 200_000],
  ['what refunds and expenses have left of it', [[100_000, 60_000], [200_000]], 40_000],
  ['nothing once all of it is gone, also after a shift that began without', [[0], [100_000, 100_000]], 0],
  [
    'the float beneath a count without a shift, less what that paid out',
    [[0, 10_000], [0], [200_000, 50_000]],
    140_000,
  ],
  ['unknown where no drawer was ever given one', [[0]], undefined],
])('the next shift begins with %s', (_, closings, left) => {
  const klerkHistory = closings.map(([initialCash, cashRefundShortfall]) =>
    normalizeKlerkRecord({ terminalSlot: 'K1', initialCash, cashRefundShortfall }),
  )
  const other = normalizeKlerkRecord({ terminalSlot: 'K2', initialCash: 7000 })
  expect(floatLeft({ klerkHistory: [other, ...klerkHistory] }, 'K1')).toBe(left)
})

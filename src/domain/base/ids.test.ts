/*
 * Checks the form of generated ids, tokens and codes by pattern, since their endings are random,
 * while the day in them is fixed by a frozen clock. The last group repeats its tests for each
 * source of randomness the generators can fall back to.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { generateDocumentId, generateNumericCode, generateRandomToken, generateScopedDocumentId } from './ids.js'

// Half past one at night: east of about UTC+2 the UTC day is still the 4th, so the expected
// 20260705 proves that ids carry the local day.
beforeEach(() => {
  vi.useFakeTimers()
  vi.setSystemTime(new Date(2026, 6, 5, 1, 30))
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

// A date given as text is ignored in favour of today, and an unknown type gets TRX-K1 whatever the
// slot.
test.each<[Parameters<typeof generateDocumentId>, RegExp]>([
  [['TRANSACTION', 'k2'], /^TRX-K2-20260705-[1-9]\d{3}$/],
  [['TRANSACTION', '', new Date(2026, 0, 2)], /^TRX-K1-20260102-[1-9]\d{3}$/],
  [['TRANSACTION', 'K1', '2026-01-02'], /^TRX-K1-20260705-/],
  [['INBOUND_LOGISTICS', 'K2'], /^INV-20260705-[1-9]\d\d$/],
  [['KLERK_SHIFT'], /^KLR-20260705-[1-9]\d\d$/],
  [['RETURN', 'K2'], /^TRX-K1-/],
])('generateDocumentId(...%j)', (args, form) => {
  expect(generateDocumentId(...args)).toMatch(form)
})

test.each<[Parameters<typeof generateScopedDocumentId>, RegExp]>([
  [['exp', 'str-7k2q'], /^EXP-STR-7K2Q-20260705-[0-9A-F]{8}$/],
  [['RPK', 'STR-7K2Q', ' k2 '], /^RPK-STR-7K2Q-K2-20260705-[0-9A-F]{8}$/],
  [[], /^DOC-20260705-[0-9A-F]{8}$/],
])('generateScopedDocumentId(...%j)', (args, form) => {
  expect(generateScopedDocumentId(...args)).toMatch(form)
})

// The generators look up `crypto` at each call, so the stub takes effect. `getRandomValues` is
// bound because it fails when called on another object.
describe.each([
  ['a full crypto object', crypto],
  ['a page over plain http', { getRandomValues: crypto.getRandomValues.bind(crypto) }],
  ['no crypto object', undefined],
])('with %s', (_, source) => {
  beforeEach(() => {
    vi.stubGlobal('crypto', source)
  })

  test.each([
    [2, 4],
    [8, 8],
    [100, 32],
  ])('a token of length %d has %d characters', (length, expected) => {
    expect(generateRandomToken(length)).toMatch(new RegExp(`^[0-9A-Z]{${expected}}$`))
  })

  // With the clock frozen, tokens made without `crypto` differ only by `Math.random`; two fixed
  // values rule out a chance collision.
  test('two tokens of one millisecond differ', () => {
    vi.spyOn(Math, 'random').mockReturnValueOnce(0.1).mockReturnValueOnce(0.2)
    expect(generateRandomToken()).not.toBe(generateRandomToken())
  })

  test.each([
    [3, 4],
    [10, 10],
  ])('a code of length %d has %d digits', (length, expected) => {
    expect(generateNumericCode(length)).toMatch(new RegExp(`^\\d{${expected}}$`))
  })
})

/*
 * Checks the arithmetic behind a payment without a page: points, due dates, sale numbers and the
 * summary.
 */
import { expect, it } from 'vitest'
import { resolvePointsRules } from '../../domain/index.js'
import { buildTransactionPayload, dueDateIn, redeemPoints } from './checkout_rules.js'
import { generateTransactionId } from './sale_id.js'

// Points are capped by balance and by total: at 7 rupiah each, 1071 points make 7.497, and one
// more would exceed 7.500.
it.each<[asked: string, balance: number, rules: object, points: number, isBelowMinimum: boolean]>([
  ['max', 10_000, {}, 7500, false],
  ['max', 10_000, { pointValueRupiah: 7 }, 1071, false],
  ['max', 80, {}, 0, true],
  ['50', 10_000, {}, 0, true],
  ['50', 10_000, { minRedeemPoints: 0 }, 50, false],
  ['9.000', 300, {}, 300, false],
  ['reset', 300, {}, 0, false],
])('redeeming %s of %i points under %o for Rp 7.500 takes %i', (asked, balance, rules, points, isBelowMinimum) => {
  expect(redeemPoints(asked, balance, 7500, resolvePointsRules(rules))).toEqual({ points, isBelowMinimum })
})

/**
 * In UTC this is still 14 January, so a date taken from UTC would be a day early.
 */
const SMALL_HOURS = new Date('2026-01-15T01:00:00+07:00')

// Zero or unreadable days count as 7; others are held between 1 and 365.
it.each([
  [30, '2026-02-14'],
  [0, '2026-01-22'],
  ['nanti', '2026-01-22'],
  [400, '2027-01-15'],
  [-5, '2026-01-16'],
])('a debt for %s days is due on %s', (days, due) => {
  expect(dueDateIn(days, SMALL_HOURS)).toBe(due)
})

// A blank slot falls back to K1.
it.each([
  [' k2', 'K2'],
  ['   ', 'K1'],
  ['kasir 3', 'KASIR 3'],
])('a sale at "%s" is numbered for %s', (slot, name) => {
  expect(generateTransactionId(slot, SMALL_HOURS)).toMatch(new RegExp(`^TRX-${name}-20260115-\\d{10}$`))
})

it('sums a payment up for embedders', () => {
  const summary = { subtotal: 7500, tender: 10_000, change: 2500, paymentMethod: 'QRIS', cashierNik: '1001', items: [] }
  expect(buildTransactionPayload({ subtotal: 7500, tenderAmount: 10_000, paymentMethod: 'qris' })).toMatchObject(
    summary,
  )
})

/*
 * Turns a shop's stored settings into rules for earning and redeeming points, and applies the
 * earning rule to an amount. resolvePointsRules accepts older key names and settles the three
 * earning figures together, so that they agree with each other. Its result is what
 * calculatePointsEarned expects.
 */
import { positiveAmountOf, toFiniteNumber, toPositiveAmount } from '../base/fields.js'
import { toPlainRecord } from '../base/plain_record.js'

export interface PointsRules {
  /** Rupiah of spend per earning step. */
  pointsPerSpend: number
  /** Points per step. */
  pointsEarned: number
  /** Rupiah of spend per one point. */
  spendThreshold: number
  /** What one redeemed point is worth. */
  pointValueRupiah: number
  minRedeemPoints: number
  isEnabled: boolean
}

const DEFAULT_SPEND_PER_POINT = 200
const DEFAULT_MIN_REDEEM_POINTS = 100

export function resolvePointsRules(settings: unknown): PointsRules {
  const record = toPlainRecord(settings)
  // Gives the first key with an amount above 0. A stored 0 counts as missing, so an older key gets
  // its turn: pointValueRupiah 0 with pointValue "25" gives 25.
  const amountIn = (...keys: string[]) => keys.map((key) => positiveAmountOf(record, [key])).find(Boolean)
  const threshold = amountIn('pointsSpendThreshold', 'memberPointSpendStep')
  const perSpend = amountIn('pointsPerSpend')
  return {
    ...(perSpend === undefined
      ? onePointPer(threshold ?? DEFAULT_SPEND_PER_POINT)
      : pointsPerStep(perSpend, amountIn('pointsEarned') ?? 1, threshold)),
    pointValueRupiah: wholeFromOne(amountIn('pointValueRupiah', 'memberPointRedeemValue', 'pointValue') ?? 1),
    minRedeemPoints: readMinRedeemPoints(record.minRedeemPoints, record.minPointsRedeem),
    isEnabled: record.pointsEnabled !== false,
  }
}

/** Points grow with every Rupiah spent, not in whole steps. */
export function calculatePointsEarned(amount: number, rules: PointsRules): number {
  const step = rules.pointsPerSpend || rules.spendThreshold
  // Also keeps the division below from dividing by zero when both figures are 0.
  if (!rules.isEnabled || !step) return 0
  // Rounds once, at the end: 25_000 at 5 points per 10_000 is 12.5, so 12. Counting whole steps
  // first would give 10.
  return Math.floor((toPositiveAmount(amount) * Math.max(1, rules.pointsEarned)) / step)
}

type EarningRule = Pick<PointsRules, 'pointsPerSpend' | 'pointsEarned' | 'spendThreshold'>

function onePointPer(spend: number): EarningRule {
  const spendThreshold = wholeFromOne(spend)
  return { pointsPerSpend: spendThreshold, pointsEarned: 1, spendThreshold }
}

function pointsPerStep(perSpend: number, earned: number, storedThreshold: number | undefined): EarningRule {
  const pointsPerSpend = wholeFromOne(perSpend)
  const pointsEarned = wholeFromOne(earned)
  // 10_000 for 5 points is 2000 per point. This rounds, so 1000 for 3 points gives 333.
  const derived = wholeFromOne(pointsPerSpend / pointsEarned)
  const stored = wholeFromOne(storedThreshold ?? derived)
  // A gap of one Rupiah is rounding; a stored value that is further off belongs to an older rule.
  return { pointsPerSpend, pointsEarned, spendThreshold: Math.abs(stored - derived) <= 1 ? stored : derived }
}

function readMinRedeemPoints(...candidates: unknown[]): number {
  // Doesn't test for truthiness, because 0 is a valid choice: no minimum at all.
  const stored = candidates.find((value) => value !== undefined && value !== null && value !== '')
  const points = toFiniteNumber(stored, DEFAULT_MIN_REDEEM_POINTS)
  return points < 0 ? DEFAULT_MIN_REDEEM_POINTS : Math.round(points)
}

/**
 * Never below 1, even where rounding gives 0, as with 0.4; the results serve as divisors.
 */
function wholeFromOne(value: number): number {
  return Math.max(1, Math.round(value))
}

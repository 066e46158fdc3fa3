import {
  groupThousands,
  type PointsRules,
  resolvePointsRules,
  type StoreSettings,
  toFiniteNumber,
} from '../../domain/index.js'

/** So many points for so much spent, what a point is worth, and from how many on they can be redeemed. */
export type PointsTerms = Pick<PointsRules, 'pointsPerSpend' | 'pointsEarned' | 'pointValueRupiah' | 'minRedeemPoints'>

const DEFAULT_STEP = 200
const DEFAULT_MINIMUM = 100

/** Nonsense never blocks a save: each text falls back to its default. */
export function readPointsTerms(typed: Record<keyof PointsTerms, string>): PointsTerms {
  const fromOne = (text: string, fallback: number) => Math.max(1, Number.parseInt(text, 10) || fallback)
  return {
    pointsPerSpend: fromOne(typed.pointsPerSpend, DEFAULT_STEP),
    pointsEarned: fromOne(typed.pointsEarned, 1),
    pointValueRupiah: fromOne(typed.pointValueRupiah, 1),
    minRedeemPoints: fromZero(typed.minRedeemPoints, DEFAULT_MINIMUM),
  }
}

export function spendStepOf({ pointsPerSpend, pointsEarned }: PointsTerms): number {
  return Math.max(1, Math.round(pointsPerSpend / pointsEarned))
}

/** Each value under all the names that some version reads it by. */
export function pointsSettings(terms: PointsTerms, step = spendStepOf(terms)): StoreSettings {
  return {
    ...terms,
    ...pointValueSettings(terms.pointValueRupiah),
    memberPointSpendStep: step,
    pointsSpendThreshold: step,
  }
}

export function pointValueSettings(value: number): StoreSettings {
  return { pointValue: value, pointValueRupiah: value, memberPointRedeemValue: value }
}

/** The rule of the settings tab, where a step of 0 switches points off. */
export function onePointPerStep(typed: string): StoreSettings {
  const step = fromZero(typed, DEFAULT_STEP)
  return {
    memberPointSpendStep: step,
    pointsSpendThreshold: step,
    pointsPerSpend: step,
    pointsEarned: 1,
    pointsEnabled: step > 0,
  }
}

export function shownSpendStep(settings: StoreSettings): number {
  const { isEnabled, spendThreshold } = resolvePointsRules(settings)
  return isEnabled ? spendThreshold : 0
}

/** Lays the given rules over the current ones. The earning rule is one point a threshold unless it is given too. */
export function changePointsRules(current: PointsRules, given: Partial<PointsRules>): StoreSettings {
  const fromOne = (value: unknown, fallback: number) => Math.max(1, toFiniteNumber(value) || fallback)
  const threshold = fromOne(given.spendThreshold, current.spendThreshold)
  const { minRedeemPoints } = { ...current, ...given }
  const terms = {
    pointsPerSpend: fromOne(given.pointsPerSpend, threshold),
    pointsEarned: fromOne(given.pointsEarned, 1),
    pointValueRupiah: fromOne(given.pointValueRupiah, current.pointValueRupiah),
    minRedeemPoints: Math.max(0, Math.round(toFiniteNumber(minRedeemPoints))),
  }
  return {
    ...pointsSettings(terms, threshold),
    ...('isEnabled' in given && { pointsEnabled: Boolean(given.isEnabled) }),
  }
}

export function simulationSentence(terms: PointsTerms): string {
  const { pointsPerSpend: spend, pointsEarned: earned, pointValueRupiah: value, minRedeemPoints: minimum } = terms
  const rupiah = (amount: number) => `Rp ${groupThousands(amount)}`
  const points = (count: number) => `${groupThousands(count)} poin`
  const exampleSpend = spend >= 50_000 ? 2 * spend : 10_000
  const examplePoints = Math.floor((exampleSpend * earned) / spend)
  return [
    `Belanja ${rupiah(spend)} dapat ${points(earned)}`,
    `(belanja ${rupiah(exampleSpend)} dapat ${points(examplePoints)} ≈ ${rupiah(examplePoints * value)}).`,
    `1 poin = ${rupiah(value)} potongan.`,
    minimum > 0
      ? `Minimal tukar ${points(minimum)} (= potongan ${rupiah(minimum * value)}).`
      : 'Tanpa batas minimal penukaran poin.',
  ].join(' ')
}

function fromZero(typed: string, fallback: number): number {
  const number = Number.parseInt(typed, 10)
  return number >= 0 ? number : fallback
}

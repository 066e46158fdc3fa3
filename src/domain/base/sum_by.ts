import { toFiniteNumber } from './fields.js'

/** An amount that is missing or no number counts as 0, so that one damaged record can't spoil a total. */
export function sumBy<Item>(items: readonly Item[], amountOf: (item: Item) => number | null | undefined): number {
  return items.reduce((total, item) => total + toFiniteNumber(amountOf(item)), 0)
}

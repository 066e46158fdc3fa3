import { randomBetween } from '../base/ids.js'

const INDONESIA = '899'

/** Thirteen digits for goods without a printed code. The last is no check digit, and the code may be taken already. */
export function randomBarcode(): string {
  return `${INDONESIA}${randomBetween(1_000_000_000, 9_999_999_999)}`
}

/** The ten digits that the inventory's product form proposes. */
export function randomShortBarcode(): string {
  return `${INDONESIA}${randomBetween(1_000_000, 9_999_999)}`
}

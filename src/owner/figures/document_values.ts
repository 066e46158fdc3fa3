import { type LpbRecord, type RepackRecord, sumReceivedValue } from '../../domain/index.js'

export function valueOfReceipt({ totalValue, items }: LpbRecord): number {
  return totalValue || sumReceivedValue(items)
}

/** The cost that a repack carried over to the goods that it made. */
export function valueOfRepack({ appliedCostPrice, unitHpp, targetQty }: RepackRecord): number {
  return (appliedCostPrice || unitHpp) * targetQty
}

import { type LpbRecord, type RepackRecord, sumReceivedValue, type WasteRecord } from '../../domain/index.js'

export function valueOfReceipt({ totalValue, items }: LpbRecord): number {
  return totalValue || sumReceivedValue(items)
}

export function unitCostOfRepack({ appliedCostPrice, unitHpp }: RepackRecord): number {
  return appliedCostPrice || unitHpp
}

/** The cost that a repack carried over to the goods that it made. */
export function valueOfRepack(repack: RepackRecord): number {
  return unitCostOfRepack(repack) * repack.targetQty
}

export function valueOfWaste({ totalLoss, costPrice, qty }: WasteRecord): number {
  return totalLoss || costPrice * qty
}

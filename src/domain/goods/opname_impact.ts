import { toFiniteNumber } from '../base/fields.js'
import { isManualAdjustmentMutation, type StockMutationRecord } from './stock_mutation.js'

export interface StockOpnameImpact {
  /** The cost value of stock found in excess. */
  surplusCost: number
  /** The cost value of missing stock, a positive amount. */
  lossCost: number
  netPcs: number
  rawNetCost: number
  /** What the profit loses; a net surplus never raises it. */
  profitImpact: number
}

const OPNAME_TYPES = ['SO_PLUS', 'SO_MINUS', 'SO_ADJUSTMENT']

export function isStockOpnameMutation(mutation: StockMutationRecord | null | undefined): boolean {
  if (!mutation) return false
  return OPNAME_TYPES.includes(mutation.type) && !isManualAdjustmentMutation(mutation)
}

/** `costOf` values the movements that carry no cost of their own. */
export function computeStockOpnameFinancialImpact(
  mutations: readonly StockMutationRecord[],
  costOf: (mutation: StockMutationRecord) => number = () => 0,
): StockOpnameImpact {
  let surplusCost = 0
  let lossCost = 0
  let netPcs = 0
  for (const mutation of mutations.filter(isStockOpnameMutation)) {
    const units = signedUnits(mutation)
    const value = financialAdjustment(mutation) ?? units * unitCost(mutation, costOf)
    netPcs += units
    surplusCost += Math.max(0, value)
    lossCost += Math.max(0, -value)
  }
  const rawNetCost = surplusCost - lossCost
  return { surplusCost, lossCost, netPcs, rawNetCost, profitImpact: Math.min(0, rawNetCost) }
}

function signedUnits({ type, qty }: StockMutationRecord): number {
  if (type === 'SO_PLUS') return Math.abs(qty)
  return type === 'SO_MINUS' ? -Math.abs(qty) : qty
}

/** The value that an opname booked itself. */
function financialAdjustment({ type, soData }: StockMutationRecord): number | undefined {
  const amount = type === 'SO_ADJUSTMENT' ? soData?.financialAdjustment : undefined
  return amount === undefined || amount === null ? undefined : toFiniteNumber(amount)
}

function unitCost(mutation: StockMutationRecord, costOf: (mutation: StockMutationRecord) => number): number {
  return mutation.costPrice > 0 ? mutation.costPrice : toFiniteNumber(costOf(mutation))
}

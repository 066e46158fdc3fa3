import { positiveAmountOf, toPositiveAmount } from '../base/fields.js'
import { toPlainRecord } from '../base/plain_record.js'
import type { ProductRecord } from './product_record.js'

interface MutationRule {
  /** The direction of the goods; without one the quantity keeps its own sign. */
  sign?: 1 | -1
  /** Goods without a cost price count at their selling price. */
  pricedWithoutCost?: true
  /** The product takes over the unit cost. The latest one counts; nothing is averaged. */
  setsProductCost?: true
}

const DELIVERY: MutationRule = { sign: 1, pricedWithoutCost: true, setsProductCost: true }
const LOSS: MutationRule = { sign: -1, pricedWithoutCost: true }

/** What each type of stock mutation does; "ADJUST" and unknown ones move the quantity as it is. */
const mutationRules: Readonly<Record<string, MutationRule>> = {
  IN_SUPPLIER: DELIVERY,
  IN: DELIVERY,
  IN_REPACK: { sign: 1, setsProductCost: true },
  IN_SUPPLIER_REPLACEMENT: { sign: 1 },
  RETURN_SALE: { sign: 1 },
  RETURN: { sign: 1 },
  SO_PLUS: { sign: 1 },
  SO_MINUS: { sign: -1 },
  OUT_SALE: { sign: -1 },
  OUT: { sign: -1 },
  OUT_REPACK: { sign: -1 },
  OUT_DAMAGE: LOSS,
  OUT_SUPPLIER_RETURN: LOSS,
}

export function ruleOfMutation(type: string): MutationRule {
  return mutationRules[type] ?? {}
}

export function signedQuantity(type: string, qty: number): number {
  const { sign } = ruleOfMutation(type)
  return sign ? sign * Math.abs(qty) : qty
}

/** The offered cost, else the product's cost price, else its selling price. */
export function getEffectiveUnitCost(product?: Partial<ProductRecord> | null, cost = 0): number {
  const record = toPlainRecord(product)
  return (
    toPositiveAmount(cost) ||
    positiveAmountOf(record, ['costPrice', 'cost_price', 'cost', 'buyPrice']) ||
    positiveAmountOf(record, ['priceA', 'price'])
  )
}

/** Goods that go by weight leave no trail of binary digits: 1 less 0.9 is 0.1. */
export function plainQuantity(qty: number): number {
  return Number(qty.toFixed(6))
}

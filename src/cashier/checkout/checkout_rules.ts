import { digitsOf, formatLocalIsoDate, type PointsRules, toFiniteNumber, toPositiveAmount } from '../../domain/index.js'
import { generateTransactionId } from './sale_id.js'

const METHODS = ['cash', 'qris', 'edc', 'transfer', 'split', 'kasbon'] as const

export type CheckoutMethod = (typeof METHODS)[number]

export interface ChangeDetails {
  isValid: boolean
  tender: number
  payable: number
  change: number
  shortage: number
}

export interface Redemption {
  points: number
  /** The points that were asked for are fewer than the store takes. */
  isBelowMinimum: boolean
}

export interface PayloadOptions {
  terminalSlot?: string
  cashier?: { nik?: string; name?: string }
  subtotal?: number
  tenderAmount?: number
  paymentMethod?: string
  cart?: readonly unknown[]
}

const SMALL_NOTES = new Map<unknown, number>([
  ['+2k', 2000],
  ['+5k', 5000],
])

export function toCheckoutMethod(method: string): CheckoutMethod {
  return METHODS.find((each) => each === method) ?? 'cash'
}

/** A number as it is, a text by its digits. */
export function amountTyped(value: string | number): number {
  return toPositiveAmount(typeof value === 'number' ? value : Number(digitsOf(value)))
}

/** The keys for notes add up, as the notes do on the counter. */
export function tenderAfterKey(key: string | number, tender: number, payable: number): number {
  if (key === 'exact') return payable
  if (key === 'clear') return 0
  return tender + (SMALL_NOTES.get(key) ?? amountTyped(key))
}

export function changeDetails(given: number, owed: number): ChangeDetails {
  const [tender, payable] = [toPositiveAmount(given), toPositiveAmount(owed)]
  const change = Math.max(0, tender - payable)
  return { isValid: tender >= payable, tender, payable, change, shortage: Math.max(0, payable - tender) }
}

/** The points to redeem: never more than the member has, nor than the bill can take. */
export function redeemPoints(asked: string | number, balance: number, total: number, rules: PointsRules): Redemption {
  const most = Math.floor(Math.min(balance, total / rules.pointValueRupiah))
  const points = asked === 'max' ? most : Math.min(most, Math.floor(amountTyped(asked)))
  const isBelowMinimum = points < rules.minRedeemPoints && (points > 0 || asked === 'max')
  return { points: isBelowMinimum ? 0 : points, isBelowMinimum }
}

export function dueDateIn(days: unknown, today = new Date()): string {
  const ahead = Math.min(365, Math.max(1, Math.round(toFiniteNumber(days) || 7)))
  return formatLocalIsoDate(new Date(today.getFullYear(), today.getMonth(), today.getDate() + ahead))
}

/** The summary of a payment, for embedders; the till stores a whole sale instead. */
export function buildTransactionPayload(options: PayloadOptions = {}) {
  const terminalSlot = options.terminalSlot || 'K1'
  const { tender, payable, change } = changeDetails(options.tenderAmount ?? 0, options.subtotal ?? 0)
  return {
    invoiceId: generateTransactionId(terminalSlot),
    date: new Date().toISOString(),
    terminalSlot,
    cashierNik: options.cashier?.nik || '1001',
    cashierName: options.cashier?.name || 'Kasir',
    subtotal: payable,
    tender,
    change,
    paymentMethod: (options.paymentMethod || 'CASH').toUpperCase(),
    items: [...(options.cart ?? [])],
    status: 'PAID',
  }
}

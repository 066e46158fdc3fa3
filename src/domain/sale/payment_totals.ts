import { toPositiveAmount, toTrimmedText } from '../base/fields.js'
import { isKasbonPaymentMethod, type KasbonRecord, resolveKasbonDownPayment } from './kasbon.js'
import type { TransactionRecord } from './transaction_record.js'

/**
 * `points` is a sale paid with points alone, `transfer` includes "EDC…", and `other` is the rest, "DEBIT" above all:
 * the closing counts `other` with the transfers, the daily recap with QRIS.
 */
export type PaymentKind = 'cash' | 'kasbon' | 'points' | 'qris' | 'transfer' | 'other'

export interface PaymentTotal {
  amount: number
  /** The number of sales. */
  count: number
}

export interface PaymentTotals extends Record<PaymentKind, PaymentTotal> {
  /** The amount includes the down payments of credit sales, the count doesn't. */
  cash: PaymentTotal
  /** What the credit sales left owing, and how many of them left a debt. */
  kasbon: PaymentTotal
  downPayments: number
  /** What all the sales came to, however they were paid. */
  turnover: number
}

type PaidSale = Pick<TransactionRecord, 'paymentMethod' | 'grandTotal'> & Partial<TransactionRecord>

/** "CASH+POIN" is cash, and so is a record that names no method: it is of a time when there was only cash. */
export function kindOfPayment(method: string | null | undefined): PaymentKind {
  const name = toTrimmedText(method).toLowerCase()
  if (name === '' || /^(cash|tunai)(\+|$)/.test(name)) return 'cash'
  if (isKasbonPaymentMethod(name)) return 'kasbon'
  if (name === 'poin' || name === 'point') return 'points'
  if (name.startsWith('qris')) return 'qris'
  return /^(transfer(\+|$)|edc)/.test(name) ? 'transfer' : 'other'
}

/** The debts tell the down payment of a credit sale that doesn't carry its own. */
export function totalsByPayment(sales: readonly PaidSale[], debts: readonly KasbonRecord[] = []): PaymentTotals {
  const totals = noTotals()
  for (const sale of sales) {
    const amount = toPositiveAmount(sale.payableAmount ?? sale.grandTotal)
    const kind = kindOfPayment(sale.paymentMethod)
    totals.turnover += amount
    if (kind !== 'kasbon') {
      addSale(totals[kind], amount)
      continue
    }
    const { dp, remaining } = resolveKasbonDownPayment(sale, debts)
    totals.cash.amount += dp
    totals.downPayments += dp
    if (remaining > 0) addSale(totals.kasbon, remaining)
  }
  return totals
}

function addSale(total: PaymentTotal, amount: number): void {
  total.amount += amount
  total.count++
}

function noTotals(): PaymentTotals {
  const none = () => ({ amount: 0, count: 0 })
  return {
    cash: none(),
    kasbon: none(),
    points: none(),
    qris: none(),
    transfer: none(),
    other: none(),
    downPayments: 0,
    turnover: 0,
  }
}

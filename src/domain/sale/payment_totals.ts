import { toPositiveAmount } from '../base/fields.js'
import { type KasbonRecord, resolveKasbonDownPayment } from './kasbon.js'
import { kindOfPayment, type PaymentKind } from './payment_kinds.js'
import type { TransactionRecord } from './transaction_record.js'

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
    downPayments: 0,
    turnover: 0,
  }
}

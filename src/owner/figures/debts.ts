import {
  calculateKasbonBalance,
  formatLocalIsoDate,
  isKasbonPaymentMethod,
  type KasbonBalance,
  type KasbonDownPayment,
  type KasbonPaymentRecord,
  type KasbonRecord,
  resolveKasbonDownPayment,
  sumBy,
  type TransactionRecord,
} from '../../domain/index.js'
import { inPeriod } from '../data/filters.js'
import { dashboardData } from '../data/state.js'

/* What customers owe doesn't depend on the period or the till; only what they have paid in does. */

export interface Debt {
  account: KasbonRecord
  payments: KasbonPaymentRecord[]
  balance: KasbonBalance
  /** All that was paid after the down payment, also with returned goods. */
  instalments: number
}

export interface DebtSummary {
  outstanding: number
  openCount: number
  overdueCount: number
  /** Money that came in during the period. */
  downPayments: number
  instalments: number
}

export interface CreditTerms extends KasbonDownPayment {
  dueDate: string
}

/** Every loaded account with its own payments. */
export function getOwnerKasbonData(): Debt[] {
  const paymentsOf = new Map<string, KasbonPaymentRecord[]>()
  for (const payment of dashboardData.kasbonPayments) {
    paymentsOf.set(payment.kasbonId, [...(paymentsOf.get(payment.kasbonId) ?? []), payment])
  }
  const today = formatLocalIsoDate()
  return dashboardData.kasbonRecords.map((account) => {
    const payments = paymentsOf.get(account.id) ?? []
    const balance = calculateKasbonBalance(account, payments, today)
    return { account, payments, balance, instalments: sumOfInstalments(payments) }
  })
}

export function isOpen({ balance }: Debt): boolean {
  return balance.status === 'OPEN' || balance.status === 'PARTIAL'
}

export function summarizeDebts(debts: readonly Debt[]): DebtSummary {
  const open = debts.filter(isOpen)
  const moneyIn = inPeriod(dashboardData.kasbonPayments, ['date', 'createdAt'], 'stays').filter(
    ({ paymentMethod }) => paymentMethod !== 'retur_credit',
  )
  return {
    outstanding: sumBy(open, ({ balance }) => balance.remaining),
    openCount: open.length,
    overdueCount: open.filter(({ balance }) => balance.isOverdue).length,
    downPayments: sumBy(moneyIn, ({ isDp, amount }) => (isDp ? amount : 0)),
    instalments: sumOfInstalments(moneyIn),
  }
}

/** As they were agreed at the sale; none for a sale that was paid. */
export function creditTermsOf(sale: TransactionRecord): CreditTerms | undefined {
  if (!isKasbonPaymentMethod(sale.paymentMethod)) return undefined
  const accounts = dashboardData.kasbonRecords
  const account = accounts.find(({ trxId }) => trxId === sale.id || trxId === sale.invoiceNumber)
  return { ...resolveKasbonDownPayment(sale, accounts), dueDate: sale.kasbonDueDate || account?.dueDate || '' }
}

function sumOfInstalments(payments: readonly KasbonPaymentRecord[]): number {
  return sumBy(payments, ({ isDp, amount }) => (isDp ? 0 : amount))
}

import { type KasbonPaymentRecord, kindOfPayment } from '../../domain/index.js'

export interface InstalmentTotals {
  /** Paid into the drawer. */
  kasbonCashIn: number
  /** Paid by QRIS, card or transfer. */
  kasbonBankIn: number
}

/** A down payment belongs to its sale, and returned goods are no money. */
export function isInstalment({ isDp, paymentMethod }: KasbonPaymentRecord): boolean {
  return !isDp && paymentMethod !== 'retur_credit'
}

/** What customers paid off later, by where the money went. */
export function instalmentTotals(payments: readonly KasbonPaymentRecord[]): InstalmentTotals {
  const totals = { kasbonCashIn: 0, kasbonBankIn: 0 }
  for (const { paymentMethod, amount } of payments.filter(isInstalment)) {
    totals[kindOfPayment(paymentMethod) === 'cash' ? 'kasbonCashIn' : 'kasbonBankIn'] += amount
  }
  return totals
}

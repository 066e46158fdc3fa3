import {
  type KasbonRecord,
  kindOfPayment,
  type PaymentKind,
  resolveKasbonDownPayment,
  sumBy,
  type TransactionRecord,
} from '../../domain/index.js'
import { getTrxPayable, getTrxPointDiscount } from './sale_money.js'

export const PAYMENT_GROUPS = ['cash', 'qris', 'transfer', 'kasbon'] as const satisfies PaymentKind[]

/** Points bring no money. */
export type PaymentGroup = Exclude<PaymentKind, 'points'>

export interface PaymentMix {
  /** Cash includes the down payments; kasbon is what the credit sales left owing; cards count as transfers. */
  amounts: Record<PaymentGroup, number>
  /** Whole percent that add up to 100, or all 0. */
  shares: Record<PaymentGroup, number>
  total: number
  downPayments: number
  /** What the credit sales came to. */
  kasbonNotes: number
  points: number
}

export function splitPayments(sales: readonly TransactionRecord[], debts: readonly KasbonRecord[]): PaymentMix {
  const amounts = { cash: 0, qris: 0, transfer: 0, kasbon: 0 }
  let downPayments = 0
  for (const sale of sales) {
    const kind = kindOfPayment(sale.paymentMethod)
    if (kind === 'kasbon') {
      const { dp, remaining } = resolveKasbonDownPayment(sale, debts)
      downPayments += dp
      amounts.kasbon += remaining
    } else if (kind !== 'points') amounts[kind] += getTrxPayable(sale)
  }
  amounts.cash += downPayments

  const total = sumBy(PAYMENT_GROUPS, (group) => amounts[group])
  const points = sumBy(sales, getTrxPointDiscount)
  const kasbonNotes = amounts.kasbon + downPayments
  return { amounts, shares: sharesOf(amounts, total), total, downPayments, kasbonNotes, points }
}

/** The last group that is shown takes what the rounding leaves. */
function sharesOf(amounts: PaymentMix['amounts'], total: number): PaymentMix['shares'] {
  if (total === 0) return { cash: 0, qris: 0, transfer: 0, kasbon: 0 }
  const shareOf = (group: PaymentGroup) => Math.round((amounts[group] / total) * 100)
  const [cash, qris] = [shareOf('cash'), shareOf('qris')]
  if (amounts.kasbon === 0) return { cash, qris, transfer: Math.max(0, 100 - cash - qris), kasbon: 0 }
  const transfer = shareOf('transfer')
  return { cash, qris, transfer, kasbon: Math.max(0, 100 - cash - qris - transfer) }
}

import {
  calculateExpectedCash,
  isKasbonPaymentMethod,
  type KasbonRecord,
  type ReturnRecord,
  resolveKasbonDownPayment,
  type TransactionRecord,
  toPositiveAmount,
  toTrimmedText,
} from '../../domain/index.js'
import type { PosLists } from '../disk/collections.js'
import type { ClosingDays } from '../disk/session_records.js'
import type { ClosingScope } from './klerk_ownership.js'
import {
  openCashDrops,
  openDrawerExpenses,
  openInstalments,
  openReturns,
  openSales,
  openSupplierCash,
} from './open_records.js'

/** The lists that a closing reads. */
export type ShiftRecords = Pick<
  PosLists,
  'transactions' | 'returns' | 'cashDrops' | 'expenses' | 'kasbonRecords' | 'kasbonPayments' | 'supplierReturns'
>

/** What a shift took and gave, in whole rupiah. */
export interface ShiftReconciliation {
  /** With the down payments of credit sales. */
  cashSales: number
  cashRefunds: number
  /** How far more left the drawer than came in. */
  cashRefundShortfall: number
  cashDropAmount: number
  drawerExpenseAmount: number
  qrisSales: number
  /** Cards, transfers and whatever else isn't cash. */
  edcSales: number
  /** What customers still owe for the credit sales. */
  kasbonSales: number
  /** Instalments of older debts, paid in cash. */
  kasbonCashIn: number
  supplierReturnCashIn: number
  /** What the drawer must hold besides the opening cash. */
  expectedCash: number
  /** The live records, not copies. */
  todayTrxs: TransactionRecord[]
}

export function computeReconciliation(
  records: ShiftRecords,
  scope: ClosingScope,
  days: ClosingDays,
): ShiftReconciliation {
  const todayTrxs = openSales(records.transactions, scope)
  const { cashSales, qrisSales, edcSales, kasbonSales } = sumSales(todayTrxs, records.kasbonRecords)
  const instalments = openInstalments(records.kasbonPayments, scope)
  const kasbonCashIn = sum(instalments, ({ paymentMethod, amount }) => (isCash(paymentMethod) ? amount : 0))
  const supplierReturnCashIn = sum(openSupplierCash(records.supplierReturns, scope), ({ totalClaim }) => totalClaim)
  const cashRefunds = sum(openReturns(records.returns, scope, days), refundedCash)
  const cashDropAmount = sum(openCashDrops(records.cashDrops, scope, days), ({ amount }) => amount)
  const drawerExpenseAmount = sum(openDrawerExpenses(records.expenses, scope, days), ({ amount }) => amount)

  const cashIn = cashSales + kasbonCashIn + supplierReturnCashIn
  return {
    cashSales,
    cashRefunds,
    cashRefundShortfall: Math.max(0, cashRefunds + cashDropAmount + drawerExpenseAmount - cashIn),
    cashDropAmount,
    drawerExpenseAmount,
    qrisSales,
    edcSales,
    kasbonSales,
    kasbonCashIn,
    supplierReturnCashIn,
    expectedCash: calculateExpectedCash(cashIn, cashRefunds, cashDropAmount, drawerExpenseAmount),
    todayTrxs,
  }
}

function sumSales(sales: readonly TransactionRecord[], accounts: readonly KasbonRecord[]) {
  const sums = { cashSales: 0, qrisSales: 0, edcSales: 0, kasbonSales: 0 }
  for (const sale of sales) {
    if (isKasbonPaymentMethod(sale.paymentMethod)) {
      const { dp, remaining } = resolveKasbonDownPayment(sale, accounts)
      sums.cashSales += dp
      sums.kasbonSales += remaining
      continue
    }
    const kind = kindOfPayment(sale.paymentMethod)
    if (kind) sums[kind] += toPositiveAmount(sale.payableAmount ?? sale.grandTotal)
  }
  return sums
}

/** Nothing for a sale that was paid with points alone. */
function kindOfPayment(method: string): 'cashSales' | 'qrisSales' | 'edcSales' | undefined {
  if (isCash(method)) return 'cashSales'
  const name = method.trim().toLowerCase()
  if (name === 'poin' || name === 'point') return undefined
  return name.startsWith('qris') ? 'qrisSales' : 'edcSales'
}

/** Also for cash together with points; a record that names no method is of a time when there was only cash. */
function isCash(method: unknown): boolean {
  return /^((cash|tunai)(\+.*)?)?$/i.test(toTrimmedText(method))
}

function refundedCash({ refundMethod, cashRefundAmount, totalRefund }: ReturnRecord): number {
  return isCash(refundMethod) ? (cashRefundAmount ?? totalRefund) : 0
}

function sum<Item>(items: readonly Item[], amountOf: (item: Item) => number): number {
  return items.reduce((total, item) => total + toPositiveAmount(amountOf(item)), 0)
}

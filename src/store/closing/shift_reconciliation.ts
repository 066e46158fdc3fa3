import {
  calculateExpectedCash,
  kindOfPayment,
  type ReturnRecord,
  sumBy,
  type TransactionRecord,
  totalsByPayment,
} from '../../domain/index.js'
import type { PosLists } from '../disk/collections.js'
import type { ClosingDays } from '../disk/session_records.js'
import { type InstalmentTotals, instalmentTotals } from './instalment_totals.js'
import type { ClosingScope } from './klerk_ownership.js'
import { type CashLists, openRecords } from './open_records.js'

/** The lists that a closing reads. */
export type ShiftRecords = CashLists & Pick<PosLists, 'kasbonRecords'>

/** What a shift took and gave, in whole rupiah. */
export interface ShiftReconciliation extends InstalmentTotals {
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
  const open = openRecords(records, scope, days)
  const { cash, qris, transfer, kasbon } = totalsByPayment(open.transactions, records.kasbonRecords)
  const instalments = instalmentTotals(open.kasbonPayments)
  const supplierReturnCashIn = sumBy(open.supplierReturns, ({ totalClaim }) => totalClaim)
  const cashRefunds = sumBy(open.returns, refundedCash)
  const cashDropAmount = sumBy(open.cashDrops, ({ amount }) => amount)
  const drawerExpenseAmount = sumBy(open.expenses, ({ amount }) => amount)

  const cashIn = cash.amount + instalments.kasbonCashIn + supplierReturnCashIn
  return {
    cashSales: cash.amount,
    cashRefunds,
    cashRefundShortfall: Math.max(0, cashRefunds + cashDropAmount + drawerExpenseAmount - cashIn),
    cashDropAmount,
    drawerExpenseAmount,
    qrisSales: qris.amount,
    edcSales: transfer.amount,
    kasbonSales: kasbon.amount,
    ...instalments,
    supplierReturnCashIn,
    expectedCash: calculateExpectedCash(cashIn, cashRefunds, cashDropAmount, drawerExpenseAmount),
    todayTrxs: open.transactions,
  }
}

/** What a return took out of the drawer. */
export function refundedCash({ refundMethod, cashRefundAmount, totalRefund }: ReturnRecord): number {
  return kindOfPayment(refundMethod) === 'cash' ? (cashRefundAmount ?? totalRefund) : 0
}

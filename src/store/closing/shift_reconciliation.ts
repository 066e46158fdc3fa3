import {
  calculateExpectedCash,
  type KasbonRecord,
  kindOfPayment,
  type ReturnRecord,
  sumBy,
  summarizeExpenses,
  type TransactionRecord,
  totalsByPayment,
} from '../../domain/index.js'
import type { PosLists } from '../disk/collections.js'
import type { ActiveShiftRecord } from '../disk/session_records.js'
import type { POSStore } from '../state/pos_state.js'
import { drawerFloat } from './drawer_float.js'
import { type InstalmentTotals, instalmentTotals } from './instalment_totals.js'
import { type CashLists, type Drawers, floatTest, openRecords, pickCash } from './open_records.js'

/** What a closing reads. */
export type ShiftRecords = Drawers & Pick<PosLists, 'kasbonRecords'> & { activeShift: ActiveShiftRecord | null }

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
  /** What the opening cash has of all this; less than nothing where more had left the drawer than come in. */
  cashInFloat: number
  /** What the drawer must hold besides the opening cash. */
  expectedCash: number
  /** The live records, not copies. */
  todayTrxs: TransactionRecord[]
}

export function computeReconciliation(records: ShiftRecords, terminalSlot: string): ShiftReconciliation {
  const open = openRecords(records, { activeUser: null, terminalSlot })
  const { cash, qris, transfer, kasbon } = totalsByPayment(open.transactions, records.kasbonRecords)
  const instalments = instalmentTotals(open.kasbonPayments)
  const supplierReturnCashIn = sumBy(open.supplierReturns, ({ totalClaim }) => totalClaim)
  const cashRefunds = sumBy(open.returns, refundedCash)
  const cashDropAmount = sumBy(open.cashDrops, ({ amount }) => amount)
  const drawerExpenseAmount = sumBy(open.expenses, ({ amount }) => amount)

  const cashInFloat = cashMoved(pickCash(open, floatTest(records.activeShift)), records.kasbonRecords)
  const cashIn = cash.amount + instalments.kasbonCashIn + supplierReturnCashIn
  return {
    cashSales: cash.amount,
    cashRefunds,
    cashRefundShortfall: Math.max(0, cashRefunds + cashDropAmount + drawerExpenseAmount + cashInFloat - cashIn),
    cashDropAmount,
    drawerExpenseAmount,
    qrisSales: qris.amount,
    edcSales: transfer.amount,
    kasbonSales: kasbon.amount,
    ...instalments,
    supplierReturnCashIn,
    cashInFloat,
    expectedCash: calculateExpectedCash(cashIn - cashInFloat, cashRefunds, cashDropAmount, drawerExpenseAmount),
    todayTrxs: open.transactions,
  }
}

/** What lies in a terminal's drawer now; below zero where more has left it than ever was there. */
export function drawerBalance(
  shop: ShiftRecords & Pick<POSStore, 'settings'>,
  terminalSlot: string,
  { expectedCash, cashRefundShortfall } = computeReconciliation(shop, terminalSlot),
): number {
  return drawerFloat(shop, terminalSlot) + expectedCash - cashRefundShortfall
}

/** What came into the drawers, less what left them. */
export function cashMoved(lists: CashLists, debts: readonly KasbonRecord[]): number {
  const cashIn =
    totalsByPayment(lists.transactions, debts).cash.amount +
    instalmentTotals(lists.kasbonPayments).kasbonCashIn +
    sumBy(lists.supplierReturns, ({ totalClaim }) => totalClaim)
  const cashOut =
    sumBy(lists.returns, refundedCash) +
    sumBy(lists.cashDrops, ({ amount }) => amount) +
    summarizeExpenses(lists.expenses).drawerTotal
  return cashIn - cashOut
}

/** What a return took out of the drawer. */
export function refundedCash({ refundMethod, cashRefundAmount, totalRefund }: ReturnRecord): number {
  return kindOfPayment(refundMethod) === 'cash' ? (cashRefundAmount ?? totalRefund) : 0
}

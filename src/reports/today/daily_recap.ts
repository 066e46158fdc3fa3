import {
  formatLocalIsoDate,
  isClosingId,
  isDateMatchingToday,
  resolveActiveTerminalSlot,
  type SupplierReturnRecord,
  sumBy,
  summarizeExpenses,
  type TransactionRecord,
  totalsByPayment,
} from '../../domain/index.js'
import { closingsOf, drawerFloat } from '../../store/closing/drawer_float.js'
import { instalmentTotals } from '../../store/closing/instalment_totals.js'
import { isOfOtherTerminal } from '../../store/closing/klerk_ownership.js'
import { type CashLists, type CashRecord, pickCash } from '../../store/closing/open_records.js'
import { cashMoved, drawerBalance, refundedCash } from '../../store/closing/shift_reconciliation.js'
import { recordsOfDay } from '../../store/repositories/record_day.js'
import type { POSStore } from '../../store/state/pos_state.js'

/** The print jobs read these fields by name. */
export type DailyRecapSummary = ReturnType<typeof computeDailyRecap>

/**
 * The whole day of the store, over all shifts and tills, and what of it lies in this drawer now. What one cashier answers
 * for is the closing's figure.
 */
export function computeDailyRecap(state: POSStore) {
  const { kasbonRecords } = state
  const today = recordsOfToday(state)
  const totals = totalsByPayment(today.transactions, kasbonRecords)
  const expenses = summarizeExpenses(today.expenses)
  const slot = resolveActiveTerminalSlot(state)
  const returnAmount = sumBy(today.returns, ({ totalRefund }) => totalRefund)
  const cashReturnRefunds = sumBy(today.returns, refundedCash)
  const initialCash = drawerFloat(state, slot)
  const drawerCash = Math.max(0, drawerBalance(state, slot))
  // What of the day's cash lies elsewhere: handed in by this till's closed shifts, or in the other till.
  const otherTills = pickCash(today, (record) => isOfOtherTerminal(record, slot))
  const otherTillCash = cashMoved(otherTills, kasbonRecords)
  const closings = recordsOfDay(closingsOf(slot, state.klerkHistory), formatLocalIsoDate())
  const closedShiftCash = sumBy(closings, ({ physicalCash }) => physicalCash)
  // What a closing found too little or too much is no cash of another day.
  const dueOfClosedShifts = sumBy(closings, ({ expectedCash }) => expectedCash)
  return {
    trxCount: today.transactions.length,
    netTurnover: Math.max(0, totals.turnover - returnAmount),
    cashSales: totals.cash.amount,
    kasbonDpAmount: totals.downPayments,
    qrisSales: totals.qris.amount,
    transferSales: totals.transfer.amount,
    kasbonSales: totals.kasbon.amount,
    ...instalmentTotals(today.kasbonPayments),
    supplierReturnCashIn: sumBy(today.supplierReturns, ({ totalClaim }) => totalClaim),
    pointDiscount: sumBy(today.transactions, ({ pointDiscount }) => pointDiscount),
    returnAmount,
    cashReturnRefunds,
    creditedRefunds: returnAmount - cashReturnRefunds,
    cashDropAmount: sumBy(today.cashDrops, ({ amount }) => amount),
    drawerExpenseAmount: expenses.drawerTotal,
    ownerExpenseAmount: expenses.ownerTotal,
    totalExpenseAmount: expenses.totalActive,
    initialCash,
    drawerCash,
    closedShiftCash,
    otherTillCash,
    /** From before midnight, or because one shift's float was not the next one's. */
    earlierCash: drawerCash + dueOfClosedShifts + otherTillCash - initialCash - cashMoved(today, kasbonRecords),
    closedShiftSales: turnoverOf(today.transactions.filter((sale) => isHandedIn(sale, slot))),
    otherTillSales: turnoverOf(otherTills.transactions),
  }
}

function turnoverOf(sales: readonly TransactionRecord[]): number {
  return totalsByPayment(sales).turnover
}

function isHandedIn(record: CashRecord, slot: string): boolean {
  return isClosingId(record.klerkId) && !isOfOtherTerminal(record, slot)
}

function recordsOfToday(state: POSStore): CashLists {
  const today = formatLocalIsoDate()
  return {
    transactions: recordsOfDay(state.transactions, today),
    returns: recordsOfDay(state.returns, today),
    cashDrops: state.cashDrops.filter(({ date, timestamp }) => isDateMatchingToday(date, timestamp)),
    expenses: recordsOfDay(state.expenses, today),
    kasbonPayments: recordsOfDay(state.kasbonPayments, today),
    supplierReturns: state.supplierReturns.filter(isPaidInCashToday),
  }
}

function isPaidInCashToday({ status, compensationType, resolvedAt, date, createdAt }: SupplierReturnRecord): boolean {
  const isCash = status === 'COMPLETED' && compensationType?.toUpperCase() === 'CASH_DRAWER'
  return isCash && isDateMatchingToday(resolvedAt || date || createdAt)
}

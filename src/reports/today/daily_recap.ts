import {
  formatLocalIsoDate,
  isDateMatchingToday,
  type KasbonPaymentRecord,
  kindOfPayment,
  resolveActiveTerminalSlot,
  type SupplierReturnRecord,
  sumBy,
  summarizeExpenses,
  toFiniteNumber,
  totalsByPayment,
} from '../../domain/index.js'
import { USUAL_OPENING_CASH } from '../../store/closing/drawer_float.js'
import { isOfOtherTerminal } from '../../store/closing/klerk_ownership.js'
import { refundedCash } from '../../store/closing/shift_reconciliation.js'
import { recordsOfDay } from '../../store/repositories/record_day.js'
import type { POSStore } from '../../store/state/pos_state.js'

/** The print jobs read these fields by name. */
export type DailyRecapSummary = ReturnType<typeof computeDailyRecap>

/** The whole day of the store, over all shifts and tills. What one cashier answers for is the closing's figure. */
export function computeDailyRecap(state: POSStore) {
  const today = formatLocalIsoDate()
  const sales = recordsOfDay(state.transactions, today)
  const returns = recordsOfDay(state.returns, today)
  const totals = totalsByPayment(sales, state.kasbonRecords)
  const expenses = summarizeExpenses(recordsOfDay(state.expenses, today))
  const drops = state.cashDrops.filter(({ date, timestamp }) => isDateMatchingToday(date, timestamp))
  const instalments = recordsOfDay(state.kasbonPayments, today).filter(isCashInstalment)

  const initialCash = toFiniteNumber(state.activeShift?.initialCash ?? state.settings.initialCash, USUAL_OPENING_CASH)
  const kasbonCashIn = sumBy(instalments, ({ amount }) => amount)
  const supplierReturnCashIn = sumBy(state.supplierReturns.filter(isPaidInCashToday), ({ totalClaim }) => totalClaim)
  const returnAmount = sumBy(returns, ({ totalRefund }) => totalRefund)
  const cashReturnRefunds = sumBy(returns, refundedCash)
  const cashDropAmount = sumBy(drops, ({ amount }) => amount)
  const cashIn = initialCash + totals.cash.amount + kasbonCashIn + supplierReturnCashIn
  return {
    trxCount: sales.length,
    netTurnover: Math.max(0, totals.turnover - returnAmount),
    cashSales: totals.cash.amount,
    kasbonDpAmount: totals.downPayments,
    qrisSales: totals.qris.amount,
    transferSales: totals.transfer.amount,
    kasbonSales: totals.kasbon.amount,
    kasbonCashIn,
    supplierReturnCashIn,
    pointDiscount: sumBy(sales, ({ pointDiscount }) => pointDiscount),
    returnAmount,
    cashReturnRefunds,
    cashDropAmount,
    drawerExpenseAmount: expenses.drawerTotal,
    ownerExpenseAmount: expenses.ownerTotal,
    totalExpenseAmount: expenses.totalActive,
    initialCash,
    drawerCash: Math.max(0, cashIn - cashReturnRefunds - cashDropAmount - expenses.drawerTotal),
  }
}

/** The part of the recap's drawer cash that lies in another till's drawer. */
export function cashOfOtherTills(state: POSStore): number {
  const slot = resolveActiveTerminalSlot(state)
  const today = formatLocalIsoDate()
  const sales = recordsOfDay(state.transactions, today).filter((sale) => isOfOtherTerminal(sale, slot))
  const payments = recordsOfDay(state.kasbonPayments, today).filter((payment) => isOfOtherTerminal(payment, slot))
  const instalments = sumBy(payments.filter(isCashInstalment), ({ amount }) => amount)
  return totalsByPayment(sales, state.kasbonRecords).cash.amount + instalments
}

/** A down payment is counted with its sale. */
function isCashInstalment({ isDp, paymentMethod }: KasbonPaymentRecord): boolean {
  return !isDp && kindOfPayment(paymentMethod) === 'cash'
}

function isPaidInCashToday({ status, compensationType, resolvedAt, date, createdAt }: SupplierReturnRecord): boolean {
  const isCash = status === 'COMPLETED' && compensationType?.toUpperCase() === 'CASH_DRAWER'
  return isCash && isDateMatchingToday(resolvedAt || date || createdAt)
}

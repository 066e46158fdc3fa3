import {
  formatLocalIsoDate,
  isClosingId,
  isDateMatchingToday,
  type KasbonRecord,
  resolveActiveTerminalSlot,
  type SupplierReturnRecord,
  sumBy,
  summarizeExpenses,
  totalsByPayment,
} from '../../domain/index.js'
import { drawerFloat } from '../../store/closing/drawer_float.js'
import { instalmentTotals } from '../../store/closing/instalment_totals.js'
import { isOfOtherTerminal } from '../../store/closing/klerk_ownership.js'
import { type CashLists, openRecords } from '../../store/closing/open_records.js'
import { refundedCash } from '../../store/closing/shift_reconciliation.js'
import { closingDays } from '../../store/disk/session_records.js'
import { recordsOfDay } from '../../store/repositories/record_day.js'
import type { POSStore } from '../../store/state/pos_state.js'

/** The print jobs read these fields by name. */
export type DailyRecapSummary = ReturnType<typeof computeDailyRecap>

/** The whole day of the store, over all shifts and tills. What one cashier answers for is the closing's figure. */
export function computeDailyRecap(state: POSStore) {
  const today = recordsOfToday(state)
  const totals = totalsByPayment(today.transactions, state.kasbonRecords)
  const expenses = summarizeExpenses(today.expenses)
  const slot = resolveActiveTerminalSlot(state)
  const initialCash = drawerFloat(state, slot)
  const uncounted = cashMoved(
    pick(today, (record) => !isHandedIn(record, slot)),
    state.kasbonRecords,
  )
  const returnAmount = sumBy(today.returns, ({ totalRefund }) => totalRefund)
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
    cashReturnRefunds: sumBy(today.returns, refundedCash),
    cashDropAmount: sumBy(today.cashDrops, ({ amount }) => amount),
    drawerExpenseAmount: expenses.drawerTotal,
    ownerExpenseAmount: expenses.ownerTotal,
    totalExpenseAmount: expenses.totalActive,
    initialCash,
    drawerCash: Math.max(0, initialCash + uncounted + handedIn(today, state.kasbonRecords, slot)),
  }
}

/** What parts the recap's drawer cash from what lies in this drawer now. */
export function cashElsewhere(state: POSStore): Record<'closedShifts' | 'otherTills' | 'beforeMidnight', number> {
  const slot = resolveActiveTerminalSlot(state)
  const today = recordsOfToday(state)
  const share = (isPart: (record: DrawerRecord) => boolean) => cashMoved(pick(today, isPart), state.kasbonRecords)
  return {
    closedShifts: handedIn(today, state.kasbonRecords, slot),
    otherTills: share((record) => isOfOtherTerminal(record, slot)),
    beforeMidnight: movedBefore(today, state, slot),
  }
}

/** By the closed shifts of this till. One that paid out more than it took has left a smaller float instead. */
function handedIn(today: CashLists, debts: readonly KasbonRecord[], slot: string): number {
  const closed = pick(today, (record) => isHandedIn(record, slot))
  const closings = new Set(Object.values(closed).flatMap((records) => records.map(({ klerkId }) => klerkId)))
  const takingsOf = (closing: unknown) => pick(closed, ({ klerkId }) => klerkId === closing)
  return sumBy([...closings], (closing) => Math.max(0, cashMoved(takingsOf(closing), debts)))
}

function isHandedIn(record: DrawerRecord, slot: string): boolean {
  return isClosingId(record.klerkId) && !isOfOtherTerminal(record, slot)
}

/** The night shift's cash of the evening is in the drawer, but in no sum of today. */
function movedBefore(today: CashLists, state: POSStore, terminalSlot: string): number {
  const { activeShift, kasbonRecords } = state
  if (!activeShift) return 0
  const activeUser = { nik: activeShift.cashierNik, name: activeShift.cashierName }
  const ofToday = new Set<DrawerRecord>(Object.values(today).flat())
  const open = openRecords(state, { activeUser, terminalSlot }, closingDays(activeShift))
  return cashMoved(
    pick(open, (record) => !ofToday.has(record)),
    kasbonRecords,
  )
}

type DrawerRecord = CashLists[keyof CashLists][number]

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

function pick(lists: CashLists, isPart: (record: DrawerRecord) => boolean): CashLists {
  return {
    transactions: lists.transactions.filter(isPart),
    returns: lists.returns.filter(isPart),
    cashDrops: lists.cashDrops.filter(isPart),
    expenses: lists.expenses.filter(isPart),
    kasbonPayments: lists.kasbonPayments.filter(isPart),
    supplierReturns: lists.supplierReturns.filter(isPart),
  }
}

/** What came into the drawers, less what left them. */
function cashMoved(lists: CashLists, debts: readonly KasbonRecord[]): number {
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

function isPaidInCashToday({ status, compensationType, resolvedAt, date, createdAt }: SupplierReturnRecord): boolean {
  const isCash = status === 'COMPLETED' && compensationType?.toUpperCase() === 'CASH_DRAWER'
  return isCash && isDateMatchingToday(resolvedAt || date || createdAt)
}

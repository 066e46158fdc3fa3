import {
  type CashDropRecord,
  type ExpenseRecord,
  isVoidedRecord,
  type KasbonPaymentRecord,
  normalizeFundingSource,
  normalizeRecordDate,
  type ReturnRecord,
  type SupplierReturnRecord,
  type TransactionRecord,
  toTrimmedText,
} from '../../domain/index.js'
import type { PosLists } from '../disk/collections.js'
import type { ClosingDays } from '../disk/session_records.js'
import { isInstalment } from './instalment_totals.js'
import { type ClosingScope, isOfOtherTerminal, isRecordOfActiveCashier, isSaleOfCashier } from './klerk_ownership.js'

/*
 * What no closing has counted yet. A record is open until a closing writes its id into it, whatever the clock says.
 * Refunds, drops and expenses that name no shift count on their day only.
 */

/** The lists that hold what moves a drawer's cash. */
export type CashLists = Pick<
  PosLists,
  'transactions' | 'returns' | 'cashDrops' | 'expenses' | 'kasbonPayments' | 'supplierReturns'
>

/** All that a closing of this cashier at this terminal counts; without `days`, only what was surely made in a shift. */
export function openRecords(lists: CashLists, scope: ClosingScope, days?: ClosingDays): CashLists {
  return {
    transactions: openSales(lists.transactions, scope),
    returns: openReturns(lists.returns, scope, days),
    cashDrops: openCashDrops(lists.cashDrops, scope, days),
    expenses: openDrawerExpenses(lists.expenses, scope, days),
    kasbonPayments: openInstalments(lists.kasbonPayments, scope).filter((payment) => days || payment.shiftOpenedAt),
    supplierReturns: days ? openSupplierCash(lists.supplierReturns, scope) : [],
  }
}

/** A record that a cashier has left in the drawer, as far as it says whose it is. */
export interface LeftRecord {
  cashierNik?: string | null
  cashierName?: string
  cashier?: string
  previousCashierNik?: string
}

/** What the shifts of other cashiers have left in this terminal's drawer, sales first. */
export function recordsLeftByOthers(lists: CashLists, scope: ClosingScope): LeftRecord[] {
  const own = new Set(recordsWithCashier(openRecords(lists, scope)))
  return recordsWithCashier(openRecords(lists, { ...scope, activeUser: null })).filter((record) => !own.has(record))
}

function recordsWithCashier({ transactions, returns, cashDrops, expenses, kasbonPayments }: CashLists): LeftRecord[] {
  return [...transactions, ...returns, ...cashDrops, ...expenses, ...kasbonPayments]
}

export function hasNone(lists: CashLists): boolean {
  return Object.values(lists).every(({ length }) => length === 0)
}

export function openSales(sales: readonly TransactionRecord[], scope: ClosingScope): TransactionRecord[] {
  return sales.filter((sale) => !sale.klerkId && !sale.klerked && !isVoidedSale(sale) && isSaleOfCashier(sale, scope))
}

export function openReturns(returns: readonly ReturnRecord[], scope: ClosingScope, days?: ClosingDays): ReturnRecord[] {
  return returns.filter((record) => !record.klerkId && isDue(record, days) && isRecordOfActiveCashier(record, scope))
}

/** A drop that counts as closed without naming its closing is linked to the next one, but not counted again. */
export function unlinkedCashDrops(
  drops: readonly CashDropRecord[],
  scope: ClosingScope,
  days?: ClosingDays,
): CashDropRecord[] {
  return drops.filter((drop) => !drop.klerkId && isDue(drop, days) && isRecordOfActiveCashier(drop, scope))
}

export function openCashDrops(
  drops: readonly CashDropRecord[],
  scope: ClosingScope,
  days?: ClosingDays,
): CashDropRecord[] {
  return unlinkedCashDrops(drops, scope, days).filter((drop) => !drop.klerked)
}

export function openDrawerExpenses(
  expenses: readonly ExpenseRecord[],
  scope: ClosingScope,
  days?: ClosingDays,
): ExpenseRecord[] {
  return expenses.filter(
    (expense) =>
      !expense.klerkId &&
      !isVoidedRecord(expense) &&
      normalizeFundingSource(expense.source) === 'DRAWER' &&
      isDue(expense, days) &&
      isRecordOfActiveCashier(expense, scope),
  )
}

/** What customers paid off later, in whatever way. */
export function openInstalments(
  payments: readonly KasbonPaymentRecord[],
  { activeUser, terminalSlot }: ClosingScope,
): KasbonPaymentRecord[] {
  const activeNik = toTrimmedText(activeUser?.nik)
  return payments.filter((payment) => {
    if (payment.klerkId || !isInstalment(payment)) return false
    // The sync brings the other till's instalments, and one person may stand at both.
    if (isOfOtherTerminal(payment, terminalSlot)) return false
    const nik = toTrimmedText(payment.cashierNik)
    return nik === '' || activeNik === '' || nik === activeNik
  })
}

/** Claims that a supplier settled with cash into the drawer of this terminal. */
export function openSupplierCash(
  returns: readonly SupplierReturnRecord[],
  { terminalSlot }: ClosingScope,
): SupplierReturnRecord[] {
  const slot = toCode(terminalSlot)
  return returns.filter((claim) => {
    if (claim.klerked || claim.klerkId) return false
    if (toCode(claim.status) !== 'COMPLETED' || toCode(claim.compensationType) !== 'CASH_DRAWER') return false
    const terminal = toCode(claim.terminalId)
    return terminal === '' || slot === '' || terminal === slot
  })
}

function isVoidedSale(sale: { status?: unknown; voided?: unknown; id: string }): boolean {
  return sale.voided === true || ['VOID', 'VOIDED'].includes(toCode(sale.status))
}

interface DatedRecord {
  shiftOpenedAt?: string
  date: string
  timestamp?: unknown
  createdAt?: string
}

function isDue(record: DatedRecord, days: ClosingDays | undefined): boolean {
  if (record.shiftOpenedAt) return true
  const day = normalizeRecordDate(record.date, record.timestamp || record.createdAt)
  return days !== undefined && day >= days.first && day <= days.last
}

function toCode(value: unknown): string {
  return toTrimmedText(value).toUpperCase()
}

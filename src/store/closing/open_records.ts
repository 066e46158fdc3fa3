import {
  type CashDropRecord,
  CLOSING_STAMPS,
  type ExpenseRecord,
  isVoidedRecord,
  type KasbonPaymentRecord,
  normalizeFundingSource,
  type ReturnRecord,
  type SupplierReturnRecord,
  type TransactionRecord,
  toTrimmedText,
} from '../../domain/index.js'
import type { PosLists } from '../disk/collections.js'
import { type ActiveShiftRecord, BETWEEN_SHIFTS } from '../disk/session_records.js'
import { closingsOf } from './drawer_float.js'
import { isInstalment } from './instalment_totals.js'
import { type ClosingScope, isOfOtherTerminal, isRecordOfActiveCashier, isSaleOfCashier } from './klerk_ownership.js'

/*
 * What no closing has counted yet. It belongs to its drawer and to the next closing of that, whoever made it and
 * whatever the day: a closing writes its id into all that it counts.
 */

/** The lists that hold what moves a drawer's cash. */
export type CashLists = Pick<
  PosLists,
  'transactions' | 'returns' | 'cashDrops' | 'expenses' | 'kasbonPayments' | 'supplierReturns'
>

export type CashRecord = CashLists[keyof CashLists][number]

export type Drawers = CashLists & Pick<PosLists, 'klerkHistory'>

/** All that the next closing of a terminal counts; of one cashier only, where the scope names them. */
export function openRecords(drawers: Drawers, scope: ClosingScope): CashLists {
  const since = countedUntil(drawers, scope.terminalSlot)
  return {
    transactions: openSales(drawers.transactions, scope),
    returns: openReturns(drawers.returns, scope, since),
    cashDrops: openCashDrops(drawers.cashDrops, scope, since),
    expenses: openDrawerExpenses(drawers.expenses, scope, since),
    kasbonPayments: openInstalments(drawers.kasbonPayments, scope, since),
    supplierReturns: openSupplierCash(drawers.supplierReturns, scope),
  }
}

/**
 * What of it a shift has to be closed for: the drawer is locked to its cashier until then. Cash that an owner has moved
 * between two shifts waits for the next closing without a lock, as a part of the next float.
 */
export function openShiftRecords(
  drawers: Drawers & { activeShift: ActiveShiftRecord | null },
  scope: ClosingScope,
): CashLists {
  const { activeShift } = drawers
  const isOpen = activeShift?.status === 'OPEN'
  const isInFloat = floatTest(activeShift)
  const open = openRecords(drawers, scope)
  const sales = new Set<CashRecord>(open.transactions)
  return pickCash(open, (record) => sales.has(record) || namesShift(record) || (isOpen && !isInFloat(record)))
}

/**
 * Answers a test of whether a record's cash lay in the drawer when the shift's float was counted. What comes back to a new
 * tablet only later names no shift, but the time tells.
 */
export function floatTest(shift: ActiveShiftRecord | null): (record: CashRecord) => boolean {
  const { inFloat, openedAt = '' } = shift ?? {}
  if (!inFloat) return () => false
  const ids = new Set(inFloat.ids)
  const begin = Date.parse(openedAt)
  const namesNone = (record: CashRecord) => !('shiftOpenedAt' in record && record.shiftOpenedAt)
  return (record) => ids.has(record.id) || (namesNone(record) && movedCashAt(record) < begin)
}

/** A claim moves none before it is settled. */
function movedCashAt(record: CashRecord): number {
  const settledAt = 'resolvedAt' in record && record.resolvedAt
  return Date.parse(settledAt || ('createdAt' in record ? record.createdAt : record.timestamp))
}

export function pickCash(lists: CashLists, isPart: (record: CashRecord) => boolean): CashLists {
  return {
    transactions: lists.transactions.filter(isPart),
    returns: lists.returns.filter(isPart),
    cashDrops: lists.cashDrops.filter(isPart),
    expenses: lists.expenses.filter(isPart),
    kasbonPayments: lists.kasbonPayments.filter(isPart),
    supplierReturns: lists.supplierReturns.filter(isPart),
  }
}

/** What the shifts of other cashiers have left in this terminal's drawer. */
export function leftByOthers(drawers: Parameters<typeof openShiftRecords>[0], scope: ClosingScope): CashLists {
  const own = new Set(Object.values(openShiftRecords(drawers, scope)).flat())
  return pickCash(openShiftRecords(drawers, { ...scope, activeUser: null }), (record) => !own.has(record))
}

/** A record that a cashier has left in the drawer, as far as it says whose it is. */
export interface LeftRecord {
  cashierNik?: string | null
  cashierName?: string
  cashier?: string
  previousCashierNik?: string
}

export function hasNone(lists: CashLists): boolean {
  return Object.values(lists).every(({ length }) => length === 0)
}

export function openSales(sales: readonly TransactionRecord[], scope: ClosingScope): TransactionRecord[] {
  return sales.filter((sale) => !sale.klerkId && !sale.klerked && !isVoidedSale(sale) && isSaleOfCashier(sale, scope))
}

export function openReturns(returns: readonly ReturnRecord[], scope: ClosingScope, since = 0): ReturnRecord[] {
  return returns.filter((record) => !record.klerkId && isDue(record, since) && isRecordOfActiveCashier(record, scope))
}

/** A drop that counts as closed without naming its closing is linked to the next one, but not counted again. */
export function unlinkedCashDrops(drops: readonly CashDropRecord[], scope: ClosingScope, since = 0): CashDropRecord[] {
  return drops.filter((drop) => !drop.klerkId && isDue(drop, since) && isRecordOfActiveCashier(drop, scope))
}

export function openCashDrops(drops: readonly CashDropRecord[], scope: ClosingScope, since = 0): CashDropRecord[] {
  return unlinkedCashDrops(drops, scope, since).filter((drop) => !drop.klerked)
}

export function openDrawerExpenses(
  expenses: readonly ExpenseRecord[],
  scope: ClosingScope,
  since = 0,
): ExpenseRecord[] {
  return expenses.filter(
    (expense) =>
      !expense.klerkId &&
      !isVoidedRecord(expense) &&
      normalizeFundingSource(expense.source) === 'DRAWER' &&
      isDue(expense, since) &&
      isRecordOfActiveCashier(expense, scope),
  )
}

/** What customers paid off later, in whatever way. */
export function openInstalments(
  payments: readonly KasbonPaymentRecord[],
  { activeUser, terminalSlot }: ClosingScope,
  since = 0,
): KasbonPaymentRecord[] {
  const activeNik = toTrimmedText(activeUser?.nik)
  return payments.filter((payment) => {
    if (payment.klerkId || !isInstalment(payment) || !isDue(payment, since)) return false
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

/** What comes from the backend names no shift, and a claim no terminal. */
export function isMadeHere(record: CashRecord): boolean {
  return Boolean('compensationType' in record ? record.terminalId : 'shiftOpenedAt' in record && record.shiftOpenedAt)
}

function namesShift(record: CashRecord): boolean {
  return 'shiftOpenedAt' in record && Boolean(record.shiftOpenedAt) && record.shiftOpenedAt !== BETWEEN_SHIFTS
}

/** Older versions have passed over some records that name no shift, and their cash is long gone. */
function isDue(record: { shiftOpenedAt?: string; createdAt?: string; timestamp?: unknown }, since: number): boolean {
  return Boolean(record.shiftOpenedAt) || !(Date.parse(record.createdAt ?? toTrimmedText(record.timestamp)) < since)
}

/** The last closing, or the end of the last day whose sales were given up since: some shops close no shift for months. */
export function countedUntil(
  { klerkHistory, transactions }: Pick<Drawers, 'klerkHistory' | 'transactions'>,
  terminalSlot: string | undefined,
): number {
  const closedAt = Date.parse(closingsOf(terminalSlot, klerkHistory)[0]?.createdAt ?? '') || 0
  const givenUp = transactions.find(({ klerkId }) => klerkId === CLOSING_STAMPS.FORGOTTEN)
  return givenUp && Date.parse(givenUp.createdAt) > closedAt ? Date.parse(`${givenUp.date}T24:00`) : closedAt
}

function toCode(value: unknown): string {
  return toTrimmedText(value).toUpperCase()
}

import {
  type CashDropRecord,
  CLOSING_STAMPS,
  type ExpenseRecord,
  isClaimSettled,
  isClosingId,
  isVoidedRecord,
  type KasbonPaymentRecord,
  type KasbonRecord,
  type LpbRecord,
  normalizeKasbonRecord,
  normalizeSupplierReturnRecord,
  type PlainRecord,
  type SupplierReturnRecord,
  type TransactionRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { takeNewer } from '../pull/merge_rules.js'

/** The void, closing or settlement that a row may have and a till's copy of it not. None is ever taken back. */
export interface LaterSteps<Item> {
  /** The columns that tell of them. */
  select: string
  /** The fields that bring a document up to its row; nothing when it is as far. */
  missedBy(document: Item, row: PlainRecord): Partial<Item> | undefined
}

export const saleSteps: LaterSteps<TransactionRecord> = {
  select: 'id,klerk_id',
  missedBy: (sale, row) => closingOf(sale, row, { klerked: true }),
}

export const cashDropSteps: LaterSteps<CashDropRecord> = {
  select: '*',
  missedBy: (drop, row) => closingOf(drop, row, { klerked: true }),
}

export const paymentSteps: LaterSteps<KasbonPaymentRecord> = {
  select: '*',
  missedBy: (payment, row) => closingOf(payment, row),
}

export const receiptSteps: LaterSteps<LpbRecord> = { select: '*', missedBy: voidOf }

export const expenseSteps: LaterSteps<ExpenseRecord> = {
  select: '*',
  missedBy(expense, row) {
    const voided = voidOf(expense, row)
    return voided ? { ...voided, ...closingOf(expense, row) } : closingOf(expense, row)
  },
}

export const claimSteps: LaterSteps<SupplierReturnRecord> = {
  select: '*',
  missedBy(claim, row) {
    const settled = normalizeSupplierReturnRecord(row)
    if (isClaimSettled(claim) || !isClaimSettled(settled)) return undefined
    const { status, compensationType = '', operatorIn = '', resolvedAt = '' } = settled
    // No row says which closing has counted the cash, and the next one must not.
    return { status, compensationType, operatorIn, resolvedAt, klerked: true }
  },
}

export const debtSteps: LaterSteps<KasbonRecord> = {
  select: '*',
  missedBy(debt, row) {
    const newer = takeNewer(debt, normalizeKasbonRecord(row))
    return newer && { status: newer.status, updatedAt: newer.updatedAt }
  },
}

function closingOf({ klerkId: own }: { klerkId?: string | null }, row: PlainRecord, mark?: { klerked: true }) {
  const klerkId = toTrimmedText(row.klerk_id)
  const isMissed = isClosingId(klerkId) && !isClosingId(own) && own !== CLOSING_STAMPS.OTHER_TERMINAL
  return isMissed ? { klerkId, ...mark } : undefined
}

function voidOf(document: object, row: PlainRecord) {
  const isMissed = isVoidedRecord(row) && !isVoidedRecord(document)
  return isMissed ? { status: 'VOID' as const, note: toTrimmedText(row.note) } : undefined
}

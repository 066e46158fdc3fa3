import {
  CLOSING_STAMPS,
  isClaimSettled,
  isClosingId,
  isVoidedRecord,
  normalizeKasbonRecord,
  normalizeSupplierReturnRecord,
  type PlainRecord,
  toTrimmedText,
} from '../../domain/index.js'
import type { DocumentField, ListRecord } from '../../store/disk/collections.js'
import { takeNewer } from '../pull/merge_rules.js'

export interface LaterSteps<Item> {
  /** The columns that tell of them. */
  select: string
  /** The fields that bring a document up to its row; nothing when it is as far. */
  missedBy(document: Item, row: PlainRecord): Partial<Item> | undefined
}

/** The voids, closings and settlements that a row may have and a backup's copy of it not. None is ever taken back. */
export const laterSteps: { readonly [Field in DocumentField]?: LaterSteps<ListRecord<Field>> } = {
  transactions: { select: 'id,klerk_id', missedBy: (sale, row) => closingOf(sale, row, { klerked: true }) },
  cashDrops: { select: '*', missedBy: (drop, row) => closingOf(drop, row, { klerked: true }) },
  kasbonPayments: { select: '*', missedBy: (payment, row) => closingOf(payment, row) },
  lpbRecords: { select: '*', missedBy: voidOf },
  expenses: {
    select: '*',
    missedBy(expense, row) {
      const voided = voidOf(expense, row)
      return voided ? { ...voided, ...closingOf(expense, row) } : closingOf(expense, row)
    },
  },
  supplierReturns: {
    select: '*',
    missedBy(claim, row) {
      const settled = normalizeSupplierReturnRecord(row)
      if (isClaimSettled(claim) || !isClaimSettled(settled)) return undefined
      const { status, compensationType = '', operatorIn = '', resolvedAt = '' } = settled
      // No row says which closing has counted the cash, and the next one must not.
      return { status, compensationType, operatorIn, resolvedAt, klerked: true }
    },
  },
  kasbonRecords: {
    select: '*',
    missedBy(debt, row) {
      const newer = takeNewer(debt, normalizeKasbonRecord(row))
      return newer && { status: newer.status, updatedAt: newer.updatedAt }
    },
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

/*
 * Builds the record of a new expense and the voided form of an existing one. Both functions return
 * a new object and leave their inputs alone, and the caller hands in the clock and saves the
 * result. Either way the record comes out unsynced.
 */
import {
  type EmployeeRecord,
  type ExpenseRecord,
  type FundingSource,
  formatDottedTime,
  formatLocalIsoDate,
  normalizeExpenseRecord,
} from '../../domain/index.js'
import { shiftMark } from '../../store/disk/session_records.js'
import type { POSStore } from '../../store/state/pos_state.js'

export interface ExpenseEntry {
  amount: number
  category?: string
  source?: string
  note?: string
}

export const SOURCE_LABELS: Readonly<Record<FundingSource, string>> = { DRAWER: 'Laci Kasir', OWNER: 'Kas Owner' }

export function newExpense(
  { amount, category, source, note }: ExpenseEntry,
  approver: EmployeeRecord | null | undefined,
  { currentUser, activeShift, settings }: Pick<POSStore, 'currentUser' | 'activeShift' | 'settings'>,
  slot: string,
  now: Date,
): ExpenseRecord {
  // Without an approver the signed-in user signs, and with neither the record names "Owner". The
  // cashier fields keep the signed-in user even when somebody else approves.
  const signer = approver ?? currentUser
  return normalizeExpenseRecord({
    storeId: settings.storeId,
    terminal: slot,
    date: formatLocalIsoDate(now),
    time: formatDottedTime(now),
    timestamp: now.toISOString(),
    category,
    amount,
    source,
    note,
    cashier: currentUser?.name || 'Kasir',
    cashierNik: currentUser?.nik,
    approver: signer ? `${signer.name} (${signer.role || 'Pejabat Toko'})` : 'Owner',
    approverNik: signer?.nik,
    shift: activeShift?.shift,
    shiftOpenedAt: shiftMark(activeShift),
    klerkId: null,
    synced: false,
  })
}

/** A voided expense keeps its amount and its closing. The backend has to learn of the void, whatever it knew before. */
export function voidedExpense(expense: ExpenseRecord, voidedBy: string, now: Date): ExpenseRecord {
  // The spread comes first so that the fields below win. An older marker is cut off before the new
  // one is added, so voiding twice still gives "[DIBATALKAN] Es batu", and an empty note becomes
  // just the marker.
  return {
    ...expense,
    note: `[DIBATALKAN] ${expense.note.replace(/^\[DIBATALKAN\]\s*/, '')}`.trim(),
    status: 'VOID',
    voidedAt: now.toISOString(),
    voidedBy,
    synced: false,
    cloudSynced: false,
  }
}

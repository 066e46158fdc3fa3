import {
  type AttendanceRecord,
  type EmployeeRecord,
  isVoidedRecord,
  type KasbonPaymentRecord,
  type KasbonRecord,
  type LpbRecord,
  normalizeEmployeeRecord,
  PERMISSION_COLUMNS,
  type PlainRecord,
  withDoubtedPin,
} from '../../domain/index.js'
import { timeOf } from '../rows/row_context.js'

/* What a pulled record makes of the local one. Each rule answers nothing where the local one stays as it is. */

/** The clocks of two tills differ, so an unsent edit also wins against a row that is this much newer. */
const UNSENT_EDIT_GRACE_MS = 5 * 60_000

/** Of a known receipt only the void is taken. */
export function mergeReceipt(local: LpbRecord, pulled: LpbRecord): LpbRecord | undefined {
  return isVoidedRecord(pulled) && !isVoidedRecord(local) ? { ...local, note: pulled.note, synced: true } : undefined
}

/** One receipt under two ids. Suppliers number their invoices each on their own. */
export function isCopyOfReceipt(local: LpbRecord, pulled: LpbRecord): boolean {
  const isSameSupplier = local.supplierName.toLowerCase() === pulled.supplierName.toLowerCase()
  return isSameSupplier && local.invoiceNo === pulled.invoiceNo && local.date === pulled.date
}

/** A tie goes to the backend. */
export function takeNewer<Item extends KasbonRecord | AttendanceRecord>(local: Item, pulled: Item): Item | undefined {
  const age = changedAt(local) - changedAt(pulled)
  return age < 0 || (age === 0 && !local.synced) ? pulled : undefined
}

/** Of a known payment only the closing that counted it is taken, never its amount. */
export function mergePayment(
  local: KasbonPaymentRecord,
  { klerkId }: KasbonPaymentRecord,
): KasbonPaymentRecord | undefined {
  return klerkId && !local.klerkId ? { ...local, klerkId, synced: true } : undefined
}

/** Answers the employees that are new or have changed. */
export function mergeCloudEmployees(
  employees: readonly EmployeeRecord[],
  rows: readonly PlainRecord[],
  { storeId, hasUnsentEdits }: MergeContext,
): EmployeeRecord[] {
  return rows.flatMap(({ pin, ...row }) => {
    const pulled = normalizeEmployeeRecord(row, storeId)
    const local = employees.find(({ nik }) => nik === pulled.nik)
    if (!local) return [pulled]
    if (localWins(local.updatedAt, row.updated_at, hasUnsentEdits)) return []
    const rights = Object.entries(PERMISSION_COLUMNS).flatMap(([right, column]) =>
      typeof row[column] === 'boolean' ? [[right, row[column]]] : [],
    )
    const saysIfActive = 'is_active' in row || 'status' in row
    const taken = {
      ...local,
      ...Object.fromEntries(rights),
      ...(saysIfActive && { isActive: pulled.isActive, status: pulled.status }),
      ...{ storeId, role: pulled.role, updatedAt: pulled.updatedAt },
      name: row.name || local.name,
      shift: row.shift || local.shift,
    }
    const merged = normalizeEmployeeRecord({ ...taken, canVoidRetur: taken.canVoid || taken.canRetur })
    return [doubtPinSince(local, merged)]
  })
}

/** A row brings no PIN, but a newer one may be about a new PIN. */
export function doubtPinSince({ updatedAt }: EmployeeRecord, merged: EmployeeRecord): EmployeeRecord {
  return timeOf(merged.updatedAt) > timeOf(updatedAt) ? withDoubtedPin(merged) : merged
}

export interface MergeContext {
  storeId: string
  /** Whether the list is dirty. Which of its records was edited isn't known. */
  hasUnsentEdits: boolean
}

export function localWins(localStamp: unknown, pulledStamp: unknown, hasUnsentEdits: boolean): boolean {
  const [local, pulled] = [timeOf(localStamp), timeOf(pulledStamp)]
  if (hasUnsentEdits && local > 0 && local + UNSENT_EDIT_GRACE_MS >= pulled) return true
  return pulled > 0 && local > pulled
}

function changedAt({ updatedAt, createdAt }: { updatedAt: string; createdAt: string }): number {
  return timeOf(updatedAt || createdAt)
}

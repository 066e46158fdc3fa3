/*
 * Turns a member or an employee into a backend row, with the store and the fallback time taken
 * from the batch's context. Only the member's row differs by dialect, in the name of its spending
 * column.
 */
import {
  type EmployeeRecord,
  type MemberRecord,
  PERMISSION_COLUMNS,
  type PlainRecord,
  toPlainRecord,
} from '../../domain/index.js'
import type { RowContext } from './row_context.js'

export function memberRow(member: MemberRecord, { storeId, isMirror, now }: RowContext): PlainRecord {
  return {
    id: member.id,
    store_id: storeId,
    phone: member.phone,
    name: member.name,
    address: member.address ?? '',
    points: member.points,
    [isMirror ? 'total_spent' : 'total_spend']: member.totalSpend,
    is_active: member.isActive,
    updated_at: member.updatedAt || now,
  }
}

/** Without a PIN the row has no such column, and the backend keeps the one that it has. */
export function employeeRow(employee: EmployeeRecord, { storeId, now }: RowContext, pin?: string): PlainRecord {
  // The flag and the status must both allow it, and the row's two columns are written from this
  // one answer, so they can't disagree: a true flag with 'INACTIVE' goes as false and 'INACTIVE'.
  const isActive = employee.isActive && employee.status !== 'INACTIVE'
  const fields = toPlainRecord(employee)
  // A right that the record lacks becomes false, so its column is still in the row.
  const rights = Object.entries(PERMISSION_COLUMNS).map(([right, column]) => [column, Boolean(fields[right])])
  return {
    store_id: storeId,
    nik: employee.nik,
    name: employee.name,
    role: employee.role || 'KASIR',
    shift: employee.shift || 'Shift 1',
    ...Object.fromEntries(rights),
    is_active: isActive,
    status: isActive ? 'ACTIVE' : 'INACTIVE',
    updated_at: employee.updatedAt || now,
    ...(pin && { pin }),
  }
}

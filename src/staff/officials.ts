import { type EmployeeRecord, isOwner, isPinDoubted, USER_ROLES } from '../domain/index.js'

/** An owner or a store head: those who approve what a cashier may not do alone. */
export function isOfficial(employee: Pick<EmployeeRecord, 'role' | 'nik'>): boolean {
  return isOwner(employee) || employee.role === USER_ROLES.KEPALA_TOKO
}

/**
 * Whether only the backend can tell the PIN, which it gives nobody: as after a sign-in by a link, or of whoever was
 * taken on, or has got a new PIN, at another till.
 */
export function isPinUnknown(employee: EmployeeRecord): boolean {
  return employee.pin.trim() === '' || isPinDoubted(employee)
}

export function isOwnerWithoutPin(employee: EmployeeRecord): boolean {
  return isOwner(employee) && employee.pin.trim() === ''
}

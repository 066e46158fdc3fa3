import { type EmployeeRecord, isOwner, USER_ROLES } from '../domain/index.js'

/** An owner or a store head: those who approve what a cashier may not do alone. */
export function isOfficial(employee: Pick<EmployeeRecord, 'role' | 'nik'>): boolean {
  return isOwner(employee) || employee.role === USER_ROLES.KEPALA_TOKO
}

/** As after a sign-in by a link, or of whoever was taken on at another till: the backend gives no PIN away. */
export function isPinUnknown({ pin }: Pick<EmployeeRecord, 'pin'>): boolean {
  return pin.trim() === ''
}

export function isOwnerWithoutPin(employee: EmployeeRecord): boolean {
  return isOwner(employee) && isPinUnknown(employee)
}

import { type EmployeeRecord, isOwner, USER_ROLES } from '../domain/index.js'

/** An owner or a store head: those who approve what a cashier may not do alone. */
export function isOfficial(employee: Pick<EmployeeRecord, 'role' | 'nik'>): boolean {
  return isOwner(employee) || employee.role === USER_ROLES.KEPALA_TOKO
}

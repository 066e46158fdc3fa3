import { USER_ROLES } from '../base/constants.js'
import type { EmployeeRecord } from './employee.js'
import { normalizeRole } from './roles.js'

/** The `updatedAt` of a placeholder owner: older than any record, so that the owner whom the backend knows replaces it. */
export const NEVER_EDITED = new Date(0).toISOString()

/** By role, or by the NIK of the owner's account. */
export function isOwner(employee: Pick<EmployeeRecord, 'role' | 'nik'> | null | undefined): boolean {
  return normalizeRole(employee?.role, employee?.nik) === USER_ROLES.OWNER
}

export function activeOwner(employees: readonly EmployeeRecord[]): EmployeeRecord | undefined {
  return employees.find((employee) => employee.isActive && isOwner(employee))
}

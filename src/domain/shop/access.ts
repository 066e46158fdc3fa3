import { USER_ROLES } from '../base/constants.js'
import type { EmployeeRecord } from './employee.js'
import { normalizeRole } from './roles.js'

const OWNER_ACTIONS = new Set(['MANAGE_EMPLOYEES', 'MANAGE_OWNER', 'MANUAL_STOCK_ADJUST', 'OPEN_OWNER_DASHBOARD'])

type SignedIn = Partial<EmployeeRecord> | null | undefined

/** The checker decides alone. These rules count only on a page without `staff/`, which has no checker. */
export function isActionPermitted<User extends SignedIn, Action extends string>(
  user: User,
  actionCode: Action,
  checker?: (user: User, actionCode: Action) => unknown,
): boolean {
  if (typeof checker === 'function') return isGranted(() => checker(user, actionCode))
  if (hasFullAccess(user)) return true
  if (OWNER_ACTIONS.has(actionCode)) return false
  if (actionCode === 'VIEW_FINANCIALS') return user?.canViewFinancials === true
  return normalizeRole(user?.role) === USER_ROLES.KEPALA_TOKO
}

export function canViewFinancialsFor(checker: (() => unknown) | undefined, user: SignedIn): boolean {
  if (typeof checker === 'function') return isGranted(checker)
  return hasFullAccess(user) || user?.canViewFinancials === true
}

function hasFullAccess(user: SignedIn): boolean {
  const role = normalizeRole(user?.role, user?.nik)
  return role === USER_ROLES.OWNER || role === 'SUPER_ADMIN'
}

/**
 * Whether only an owner may store these records over the present staff: they change an owner or make one, or they give
 * or take the right to manage the staff.
 */
export function isLeftToOwner(changed: readonly EmployeeRecord[], staff: readonly EmployeeRecord[]): boolean {
  return changed.some((after) => {
    const before = staff.find(({ nik }) => nik === after.nik)
    return hasFullAccess(before) || hasFullAccess(after) || managesStaff(before) !== managesStaff(after)
  })
}

function managesStaff(employee: EmployeeRecord | undefined): boolean {
  return employee?.isActive === true && employee.canManageEmployees
}

/** A right that can't be checked is not given. */
function isGranted(check: () => unknown): boolean {
  try {
    return Boolean(check())
  } catch {
    return false
  }
}

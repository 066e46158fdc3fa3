import { USER_ROLES } from '../base/constants.js'
import { type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import { normalizeRole } from './roles.js'

const OWNER_ACTIONS = new Set(['MANAGE_EMPLOYEES', 'MANUAL_STOCK_ADJUST', 'OPEN_OWNER_DASHBOARD'])

/** The checker decides alone. These rules count only on a page without `staff/`, which has no checker. */
export function isActionPermitted<User, Action extends string>(
  user: User,
  actionCode: Action,
  checker?: (user: User, actionCode: Action) => unknown,
): boolean {
  if (typeof checker === 'function') return isGranted(() => checker(user, actionCode))
  const employee = toPlainRecord(user)
  if (hasFullAccess(employee)) return true
  if (OWNER_ACTIONS.has(actionCode)) return false
  if (actionCode === 'VIEW_FINANCIALS') return employee.canViewFinancials === true
  return normalizeRole(employee.role) === USER_ROLES.KEPALA_TOKO
}

export function canViewFinancialsFor(checker: (() => unknown) | undefined, user: unknown): boolean {
  if (typeof checker === 'function') return isGranted(checker)
  const employee = toPlainRecord(user)
  return hasFullAccess(employee) || employee.canViewFinancials === true
}

function hasFullAccess(employee: PlainRecord): boolean {
  const role = normalizeRole(employee.role, employee.nik)
  return role === USER_ROLES.OWNER || role === 'SUPER_ADMIN'
}

/** A right that can't be checked is not given. */
function isGranted(check: () => unknown): boolean {
  try {
    return Boolean(check())
  } catch {
    return false
  }
}

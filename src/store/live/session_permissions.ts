/*
 * Decides whether a user may perform an action in the running session. The checks go from
 * strongest to weakest: an owner or super admin may do anything, financial figures follow a rule
 * of their own, an action without an entry is refused, a supervisor's approval comes next, and the
 * employee's record and role have the last word.
 */
import { normalizeRole, type PlainRecord, toPlainRecord, USER_ROLES } from '../../domain/index.js'

interface Approvals {
  financialsUnlocked: boolean
  supervisorApprovedActions: ReadonlySet<string>
}

/** What an approval can stand in for, and what the employee's own record says about it. */
const approvable: Readonly<Record<string, (employee: PlainRecord, isLead: boolean) => unknown>> = {
  MANAGE_EMPLOYEES: ({ canManageEmployees }) => canManageEmployees,
  SYSTEM_SETTINGS: ({ canManageEmployees }) => canManageEmployees,
  BLIND_KLERK: ({ canBlindKlerk }) => canBlindKlerk ?? true,
  // With `??` a stored false holds even for a lead; the role counts where the record says nothing.
  VOID_TRANSACTION: ({ canVoidRetur, canVoid }, isLead) => canVoidRetur ?? canVoid ?? isLead,
  RETURN: (employee, isLead) => returnRight(employee) ?? isLead,
  // With `||` a lead passes whatever the record says.
  RETUR_PENJUALAN: (employee, isLead) => isLead || returnRight(employee),
  CASH_DROP: (employee, isLead) => isLead || returnRight(employee),
  STOCK_OPNAME: ({ canStockOpname }, isLead) => canStockOpname ?? isLead,
  STOCK_MUTATION: ({ canStockMutation }, isLead) => canStockMutation ?? isLead,
  STOCK_WASTE: ({ canWasteStock }, isLead) => canWasteStock ?? isLead,
  REPACK: ({ canManageProducts, canRepack }, isLead) => canManageProducts ?? canRepack ?? isLead,
  MANAGE_PRODUCTS: ({ canManageProducts, canRepack }, isLead) => canManageProducts ?? canRepack ?? isLead,
  KASBON: ({ canKasbon }, isLead) => canKasbon ?? isLead,
  MANAGE_KASBON: ({ canKasbon }, isLead) => canKasbon ?? isLead,
}

const KASBON_ACTIONS = ['KASBON', 'MANAGE_KASBON']

/** These rules count for `authStore.hasPermission` alone and differ from the till's; features ask `withRight`. */
export function isPermittedInSession(user: unknown, action: string, approvals: Approvals): boolean {
  const employee = toPlainRecord(user)
  const role = normalizeRole(employee.role, employee.nik)
  if (role === USER_ROLES.OWNER || role === 'SUPER_ADMIN') return true
  // Must come before the table, which has no entry for this action and would refuse it.
  if (action === 'VIEW_FINANCIALS') return approvals.financialsUnlocked || Boolean(employee.canViewFinancials)

  const ownRight = approvable[action]
  if (!ownRight) return false
  const codes = KASBON_ACTIONS.includes(action) ? KASBON_ACTIONS : [action]
  // Outranks a right that the employee's record sets to false.
  if (codes.some((code) => approvals.supervisorApprovedActions.has(code))) return true
  return Boolean(ownRight(employee, role === USER_ROLES.KEPALA_TOKO || role === 'SUPERVISOR'))
}

function returnRight({ canVoidRetur, canRetur, canReturn }: PlainRecord): unknown {
  // The first field that is set decides: `canVoidRetur` false hides a `canRetur` of true.
  return canVoidRetur ?? canRetur ?? canReturn
}

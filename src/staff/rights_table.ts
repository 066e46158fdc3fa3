import { type EmployeePermissions, type EmployeeRecord, normalizeRole, USER_ROLES } from '../domain/index.js'
import type { ActionCode } from '../shell/rights.js'

type Flag = keyof EmployeePermissions | 'canReturn'

/** An employee, or an older record that lacks some of the flags. */
export type RightsHolder = Pick<EmployeeRecord, 'role' | 'nik'> & Partial<Record<Flag, boolean | null>>

interface Right {
  /** The flags of the employee's record that decide, the first present one alone. */
  flags: readonly Flag[]
  /** Who has the right when the record has none of them. */
  otherwise?: 'lead' | 'everyone'
}

const VOID: Right = { flags: ['canVoidRetur', 'canVoid'], otherwise: 'lead' }
const RETURN: Right = { flags: ['canVoidRetur', 'canRetur', 'canReturn'], otherwise: 'lead' }
const KASBON: Right = { flags: ['canKasbon'], otherwise: 'lead' }
const LEAD_ONLY: Right = { flags: [], otherwise: 'lead' }
const OWNER_ONLY: Right = { flags: [] }

const RIGHTS: Readonly<Record<ActionCode, Right>> = {
  VOID_ITEM: VOID,
  VOID_CART: VOID,
  VOID_TRANSACTION: VOID,
  RETUR_SALE: RETURN,
  RETURN,
  RETUR: RETURN,
  STOCK_OPNAME: { flags: ['canStockOpname'], otherwise: 'lead' },
  BLIND_KLERK: { flags: ['canBlindKlerk'], otherwise: 'everyone' },
  VIEW_FINANCIALS: { flags: ['canViewFinancials'] },
  OPEN_OWNER_DASHBOARD: OWNER_ONLY,
  MANAGE_EMPLOYEES: { flags: ['canManageEmployees'] },
  MANAGE_OWNER: OWNER_ONLY,
  MANAGE_PRODUCTS: { flags: ['canManageProducts'], otherwise: 'lead' },
  STOCK_MUTATION: { flags: ['canStockMutation'], otherwise: 'lead' },
  STOCK_WASTE: { flags: ['canWasteStock'], otherwise: 'lead' },
  KASBON,
  MANAGE_KASBON: KASBON,
  MANUAL_STOCK_ADJUST: OWNER_ONLY,
  CASH_DROP: LEAD_ONLY,
  OPEX_EXPENSE: LEAD_ONLY,
  VOID_LPB: LEAD_ONLY,
}

/**
 * Whether an employee may do something without a supervisor. At the till this alone decides: `hasRight`,
 * `withRight` and the supervisor's dialog all ask it.
 */
export function hasPermissionForAction(employee: RightsHolder | null | undefined, action: ActionCode): boolean {
  if (!employee) return false
  const role = normalizeRole(employee.role, employee.nik)
  if (role === USER_ROLES.OWNER || role === 'SUPER_ADMIN') return true
  // An embedder may ask for any text.
  if (!Object.hasOwn(RIGHTS, action)) return false

  const { flags, otherwise } = RIGHTS[action]
  const flag = flags.find((name) => employee[name] !== undefined)
  if (flag) return Boolean(employee[flag])
  return otherwise === 'everyone' || (otherwise === 'lead' && role === USER_ROLES.KEPALA_TOKO)
}

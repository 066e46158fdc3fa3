import { canViewFinancialsFor, type EmployeeRecord, isActionPermitted } from '../domain/index.js'
import { lookup } from '../globals.js'
import { pos } from '../store/state/pos.js'
import { toast } from './notices/toast.js'

const ACTION_CODES = [
  'VOID_ITEM',
  'VOID_CART',
  'VOID_TRANSACTION',
  'RETUR_SALE',
  'RETURN',
  'RETUR',
  'STOCK_OPNAME',
  'BLIND_KLERK',
  'VIEW_FINANCIALS',
  'OPEN_OWNER_DASHBOARD',
  'MANAGE_EMPLOYEES',
  'MANAGE_OWNER',
  'MANAGE_PRODUCTS',
  'STOCK_MUTATION',
  'STOCK_WASTE',
  'KASBON',
  'MANAGE_KASBON',
  'MANUAL_STOCK_ADJUST',
  'CASH_DROP',
  'OPEX_EXPENSE',
  'VOID_LPB',
] as const

/** What an employee needs a right for. */
export type ActionCode = (typeof ACTION_CODES)[number]

export interface Guard {
  action: ActionCode
  /** Tells the supervisor what is being approved. */
  prompt: string
  /** Shown on a page where no supervisor can be asked. */
  refusal?: string
  refusalType?: 'error' | 'warning'
}

export function isActionCode(text: unknown): text is ActionCode {
  return ACTION_CODES.some((code) => code === text)
}

/** Whether the signed-in employee may do it without a supervisor. With nobody signed in, nothing is allowed. */
export function hasRight(action: ActionCode): boolean {
  if (!pos.currentUser) return false
  // Money figures can be unlocked for a while, which the rights of the employee don't tell.
  return action === 'VIEW_FINANCIALS'
    ? canViewFinancialsFor(lookup('isCurrentUserAuthorizedForFinancials'), pos.currentUser)
    : isActionPermitted(pos.currentUser, action, lookup('hasPermissionForAction'))
}

/** What is being done at this moment, by its prompt. */
const underWay = new Set<string>()

/**
 * Runs at once for an employee with the right, who is then the approver, else when a supervisor has approved.
 * Until the run has ended, a second press neither runs nor asks again. The promise waits for a run that starts at
 * once, never for a supervisor, who may not answer at all: whatever follows the approval belongs into `run`.
 */
export async function withRight(guard: Guard, run: (approver: EmployeeRecord) => unknown): Promise<void> {
  const { action, prompt, refusal, refusalType = 'error' } = guard
  if (underWay.has(prompt)) return
  const runOnce = (approver: EmployeeRecord) => {
    const work = run(approver)
    if (!(work instanceof Promise)) return undefined
    underWay.add(prompt)
    return work.finally(() => underWay.delete(prompt))
  }
  const askSupervisor = lookup('requestSupervisorAuth')
  if (pos.currentUser && hasRight(action)) await runOnce(pos.currentUser)
  else if (askSupervisor) askSupervisor(action, prompt, runOnce)
  else toast(refusal ?? `Akses ditolak: Anda belum memiliki hak akses untuk fitur ini (${prompt}).`, refusalType)
}

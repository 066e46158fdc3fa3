import {
  type EmployeeRecord,
  isOwner,
  isPinDoubted,
  matchesAnyPin,
  normalizeEmployeeRecord,
  pinMatches,
  USER_ROLES,
} from '../../domain/index.js'
import type { ActionCode } from '../../shell/rights.js'
import { isOfficial, isOwnerWithoutPin } from '../officials.js'
import { hasPermissionForAction } from '../rights_table.js'

export interface ApprovalAttempt {
  action: ActionCode
  /** The official chosen in the list; any other text leaves it to the PIN to tell who it is. */
  nik: string
  pin: string
}

export interface Staff {
  employees: readonly EmployeeRecord[]
  ownerFallbackPins: readonly string[]
}

/** What the device can say to a PIN. */
export interface Judgement {
  holder?: EmployeeRecord | undefined
  /** Those whose PIN would count. */
  candidates: readonly EmployeeRecord[]
  /** Said to a PIN that is none of theirs. */
  wrongPin: string
}

export type Approval = { approver: EmployeeRecord; refusal?: never } | { approver?: never; refusal: string }

const OWNER_ONLY: readonly ActionCode[] = [
  'MANUAL_STOCK_ADJUST',
  'MANAGE_EMPLOYEES',
  'MANAGE_OWNER',
  'OPEN_OWNER_DASHBOARD',
]

export function isOwnerOnly(action: ActionCode): boolean {
  return OWNER_ONLY.includes(action)
}

/** Who is offered in the dialog's list. */
export function officialsFor(action: ActionCode, employees: readonly EmployeeRecord[]): EmployeeRecord[] {
  return employees.filter(({ isActive }) => isActive).filter(isOwnerOnly(action) ? isOwner : isOfficial)
}

export function judgeApproval({ action, nik, pin }: ApprovalAttempt, staff: Staff): Judgement {
  if (pin === '') return { candidates: [], wrongPin: 'Harap masukkan PIN Pejabat Toko!' }
  const active = staff.employees.filter(({ isActive }) => isActive)
  const isFallbackPin = matchesAnyPin(pin, staff.ownerFallbackPins)
  const named = active.find((employee) => employee.nik === nik)
  const counts = named ? standsIn : answersUnnamed
  const candidates = [...(named ? [named] : []), ...active.filter((employee) => counts(employee, action))]
  const holder =
    candidates.find(
      (employee) =>
        (pinMatches(pin, employee.pin) && !isPinDoubted(employee)) ||
        (named && isFallbackPin && isOwnerWithoutPin(employee)),
    ) ?? (!named && isFallbackPin ? ownerByFallback(active) : undefined)
  return { holder, candidates, wrongPin: wrongPinText(action, named) }
}

export function permit(approver: EmployeeRecord, action: ActionCode): Approval {
  if (hasPermissionForAction(approver, action)) return { approver }
  return { refusal: `User ${approver.name} (${approver.role}) tidak memiliki izin untuk aksi ini!` }
}

/** Whose PIN counts although somebody else is chosen in the list. */
function standsIn(employee: EmployeeRecord, action: ActionCode): boolean {
  return isOwnerOnly(action) ? hasPermissionForAction(employee, action) : isOfficial(employee)
}

function answersUnnamed(employee: EmployeeRecord, action: ActionCode): boolean {
  return standsIn(employee, action) || hasPermissionForAction(employee, action)
}

/** The store's PIN speaks for an owner who has none yet, also for one whom this device doesn't know. */
function ownerByFallback(active: readonly EmployeeRecord[]): EmployeeRecord | undefined {
  const owner =
    active.find(isOwner) ?? normalizeEmployeeRecord({ nik: '1000', name: 'Owner Toko', role: USER_ROLES.OWNER })
  return isOwnerWithoutPin(owner) ? owner : undefined
}

function wrongPinText(action: ActionCode, named: EmployeeRecord | undefined): string {
  if (isOwnerOnly(action)) return `PIN OWNER ${named ? 'salah' : 'tidak cocok'}! Aksi ini khusus otorisasi OWNER.`
  return named
    ? `PIN Pejabat untuk ${named.name} (${named.role}) salah!`
    : 'PIN Pejabat Toko (OWNER/KEPALA TOKO) tidak cocok!'
}

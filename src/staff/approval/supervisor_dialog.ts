import { type EmployeeRecord, joinSafeHtml } from '../../domain/index.js'
import { selectChoice } from '../../markup/controls.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import {
  byId,
  focusOnOpening,
  readText,
  renderInto,
  setShown,
  whileBusy,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import type { ActionCode } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { slowGuessing } from '../../store/state/slow_guessing.js'
import { refuseInForm } from '../form_fields.js'
import { isOwnerWithoutPin, isPinUnknown } from '../officials.js'
import { getOwnerFallbackPins } from '../owner_pin.js'
import { hasPermissionForAction } from '../rights_table.js'
import { confirmWhosePin } from '../session/pin_check.js'
import { type Approval, isOwnerOnly, judgeApproval, officialsFor, permit } from './approver_rules.js'

type Continuation = (approver: EmployeeRecord) => unknown

const DIALOG = 'modal-supervisor-auth'
const PIN_FIELD = 'auth-supervisor-pin'

interface Request {
  action: ActionCode
  proceed: Continuation | undefined
  drop?: () => void
}

/** There is one request at a time: the next one replaces it. */
let pending: Request | undefined

/** Goes on at once for an employee with the right, else when an official has typed their PIN; never after a cancel. */
export function requestSupervisorAuth(action: ActionCode, ...details: (string | Continuation | undefined)[]): void {
  const proceed = details.find((detail) => typeof detail === 'function')
  const description = details.find((detail) => typeof detail === 'string')
  if (pos.currentUser && hasPermissionForAction(pos.currentUser, action)) {
    proceed?.(pos.currentUser)
    return
  }
  ask({ action, proceed }, description)
}

/** Whether an owner has typed their PIN, also at a till where one is signed in: they may have walked away from it. */
export async function requestOwnerPin(description: string): Promise<boolean> {
  return (await askOwner(description)) !== undefined
}

/** As `requestOwnerPin`, and tells which owner it was. */
export function askOwner(description: string): Promise<EmployeeRecord | undefined> {
  return new Promise((resolve) => {
    ask({ action: 'MANAGE_OWNER', proceed: resolve, drop: () => resolve(undefined) }, description)
  })
}

function ask(request: Request, description = 'Tindakan Kasir Dibatasi'): void {
  pending?.drop?.()
  openModal(DIALOG)
  pending = request
  writeText('auth-action-description', description)
  listOfficials(request.action)
  writeFields({ [PIN_FIELD]: '' })
  setShown('auth-error-msg', false)
  focusOnOpening(PIN_FIELD)
}

export async function handleSupervisorAuthSubmit(event?: Event): Promise<void> {
  event?.preventDefault()
  const asked = pending
  if (!asked) return
  const pin = readText(PIN_FIELD)
  const approval = await whileBusy('btn-supervisor-approve', 'Memeriksa...', () =>
    Promise.race([findOfficial(asked.action, pin), formEdited()]),
  )
  // The request may have been cancelled, the PIN be on its way already, or another one be typed.
  if (!approval || pending !== asked) return
  const { approver, refusal } = approval
  if (!approver) return refuseInForm('auth-error-msg', refusal, PIN_FIELD)

  if (isOwnerWithoutPin(approver)) pos.syncOwnerPinEverywhere(pin)
  pending = undefined
  cancelSupervisorAuth()
  toast(`Otorisasi disetujui oleh ${approver.role} - ${approver.name} ✅`)
  asked.proceed?.(approver)
}

export function cancelSupervisorAuth(): void {
  forgetSupervisorRequest()
  closeModal(DIALOG)
}

/** However the dialog is closed, neither the request nor an official's PIN stays behind in it. */
export function forgetSupervisorRequest(): void {
  pending?.drop?.()
  pending = undefined
  writeFields({ [PIN_FIELD]: '' })
}

/** Who types again has seen the mistake, and doesn't wait for what the backend says to it. */
function formEdited(): Promise<undefined> {
  return new Promise((resolve) => {
    byId('form-supervisor-auth').addEventListener('input', () => resolve(undefined), { once: true })
  })
}

async function findOfficial(action: ActionCode, pin: string): Promise<Approval> {
  const { holder, candidates, wrongPin } = judgeApproval(
    { action, nik: readText('auth-supervisor-nik'), pin },
    { employees: pos.employees, ownerFallbackPins: getOwnerFallbackPins() },
  )
  const found = holder ?? (await confirmWhosePin(pin, candidates.filter(isPinUnknown), wrongPin))
  const official = slowGuessing(found, candidates)
  return typeof official === 'string' ? { refusal: official } : permit(official, action)
}

function listOfficials(action: ActionCode): void {
  const anybody = {
    value: 'AUTO',
    text: `Verifikasi Cepat (Cukup Masukkan PIN ${isOwnerOnly(action) ? 'OWNER' : 'Pejabat'})`,
  }
  const officials = officialsFor(action, pos.employees).map(({ nik, name, role }, index) => ({
    value: nik,
    text: `${role} - ${name} (NIK: ${nik})`,
    selected: index === 0,
  }))
  renderInto('auth-supervisor-nik', joinSafeHtml([anybody, ...officials].map(selectChoice)))
}

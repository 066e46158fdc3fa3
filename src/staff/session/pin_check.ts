import {
  DATABASE_RPC,
  type EmployeeRecord,
  isOwner,
  isPinDoubted,
  isRealStoreId,
  matchesAnyPin,
  pinMatches,
  toPlainRecord,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { notePinsAtBackend } from '../../store/disk/backend_pins.js'
import { pos } from '../../store/state/pos.js'
import { effectiveStoreId } from '../../store/state/scoped_ids.js'
import { isOfficial, isOwnerWithoutPin, isPinUnknown } from '../officials.js'
import { getOwnerFallbackPins } from '../owner_pin.js'
import { slowGuessing } from './slow_guessing.js'

const LONGEST_WAIT_MS = 3_000
const NO_ANSWER =
  'PIN ini belum dikenal di perangkat ini, dan server tidak menjawab. Periksa koneksi internet, lalu coba lagi.'

/* Whose PIN it is. A right PIN that the device didn't know yet is kept, so that it works offline tomorrow. */

export function isPinKnownFor(employee: EmployeeRecord, pin: string): boolean {
  if (isPinDoubted(employee)) return false
  if (pinMatches(pin, employee.pin)) {
    void pos.pinSealer?.refill(pin)
    return true
  }
  if (!isOwner(employee) || !matchesAnyPin(pin, getOwnerFallbackPins())) return false
  pos.syncOwnerPinEverywhere(pin)
  return true
}

/** The employee, or why the PIN isn't theirs. */
export async function judgePinOf(
  employee: EmployeeRecord,
  pin: string,
  wrongPin: string,
): Promise<EmployeeRecord | string> {
  const known = isPinKnownFor(employee, pin) ? employee : undefined
  const found = known ?? (await confirmWhosePin(pin, [employee].filter(isPinUnknown), wrongPin))
  return slowGuessing(found, [employee])
}

/**
 * Asks the backend, which knows the PINs that were set on other devices, whose of these the PIN is. Otherwise tells why
 * it is nobody's: `wrongPin`, or that there was no answer. Then the device judges by the PINs that it has.
 */
export async function confirmWhosePin(
  pin: string,
  candidates: readonly EmployeeRecord[],
  wrongPin: string,
): Promise<EmployeeRecord | string> {
  const verdict = isBackendInReach() ? await askInTime(pin, candidates, wrongPin) : offlineText(candidates, wrongPin)
  const holder = candidates.find((employee) => pinMatches(pin, employee.pin))
  return verdict === NO_ANSWER && holder ? holder : verdict
}

function offlineText(candidates: readonly EmployeeRecord[], wrongPin: string): string {
  return candidates.some((employee) => isOwnerWithoutPin(employee) || isPinDoubted(employee)) ? NO_ANSWER : wrongPin
}

function askInTime(...question: Parameters<typeof askWhosePin>): Promise<EmployeeRecord | string> {
  const tooLate = new Promise<string>((resolve) => {
    AbortSignal.timeout(LONGEST_WAIT_MS).addEventListener('abort', () => resolve(NO_ANSWER))
  })
  return Promise.race([askWhosePin(...question), tooLate])
}

async function askWhosePin(
  pin: string,
  candidates: readonly EmployeeRecord[],
  wrongPin: string,
): Promise<EmployeeRecord | string> {
  for (const employee of candidates) {
    const isConfirmed = await isPinConfirmedFor(employee, pin)
    if (isConfirmed) return employee
    if (isConfirmed === undefined) return NO_ANSWER
  }
  return wrongPin
}

/** The official whose PIN the device knows this to be. */
export function findOfficialByPin(pin: string): EmployeeRecord | undefined {
  const officials = activeOfficials().filter((official) => !isPinDoubted(official))
  return (
    officials.find((official) => pinMatches(pin, official.pin)) ??
    officials.find((official) => isPinKnownFor(official, pin))
  )
}

/** As `findOfficialByPin`, but the store's PIN also speaks for a store head where there is no owner, and the backend is asked. */
export async function confirmOfficialByPin(pin: string, wrongPin: string): Promise<EmployeeRecord | string> {
  const known = findOfficialByPin(pin)
  if (known) return known
  const speaksForStore = pos.employees.find(isOwner) ?? activeOfficials()[0]
  const isStorePin = speaksForStore && !isPinDoubted(speaksForStore) && matchesAnyPin(pin, getOwnerFallbackPins())
  if (isStorePin) return speaksForStore
  return confirmWhosePin(pin, activeOfficials().filter(isPinUnknown), wrongPin)
}

export function activeOfficials(): EmployeeRecord[] {
  return pos.employees.filter((employee) => employee.isActive && isOfficial(employee))
}

function isBackendInReach(): boolean {
  return navigator.onLine && isRealStoreId(effectiveStoreId(pos)) && lookup('supabaseClient') !== undefined
}

async function isPinConfirmedFor(employee: EmployeeRecord, pin: string): Promise<boolean | undefined> {
  const isConfirmed = await (isOwner(employee) ? isOwnerPinConfirmed : isOwnPinConfirmed)(employee, pin)
  const current = pos.employees.find(({ nik }) => nik === employee.nik)
  if (isConfirmed && current) {
    const { doubtedPin: _, ...certain } = current
    // Sent with some later edit, it would undo the next change that another till makes.
    for (const isMirror of [false, true]) notePinsAtBackend(effectiveStoreId(pos), isMirror, { [current.nik]: pin })
    await pos.saveRecords({ employees: [{ ...certain, pin }] }, { markDirty: false })
  }
  return isConfirmed
}

/** The store's PIN is the owner's, so that its refusal needs no second verdict. */
async function isOwnerPinConfirmed(owner: EmployeeRecord, pin: string): Promise<boolean | undefined> {
  const isStorePin = await isStorePinConfirmed(pin)
  return isStorePin === false ? (await isOwnPinConfirmed(owner, pin)) === true : isStorePin
}

async function isStorePinConfirmed(pin: string): Promise<boolean | undefined> {
  const args = { p_store_id: effectiveStoreId(pos), p_pin: pin }
  const isConfirmed = await backendConfirms(DATABASE_RPC.VERIFY_STORE_PIN, args)
  if (isConfirmed) {
    pos.syncOwnerPinEverywhere(pin, false)
    // The change has ended this till's session, and only the PIN that the backend knows opens the next one.
    void lookup('storeAuthService')?.silentLogin('', true)
  }
  return isConfirmed
}

async function isOwnPinConfirmed({ nik }: EmployeeRecord, pin: string): Promise<boolean | undefined> {
  return backendConfirms('verify_employee_pin', { p_nik: nik, p_pin: pin }, true)
}

/** `undefined` when the request has failed, or lacked the token that it needs, which says nothing about the PIN. */
async function backendConfirms(procedure: string, args: object, needsToken = false): Promise<boolean | undefined> {
  const answer = await lookup('supabaseClient')?.rpc(procedure, args)
  if (answer?.error) console.warn(`[SignIn] ${procedure}:`, answer.error)
  const isVerdict = answer && !answer.error && (answer.hadToken || !needsToken)
  return isVerdict ? toPlainRecord(answer.data).success === true : undefined
}

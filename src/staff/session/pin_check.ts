import {
  DATABASE_RPC,
  type EmployeeRecord,
  isOwner,
  isPinDoubted,
  isRealStoreId,
  matchesAnyPin,
  pinMatches,
  toPlainRecord,
  withDoubtedPin,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { notePinsAtBackend } from '../../store/disk/backend_pins.js'
import { pos } from '../../store/state/pos.js'
import { effectiveStoreId } from '../../store/state/scoped_ids.js'
import { slowGuessing } from '../../store/state/slow_guessing.js'
import { isOfficial, isOwnerWithoutPin, isPinUnknown } from '../officials.js'
import { getOwnerFallbackPins } from '../owner_pin.js'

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
  let isUndecided = false
  for (const employee of candidates) {
    const isConfirmed = await isPinConfirmedFor(employee, pin)
    if (isConfirmed) return employee
    isUndecided ||= isConfirmed === undefined
  }
  return isUndecided ? NO_ANSWER : wrongPin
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
  const { isConfirmed, isMirror } = await (isOwner(employee) ? askForOwner : askForEmployee)(employee, pin)
  const current = pos.employees.find(({ nik }) => nik === employee.nik)
  if (isConfirmed && current) {
    const { doubtedPin: _, ...certain } = { ...current, pin }
    // Sent to the primary with some later edit, it would undo a change that another till has made.
    for (const endpoint of new Set([false, isMirror])) {
      notePinsAtBackend(effectiveStoreId(pos), endpoint, { [current.nik]: pin })
    }
    // The mirror may still have the old one.
    await pos.saveRecords({ employees: [isMirror ? withDoubtedPin(certain) : certain] }, { markDirty: false })
  }
  return isConfirmed
}

/** Whether a PIN is right, as one endpoint says; `undefined` is no verdict. */
interface Verdict {
  isConfirmed: boolean | undefined
  isMirror: boolean
}

/** The store's PIN is the owner's, so that its refusal needs no second verdict. */
async function askForOwner(owner: EmployeeRecord, pin: string): Promise<Verdict> {
  const verdict = await askForStore(pin)
  if (verdict.isConfirmed !== false) return verdict
  const own = await askForEmployee(owner, pin)
  return own.isConfirmed ? own : verdict
}

async function askForStore(pin: string): Promise<Verdict> {
  const args = { p_store_id: effectiveStoreId(pos), p_pin: pin }
  const verdict = await askBackend(DATABASE_RPC.VERIFY_STORE_PIN, args)
  if (verdict.isConfirmed) {
    pos.syncOwnerPinEverywhere(pin, false)
    // The change has ended this till's session, and only the PIN that the backend knows opens the next one.
    void lookup('storeAuthService')?.silentLogin('', true)
  }
  return verdict
}

/** The mirror has only the PINs that were sent there, so its "no" says nothing about one that this device doesn't know. */
async function askForEmployee(employee: EmployeeRecord, pin: string): Promise<Verdict> {
  const verdict = await askBackend('verify_employee_pin', { p_nik: employee.nik, p_pin: pin }, true)
  const isGuess = verdict.isMirror && !verdict.isConfirmed && isPinUnknown(employee)
  return isGuess ? { ...verdict, isConfirmed: undefined } : verdict
}

/** No verdict comes of a request that has failed, or lacked the token that it needs. */
async function askBackend(procedure: string, args: object, needsToken = false): Promise<Verdict> {
  const answer = await lookup('supabaseClient')?.rpc(procedure, args)
  if (answer?.error) console.warn(`[SignIn] ${procedure}:`, answer.error)
  const isVerdict = answer && !answer.error && (answer.hadToken || !needsToken)
  return {
    isConfirmed: isVerdict ? toPlainRecord(answer.data).success === true : undefined,
    isMirror: answer?.isMirror ?? false,
  }
}

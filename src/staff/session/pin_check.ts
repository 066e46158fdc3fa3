import {
  DATABASE_RPC,
  type EmployeeRecord,
  isOwner,
  isRealStoreId,
  matchesAnyPin,
  pinMatches,
  toPlainRecord,
  USER_ROLES,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { effectiveStoreId } from '../../store/state/scoped_ids.js'
import { isOfficial } from '../officials.js'
import { getOwnerFallbackPins } from '../owner_pin.js'

/* Whose PIN it is. A right PIN that the device didn't know yet is kept, so that it works offline tomorrow. */

export function isPinKnownFor(employee: EmployeeRecord, pin: string): boolean {
  if (pinMatches(pin, employee.pin)) {
    void pos.pinSealer?.refill(pin)
    return true
  }
  if (!isOwner(employee) || !matchesAnyPin(pin, getOwnerFallbackPins())) return false
  pos.syncOwnerPinEverywhere(pin)
  return true
}

/** The backend knows the PINs that were set on other devices. */
export async function isPinConfirmedFor(employee: EmployeeRecord, pin: string): Promise<boolean> {
  if (isOwner(employee) && (await isStorePinConfirmed(pin))) return true
  if (!(await backendConfirms('verify_employee_pin', { p_nik: employee.nik, p_pin: pin }))) return false
  const current = pos.employees.find(({ nik }) => nik === employee.nik)
  if (current) await pos.saveRecords({ employees: [{ ...current, pin }] }, { markDirty: false })
  return true
}

/** The official whose PIN the device knows this to be. */
export function findOfficialByPin(pin: string): EmployeeRecord | undefined {
  const officials = pos.employees.filter((employee) => employee.isActive && isOfficial(employee))
  return (
    officials.find((official) => pinMatches(pin, official.pin)) ??
    officials.find((official) => isPinKnownFor(official, pin))
  )
}

/** As `findOfficialByPin`, but the store's PIN also speaks for a store head where there is no owner, and the backend is asked. */
export async function confirmOfficialByPin(pin: string): Promise<EmployeeRecord | undefined> {
  const official = findOfficialByPin(pin)
  if (official) return official
  if (!matchesAnyPin(pin, getOwnerFallbackPins()) && !(await isStorePinConfirmed(pin))) return undefined
  return pos.employees.find(isOwner) ?? pos.employees.find(({ role }) => role === USER_ROLES.KEPALA_TOKO)
}

async function isStorePinConfirmed(pin: string): Promise<boolean> {
  const args = { p_store_id: effectiveStoreId(pos), p_pin: pin }
  const isConfirmed = await backendConfirms(DATABASE_RPC.VERIFY_STORE_PIN, args)
  if (isConfirmed) pos.syncOwnerPinEverywhere(pin)
  return isConfirmed
}

/** No answer counts as a no. */
async function backendConfirms(procedure: string, args: object): Promise<boolean> {
  if (!navigator.onLine || !isRealStoreId(effectiveStoreId(pos))) return false
  try {
    const answer = await lookup('supabaseClient')?.rpc(procedure, args)
    return !answer?.error && toPlainRecord(answer?.data).success === true
  } catch (error) {
    console.warn(`[SignIn] ${procedure}:`, error)
    return false
  }
}

import { type EmployeeRecord, NEVER_EDITED, USER_ROLES } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { getOwnerFallbackPins } from '../owner_pin.js'
import { nextNik, normalizeEmployee } from './employee_rules.js'

export function getActiveEmployees(): EmployeeRecord[] {
  return autoProvisionDefaultEmployees().filter(({ isActive }) => isActive)
}

export function generateNextNik(): string {
  return nextNik(getActiveEmployees())
}

/** A device that knows no employee gets a placeholder owner, so that somebody can sign in. Answers the staff list. */
export function autoProvisionDefaultEmployees(storeName = 'Toko', pin = '', phone = ''): EmployeeRecord[] {
  // Until the object store is read, an empty list may only be a lost mirror.
  if (pos.employees.length > 0 || !pos.loaded.has('documents')) return pos.employees
  const owner = normalizeEmployee({
    nik: '1000',
    name: `Owner (${storeName})`,
    role: USER_ROLES.OWNER,
    pin: pin.trim() || getOwnerFallbackPins()[0],
    phone,
    shift: '1',
  })
  pos.employees = [{ ...owner, updatedAt: NEVER_EDITED }]
  void pos.saveEmployees(false)
  return pos.employees
}

export function dropPlaceholderOwner(): void {
  pos.employees = pos.employees.filter(({ updatedAt }) => updatedAt !== NEVER_EDITED)
  void pos.saveEmployees()
}

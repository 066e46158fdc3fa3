import { type EmployeeRecord, isOwner, pinMatches } from '../../domain/index.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import { readText, setShown, whileBusy } from '../../shell/page_elements.js'
import { endOwnerVisit } from '../../store/disk/owner_session.js'
import { storeActiveShift } from '../../store/state/active_shift.js'
import { pos } from '../../store/state/pos.js'
import { slowGuessing } from '../../store/state/slow_guessing.js'
import { resetFinancialsTempUnlock } from '../approval/financial_censor.js'
import { refuseInForm } from '../form_fields.js'
import { keepShift } from './active_shift.js'
import { renderEmployeeHeader } from './cashier_header.js'
import { clockIn } from './clock_in.js'
import { claimDrawer } from './drawer_claim.js'
import { lockOverride, overrideLock, storedLockNik } from './drawer_lock.js'
import { clearLoginPin } from './login_form.js'
import { activeOfficials, confirmWhosePin, findOfficialByPin, isPinKnownFor } from './pin_check.js'
import { enterTill, nameCashierInSettings, switchToLoginStep2 } from './shift_opening.js'
import { updateCashierShiftButtonState } from './till_state.js'

export async function handleEmployeeLoginAuth(event?: Event): Promise<void> {
  event?.preventDefault()
  await whileBusy('btn-employee-login-submit', 'Memeriksa...', signInFromForm)
}

async function signInFromForm(): Promise<void> {
  const nik = readText('login-employee-nik') || (storedLockNik() ?? '')
  const pin = readText('login-employee-pin')
  setShown('login-error-msg', false)
  // Whose drawer it is can't be told before the sales are in, on a new tablet those of the one before it.
  await pos.loaded.sales
  await callGlobal('hearOfDrawer')
  const employee = await identify(nik, pin)
  if (typeof employee === 'string') return refuse(employee)
  const claim = await claimDrawer(employee, 'mengambil alih shift & transaksi kasir ini')
  clearLoginPin()
  if (claim === 'refused') return

  // Awaited, since the opening of a shift goes on from this entry.
  await clockIn(employee, claim.shift)
  beginSession(employee)
  if (claim.shift) {
    keepShift(claim.shift)
    return enterTill('RESUME_SHIFT')
  }
  // That of somebody who left without a sale has ended, also for the next start.
  storeActiveShift(pos, null)
  if (isOwner(employee)) return enterTill('OWNER_LOGIN')
  updateCashierShiftButtonState()
  renderEmployeeHeader()
  switchToLoginStep2(employee)
}

/** Whom the PIN proves to be at the till, or why nobody. */
async function identify(nik: string, pin: string): Promise<EmployeeRecord | string> {
  const chosen = pos.employees.find((employee) => employee.nik === nik)
  if (!chosen) return `NIK "${nik}" tidak ditemukan di database karyawan toko!`
  if (!chosen.isActive) return `Akun "${chosen.name}" (NIK: ${nik}) berstatus Nonaktif! Hubungi Owner.`
  if (pin === '') return 'Harap masukkan PIN karyawan!'

  // At a locked drawer an official's PIN signs in that official, never whoever is chosen in the list.
  const isLocked = Boolean(storedLockNik() || lockOverride())
  const candidates = isLocked ? [chosen, ...activeOfficials()] : [chosen]
  const ask = (...whom: EmployeeRecord[]) => confirmWhosePin(pin, whom, wrongPinText(chosen))
  // An official may have the same PIN, so that of the one who is chosen is settled first.
  const isOwnPin = isPinKnownFor(chosen, pin) || (pinMatches(pin, chosen.pin) && (await ask(chosen)) === chosen)
  const holder = isOwnPin ? chosen : isLocked && findOfficialByPin(pin)
  const found = slowGuessing(holder || (await ask(...candidates)), candidates)
  if (typeof found !== 'string' && found !== chosen) overrideLock(found)
  return found
}

function wrongPinText({ name, pin }: EmployeeRecord): string {
  return pin === ''
    ? `PIN keamanan salah! Bila ${name} belum punya PIN, minta Owner menyetelnya di Karyawan & Hak Akses.`
    : 'PIN keamanan salah! Masukkan PIN yang sesuai.'
}

function beginSession(employee: EmployeeRecord): void {
  resetFinancialsTempUnlock()
  if (!isOwner(employee)) endOwnerVisit()
  pos.saveCurrentUser(employee)
  nameCashierInSettings(employee)
  refreshScreens('syncVelMenuPermissions')
}

function refuse(text: string): void {
  refuseInForm('login-error-msg', text, 'login-employee-pin')
}

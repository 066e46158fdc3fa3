/*
 * Fills the login dialog's list of names and keeps its PIN field in step with the chosen name.
 * Every refill goes through `fillList`, which asks the drawer lock first: a lock leaves one fixed
 * name in a disabled select, otherwise the active employees are offered. A background refill keeps
 * the choice under way, while opening the dialog starts from a suggested NIK.
 */
import { type EmployeeRecord, joinSafeHtml, STORAGE_KEYS, safeHtml, USER_ROLES } from '../../domain/index.js'
import { type Choice, selectChoice } from '../../markup/controls.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import {
  byId,
  focusOnOpening,
  readText,
  renderInto,
  setDisabled,
  setShown,
  setTone,
  writeFields,
} from '../../shell/page_elements.js'
import { readStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { getActiveEmployees } from '../employees/employee_list.js'
import { lockedCashierNik } from './drawer_lock.js'

const NIK_FIELD = 'login-employee-nik'
const PIN_FIELD = 'login-employee-pin'

type Listed = Pick<EmployeeRecord, 'nik' | 'name' | 'role'>

/** A sync may refill the list between the choice of a name and its PIN. */
export function populateLoginEmployeeDropdown(): void {
  // A disabled select shows the locked cashier, whom nobody has chosen. Once the lock is gone,
  // that name must not pass for a choice.
  const isChoosing = isShown('modal-employee-login') && !byId(NIK_FIELD, HTMLSelectElement).disabled
  fillList((isChoosing && readText(NIK_FIELD)) || nikToOffer())
}

/** Lists the active employees, or only the cashier whom the drawer is locked to. */
function fillList(chosenNik: string | undefined): void {
  const employees = getActiveEmployees()
  const lockedNik = lockedCashierNik()
  // Read before the refill and compared after it. If a refill replaces 1003 by the locked 1001,
  // the PIN typed for 1003 is emptied; if the same NIK is still selected, the typing survives.
  const before = readText(NIK_FIELD)
  const isLocked = lockedNik !== undefined
  setDisabled(NIK_FIELD, isLocked)
  setTone(byId(NIK_FIELD).parentElement, isLocked ? 'warn' : 'plain')
  setShown('login-locked-cashier-alert', isLocked)
  if (isLocked) listLockedCashier(lockedNik)
  else listEmployees(employees, chosenNik)
  if (readText(NIK_FIELD) !== before) clearLoginPin()
}

/** Each time the dialog opens: the keyboard goes to what is still missing. */
export function prepareLoginForm(): void {
  fillList(nikToOffer())
  if (isShown('modal-login-view-step1')) focusOnOpening(readText(NIK_FIELD) === '' ? NIK_FIELD : PIN_FIELD)
}

export function resetLoginForm(): void {
  showLoginStep(1)
  clearLoginPin()
  setShown('login-error-msg', false)
}

export function showLoginStep(step: 1 | 2): void {
  setShown('modal-login-view-step1', step === 1)
  setShown('modal-login-view-step2', step === 2)
}

/** A PIN is typed for one NIK and never stays for another. */
export function clearLoginPin(): void {
  writeFields({ [PIN_FIELD]: '' })
}

function nikToOffer(): string | undefined {
  // A PIN already typed belongs to the NIK beside it, so that NIK stays. Otherwise the signed-in
  // user is suggested, then whoever was last active on this device.
  if (readText(PIN_FIELD) !== '') return readText(NIK_FIELD)
  return pos.currentUser?.nik ?? readStorageItem(STORAGE_KEYS.LAST_ACTIVE_NIK)
}

function listEmployees(employees: readonly Listed[], chosenNik: string | undefined): void {
  const choices = employees.map((each) => ({ value: each.nik, text: labelOf(each), selected: each.nik === chosenNik }))
  // Also true when the suggested NIK is no longer among the active employees. The placeholder is
  // then selected, and being disabled it can't be picked again later.
  const isNobodyChosen = !choices.some(({ selected }) => selected)
  offer([{ value: '', text: '-- Pilih Karyawan Toko --', disabled: true, selected: isNobodyChosen }, ...choices])
}

function listLockedCashier(nik: string): void {
  // Searches all staff, not just the active ones, so a deactivated cashier keeps their name. For a
  // NIK that isn't in the list at all, such as 1001, the lock still shows, as "Kasir 1001".
  const cashier = pos.employees.find((each) => each.nik === nik) ?? {
    nik,
    name: `Kasir ${nik}`,
    role: USER_ROLES.KASIR,
  }
  offer([{ value: nik, text: `${labelOf(cashier)} [TERKUNCI: BELUM KLERK]`, selected: true }])
  renderInto(
    'login-locked-cashier-text',
    safeHtml`Kasir <strong>${cashier.name} (NIK: ${nik})</strong> memiliki transaksi aktif yang belum di-Klerk. Wajib login kembali dengan NIK ini untuk menyelesaikan shift (Klerk [F8]) sebelum kasir lain dapat masuk.`,
  )
}

function offer(choices: readonly Choice[]): void {
  renderInto(NIK_FIELD, joinSafeHtml(choices.map(selectChoice)))
}

function labelOf({ nik, name, role }: Listed): string {
  return `${nik} - ${name} (${role})`
}

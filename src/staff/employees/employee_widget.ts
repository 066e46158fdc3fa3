/*
 * Plans, authorises and stores changes to staff records on behalf of the staff editors. A form
 * becomes a list of records through planEmployee, and saveEmployeeRecords checks the owner's part
 * before they reach pos. The editors share one widget and its `editingNik`, which must be set
 * before rightToSave, setsOwnerPin or saveEmployee is called, because it decides between a new
 * employee and an edit. Refusals are toasted here, so callers of the widget only look at
 * `success`.
 */
import {
  type EmployeeRecord,
  getDefaultPermissionsByRole,
  isLeftToOwner,
  isOwner,
  toTrimmedText,
} from '../../domain/index.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import type { ActionCode } from '../../shell/rights.js'
import { forgetPinAtBackend } from '../../store/disk/backend_pins.js'
import type { SaveResult } from '../../store/disk/save_result.js'
import { type AuthStore, authStore } from '../../store/live/auth_store.js'
import { pos } from '../../store/state/pos.js'
import { effectiveStoreId } from '../../store/state/scoped_ids.js'
import { publishOwnerPin } from '../owner_pin.js'
import { hasPermissionForAction } from '../rights_table.js'
import { isOnShift } from '../session/drawer_lock.js'
import { autoProvisionDefaultEmployees, generateNextNik, getActiveEmployees } from './employee_list.js'
import {
  countActivePermissions,
  type EmployeeForm,
  normalizeEmployee,
  planEmployee,
  type StaffRefusal,
  withActivity,
} from './employee_rules.js'

/**
 * `isNew` is filled in by saving and left out by a deactivation. `message` is for the caller: a
 * refusal has been toasted already, a cancelled confirmation has not.
 */
export type EmployeeResult =
  { success: true; employee: EmployeeRecord; isNew?: boolean } | { success: false; message: string }

const SYNC_AFTER_MS = 800
const ONLY_OWNER = 'Akses ditolak: akun OWNER dan hak kelola karyawan hanya bisa diubah oleh OWNER.'

/** Keeps the staff list for both editors, and tells the user the outcome. The editors ask for the right. */
export class EmployeeModalWidget {
  static readonly getDefaultPermissions = getDefaultPermissionsByRole
  static readonly normalizeEmployee = normalizeEmployee
  static readonly countActivePermissions = countActivePermissions

  readonly authStore: AuthStore
  /** Whom a form is editing; null for a new employee. */
  editingNik: string | null = null

  readonly autoProvisionDefaultEmployees = autoProvisionDefaultEmployees
  readonly getActiveEmployees = getActiveEmployees
  readonly generateNextNik = generateNextNik

  constructor(store?: AuthStore | null) {
    this.authStore = store ?? authStore
  }

  /** The right that an editor asks for before it saves the form. */
  rightToSave(form: EmployeeForm): ActionCode {
    // A refused plan writes nothing, so the ordinary right is enough to get as far as hearing the
    // reason from saveEmployee. Otherwise every record of the plan is weighed, including the
    // retired one of a changed NIK.
    const change = planEmployee(form, this.editingNik, pos.employees)
    return 'text' in change ? 'MANAGE_EMPLOYEES' : rightToStore(change.records)
  }

  /** Whether the form gives an owner a PIN, or somebody the owner's role. */
  setsOwnerPin(form: EmployeeForm): boolean {
    const change = planEmployee(form, this.editingNik, pos.employees)
    if ('text' in change || !isOwner(change.employee)) return false
    const isOwnerAlready = isOwner(pos.employees.find(({ nik }) => nik === this.editingNik))
    // Renaming an owner with the PIN field left blank gives false, as the PIN stays. Giving a
    // cashier the owner's role gives true even with a blank PIN, since the PIN they already have
    // becomes an owner's.
    return !isOwnerAlready || toTrimmedText(form.pin) !== ''
  }

  /**
   * Checks the shift, plans, stores, and only then updates whatever depends on the stored record.
   * The default approver applies when the argument is undefined; an explicit null is passed on as
   * nobody.
   */
  async saveEmployee(form: EmployeeForm, approver = pos.currentUser): Promise<EmployeeResult> {
    // Copied before the first await, so a form that is closed or opened meanwhile doesn't change
    // whom this save is about.
    const { editingNik } = this
    // Only an edit that changes the NIK has to wait for the shift to be closed; with the same NIK
    // the lookup is skipped.
    if (editingNik && toTrimmedText(form.nik) !== editingNik && (await isOnShift(editingNik))) {
      const text = `⚠️ NIK ${editingNik} masih punya shift yang belum ditutup. Tutup shift dulu (F8), baru ubah NIK.`
      return refused({ text, message: 'Shift belum ditutup' })
    }
    // Planned after the wait above, so that the check for a taken NIK sees the staff list as it is
    // now.
    const change = planEmployee(form, editingNik, pos.employees)
    if ('text' in change) return refused(change)
    const { employee, records } = change
    const saved = await saveEmployeeRecords(records, approver)
    if (!saved.success) return failed(saved)
    const typedPin = toTrimmedText(form.pin)
    // Reached only once the record is stored, and only for a typed PIN: a blank field kept the old
    // one. The NIK is the new one if it was changed.
    if (typedPin !== '') forgetPinAtBackend(effectiveStoreId(pos), employee.nik)
    // Users who edit their own record need the session copy replaced too, or it would keep the
    // former NIK and rights. For a new employee editingNik is null, which equals neither a NIK nor
    // the undefined of a missing user.
    if (pos.currentUser?.nik === editingNik) {
      pos.saveCurrentUser({ ...employee })
      refreshScreens('syncVelMenuPermissions', 'renderEmployeeHeader', 'updateCashierShiftButtonState')
    }
    // The record is already stored when publishing starts. A failure here is still returned as a
    // failed save, so the editors keep their form open.
    if (typedPin !== '' && isOwner(employee)) {
      const published = await publishOwnerPin(typedPin)
      if (!published.success) return failed(published)
    }
    // Cleared only when everything succeeded. After any earlier return it stays set, so the next
    // attempt is still an edit of the same employee; the text and `isNew` below rely on the local
    // copy.
    this.editingNik = null
    toast(
      editingNik
        ? `👤 Data karyawan "${employee.name}" berhasil diperbarui!`
        : `🎉 Karyawan baru "${employee.name}" berhasil ditambahkan!`,
    )
    return { success: true, employee, isNew: !editingNik }
  }

  /** The record stays, inactive, so that the backend and the other devices hear of it. */
  async deleteEmployee(nik: string, skipConfirmation = false, approver = pos.currentUser): Promise<EmployeeResult> {
    const found = pos.employees.find((employee) => employee.nik === nik)
    if (!found) return refused({ text: '⚠️ Karyawan tidak ditemukan!', message: 'Karyawan tidak ditemukan' })
    if (isOwner(found)) {
      return refused({ text: '❌ Akun Owner (PIC) tidak dapat dihapus!', message: 'Owner tidak dapat dihapus' })
    }
    if (!skipConfirmation) {
      const message = `Apakah Anda yakin ingin menghapus karyawan:\n${found.name} (NIK: ${nik})?`
      const isSure = await showAppConfirmDialog({ title: 'Hapus karyawan ini?', message })
      // After a yes the method starts over without the question, so the employee is looked up and
      // checked again: the list may have changed while the dialog was open.
      return isSure ? this.deleteEmployee(nik, true, approver) : { success: false, message: 'Dibatalkan oleh user' }
    }
    const employee = withActivity(found, false)
    const saved = await saveEmployeeRecords([employee], approver)
    if (!saved.success) return failed(saved)
    toast(`🗑️ Karyawan "${employee.name}" berhasil dinonaktifkan!`)
    return { success: true, employee }
  }
}

/**
 * Shared by the staff editors, so there is one `editingNik` and one edit under way at a time.
 */
export const employeeModalWidget = new EmployeeModalWidget()

/**
 * Owners are filtered out because deleteEmployee refuses them whoever approves; their NIK is
 * weighed like an unknown one, as an empty list.
 */
export function rightToDeactivate(nik: string): ActionCode {
  const found = pos.employees.filter((employee) => employee.nik === nik && !isOwner(employee))
  return rightToStore(found.map((employee) => withActivity(employee, false)))
}

/**
 * Weighs the records as they would be stored against those held now, so the answer depends on what
 * changes and not just on the role.
 */
function rightToStore(employees: readonly EmployeeRecord[]): ActionCode {
  return isLeftToOwner(employees, pos.employees) ? 'MANAGE_OWNER' : 'MANAGE_EMPLOYEES'
}

/** The one writer of staff edits: whoever calls it, an owner's part takes an owner. */
export async function saveEmployeeRecords(
  employees: readonly EmployeeRecord[],
  approver: EmployeeRecord | null,
): Promise<SaveResult> {
  // Checked again here because not every caller has weighed the records: restoring an employee,
  // for one, asks only for MANAGE_EMPLOYEES. One refusal stops the whole list, so no part of it is
  // written.
  if (isLeftToOwner(employees, pos.employees) && !hasPermissionForAction(approver, 'MANAGE_OWNER')) {
    return { success: false, error: ONLY_OWNER }
  }
  const saved = await pos.saveRecords({ employees })
  if (saved.success) callGlobal('triggerBackgroundSync', SYNC_AFTER_MS)
  return saved
}

/**
 * Asks only and changes nothing. A NIK without an active employee is shown bare, without a name.
 */
export function confirmDeactivation(nik: string): Promise<boolean> {
  const employee = getActiveEmployees().find((each) => each.nik === nik)
  const who = employee ? `${employee.name} (NIK: ${nik})` : `NIK ${nik}`
  return showAppConfirmDialog({
    title: 'Hapus karyawan ini?',
    message: `Apakah Anda yakin ingin menonaktifkan akun karyawan ${who}?`,
    confirmLabel: 'Ya, hapus',
    variant: 'danger',
  })
}

function refused({ text, message }: StaffRefusal): EmployeeResult {
  toast(text, 'error')
  return { success: false, message }
}

/**
 * The store gives a single error text, which then serves both the user and the caller.
 */
function failed({ error }: { error: string }): EmployeeResult {
  return refused({ text: error, message: error })
}

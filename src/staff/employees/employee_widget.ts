import { type EmployeeRecord, getDefaultPermissionsByRole, isOwner, toTrimmedText } from '../../domain/index.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import type { SaveResult } from '../../store/disk/save_result.js'
import { type AuthStore, authStore } from '../../store/live/auth_store.js'
import { pos } from '../../store/state/pos.js'
import { publishOwnerPin } from '../owner_pin.js'
import { autoProvisionDefaultEmployees, generateNextNik, getActiveEmployees } from './employee_list.js'
import {
  countActivePermissions,
  type EmployeeForm,
  normalizeEmployee,
  planEmployee,
  type StaffRefusal,
  withActivity,
} from './employee_rules.js'

export type EmployeeResult =
  { success: true; employee: EmployeeRecord; isNew?: boolean } | { success: false; message: string }

const SYNC_AFTER_MS = 800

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

  async saveEmployee(form: EmployeeForm): Promise<EmployeeResult> {
    const { editingNik } = this
    const change = planEmployee(form, editingNik, pos.employees)
    if ('text' in change) return refused(change)
    const { employee, records } = change
    const saved = await saveEmployeeRecords(records)
    if (!saved.success) return failed(saved)
    if (pos.currentUser?.nik === editingNik) {
      pos.saveCurrentUser({ ...employee })
      refreshScreens('syncVelMenuPermissions', 'renderEmployeeHeader', 'updateCashierShiftButtonState')
    }
    const typedPin = toTrimmedText(form.pin)
    if (typedPin !== '' && isOwner(employee)) {
      const published = await publishOwnerPin(typedPin)
      if (!published.success) return failed(published)
    }
    this.editingNik = null
    toast(
      editingNik
        ? `👤 Data karyawan "${employee.name}" berhasil diperbarui!`
        : `🎉 Karyawan baru "${employee.name}" berhasil ditambahkan!`,
    )
    return { success: true, employee, isNew: !editingNik }
  }

  /** The record stays, inactive, so that the backend and the other devices hear of it. */
  async deleteEmployee(nik: string, skipConfirmation = false): Promise<EmployeeResult> {
    const found = pos.employees.find((employee) => employee.nik === nik)
    if (!found) return refused({ text: '⚠️ Karyawan tidak ditemukan!', message: 'Karyawan tidak ditemukan' })
    if (isOwner(found)) {
      return refused({ text: '❌ Akun Owner (PIC) tidak dapat dihapus!', message: 'Owner tidak dapat dihapus' })
    }
    if (!skipConfirmation) {
      const message = `Apakah Anda yakin ingin menghapus karyawan:\n${found.name} (NIK: ${nik})?`
      const isSure = await showAppConfirmDialog({ title: 'Hapus karyawan ini?', message })
      return isSure ? this.deleteEmployee(nik, true) : { success: false, message: 'Dibatalkan oleh user' }
    }
    const employee = withActivity(found, false)
    const saved = await saveEmployeeRecords([employee])
    if (!saved.success) return failed(saved)
    toast(`🗑️ Karyawan "${employee.name}" berhasil dinonaktifkan!`)
    return { success: true, employee }
  }
}

export const employeeModalWidget = new EmployeeModalWidget()

export async function saveEmployeeRecords(employees: readonly EmployeeRecord[]): Promise<SaveResult> {
  const saved = await pos.saveRecords({ employees })
  if (saved.success) callGlobal('triggerBackgroundSync', SYNC_AFTER_MS)
  return saved
}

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

function failed({ error }: { error: string }): EmployeeResult {
  return refused({ text: error, message: error })
}

import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { focusField, readText, whileBusy, writeFields, writeText } from '../../shell/page_elements.js'
import { hasRight, withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { EmployeeFields } from './employee_fields.js'
import { withActivity } from './employee_rules.js'
import { confirmDeactivation, employeeModalWidget, saveEmployeeRecords } from './employee_widget.js'
import { renderEmployeeTable } from './settings_tables.js'

/* The settings tab's own editor: unlike the menu's, it also changes an employee's NIK and usual shift. */

const DIALOG = 'modal-employee-form'

const fields = new EmployeeFields({
  fields: 'emp-form',
  switches: 'emp-perm',
  manageStaffSwitch: 'manage-emp',
  roleCard: 'data-emp-role',
})

/** The approval that opened the form also covers one save. */
let isApproved = false

export function openEmployeeModal(nik?: string): Promise<void> {
  isApproved = false
  return asManager('Otorisasi Kelola Data & Hak Akses Karyawan (Khusus OWNER)', () => {
    isApproved = true
    executeOpenEmployeeModal(nik)
  })
}

export function executeOpenEmployeeModal(nik?: string): void {
  const employee = pos.employees.find((each) => each.nik === nik)
  if (nik && !employee) {
    isApproved = false
    return
  }
  fields.show(employee)
  writeFields({ 'emp-form-original-nik': employee?.nik ?? '', 'emp-form-shift': employee?.shift ?? 'Shift 1' })
  writeText('employee-modal-title', employee ? `Edit Karyawan (${employee.name})` : 'Tambah Karyawan Baru')
  writeText('btn-save-employee-text', employee ? 'Simpan Perubahan' : 'Simpan Karyawan')
  writeText('emp-form-pin-req-mark', employee ? '(Opsional)' : '*')
  openModal(DIALOG)
  focusField('emp-form-name')
}

export function onEmployeeRoleChange(role?: string): void {
  fields.chooseRole(role)
}

export function syncEmployeeRoleCards(role?: string): void {
  fields.markRoleCard(role)
}

export function handleSaveEmployee(event?: Event): Promise<void> {
  event?.preventDefault()
  if (isApproved) return executeSaveEmployee()
  return asManager('Otorisasi Simpan Data Karyawan (Khusus OWNER)', executeSaveEmployee)
}

export async function executeSaveEmployee(): Promise<void> {
  isApproved = false
  const saved = await whileBusy('btn-save-employee-submit', 'Menyimpan...', () => {
    employeeModalWidget.editingNik = readText('emp-form-original-nik') || null
    return employeeModalWidget.saveEmployee({ ...fields.read(), shift: readText('emp-form-shift') || 'Shift 1' })
  })
  if (!saved?.success) return
  closeModal(DIALOG)
  renderEmployeeTable()
}

export function deleteEmployee(nik: string): Promise<void> {
  return asManager('Otorisasi Menghapus Karyawan (Khusus OWNER)', () => executeDeleteEmployee(nik))
}

export async function executeDeleteEmployee(nik: string): Promise<void> {
  if (!(await confirmDeactivation(nik))) return
  await employeeModalWidget.deleteEmployee(nik, true)
  renderEmployeeTable()
}

export async function restoreEmployee(nik: string): Promise<void> {
  if (!hasRight('MANAGE_EMPLOYEES')) {
    return toast('Akses ditolak: pemulihan karyawan memerlukan otorisasi Owner.', 'error')
  }
  const employee = pos.employees.find((each) => each.nik === nik)
  if (!employee) return
  const saved = await saveEmployeeRecords([withActivity(employee, true)])
  if (saved.success) renderEmployeeTable()
  else toast(saved.error, 'error')
}

export function resetEmployeeModalState(): void {
  isApproved = false
  employeeModalWidget.editingNik = null
  writeFields({ 'emp-form-original-nik': '', 'emp-form-pin': '' })
}

function asManager(prompt: string, run: () => unknown): Promise<void> {
  return withRight({ action: 'MANAGE_EMPLOYEES', prompt }, run)
}

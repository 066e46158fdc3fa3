/*
 * Runs the settings tab's form for adding and editing staff, and its deactivating and restoring.
 * Opening asks for approval and remembers who gave it; saving uses that up, hands the fields to
 * employeeModalWidget and redraws the table on success. The original-NIK field says whom the form
 * is about, and takeForm copies it into the widget's `editingNik` each time the form is read.
 */
import type { EmployeeRecord } from '../../domain/index.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { focusOnOpening, readText, whileBusy, writeFields, writeText } from '../../shell/page_elements.js'
import { type ActionCode, hasRight, withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { hasPermissionForAction } from '../rights_table.js'
import { EmployeeFields } from './employee_fields.js'
import { type EmployeeForm, withActivity } from './employee_rules.js'
import { confirmDeactivation, employeeModalWidget, rightToDeactivate, saveEmployeeRecords } from './employee_widget.js'
import { withApprovalToSave } from './save_approval.js'
import { renderEmployeeTable } from './settings_tables.js'

/* The settings tab's own editor: unlike the menu's, it also changes an employee's NIK and usual shift. */

const DIALOG = 'modal-employee-form'

const fields = new EmployeeFields({
  fields: 'emp-form',
  switches: 'emp-perm',
  manageStaffSwitch: 'manage-emp',
  roleCard: 'data-emp-role',
})

/** Who has approved the opening of the form: that also covers one save. */
let approver: EmployeeRecord | null = null

export function openEmployeeModal(nik?: string): Promise<void> {
  // Dropped before asking, so that a refused opening can't leave an earlier approval in force.
  approver = null
  return asManager('MANAGE_EMPLOYEES', 'Otorisasi Kelola Data & Hak Akses Karyawan (Khusus OWNER)', (official) => {
    approver = official
    executeOpenEmployeeModal(nik)
  })
}

/**
 * Without a NIK the form opens empty for a new employee. A NIK that matches nobody opens nothing
 * and gives up the approval just obtained.
 */
export function executeOpenEmployeeModal(nik?: string): void {
  const employee = pos.employees.find((each) => each.nik === nik)
  if (nik && !employee) {
    approver = null
    return
  }
  fields.show(employee)
  // Kept apart from the NIK that can be typed over; comparing the two is how a changed NIK is
  // noticed on saving.
  writeFields({ 'emp-form-original-nik': employee?.nik ?? '', 'emp-form-shift': employee?.shift ?? 'Shift 1' })
  writeText('employee-modal-title', employee ? `Edit Karyawan (${employee.name})` : 'Tambah Karyawan Baru')
  writeText('btn-save-employee-text', employee ? 'Simpan Perubahan' : 'Simpan Karyawan')
  // Optional in an edit because planEmployee keeps the present PIN when the field is blank.
  writeText('emp-form-pin-req-mark', employee ? '(Opsional)' : '*')
  openModal(DIALOG)
  focusOnOpening('emp-form-name')
}

export function onEmployeeRoleChange(role?: string): void {
  fields.chooseRole(role)
}

export function syncEmployeeRoleCards(role?: string): void {
  fields.markRoleCard(role)
}

export function handleSaveEmployee(event?: Event): Promise<void> {
  event?.preventDefault()
  // Has to come first: reading the form also sets `editingNik`, on which rightToSave and
  // setsOwnerPin below depend.
  const form = takeForm()
  const isApproved = hasPermissionForAction(approver, employeeModalWidget.rightToSave(form))
  // The approval from the opening is enough if its giver has the right this form needs. A store
  // head's approval, say, doesn't stretch to a change that takes MANAGE_OWNER, and an owner's new
  // PIN is asked about in any case.
  if (isApproved && !employeeModalWidget.setsOwnerPin(form)) return executeSaveEmployee(approver)
  return withApprovalToSave(form, { prompt: 'Otorisasi Simpan Data Karyawan (Khusus OWNER)' }, executeSaveEmployee)
}

/**
 * The default is read before the body clears `approver`, so the approval covers this save and no
 * later one. The fields are read again when the save runs, and without an approver the signed-in
 * user answers for it.
 */
export async function executeSaveEmployee(official = approver): Promise<void> {
  approver = null
  const saved = await whileBusy('btn-save-employee-submit', 'Menyimpan...', () =>
    employeeModalWidget.saveEmployee(takeForm(), official ?? pos.currentUser),
  )
  // The widget has already told the user why; the dialog stays open with what was typed.
  if (!saved?.success) return
  closeModal(DIALOG)
  renderEmployeeTable()
}

/**
 * The right comes first and the confirmation second, inside executeDeleteEmployee.
 */
export function deleteEmployee(nik: string): Promise<void> {
  return asManager(rightToDeactivate(nik), 'Otorisasi Menghapus Karyawan (Khusus OWNER)', (official) =>
    executeDeleteEmployee(nik, official),
  )
}

export async function executeDeleteEmployee(nik: string, official?: EmployeeRecord): Promise<void> {
  if (!(await confirmDeactivation(nik))) return
  // The user has just confirmed, so `true` keeps the widget from asking again.
  await employeeModalWidget.deleteEmployee(nik, true, official)
  renderEmployeeTable()
}

/**
 * Needs the signed-in user's own right; there is no prompt for somebody else's PIN.
 * saveEmployeeRecords can still refuse an owner's part, and as it shows nothing itself, its error
 * is toasted here.
 */
export async function restoreEmployee(nik: string): Promise<void> {
  if (!hasRight('MANAGE_EMPLOYEES')) {
    return toast('Akses ditolak: pemulihan karyawan memerlukan otorisasi Owner.', 'error')
  }
  const employee = pos.employees.find((each) => each.nik === nik)
  if (!employee) return
  const saved = await saveEmployeeRecords([withActivity(employee, true)], pos.currentUser)
  if (saved.success) renderEmployeeTable()
  else toast(saved.error, 'error')
}

/**
 * Forgets the approval, the employee and the typed PIN together, so none of them carries over to
 * the next form.
 */
export function resetEmployeeModalState(): void {
  approver = null
  employeeModalWidget.editingNik = null
  writeFields({ 'emp-form-original-nik': '', 'emp-form-pin': '' })
}

/** The fields, and whom they are about. */
function takeForm(): EmployeeForm {
  // A blank field becomes null, which planEmployee takes as a new employee.
  employeeModalWidget.editingNik = readText('emp-form-original-nik') || null
  return { ...fields.read(), shift: readText('emp-form-shift') || 'Shift 1' }
}

function asManager(action: ActionCode, prompt: string, run: (official: EmployeeRecord) => unknown): Promise<void> {
  return withRight({ action, prompt }, run)
}

/*
 * Runs the staff dialog, which has a list tab and a form tab, and keeps half-typed forms as
 * drafts. beginForm ties the fields, the widget's `editingNik` and the draft to one employee,
 * while going to the list ends the draft and empties the form. Saving and deactivating pass
 * through an approval, then employeeModalWidget, and then redraw the list.
 */
import type { EmployeeRecord } from '../../domain/index.js'
import {
  beginDraftOf,
  endDraft,
  endDraftOf,
  isTypedIn,
  putDraftAside,
  tellOfDrafts,
} from '../../shell/dialogs/drafts.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, focusOnOpening, renderInto, selectTab, whileBusy, writeText } from '../../shell/page_elements.js'
import { hasRight, withRight } from '../../shell/rights.js'
import { EmployeeFields } from './employee_fields.js'
import { getActiveEmployees } from './employee_list.js'
import { staffCards } from './employee_markup.js'
import { confirmDeactivation, employeeModalWidget, rightToDeactivate } from './employee_widget.js'
import { withApprovalToSave } from './save_approval.js'

export const STAFF_DIALOG = 'vel-modal-staff'

const FORM = 'staff-tab-content-form'
const MAY_NOT_SAVE = 'Akses ditolak: manajemen karyawan memerlukan otorisasi Owner.'

const fields = new EmployeeFields({
  fields: 'vel-staff',
  switches: 'vel-perm',
  manageStaffSwitch: 'manage-staff',
  roleCard: 'data-vel-staff-role',
})

export function initVelStaffModal(): void {
  // Going to the list would end the draft, so a form with something typed in it is left as it
  // stands.
  if (!isTypedIn(FORM)) switchStaffModalTab('list')
  renderVelStaffList()
}

/** The dialog was closed, and may be opened for somebody else. */
export function leaveStaffForm(): void {
  // The draft must be put aside first, because the switch to the list ends the draft in the form
  // and clears the fields.
  putDraftAside(FORM)
  switchStaffModalTab('list')
}

export function renderVelStaffList(): void {
  const employees = getActiveEmployees()
  renderInto('vel-staff-list-container', staffCards(employees))
  writeText('vel-staff-count-badge', `${employees.length} Personil`)
}

/** Leaving the form ends an edit. */
export function switchStaffModalTab(tab = 'list'): void {
  if (tab === 'list') {
    endDraft(FORM)
    // Called without an employee it also sets `editingNik` to null, so nothing saved later is
    // taken for an edit.
    showForm()
  }
  selectTab('staff', tab === 'list' ? 'list' : 'form')
  // Only a new employee's form starts at the name; an edit leaves the focus alone.
  if (tab !== 'list' && employeeModalWidget.editingNik === null) focusOnOpening('vel-staff-name')
}

/** What was half done for a new employee comes back. */
export function resetVelStaffForm(): void {
  beginForm()
}

export function editVelStaff(nik: string): void {
  const employee = getActiveEmployees().find((each) => each.nik === nik)
  if (!employee) return
  // Before the tab is shown, since switchStaffModalTab looks at `editingNik` to decide on the
  // focus.
  beginForm(employee)
  switchStaffModalTab('form')
}

export function onVelStaffRoleChange(role?: string): void {
  fields.chooseRole(role)
}

export function syncVelStaffRoleCards(role?: string): void {
  fields.markRoleCard(role)
}

export function saveVelEmployee(): Promise<void> {
  const prompt = 'Otorisasi Simpan Data & Hak Akses Karyawan (Khusus OWNER)'
  // This reading only decides whose approval is needed; executeSaveVelEmployee reads the fields
  // again for what is stored.
  return withApprovalToSave(fields.read(), { prompt, refusal: MAY_NOT_SAVE }, executeSaveVelEmployee)
}

export async function executeSaveVelEmployee(approver?: EmployeeRecord): Promise<void> {
  // Without an approver the signed-in user must hold the right, and saveEmployee then falls back
  // on that user.
  if (!approver && !hasRight('MANAGE_EMPLOYEES')) return toast(MAY_NOT_SAVE, 'error')
  // Noted before saving, because a successful save sets `editingNik` to null and the draft to end
  // must still be found. An empty text stands for a new employee, as in beginForm.
  const edited = employeeModalWidget.editingNik ?? ''
  const saved = await whileBusy('btn-vel-staff-save', 'Menyimpan...', () =>
    employeeModalWidget.saveEmployee(fields.read(), approver),
  )
  if (!saved?.success) return
  // The dialog may have been closed meanwhile.
  endDraftOf(FORM, edited)
  switchStaffModalTab('list')
  renderVelStaffList()
}

export async function deleteVelStaff(nik: string): Promise<void> {
  const action = rightToDeactivate(nik)
  // Who needs the owner's PIN isn't asked a second time.
  if (hasRight(action) && !(await confirmDeactivation(nik))) return
  const prompt = 'Otorisasi Menghapus Data Karyawan (Khusus OWNER)'
  const refusal = 'Akses ditolak: menghapus karyawan memerlukan otorisasi Owner.'
  await withRight({ action, prompt, refusal }, async (approver) => {
    // Either the confirmation or the owner's PIN has come before this, so the widget is told to
    // skip its own question.
    await employeeModalWidget.deleteEmployee(nik, true, approver)
    renderVelStaffList()
  })
}

/**
 * The order matters: the stored values are shown first, and a draft may then replace them.
 */
function beginForm(employee?: EmployeeRecord): void {
  showForm(employee)
  beginDraftOf(FORM, employee?.nik ?? '')
  // Taken from the fields, not the record, because a draft brought back may hold another role.
  fields.markRoleCard(fields.read().role)
  tellOfDrafts(FORM)
}

function showForm(employee?: EmployeeRecord): void {
  employeeModalWidget.editingNik = employee?.nik ?? null
  fields.show(employee)
  // An edit here can't change the NIK, so planEmployee has no former NIK to retire. For a new
  // employee the field is opened up again.
  byId('vel-staff-nik', HTMLInputElement).readOnly = employee !== undefined
}

import type { EmployeeRecord } from '../../domain/index.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { askOwner } from '../approval/supervisor_dialog.js'
import type { EmployeeForm } from './employee_rules.js'
import { employeeModalWidget } from './employee_widget.js'

/** An owner may have walked away from the till: their new PIN, or that of one more owner, takes the present one. */
export async function withApprovalToSave(
  form: EmployeeForm,
  guard: Omit<Guard, 'action'>,
  save: (approver: EmployeeRecord) => Promise<void>,
): Promise<void> {
  if (!employeeModalWidget.setsOwnerPin(form)) {
    return withRight({ ...guard, action: employeeModalWidget.rightToSave(form) }, save)
  }
  const owner = await askOwner(guard.prompt)
  if (owner) await save(owner)
}

import { registerDialogOpener } from '../shell/dialogs/dialog_openers.js'
import { onOverlayHidden, onOverlayOpened } from '../shell/dialogs/overlays.js'
import { byId } from '../shell/page_elements.js'
import { forgetSupervisorRequest } from './approval/supervisor_dialog.js'
import { startCashierOps } from './cashier_ops/start_cashier_ops.js'
import { resetEmployeeModalState } from './employees/settings_editor.js'
import { initVelStaffModal, switchStaffModalTab } from './employees/staff_dialog.js'
import { clearLoginPin, prepareLoginForm, resetLoginForm } from './session/login_form.js'

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startStaff(): void {
  startCashierOps()
  onOverlayHidden('modal-supervisor-auth', forgetSupervisorRequest)
  onOverlayOpened('modal-employee-login', prepareLoginForm)
  onOverlayHidden('modal-employee-login', resetLoginForm)
  byId('login-employee-nik').addEventListener('change', clearLoginPin)
  registerDialogOpener('vel-modal-staff', initVelStaffModal)
  onOverlayHidden('vel-modal-staff', switchStaffModalTab)
  onOverlayHidden('modal-employee-form', resetEmployeeModalState)
}

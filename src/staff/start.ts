import { registerDialogOpener } from '../shell/dialogs/dialog_openers.js'
import { onOverlayHidden, onOverlayOpened } from '../shell/dialogs/overlays.js'
import { byId, ignoreDoublePress } from '../shell/page_elements.js'
import { forgetSupervisorRequest } from './approval/supervisor_dialog.js'
import { CASH_DROP_DIALOG, initCashDropModal } from './cash_drops/cash_drop_dialog.js'
import { initVelKlerkModal, KLERK_DIALOG } from './closing/klerk_dialog.js'
import { resetEmployeeModalState } from './employees/settings_editor.js'
import { initVelStaffModal, switchStaffModalTab } from './employees/staff_dialog.js'
import { EXPENSE_DIALOG, initExpenseModal } from './expenses/expense_dialog.js'
import { emptyPinFields, initPinModal, OWN_PIN_DIALOG } from './own_pin/own_pin_dialog.js'
import { openReturModal, RETURN_DIALOG } from './returns/return_dialog.js'
import { clearLoginPin, prepareLoginForm, resetLoginForm } from './session/login_form.js'

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startStaff(): void {
  registerDialogOpener(KLERK_DIALOG, initVelKlerkModal, ['klerk-input-nominal', 'klerk-input-notes'])
  ignoreDoublePress('klerk-footer-result')
  registerDialogOpener(RETURN_DIALOG, () => openReturModal())
  registerDialogOpener(CASH_DROP_DIALOG, initCashDropModal, [
    'vel-cashdrop-amount',
    'vel-cashdrop-supervisor',
    'vel-cashdrop-notes',
  ])
  registerDialogOpener(EXPENSE_DIALOG, initExpenseModal, [
    'vel-expense-amount',
    'vel-expense-category',
    'vel-expense-notes',
  ])
  registerDialogOpener(OWN_PIN_DIALOG, initPinModal)
  onOverlayHidden(OWN_PIN_DIALOG, emptyPinFields)

  onOverlayHidden('modal-supervisor-auth', forgetSupervisorRequest)
  onOverlayOpened('modal-employee-login', prepareLoginForm)
  onOverlayHidden('modal-employee-login', resetLoginForm)
  byId('login-employee-nik').addEventListener('change', clearLoginPin)
  registerDialogOpener('vel-modal-staff', initVelStaffModal)
  onOverlayHidden('vel-modal-staff', switchStaffModalTab)
  onOverlayHidden('modal-employee-form', resetEmployeeModalState)
}

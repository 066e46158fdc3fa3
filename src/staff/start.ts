/*
 * Ties the staff dialogs to the shell's dialog and overlay hooks. An opener prepares its dialog
 * when it is asked for, and the hooks for hidden overlays clear what was typed or asked there, so
 * that the next use starts afresh. Registering is all that happens here, and one listener goes
 * straight onto a field of the sign-in form, which must be in the page by then.
 */
import { registerDialogOpener } from '../shell/dialogs/dialog_openers.js'
import { onOverlayHidden, onOverlayOpened } from '../shell/dialogs/overlays.js'
import { byId } from '../shell/page_elements.js'
import { forgetSupervisorRequest } from './approval/supervisor_dialog.js'
import { CASH_DROP_DIALOG, CASH_DROP_FORM, initCashDropModal } from './cash_drops/cash_drop_dialog.js'
import { initVelKlerkModal, KLERK_DIALOG, KLERK_FORM } from './closing/klerk_dialog.js'
import { resetEmployeeModalState } from './employees/settings_editor.js'
import { initVelStaffModal, leaveStaffForm, STAFF_DIALOG } from './employees/staff_dialog.js'
import { EXPENSE_DIALOG, EXPENSE_FORM, initExpenseModal } from './expenses/expense_dialog.js'
import { emptyPinFields, initPinModal, OWN_PIN_DIALOG } from './own_pin/own_pin_dialog.js'
import { endReturn, openReturModal, RETURN_DIALOG } from './returns/return_dialog.js'
import { clearLoginPin, prepareLoginForm, resetLoginForm } from './session/login_form.js'
import { forgetForm } from './session/shift_opening.js'

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startStaff(): void {
  registerDialogOpener(KLERK_DIALOG, initVelKlerkModal, KLERK_FORM)
  registerDialogOpener(RETURN_DIALOG, () => openReturModal())
  // F3 then shows the next customer's receipt.
  onOverlayOpened('modal-checkout', endReturn)
  registerDialogOpener(CASH_DROP_DIALOG, initCashDropModal, CASH_DROP_FORM)
  registerDialogOpener(EXPENSE_DIALOG, initExpenseModal, EXPENSE_FORM)
  registerDialogOpener(OWN_PIN_DIALOG, initPinModal)
  onOverlayHidden(OWN_PIN_DIALOG, emptyPinFields)

  // The request goes with its dialog, so that a later approval can't answer an old question.
  onOverlayHidden('modal-supervisor-auth', forgetSupervisorRequest)
  onOverlayOpened('modal-employee-login', prepareLoginForm)
  onOverlayHidden('modal-employee-login', resetLoginForm)
  // A second clean-up for the same overlay, since the opening of a shift has a form in it too.
  onOverlayHidden('modal-employee-login', forgetForm)
  // A PIN typed for one employee mustn't stay when another NIK is chosen.
  byId('login-employee-nik').addEventListener('change', clearLoginPin)
  registerDialogOpener(STAFF_DIALOG, initVelStaffModal)
  onOverlayHidden(STAFF_DIALOG, leaveStaffForm)
  onOverlayHidden('modal-employee-form', resetEmployeeModalState)
}

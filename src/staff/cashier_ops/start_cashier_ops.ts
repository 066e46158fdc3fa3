/*
 * Wires the cashier dialogs to the shell at start: each dialog id gets the function that prepares
 * it on opening. Opening a dialog by its id, as the closing does, relies on this having run
 * before.
 */
import { registerDialogOpener } from '../../shell/dialogs/dialog_openers.js'
import { onOverlayHidden } from '../../shell/dialogs/overlays.js'
import { ignoreDoublePress } from '../../shell/page_elements.js'
import { CASH_DROP_DIALOG, initCashDropModal } from '../cash_drops/cash_drop_dialog.js'
import { initVelKlerkModal, KLERK_DIALOG } from '../closing/klerk_dialog.js'
import { EXPENSE_DIALOG, initExpenseModal } from '../expenses/expense_dialog.js'
import { emptyPinFields, initPinModal, OWN_PIN_DIALOG } from '../own_pin/own_pin_dialog.js'
import { openReturModal, RETURN_DIALOG } from '../returns/return_dialog.js'

export function startCashierOps(): void {
  registerDialogOpener(KLERK_DIALOG, initVelKlerkModal)
  // The Enter that locks a count moves the focus to this footer, where a second press would set
  // off a button.
  ignoreDoublePress('klerk-footer-result')
  // The wrapper keeps whatever an opener is handed from reaching openReturModal as an argument.
  registerDialogOpener(RETURN_DIALOG, () => openReturModal())
  registerDialogOpener(CASH_DROP_DIALOG, initCashDropModal)
  registerDialogOpener(EXPENSE_DIALOG, initExpenseModal)
  registerDialogOpener(OWN_PIN_DIALOG, initPinModal)
  // A typed PIN must not outlast the dialog, however it was hidden.
  onOverlayHidden(OWN_PIN_DIALOG, emptyPinFields)
}

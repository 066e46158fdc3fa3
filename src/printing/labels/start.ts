/*
 * Ties the menu action 'batch-print-shelf' to the batch print modal in shelf mode.
 */
import { registerMenuAction } from '../../shell/dialogs/dialog_openers.js'
import { openBatchPrintModal } from './label_dialog.js'

export function startLabels(): void {
  registerMenuAction('batch-print-shelf', () => openBatchPrintModal('shelf'))
}

import { registerDialogOpener, registerMenuAction } from '../shell/dialogs/dialog_openers.js'
import { onOverlayHidden } from '../shell/dialogs/overlays.js'
import { BACKUP_DIALOG, initBackupModal } from './backup/backup_dialog.js'
import { dropPendingRestore, RESTORE_DIALOG } from './backup/restore_dialog.js'
import { startCrmDialogs } from './dialogs/crm_start.js'
import { executeExportTransactionsToExcel } from './exports/sales_export.js'
import { renderReports } from './tab/reports_view.js'
import { initRecapModal, RECAP_DIALOG } from './today/recap_dialog.js'
import { initReceiptsModal, RECEIPTS_DIALOG } from './today/receipts_dialog.js'
import { initReportModal, REPORT_DIALOG } from './today/shift_report_dialog.js'

/** What opens over the reports tab and changes its figures, or who may see them. */
const OVER_THE_TAB = ['vel-modal-retur', 'vel-modal-so', 'vel-modal-klerk', 'vel-modal-lpb', 'modal-employee-login']

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startReports(): void {
  startCrmDialogs()

  registerDialogOpener(REPORT_DIALOG, (supervisorAuthorized) => initReportModal({ supervisorAuthorized }))
  registerDialogOpener(RECAP_DIALOG, (supervisorAuthorized) => initRecapModal({ supervisorAuthorized }))
  registerDialogOpener(RECEIPTS_DIALOG, initReceiptsModal)
  registerDialogOpener(BACKUP_DIALOG, initBackupModal)
  onOverlayHidden(RESTORE_DIALOG, dropPendingRestore)
  registerMenuAction('export-excel', executeExportTransactionsToExcel)
  for (const dialog of OVER_THE_TAB) onOverlayHidden(dialog, renderReports)
}

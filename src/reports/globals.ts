/*
 * Gathers the functions of the reports into one object and adds most of its keys to GlobalKeys, so
 * that globals.js knows their types. In the spread a later group wins over an earlier one with the
 * same name.
 */
import { initBackupModal } from './backup/backup_dialog.js'
import { backupOperations } from './backup/backup_operations.js'
import { crmGlobals } from './dialogs/crm_globals.js'
import { reportGlobals } from './report_globals.js'
import { settingsGlobals } from './settings/settings_globals.js'

/** The owner page has these two names as well, and declares them. */
type ReportsGlobals = Omit<typeof reportsGlobals, 'getFilteredTransactions' | 'getFilteredReturns'>

declare module '../globals.js' {
  interface GlobalKeys extends ReportsGlobals {}
}

export const reportsGlobals = {
  ...reportGlobals,
  ...settingsGlobals,
  ...crmGlobals,
  ...backupOperations,
  initVelBackupModal: initBackupModal,
}

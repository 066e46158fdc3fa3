import { downloadDatabaseBackup } from './backup_dialog.js'
import {
  closeRestoreCloudModal,
  executeRestoreFromCloud,
  openRestoreCloudModal,
  updateRestoreRangeSelection,
} from './cloud_dialog.js'
import { applySmartRestore } from './file_restore.js'
import {
  closeSmartRestoreModal,
  executeSmartRestore,
  openSmartRestoreModal,
  restoreAutoDetectedSnapshot,
  restoreDatabaseBackup,
  selectSmartRestoreMode,
} from './restore_dialog.js'

/** Published under these names, and methods of the settings screen. */
export const backupOperations = {
  downloadDatabaseBackup,
  restoreDatabaseBackup,
  restoreAutoDetectedSnapshot,
  openSmartRestoreModal,
  selectSmartRestoreMode,
  closeSmartRestoreModal,
  executeSmartRestore,
  applySmartRestore,
  openRestoreCloudModal,
  updateRestoreRangeSelection,
  closeRestoreCloudModal,
  executeRestoreFromCloud,
}

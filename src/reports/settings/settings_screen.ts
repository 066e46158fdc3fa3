/*
 * Gathers the actions of the settings tab in one object, so that a page can reach them all through
 * `settingsScreen`. The form, section, QRIS and backup actions are the functions of their own
 * modules, held as fields. The methods work on the four services given to the constructor, or on
 * the shared ones. Those that change the printer or run a sync then call render, which writes the
 * state of the services into the labels.
 */
import { type PrinterService, printerService } from '../../printing/printer_service.js'
import { openVelPrinterModal } from '../../printing/status/printer_actions.js'
import { optional, writeText } from '../../shell/page_elements.js'
import { type StoreAccountService, storeAccountService } from '../../sync/account/store_account.js'
import { type SyncRepository, syncRepository } from '../../sync/cycle/sync_repository.js'
import { type SessionGuardService, sessionGuardService } from '../../sync/guard/session_guard.js'
import { initBackupModal } from '../backup/backup_dialog.js'
import type { BackupPayload } from '../backup/backup_file.js'
import { backupOperations as backup } from '../backup/backup_operations.js'
import { pendingRestore } from '../backup/restore_dialog.js'
import { applyAboutConfigToUI, fetchAndApplyAboutConfig, getActiveAboutConfig } from './about_config.js'
import { changePaperWidth, changePrinterDriverMode, toggleScannerAutoEnter } from './device_controls.js'
import { contactHelpdeskWhatsApp } from './helpdesk.js'
import { hasOwnerRight } from './owner_right.js'
import {
  handleQrisImageUpload,
  onQrisModeChange,
  updateQrisPreview,
  updateQrisPreviewFromUrl,
} from './qris_controls.js'
import { executeSaveStoreSettings, loadSettingsToForm, saveStoreSettingsWithAuth } from './settings_form.js'
import {
  clearSettingsSearch,
  executeToggleSettingSection,
  expandAllSettingSections,
  filterSettingsSections,
  jumpToPaymentSettings,
  toggleSettingSection,
} from './settings_sections.js'
import { updateSettingsStatusBadges } from './status_badges.js'
import { copyStoreIdToClipboard, syncStoreProfileToCloud } from './store_identity.js'

/** Labels that an embedding page may have. The till's own page has none of them. */
const LABEL_IDS = {
  printerBadgeId: 'settings-printer-badge',
  storeNameLabelId: 'settings-store-name',
  terminalSlotLabelId: 'settings-terminal-slot',
  syncStatusLabelId: 'settings-sync-status',
}

/** The settings tab. */
export class SettingsScreen {
  readonly printerService: PrinterService
  readonly storeAccountService: StoreAccountService
  readonly sessionGuard: SessionGuardService
  readonly syncRepo: SyncRepository
  /**
   * Ids of the elements that render writes to, complete even when the constructor got only some of
   * them.
   */
  readonly config: typeof LABEL_IDS

  /* The form */
  readonly loadSettingsToForm = loadSettingsToForm
  readonly saveStoreSettingsWithAuth = saveStoreSettingsWithAuth
  /**
   * Saves without asking for the owner's right; saveStoreSettingsWithAuth is the entry that asks
   * first.
   */
  readonly executeSaveStoreSettings = executeSaveStoreSettings
  readonly syncStoreProfileToCloud = syncStoreProfileToCloud
  readonly copyStoreIdToClipboard = copyStoreIdToClipboard

  /* Controls that act at once */
  readonly changePrinterDriverMode = changePrinterDriverMode
  readonly changePaperWidth = changePaperWidth
  readonly toggleScannerAutoEnter = toggleScannerAutoEnter
  readonly contactHelpdeskWhatsApp = contactHelpdeskWhatsApp
  readonly onQrisModeChange = onQrisModeChange
  readonly handleQrisImageUpload = handleQrisImageUpload
  readonly updateQrisPreviewFromUrl = updateQrisPreviewFromUrl
  readonly updateQrisPreview = updateQrisPreview
  readonly openPrinterConfigModal = openVelPrinterModal

  /* Sections */
  readonly toggleSettingSection = toggleSettingSection
  /**
   * Needs the section's former state as its second argument and asks for no right.
   * toggleSettingSection finds out the state and does the asking.
   */
  readonly executeToggleSettingSection = executeToggleSettingSection
  readonly expandAllSettingSections = expandAllSettingSections
  readonly updateSettingsStatusBadges = updateSettingsStatusBadges
  readonly filterSettingsSections = filterSettingsSections
  readonly clearSettingsSearch = clearSettingsSearch
  readonly jumpToPaymentSettings = jumpToPaymentSettings

  /* About the app */
  readonly getActiveAboutConfig = getActiveAboutConfig
  readonly applyAboutConfigToUI = applyAboutConfigToUI
  readonly fetchAndApplyAboutConfig = fetchAndApplyAboutConfig

  /* Backup and restore */
  readonly initBackupModal = initBackupModal
  /**
   * The same right that guards the restricted sections and the saving of the form, not one of its
   * own.
   */
  readonly _isAuthorizedForRestore = hasOwnerRight
  /**
   * These are bare references: called through the screen, an ordinary function gets the screen as
   * `this`, not the backup object. The operations listed here must therefore not depend on `this`
   * being their own object.
   */
  readonly downloadDatabaseBackup = backup.downloadDatabaseBackup
  readonly restoreDatabaseBackup = backup.restoreDatabaseBackup
  readonly restoreAutoDetectedSnapshot = backup.restoreAutoDetectedSnapshot
  readonly openSmartRestoreModal = backup.openSmartRestoreModal
  readonly selectSmartRestoreMode = backup.selectSmartRestoreMode
  readonly closeSmartRestoreModal = backup.closeSmartRestoreModal
  readonly executeSmartRestore = backup.executeSmartRestore
  readonly applySmartRestore = backup.applySmartRestore
  readonly openRestoreCloudModal = backup.openRestoreCloudModal
  readonly updateRestoreRangeSelection = backup.updateRestoreRangeSelection
  readonly closeRestoreCloudModal = backup.closeRestoreCloudModal
  readonly executeRestoreFromCloud = backup.executeRestoreFromCloud

  /**
   * Each service may be left out or null, and the shared instance then takes its place. Nothing is
   * rendered here, so the labels stay as they are until render or a method that calls it runs.
   */
  constructor(
    printer?: PrinterService | null,
    storeAccount?: StoreAccountService | null,
    sessionGuard?: SessionGuardService | null,
    syncRepo?: SyncRepository | null,
    labelIds?: Partial<typeof LABEL_IDS>,
  ) {
    this.printerService = printer ?? printerService
    this.storeAccountService = storeAccount ?? storeAccountService
    this.sessionGuard = sessionGuard ?? sessionGuardService
    this.syncRepo = syncRepo ?? syncRepository
    // Laid over the defaults, so an embedder that renames only the printer badge keeps the other
    // three ids.
    this.config = { ...LABEL_IDS, ...labelIds }
  }

  /**
   * A getter rather than a field set in the constructor, because the restore dialog's payload
   * changes later and a copy would go stale.
   */
  get pendingRestorePayload(): BackupPayload | null {
    return pendingRestore.payload
  }

  /**
   * Asks the printer service at each call; the returned object doesn't follow later changes.
   */
  getPrinterConfig(): { mode: string; paperWidth: string; autoPrint: boolean } {
    const printer = this.printerService
    return {
      mode: printer.getDriverMode(),
      paperWidth: printer.getPaperWidth(),
      autoPrint: printer.isAutoPrintEnabled(),
    }
  }

  /**
   * The argument of #rendered is evaluated first, so the service has the new mode before the
   * labels are written. The caller gets the service's answer, which is the value to rely on, not
   * the one passed in.
   */
  setPrinterDriver(mode: string): string {
    return this.#rendered(this.printerService.setDriverMode(mode))
  }

  setPaperWidth(width: string): string {
    return this.#rendered(this.printerService.setPaperWidth(width))
  }

  setAutoPrint(isOn: boolean): boolean {
    return this.#rendered(this.printerService.setAutoPrint(isOn))
  }

  /**
   * Reduces the printer's result to its success flag and leaves the labels alone.
   */
  testPrint(): boolean {
    return this.printerService.testPrint().success
  }

  /**
   * Waits for the sync before rendering, so that the unsent count is the one left afterwards. A
   * sync that reports failure is rendered too, but one that throws skips the labels and passes the
   * error on.
   */
  async triggerSync(): Promise<boolean> {
    return this.#rendered(await this.syncRepo.sync({ reason: 'MANUAL_SETTINGS' })).success
  }

  /**
   * Reads the services first and then writes the four labels. The elements are looked up with
   * `optional`, since a page need not have them.
   */
  render(): void {
    const { storeNameLabelId, terminalSlotLabelId, printerBadgeId, syncStatusLabelId } = this.config
    const account = this.storeAccountService.getStoreAccount()
    const { badgeText, modeText, paper } = this.printerService.getConnectionStatus()
    const unsent = this.syncRepo.getPendingChangesCount()
    // Without a store account the label says demo mode.
    writeText(optional(storeNameLabelId), account ? `${account.clientName} (${account.storeId})` : 'Mode Demo')
    writeText(optional(terminalSlotLabelId), `Meja Kasir: ${this.sessionGuard.getTerminalSlot()}`)
    writeText(optional(printerBadgeId), `${badgeText} (${modeText} - ${paper})`)
    writeText(
      optional(syncStatusLabelId),
      unsent > 0 ? `${unsent} data belum tersinkronisasi` : 'Semua data tersinkronisasi',
    )
  }

  /**
   * Lets a setter refresh the labels and return its result in one expression. The result is passed
   * through unchanged, whatever its type.
   */
  #rendered<Result>(result: Result): Result {
    this.render()
    return result
  }
}

/**
 * Built on import with the shared services and the default label ids. An embedder with its own
 * services or labels constructs another SettingsScreen.
 */
export const settingsScreen = new SettingsScreen()

/*
 * Asks the user how to restore a backup, and then has it done. A chosen file and the device's own
 * snapshot take the same path: they are parsed and checked, then openSmartRestoreModal keeps the
 * payload in `pendingRestore` and shows what it holds beside what the till has.
 * executeSmartRestore later reads the payload from there, with the mode from the radio buttons.
 * Closing drops the payload, so a restore can't run without a dialog having been opened for it.
 */
import { groupThousands } from '../../domain/index.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { takeChosenFile } from '../../shell/files/chosen_file.js'
import { toast } from '../../shell/notices/toast.js'
import { readChoice, refuse, warn, writeChoice, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { getErrorMessage } from '../../sync/rows/backend_errors.js'
import { afterPaint } from './backup_dialog.js'
import { type BackupPayload, isBackupPayload } from './backup_file.js'
import { backupTime } from './backup_markup.js'
import { applySmartRestore, mayRestore, NO_BACKUP } from './file_restore.js'
import { whileRestoring } from './restore_write.js'
import { readAutoBackup } from './snapshot.js'

export const RESTORE_DIALOG = 'modal-smart-restore-local'

const CONTROLS = { dialog: RESTORE_DIALOG, run: 'btn-run-smart-restore', cancel: 'btn-cancel-smart-restore' }
const RESTORED_SMART = '✅ Database dipulihkan secara CERDAS! Stok fisik saat ini tetap aman.'
const RESTORED_FULL = '✅ Database lokal berhasil dipulihkan secara penuh!'

/** The backup that the open dialog asks about. */
export const pendingRestore: { payload: BackupPayload | null } = { payload: null }

export async function restoreDatabaseBackup(event: Event): Promise<void> {
  const file = takeChosenFile(event)
  if (!mayRestore('backup database') || !file) return
  try {
    const data: unknown = JSON.parse(await file.text())
    // Thrown into the catch below, so a file that is valid JSON but no backup gets the same
    // message as one that can't be parsed.
    if (!isBackupPayload(data)) throw new Error(NO_BACKUP)
    openSmartRestoreModal(data, backupTime(data.backupDate) ?? 'File Cadangan')
  } catch (error) {
    console.warn('[Backup]', error)
    // The parser speaks English, and of positions.
    refuse(`Gagal membaca file backup: ${error instanceof SyntaxError ? NO_BACKUP : getErrorMessage(error)}`)
  }
}

export function restoreAutoDetectedSnapshot(): void {
  if (!mayRestore('snapshot database')) return
  try {
    const snapshot = readAutoBackup()
    // Having no snapshot is a normal state, so it gets a warning and not a refusal.
    if (!snapshot) return warn('Tidak ada data cadangan otomatis yang tersimpan di perangkat ini.')
    if (!isBackupPayload(snapshot.data)) throw new Error('Format cadangan otomatis tidak valid!')
    openSmartRestoreModal(snapshot.data, backupTime(snapshot.backupDate) ?? 'Cadangan Otomatis Terakhir')
  } catch (error) {
    refuse(`Gagal membaca cadangan otomatis: ${getErrorMessage(error)}`)
  }
}

export function openSmartRestoreModal(payload: unknown, label = 'File Cadangan'): void {
  if (!mayRestore()) return
  if (!isBackupPayload(payload)) return refuse(NO_BACKUP)
  // A backup may lack the list of sales, which then counts as 0 Struk.
  const { products, transactions = [] } = payload
  const own = pos.products.length
  pendingRestore.payload = payload
  writeText('smart-restore-file-date', label)
  writeText(
    'smart-restore-file-stats',
    `📦 ${groupThousands(products.length)} SKU • ${groupThousands(transactions.length)} Struk`,
  )
  writeText(
    'smart-restore-current-info',
    own > 0 ? `Kasir: ${groupThousands(own)} Produk Aktif` : 'Kasir: Toko Masih Kosong (0 SKU)',
  )
  // A till with products starts on the mode that keeps its present stock; an empty one has none to
  // keep, so it starts on the full restore.
  selectSmartRestoreMode(own > 0 ? 'smart' : 'full')
  openModal(RESTORE_DIALOG)
}

/** Only ticks the mode's radio button: the style frames the card of a ticked one. */
export function selectSmartRestoreMode(mode: string): void {
  // Whatever isn't 'smart' ticks the full mode.
  writeChoice('smart_restore_mode_radio', mode === 'smart' ? 'smart' : 'full')
}

export function closeSmartRestoreModal(): void {
  dropPendingRestore()
  closeModal(RESTORE_DIALOG)
}

export function dropPendingRestore(): void {
  pendingRestore.payload = null
}

/**
 * The right is checked again because it may have changed while the dialog was open. Without it, or
 * without a payload, the dialog just closes.
 */
export async function executeSmartRestore(): Promise<void> {
  if (!mayRestore() || !pendingRestore.payload) return closeSmartRestoreModal()
  const mode = readChoice('smart_restore_mode_radio') || 'smart'
  await whileRestoring(CONTROLS, '⏳ Memulihkan Data...', async () => {
    // Waits first, so that the busy text can appear before the merge takes up the page.
    await afterPaint()
    try {
      const isRestored = await applySmartRestore(pendingRestore.payload, mode)
      // On false applySmartRestore has already told the user why, so there is nothing to add here.
      if (isRestored) toast(mode === 'full' ? RESTORED_FULL : RESTORED_SMART, 'success', 5000)
    } catch (error) {
      console.error('[Backup] Gagal restore cerdas:', error)
      refuse(`Gagal memulihkan data: ${getErrorMessage(error)}`)
    }
    // Reached after success, refusal and error alike: another try starts from choosing the backup
    // again.
    closeSmartRestoreModal()
  })
}

/*
 * Runs the dialog that restores the store's data from the cloud for a chosen range of days. A run
 * passes a chain of checks before it connects: online, owner's right, whole history, nothing
 * unsent, a real store ID. It then hands over to restoreFromCloud, which reports its steps back
 * through showProgress. Success closes the dialog after a short wait; a failure hides the progress
 * box and shows the reason.
 */
import { isRealStoreId } from '../../domain/index.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, readChoice, refuse, setShown, warn, writeChoice, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { getEffectiveStoreId } from '../../sync/connection/active_endpoint.js'
import { connectionManager } from '../../sync/connection/connection_manager.js'
import { isOnline } from '../../sync/connection/online.js'
import { getErrorMessage } from '../../sync/rows/backend_errors.js'
import { hasOwnerRight } from '../settings/owner_right.js'
import { hasWholeHistory } from '../whole_history.js'
import { initBackupModal } from './backup_dialog.js'
import { hasUnsentChanges, restoreFromCloud, UNSENT_CHANGES } from './cloud_restore.js'
import { whileRestoring } from './restore_write.js'

const DIALOG = 'modal-restore-cloud'
const CONTROLS = { dialog: DIALOG, run: 'btn-run-restore-cloud', cancel: 'btn-cancel-restore-cloud' }
const CLOSES_AFTER_MS = 700

const OFFLINE = '❌ Perangkat Anda sedang offline. Mohon aktifkan internet untuk memulihkan data dari cloud.'
const NO_RIGHT = 'Akses ditolak: pemulihan data cloud memerlukan otorisasi Pejabat Toko.'
const NO_STORE =
  'Akun toko belum terhubung ke cloud resmi (ID: Belum Login). Silakan login ke akun toko Anda terlebih dahulu.'

export function openRestoreCloudModal(): void {
  writeText('restore-cloud-store-name', pos.settings.storeName || 'Toko Kasir Duzud')
  writeText('restore-cloud-store-id-badge', getEffectiveStoreId())
  // Each opening starts from 30 days and without the progress of an earlier run.
  updateRestoreRangeSelection('30')
  setShown('restore-cloud-progress-box', false)
  openModal(DIALOG)
}

/** Only ticks the range's radio button: the style frames the card of a ticked one. */
export function updateRestoreRangeSelection(range: string): void {
  writeChoice('restore_cloud_range', range)
}

export function closeRestoreCloudModal(): void {
  closeModal(DIALOG)
}

export async function executeRestoreFromCloud(): Promise<void> {
  if (!isOnline()) return refuse(OFFLINE)
  if (!hasOwnerRight()) return refuse(NO_RIGHT)
  await whileRestoring(CONTROLS, '⏳ Sedang Memulihkan...', async () => {
    if (!(await hasWholeHistory())) return
    // Stops here before anything is fetched. planRestore asks the same again just before the
    // write, since a sale can be made during the download.
    if (hasUnsentChanges()) return toast(UNSENT_CHANGES, 'warning', 6000)
    if (!isRealStoreId(getEffectiveStoreId())) return warn(NO_STORE)
    try {
      await restore(readChoice('restore_cloud_range'))
    } catch (error) {
      console.error('[Backup] Kesalahan saat pulihkan dari cloud:', error)
      fail(`Terjadi kendala saat memulihkan data: ${getErrorMessage(error)}`)
    }
  })
}

async function restore(range: string): Promise<void> {
  showProgress(0, 'Menghubungkan ke server Supabase...')
  await connectionManager.resolveActiveEndpoint(true)
  // 'none' gives undefined, which leaves the sales out, and '7' gives 7. Text that is no number,
  // and 0 too, becomes 30.
  const days = range === 'none' ? undefined : Number.parseInt(range, 10) || 30
  const { counts, failed } = await restoreFromCloud(getEffectiveStoreId(), days, showProgress)
  // Comes before the look at the failures, because the kinds that did arrive have been written by
  // now and change the dialog's counts.
  initBackupModal()
  if (failed.length > 0)
    return fail(`Gagal memulihkan ${failed.join(', ')} dari cloud. Periksa koneksi, lalu coba lagi.`)

  showProgress(100, 'Pemulihan selesai! Menyegarkan data lokal...')
  // Follows the order of the keys in counts, as in "2 produk, 3 karyawan, 1 member, 2 transaksi".
  const restored = Object.entries(counts).map(([kind, count]) => `${count} ${kind}`)
  toast(`✅ Berhasil memulihkan ${restored.join(', ')} dari cloud!`, 'success', 5000)
  // Leaves the 100% in view for a moment before the dialog goes.
  await new Promise((resolve) => setTimeout(resolve, CLOSES_AFTER_MS))
  closeRestoreCloudModal()
}

function showProgress(percent: number, status: string): void {
  writeText('restore-cloud-progress-pct', `${percent}%`)
  writeText('restore-cloud-status-text', status)
  setShown('restore-cloud-progress-box', true)
  byId('restore-cloud-progress-box').scrollIntoView({ block: 'nearest' })
}

function fail(text: string): void {
  setShown('restore-cloud-progress-box', false)
  refuse(text)
}

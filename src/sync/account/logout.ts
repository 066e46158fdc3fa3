/*
 * Takes a store off this device: in the ordinary way, by force with the owner's PIN, or to make
 * room for another store. The ordinary logout goes through isStoreLetGo, which only asks, and then
 * leaveLetGoStore, which checks again and acts. Both logouts end in finalizeStoreLogout, which
 * empties the device through leaveStore and then redraws the page. They answer a refusal with
 * false, while resetStoreToCleanSlate throws, so its callers can't carry on with the old store
 * still in place.
 */
import { attempt } from '../../attempt.js'
import { activeOwner, normalizeStoreId } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { ensurePosLandingView } from '../../shell/frame/landing_view.js'
import { toast } from '../../shell/notices/toast.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { forgetWrongPins, noteWrongPin, pauseText } from '../../store/state/pin_brake.js'
import { pos } from '../../store/state/pos.js'
import { forgetLeftStore } from '../../store/state/recover_store.js'
import { getEffectiveStoreId } from '../connection/active_endpoint.js'
import { storeAuthService } from '../connection/store_auth.js'
import { sessionGuardService } from '../guard/session_guard.js'
import { getPendingSyncDetails } from '../pending/pending_details.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { removeStoreAccount, saveStoreAccount } from './account_record.js'
import { isOwnerPin } from './owner_account.js'
import { redrawForStore } from './store_screens.js'
import { cleanStoreScopedData } from './store_wipe.js'
import { isAnythingUnread, unsentSuffix, wouldLoseRecords } from './unsent.js'

const UNREAD = 'Data toko belum terbaca seluruhnya. Muat ulang aplikasi, lalu coba lagi.'

/** Refused while anything is unsent or a drawer uncounted. True when the store is logged out. */
export async function logoutStoreAccount(): Promise<boolean> {
  return (await isStoreLetGo()) && leaveLetGoStore()
}

/** All that a logout asks beforehand. Nothing has changed yet when the answer is yes. */
export async function isStoreLetGo(): Promise<boolean> {
  if (await wouldLoseRecords()) return refuseLogout()
  if (isAnythingUnread()) {
    toast(UNREAD, 'error', 8_000)
    return false
  }
  if (isDrawerUncounted()) return false
  const isConfirmed = await showAppConfirmDialog({
    title: 'Keluar dari akun toko?',
    message:
      'Apakah Anda yakin ingin keluar / logout dari akun toko ini? Data toko lokal pada perangkat akan dibersihkan.\n\nSaat masuk lagi, data yang sudah terkirim kembali ke sini, riwayatnya sampai sebulan lalu. Yang hanya ada di perangkat ini ikut terhapus: foto barang, teks struk, QRIS dan rekening bank, diskon, pajak, aturan poin, dan promo. Simpan dulu lewat Backup & Restore Data bila masih diperlukan.',
    confirmLabel: 'Ya, logout',
    cancelLabel: 'Batal',
    variant: 'danger',
  })
  // The owner is asked last, so a no to the question doesn't call for a PIN.
  return isConfirmed && isLetGoByOwner()
}

/** The rest of a logout. Its questions may have stood open for long. */
export async function leaveLetGoStore(): Promise<boolean> {
  // A sale made while the dialogs stood open would be lost without this second look.
  if (await wouldLoseRecords()) return refuseLogout()
  return !isDrawerUncounted() && finalizeStoreLogout()
}

/** The owner's last resort: what is unsent is lost. */
export async function forceLogoutStoreAccountWithOwnerPin(pin: string): Promise<boolean> {
  const nik = activeOwner(pos.employees)?.nik ?? ''
  // The pause is looked up before the PIN is checked, so during it even the right PIN is turned
  // away and no further wrong try is counted.
  const pause = pauseText([nik])
  if (pause) {
    toast(`❌ ${pause}`, 'error', 5_000)
    return false
  }
  if (!(await isOwnerPin(pin))) {
    noteWrongPin([nik])
    toast('❌ Otorisasi ditolak: Paksa Logout Darurat hanya dapat dilakukan dengan PIN OWNER toko.', 'error', 5_000)
    return false
  }
  // A right PIN clears the count even if the question below is then answered with no.
  forgetWrongPins(nik)
  const isConfirmed = await showAppConfirmDialog({
    title: 'Paksa logout darurat (Owner)?',
    message: `⚠️ PERINGATAN KERAS: Anda akan memaksa logout sementara masih ada data lokal belum tersinkron${unsentSuffix()}. Seluruh data lokal yang belum naik ke cloud akan DIHAPUS PERMANEN dari perangkat ini. Lanjutkan paksa logout?`,
    confirmLabel: 'Ya, hapus lokal & logout',
    cancelLabel: 'Batal',
    variant: 'danger',
  })
  // Unlike the ordinary way, this skips the checks for unsent and unread records and for the
  // drawer.
  return isConfirmed && finalizeStoreLogout()
}

/** False when the device can't be emptied; the store is still signed in then, with all its records. */
export async function finalizeStoreLogout(): Promise<boolean> {
  try {
    // The steps that show a logged-out page come after this, so a failure leaves the till's screen
    // as it was.
    await leaveStore()
  } catch (error) {
    console.warn('[StoreAccountService] Logout gagal:', error)
    toast(`Gagal logout: ${getErrorMessage(error)}`, 'error')
    return false
  }
  await pos.saveSettings()
  callGlobal('closeStoreSyncGuardModal')
  ensurePosLandingView()
  lookup('storeAccountModalWidget')?.askForAnotherStore()
  redrawForStore()
  toast('ℹ️ Anda telah keluar dari akun toko. Silakan login kembali.', 'info', 4_000)
  // Not awaited: the logout is complete whether or not the session guard has started again.
  void attempt('[SessionGuard]', () => sessionGuardService.restart())
  return true
}

/** Leaves a device that knows nothing of its store. */
export async function leaveStore(): Promise<void> {
  // The id is taken before the wipe, as both later steps need it to know whose token and keys to
  // remove.
  const storeId = getEffectiveStoreId()
  // The wipe goes first because it can fail. If it rejects, token and account are untouched and
  // the store is still signed in.
  await cleanStoreScopedData()
  storeAuthService.clear(storeId)
  removeStoreAccount(storeId)
}

/** An empty device for a store. Rejects while anything is unsent or a drawer uncounted. */
export async function resetStoreToCleanSlate(storeId: string, storeName: string): Promise<void> {
  if (await wouldLoseRecords()) {
    const suffix = unsentSuffix()
    alert(
      `⚠️ PERINGATAN: Masih ada transaksi atau mutasi kasir yang belum tersinkron ke cloud${suffix}.\n\nHarap hubungkan internet dan lakukan Sinkronisasi [F9] sampai tuntas sebelum mereset atau berganti toko baru.`,
    )
    throw new Error(`Gagal reset toko: masih ada transaksi offline yang belum tersinkron${suffix}.`)
  }
  if (isAnythingUnread()) throw new Error(UNREAD)
  if (isDrawerUncounted()) throw new Error('Gagal reset toko: uang di laci belum dihitung.')
  // The same store keeps its token.
  await (normalizeStoreId(storeId) === getEffectiveStoreId() ? cleanStoreScopedData() : leaveStore())
  const account = { storeId: normalizeStoreId(storeId), clientName: storeName.trim(), activeSlot: 'K1' } as const
  saveStoreAccount({ ...account, registeredAt: new Date().toISOString() })
  // The settings take the id of the new account, or the save below would write whatever id the
  // wipe had left in them.
  pos.settings.storeId = account.storeId
  await pos.saveSettings(false)
  await forgetLeftStore()
}

/** Whoever stands at the till could otherwise take it out of the shop. */
async function isLetGoByOwner(): Promise<boolean> {
  // Only a plain true counts. If requestOwnerPin isn't published, the optional call gives
  // undefined and the store isn't let go.
  return (await lookup('requestOwnerPin')?.(`Keluar dari akun toko ${getEffectiveStoreId()}`)) === true
}

/** What a shift has sold without its float would read as a surplus after the next sign-in. */
function isDrawerUncounted(): boolean {
  // The reason is shown by toast right here, so a caller only has to stop.
  if (!klerkRepository.hasAnythingToClose()) return false
  toast('⛔ Uang di laci belum dihitung. Tutup shift dulu (Klerk [F8]), lalu logout.', 'error', 8_000)
  return true
}

function refuseLogout(): false {
  // Without the guard dialog on the page, the same refusal comes as an alert that lists what is
  // pending.
  const openGuard = lookup('openStoreSyncGuardModal')
  if (openGuard) openGuard('logout')
  else alert(dataLossWarning())
  return false
}

function dataLossWarning(): string {
  const { summaryText, detailLines } = getPendingSyncDetails()
  // An empty summary and an empty list drop out through the filters: with neither, the alert has
  // two paragraphs instead of three and no gap between them.
  const details = [summaryText && `Rincian Data Tertunda: ${summaryText}`, ...detailLines.map((line) => `• ${line}`)]
  return [
    '⚠️ PERINGATAN KEHILANGAN DATA: Masih ada data kasir yang BELUM tersinkron ke cloud.',
    details.filter(Boolean).join('\n'),
    'Jika sinkronisasi meminta login ulang (sesi kedaluwarsa), gunakan tombol "Perbarui Sesi Cloud" di Akun Toko dengan PIN Toko (TANPA logout & TANPA hapus data), lalu ulangi logout setelah semua data tersinkron.',
  ]
    .filter(Boolean)
    .join('\n\n')
}

/*
 * Drives one dialog that sends local changes before a logout, renews a session with the store's
 * PIN, or lets the owner give the unsent changes up. `applySyncGuardModeUi` puts the texts of a
 * mode on the page, while `syncGuard` holds the current mode and whether a logout waits at the
 * end. Sending can lead from `logout` to `reauth`, and the user can switch to `emergency` and
 * back. Both ways of getting everything sent end in `goOn`, which closes the dialog and then logs
 * out if that is still wanted.
 */
import { pinField } from '../../markup/controls.js'
import { askForText } from '../../shell/dialogs/confirm_dialog.js'
import { isShown, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import {
  byId,
  focusField,
  focusOnOpening,
  readText,
  renderInto,
  setShown,
  setTone,
  type Tone,
  whileBusy,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { forceLogoutStoreAccountWithOwnerPin, logoutStoreAccount } from '../account/logout.js'
import { reauthenticateStoreSession } from '../account/renew_session.js'
import { SHORTEST_PIN } from '../connection/local_credentials.js'
import { hasPendingSyncChanges } from '../pending/pending_changes.js'
import { getPendingSyncDetails } from '../pending/pending_details.js'
import { closeIfShown, showMessage } from './form_parts.js'
import { explainUnsent, sendEverything } from './send_everything.js'
import { pendingList } from './sync_guard_markup.js'

const DIALOG = 'modal-store-sync-guard'
const PIN_FIELD = 'sync-guard-pin-input'

/**
 * Empty texts steer the dialog: without `pin` the PIN field is hidden, and without `action` the
 * emergency button takes the place of the primary one. A new mode without an `action` would
 * therefore be treated as `emergency`.
 */
const MODES = {
  logout: {
    title: 'Data Belum Tersinkron',
    subtitle: 'Sinkronkan data lokal ke cloud terlebih dahulu agar tidak hilang saat logout.',
    pin: '',
    action: 'Sinkronkan & Lanjut Logout',
  },
  reauth: {
    title: 'Perbarui Sesi Cloud',
    subtitle: 'Masukkan PIN Toko untuk menyegarkan sesi & menyinkronkan data tanpa menghapus data lokal.',
    pin: 'PIN Toko',
    action: 'Perbarui Sesi & Sinkronkan',
  },
  emergency: {
    title: 'Paksa Logout Darurat',
    subtitle: 'Khusus Owner: seluruh data lokal yang belum tersinkron di perangkat ini akan dihapus permanen.',
    pin: 'PIN Owner',
    action: '',
  },
}

const OWNER_PIN = {
  title: MODES.emergency.title,
  field: pinField({
    id: 'sync-guard-owner-pin',
    label: 'Masukkan PIN OWNER untuk konfirmasi Paksa Logout Darurat:',
  }),
  confirmLabel: 'Lanjutkan',
}

export type SyncGuardMode = keyof typeof MODES

/**
 * `isForLogout` outlives a change of mode. A logout that has to renew the session first is in mode
 * `reauth` and still ends in a logout.
 */
export const syncGuard: { mode: SyncGuardMode; isForLogout: boolean } = { mode: 'logout', isForLogout: false }

/** Stands between a logout and the wipe, and renews a session that the backend has refused. */
export function openStoreSyncGuardModal(mode: SyncGuardMode = 'logout'): void {
  // Opening in another mode than `logout` also drops a logout that was waiting.
  syncGuard.isForLogout = mode === 'logout'
  writeFields({ [PIN_FIELD]: '' })
  setSyncGuardStatus('')
  renderStoreAccountSyncPanel()
  openModal(DIALOG)
  applySyncGuardModeUi(mode)
}

/**
 * The PIN is emptied before the dialog goes, so it doesn't stay in the page behind a closed
 * dialog.
 */
export function closeStoreSyncGuardModal(): void {
  writeFields({ [PIN_FIELD]: '' })
  closeIfShown(DIALOG)
}

export function renderStoreAccountSyncPanel(): void {
  const hasPending = hasPendingSyncChanges()
  writeText('acc-info-sync-badge', hasPending ? 'Ada Data Tertunda' : 'Tersinkron')
  setTone('acc-info-sync-badge', hasPending ? 'warn' : 'ok')
  setShown('sync-guard-pending-list', hasPending)
  const { summaryText, detailLines, items, dirtyFlags } = getPendingSyncDetails()
  // All dirty flags together count as one change: 3 items and 2 flags make 4.
  const count = items.length + Number(dirtyFlags.length > 0)
  renderInto('sync-guard-pending-list', pendingList(summaryText, detailLines, count))
}

export function toggleSyncGuardEmergencyMode(): void {
  setSyncGuardStatus('')
  // The way back depends on what the dialog was opened for, not on the mode left. After `logout`,
  // `reauth` and `emergency` it leads to `logout`, where sending finds out anew whether the
  // session holds.
  const usual = syncGuard.isForLogout ? 'logout' : 'reauth'
  applySyncGuardModeUi(syncGuard.mode === 'emergency' ? usual : 'emergency')
}

export async function handleSyncGuardPrimaryAction(): Promise<void> {
  // One button serves two modes, so the mode is looked at when it is pressed.
  if (syncGuard.mode === 'reauth') return handleReauthStoreSession()
  const outcome = await whileBusy('btn-sync-guard-primary', 'Menyinkronkan...', () => {
    setSyncGuardStatus('Mengirim data lokal ke server cloud...')
    return sendEverything(setSyncGuardStatus)
  })
  if (!outcome) return
  renderStoreAccountSyncPanel()
  if (outcome.success) {
    setSyncGuardStatus('Semua data berhasil tersinkron ke cloud.', 'ok')
    return goOn()
  }
  // Only an expired session can be mended with a PIN. Other reasons are explained and the mode
  // stays, so the same button tries again.
  if (outcome.reason !== 'SYNC_AUTH_EXPIRED') return setSyncGuardStatus(explainUnsent(outcome), 'warn')
  // This changes the mode without opening the dialog anew, which keeps `isForLogout` as it was.
  applySyncGuardModeUi('reauth')
  setSyncGuardStatus('Sesi cloud berakhir. Masukkan PIN Toko untuk menyegarkan sesi tanpa hapus data.', 'warn')
}

export async function handleReauthStoreSession(): Promise<void> {
  const pin = readText(PIN_FIELD)
  if (pin.length < SHORTEST_PIN) return askForPin('Masukkan PIN Toko minimal 4 digit terlebih dahulu.')
  const { isForLogout } = syncGuard
  const renewal = await whileBusy('btn-sync-guard-primary', 'Memproses...', () => {
    setSyncGuardStatus('Memverifikasi PIN Toko & menyinkronkan data...')
    return reauthenticateStoreSession(pin)
  })
  if (!renewal) return
  // A cycle that was refused again has opened the dialog anew, without the logout in mind.
  syncGuard.isForLogout = isForLogout
  const { success, synced, message } = renewal
  renderStoreAccountSyncPanel()
  // A refused PIN stays in the field, where it can be corrected.
  if (success) writeFields({ [PIN_FIELD]: '' })
  // A renewal has three ends. With everything synced the dialog is done; with `success` alone the
  // session is new but data still waits, so the dialog stays open with a warning; with neither the
  // PIN is asked for again.
  if (synced) {
    toast(`✅ ${message}`, 'success', 4_000)
    return goOn()
  }
  if (success) setSyncGuardStatus(message, 'warn')
  else askForPin(message)
  toast(`${success ? '⚠️' : '❌'} ${message}`, success ? 'warning' : 'error', 5_000)
}

export async function handleForceLogoutStoreAccount(): Promise<void> {
  let pin = readText(PIN_FIELD)
  // A PIN long enough in the dialog's own field spares the extra prompt. A prompt that gives
  // nothing counts as an empty PIN and is turned down by the next check.
  if (pin.length < SHORTEST_PIN) pin = (await askForText(OWNER_PIN)) ?? ''
  if (pin.length < SHORTEST_PIN) return askForPin('Masukkan PIN Owner (minimal 4 digit) untuk melanjutkan.')
  // An owner who thinks better of it must not leave the PIN standing in the field.
  writeFields({ [PIN_FIELD]: '' })
  if (!(await forceLogoutStoreAccountWithOwnerPin(pin)))
    askForPin('Paksa logout dibatalkan atau PIN Owner tidak cocok.')
}

export function applySyncGuardModeUi(mode: SyncGuardMode): void {
  // A mode that isn't in the table, as untyped callers may pass, gets the emergency texts. The
  // line below then stores `emergency`, so that state and texts agree.
  const { title, subtitle, pin, action } = MODES[mode] ?? MODES.emergency
  syncGuard.mode = action ? mode : 'emergency'
  writeText('sync-guard-title', title)
  writeText('sync-guard-subtitle', subtitle)
  showMessage('btn-sync-guard-primary', action)
  setShown('btn-sync-guard-emergency', !action)
  writeText('btn-sync-guard-toggle-emergency', action ? 'Opsi darurat Owner' : '← Kembali ke sinkronisasi')
  setShown('sync-guard-pin-wrap', pin !== '')
  // Without a PIN to ask for, the label and the focus are left alone.
  if (pin === '') return
  writeText('sync-guard-pin-label', pin)
  byId(PIN_FIELD, HTMLInputElement).placeholder = `Masukkan ${pin}...`
  focusOnOpening(PIN_FIELD)
}

export function setSyncGuardStatus(text: string, tone: Tone = 'info'): void {
  showMessage('sync-guard-status', text)
  setTone('sync-guard-status', tone)
}

function askForPin(text: string): void {
  setSyncGuardStatus(text, 'bad')
  focusField(PIN_FIELD)
}

/** Whoever has pressed "Batal" meanwhile doesn't want to log out any more. */
async function goOn(): Promise<void> {
  // Must be read before the dialog is closed: afterwards `isShown` would be false and no logout
  // would follow.
  const wantsLogout = syncGuard.isForLogout && isShown(DIALOG)
  closeStoreSyncGuardModal()
  if (wantsLogout) await logoutStoreAccount()
}

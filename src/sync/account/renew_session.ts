/*
 * Exchanges a PIN for a new backend session and reports how far that got. The login comes first,
 * and a refusal ends the run before the account name or the owner's PIN is written here. Then the
 * account is updated, the PIN is handed on, and a sync runs whose outcome, with what is still
 * pending, picks the message.
 */
import { isRealStoreId, resolveCurrentStoreId } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { storeAuthService } from '../connection/store_auth.js'
import { syncToSupabase } from '../cycle/sync_cycle.js'
import { hasPendingSyncChanges } from '../pending/pending_changes.js'
import { getErrorMessage, isAuthFailure } from '../rows/backend_errors.js'
import { getStoreAccount, saveStoreAccount } from './account_record.js'

export interface SessionRenewal {
  /** The backend has taken the PIN. */
  success: boolean
  synced: boolean
  message: string
}

/** Signs the store in again without touching its records, and sends what is waiting. */
export async function reauthenticateStoreSession(pin: string): Promise<SessionRenewal> {
  const storeId = resolveCurrentStoreId(getStoreAccount()?.storeId || pos.settings.storeId)
  if (!isRealStoreId(storeId)) return { success: false, synced: false, message: 'ID Toko aktif tidak ditemukan.' }
  const { success, message, storeName } = await storeAuthService.reauthenticateWithPin(storeId, pin)
  if (!success) return { success, synced: false, message }

  // Read again after the awaited login, so that an account saved meanwhile isn't overwritten with
  // an older copy. An empty store name in the answer keeps the present one.
  const account = getStoreAccount()
  if (account) saveStoreAccount({ ...account, clientName: storeName || account.clientName })
  pos.syncOwnerPinEverywhere(pin)

  const result = await syncToSupabase(false, true, { showToast: true })
  refreshScreens('renderStoreAccountSyncPanel')
  // A sync can succeed and still leave changes pending, so both are checked before anything is
  // reported as synced.
  if (result.success && !hasPendingSyncChanges()) {
    return { success, synced: true, message: 'Sesi cloud diperbarui dan seluruh data tertunda berhasil tersinkron.' }
  }
  const failure = getErrorMessage(result.error)
  if (failure) console.warn('[StoreAccountService]', failure)
  return {
    success,
    synced: false,
    message: isAuthFailure(failure)
      ? 'Sesi belum diterima server. Pastikan PIN Toko sesuai lalu coba lagi.'
      : 'Sesi cloud diperbarui, namun sebagian data belum selesai dikirim. Pastikan internet stabil lalu coba lagi.',
  }
}

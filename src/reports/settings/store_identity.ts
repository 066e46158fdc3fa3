import { isRealStoreId, resolveCurrentStoreId, STORAGE_KEYS, sanitizeStoreName } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { copyText } from '../../shell/device/copy_text.js'
import { toast } from '../../shell/notices/toast.js'
import { writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { getStoreAccount } from '../../sync/account/account_record.js'
import { FALLBACK_STORE_NAME } from './settings_fields.js'

export async function copyStoreIdToClipboard(): Promise<void> {
  const storeId = resolveCurrentStoreId(pos.settings.storeId)
  if (!isRealStoreId(storeId)) {
    toast('Toko belum teraktivasi. Login akun toko untuk mendapatkan Store ID resmi.', 'warning')
  } else if (await copyText(storeId)) toast(`📋 Store ID ${storeId} berhasil disalin!`)
  else window.prompt('Salin Store ID Anda:', storeId)
}

/** Gives the store account the name that the settings have, and lets the next sync take it to the backend. */
export async function syncStoreProfileToCloud(): Promise<void> {
  const storeId = resolveCurrentStoreId(pos.settings.storeId)
  if (!isRealStoreId(storeId)) return
  const account = getStoreAccount()
  const clientName = sanitizeStoreName(pos.settings.storeName, FALLBACK_STORE_NAME)
  // Not `saveStoredStoreAccount`, which would put the account's phone over the one that was just saved.
  if (account) writeStorageItem(STORAGE_KEYS.LICENSE, JSON.stringify({ ...account, clientName, storeId }))
  callGlobal('triggerBackgroundSync', 800)
  if (!pos._settingsDirty) await pos.saveSettings()
}

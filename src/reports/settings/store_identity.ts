import { isRealStoreId, resolveCurrentStoreId, STORAGE_KEYS, sanitizeStoreName } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { textField } from '../../markup/controls.js'
import { copyText } from '../../shell/device/copy_text.js'
import { askForText } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import { writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { getStoreAccount } from '../../sync/account/account_record.js'
import { FALLBACK_STORE_NAME } from './settings_fields.js'

export async function copyStoreIdToClipboard(): Promise<void> {
  const value = resolveCurrentStoreId(pos.settings.storeId)
  if (!isRealStoreId(value))
    return toast('Toko belum teraktivasi. Login akun toko untuk mendapatkan Store ID resmi.', 'warning')
  if (await copyText(value)) return toast(`📋 Store ID ${value} berhasil disalin!`)
  const attributes = { readonly: true }
  const field = textField({ id: 'store-id-to-copy', label: 'Salin Store ID Anda:', value, attributes })
  await askForText({ title: 'Store ID', field, confirmLabel: 'Selesai' })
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

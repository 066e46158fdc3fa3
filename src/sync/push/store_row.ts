import {
  DATABASE_RPC,
  DATABASE_TABLES,
  EDC_BANKS,
  INITIAL_SETTINGS,
  isPinDigest,
  type PlainRecord,
  STORAGE_KEYS,
  type StoreSettings,
  toMobileNumber,
  toPlainRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import { optional, readText } from '../../shell/page_elements.js'
import { readStorageItem, removeStorageItem } from '../../store/disk/key_value.js'
import { revealPin } from '../../store/disk/pin_vault.js'
import { haveSameContent } from '../../store/disk/writing/record_change.js'
import { pos } from '../../store/state/pos.js'
import { getStoreAccount, saveStoreAccount } from '../account/account_record.js'
import { PRIMARY_ENDPOINT } from '../connection/backend_url.js'
import { getLibraryClient, type SupabaseClient } from '../connection/rest_client.js'
import { SyncLink } from '../cycle/sync_link.js'
import { clearDirty } from '../pending/unsent.js'

export async function pushStoreSettingsToCloud(link: SyncLink): Promise<void> {
  if (!link.isCurrent) return
  if (!link.isMirror && !(await sendNewStorePin(link))) return link.fail('settings', 'PIN Toko belum diterima server.')
  const patch = storePatch(pos.settings, link.isMirror)
  const { error, isMirror } = await link.client
    .from(DATABASE_TABLES.STORE_LICENSES)
    .update({ ...patch, updated_at: new Date().toISOString() })
    .eq('store_id', link.storeId)
    // The whole row has the digest of the store's PIN, which nobody may read.
    .select('store_id')
  if (error) return link.fail('settings', error.message)
  if (isMirror || !link.isCurrent) return
  const { whatsapp, ...rest } = patch
  if (whatsapp) await adoptAccountPhone(String(whatsapp))
  if (haveSameContent(rest, storePatch(pos.settings, false))) clearDirty('_settingsDirty')
}

/** Sent once: another till may have given the account a newer number by the next time. */
async function adoptAccountPhone(ownerPhone: string): Promise<void> {
  const account = getStoreAccount()
  if (account) saveStoreAccount({ ...account, ownerPhone })
  if (pos.settings.newAccountPhone !== ownerPhone) return
  delete pos.settings.newAccountPhone
  await pos.saveSettings(false)
}

/** Only what is filled in. The number on the receipt is none of the account's until the owner has released it. */
function storePatch(settings: StoreSettings, isMirror: boolean): PlainRecord {
  const [name, phone] = [toTrimmedText(settings.storeName), toTrimmedText(settings.newAccountPhone)]
  const { bankName, bankAccountNumber = '', bankAccountHolder = '', edcBanks } = settings
  const bank = { bankName: bankName || INITIAL_SETTINGS.bankName, bankAccountNumber, bankAccountHolder }
  const hasBankData = Boolean(bankAccountNumber || bankAccountHolder)
  return {
    ...(name && { store_name: name }),
    ...(phone && { whatsapp: phone }),
    ...(isMirror &&
      hasBankData && { edc_settings: { ...bank, edcBanks: Array.isArray(edcBanks) ? edcBanks : EDC_BANKS } }),
  }
}

/** Once, from the till where the owner has chosen it: false while the backend still signs the store in by the old one. */
async function sendNewStorePin({ client, storeId }: SyncLink): Promise<boolean> {
  if (!readStorageItem(STORAGE_KEYS.STORE_PIN_UNSENT)) return true
  const pin = await revealPin(getStoreAccount()?.pin)
  return !pin || syncStorePinToCloud(client, storeId, pin)
}

/** Whether the backend has taken the store's new PIN. The primary hears of it too, whatever the mirror has taken. */
export async function syncStorePinToCloud(
  client: SupabaseClient | null | undefined,
  storeId: string | null | undefined,
  pin: unknown,
  phone?: string | null,
): Promise<boolean> {
  const link = SyncLink.toStore(client, storeId)
  const typed = toTrimmedText(pin)
  if (!link || typed === '' || isPinDigest(typed)) return false
  const { data, isMirror } = await link.client.rpc(DATABASE_RPC.SET_STORE_PIN, {
    p_store_id: link.storeId,
    p_pin: typed,
    p_phone: toMobileNumber(phone) || null,
  })
  const isTaken = toPlainRecord(data).success === true
  if (isTaken && !isMirror) removeStorageItem(STORAGE_KEYS.STORE_PIN_UNSENT)
  return isTaken
}

export async function testSupabaseConnection(): Promise<void> {
  const typed = (field: HTMLElement | null) => field && readText(field)
  const url = typed(optional('setting-supabase-url')) || pos.settings.supabaseUrl || PRIMARY_ENDPOINT.url
  const key = typed(optional('setting-supabase-key')) || pos.settings.supabaseKey || PRIMARY_ENDPOINT.key
  if (!url || !key) return alert('Kredensial Supabase tidak ditemukan!')
  const { error } = await getLibraryClient(url, key).from(DATABASE_TABLES.STORE_LICENSES).select('id').limit(1)
  if (error) alert(`Koneksi gagal: ${error.message}`)
  else toast('✅ Koneksi Cloud Supabase aktif & siap digunakan!')
}

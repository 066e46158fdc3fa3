/*
 * Signs a store in with an identifier and a PIN. The backend is asked when the device is online;
 * the account stored on the device decides when it is offline or the backend gives no verdict. A
 * refusal by the backend ends the attempt, so the local account can't overrule it. Either source
 * yields the same store data, which completeStoreTerminalLogin binds to the device.
 */
import { DATABASE_RPC, toPlainRecord, toTrimmedText } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import { readText, refuse, warn, writeFields } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { getStoreAccount } from '../account/account_record.js'
import { getDeviceId } from '../connection/device_id.js'
import { SHORTEST_PIN } from '../connection/local_credentials.js'
import { isOnline } from '../connection/online.js'
import { supabaseClient } from '../connection/rest_client.js'
import { completeStoreTerminalLogin, welcome } from './bind_device.js'
import { whileAsking } from './form_parts.js'
import { matchLocalStore, type StoreLoginData } from './sign_in_rules.js'
import { tellStoreApart } from './stores_by_phone.js'
import { NO_ANSWER, parseStore } from './web_api.js'

export async function loginWithStorePin(): Promise<void> {
  // Runs of whitespace shrink to one space, so 'Toko  Maju' is looked up as 'Toko Maju'.
  const identifier = readText('act-store-id-input').replace(/\s+/g, ' ')
  const pin = readText('act-store-pin-input')
  if (!identifier) return warn('Masukkan No. WhatsApp, ID Toko, atau Nama Toko terdaftar Anda!', 'act-store-id-input')
  if (pin.length < SHORTEST_PIN)
    return warn('Masukkan PIN Kasir Anda (minimal 4-6 digit angka)!', 'act-store-pin-input')

  const texts = { busy: 'Memverifikasi...', failed: 'Terjadi kesalahan saat masuk' }
  await whileAsking('btn-submit-pin-login', texts, async () => {
    // Offline there is nothing to look up, so the identifier goes on as typed.
    const storeId = isOnline() ? await tellStoreApart(identifier, pin) : identifier
    if (!storeId) return
    const answer = isOnline() ? await askBackend(storeId, pin) : undefined
    if (answer && 'refusal' in answer) {
      writeFields({ 'act-store-pin-input': '' })
      return refuse(answer.refusal, 'act-store-pin-input')
    }
    // Matches the typed identifier, not the ID found online, against the local account.
    const store = answer ?? askDevice(identifier, pin)
    if (!store) return
    await completeStoreTerminalLogin(store, pin)
    welcome(store.store_name)
  })
}

/** Nothing when the backend gives no verdict. Its token is kept by `authorizedFetch`. */
async function askBackend(storeId: string, pin: string): Promise<StoreLoginData | { refusal: string } | undefined> {
  const login = { p_store_id: storeId, p_pin: pin, p_device_id: getDeviceId() }
  const { data, error } = await supabaseClient.rpc(DATABASE_RPC.STORE_LOGIN, login)
  if (error) console.warn('[LoginPIN] RPC store_login exception:', error)
  const { success, message } = toPlainRecord(data)
  // Only an explicit false is a refusal. A failed call leaves success undefined and so leads on to
  // askDevice.
  if (success === false) return { refusal: toTrimmedText(message) || '❌ PIN Kasir salah! Silakan periksa kembali.' }
  const store = parseStore(data)
  // A store ID is enough without a success flag; success without an ID takes the one that was
  // asked for.
  return success === true || store.store_id ? { ...store, store_id: store.store_id || storeId } : undefined
}

/**
 * When nothing matches, the message depends on the connection: online, the PIN is called unchecked
 * rather than wrong.
 */
function askDevice(identifier: string, pin: string): StoreLoginData | undefined {
  const store = matchLocalStore(identifier, pin, getStoreAccount(), pos.settings)
  if (store) toast('Masuk secara offline dengan akun toko yang tersimpan di perangkat ini.', 'info')
  else if (isOnline()) refuse(`PIN belum diperiksa. ${NO_ANSWER}`)
  else refuse('Perangkat offline dan data toko tidak cocok dengan database lokal.')
  return store
}

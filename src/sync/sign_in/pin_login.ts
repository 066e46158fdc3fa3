import { DATABASE_RPC, DATABASE_TABLES, toPlainRecord, toTrimmedText } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import { readText, refuse, warn, writeFields } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { getStoreAccount } from '../account/account_record.js'
import { getDeviceId } from '../connection/device_id.js'
import { SHORTEST_PIN } from '../connection/local_credentials.js'
import { isOnline } from '../connection/online.js'
import { supabaseClient } from '../connection/rest_client.js'
import { quoteFilterValue } from '../connection/rest_request.js'
import { completeStoreTerminalLogin, welcome } from './bind_device.js'
import { askWhichStore, whileAsking } from './form_parts.js'
import { matchLocalStore, phoneFormsOf, type StoreLoginData } from './sign_in_rules.js'
import { parseStore } from './web_api.js'

export async function loginWithStorePin(): Promise<void> {
  const identifier = readText('act-store-id-input').replace(/\s+/g, ' ')
  const pin = readText('act-store-pin-input')
  if (!identifier) return warn('Masukkan No. WhatsApp, ID Toko, atau Nama Toko terdaftar Anda!', 'act-store-id-input')
  if (pin.length < SHORTEST_PIN)
    return warn('Masukkan PIN Kasir Anda (minimal 4-6 digit angka)!', 'act-store-pin-input')

  const texts = { busy: 'Memverifikasi...', failed: 'Terjadi kesalahan saat masuk' }
  await whileAsking('btn-submit-pin-login', texts, async () => {
    const stores = isOnline() ? await findStoresByPhone(identifier) : []
    const named = stores.length > 1 ? await tellApart(stores, pin) : stores[0]
    if (stores.length > 0 && !named) return
    const answer = isOnline() ? await askBackend(named?.store_id || identifier, pin) : undefined
    if (answer && 'refusal' in answer) {
      writeFields({ 'act-store-pin-input': '' })
      return refuse(answer.refusal, 'act-store-pin-input')
    }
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
  if (success === false) return { refusal: toTrimmedText(message) || '❌ PIN Kasir salah! Silakan periksa kembali.' }
  const store = parseStore(data)
  return success === true || store.store_id ? { ...store, store_id: store.store_id || storeId } : undefined
}

/** Of several stores the one whose PIN this is; an owner may have given all the same. */
async function tellApart(stores: readonly StoreLoginData[], pin: string): Promise<StoreLoginData | undefined> {
  const answers = await Promise.all(
    stores.map(({ store_id }) =>
      supabaseClient.rpc(DATABASE_RPC.VERIFY_STORE_PIN, { p_store_id: store_id, p_pin: pin }),
    ),
  )
  const fitting = stores.filter((_, index) => toPlainRecord(answers[index]?.data).success === true)
  return fitting.length > 1 ? askWhichStore(fitting) : (fitting[0] ?? stores[0])
}

async function findStoresByPhone(identifier: string): Promise<StoreLoginData[]> {
  const forms = phoneFormsOf(identifier)
  if (forms.length === 0) return []
  const alternatives = [...forms, identifier].map((form) => `whatsapp.eq.${quoteFilterValue(form)}`)
  const { data, error } = await supabaseClient.select(DATABASE_TABLES.STORE_LICENSES, {
    select: 'store_id,store_name,whatsapp',
    filters: { or: `(${alternatives.join(',')})` },
    order: 'created_at.desc',
  })
  if (error) console.warn('[LoginPIN] Phone pre-resolve notice:', error)
  return (Array.isArray(data) ? data : []).map(parseStore).filter(({ store_id }) => store_id !== '')
}

function askDevice(identifier: string, pin: string): StoreLoginData | undefined {
  const store = matchLocalStore(identifier, pin, getStoreAccount(), pos.settings)
  if (store) toast('Masuk secara offline dengan akun toko yang tersimpan di perangkat ini.', 'info')
  else if (isOnline()) warn(`Toko "${identifier}" tidak ditemukan atau PIN salah.`)
  else refuse('Perangkat offline dan data toko tidak cocok dengan database lokal.')
  return store
}

import { DATABASE_RPC, DATABASE_TABLES, toPlainRecord } from '../../domain/index.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { supabaseClient } from '../connection/rest_client.js'
import { quoteFilterValue } from '../connection/rest_request.js'
import { phoneFormsOf, type StoreLoginData } from './sign_in_rules.js'
import { NO_ANSWER, parseStore } from './web_api.js'

/* One number may have several stores, as an owner's two branches do. */

/**
 * Under which identifier to sign in: of several stores with this number the one whose PIN it is, or that the user names.
 * Nothing when the user means none of them.
 */
export async function tellStoreApart(identifier: string, pin: string): Promise<string | undefined> {
  const stores = await findStoresByPhone(identifier)
  const store = stores.length > 1 ? await chooseByPin(stores, pin) : stores[0]
  return stores.length > 0 ? store?.store_id : identifier
}

/** Nothing when the user means none of them. */
export async function askWhichStore(stores: readonly StoreLoginData[]): Promise<StoreLoginData | undefined> {
  for (const store of stores) {
    const isMeant = await showAppConfirmDialog({
      title: 'Toko yang mana?',
      message: `Nomor ini dipakai ${stores.length} toko. Apakah yang dimaksud "${store.store_name}" (${store.store_id})?`,
      confirmLabel: 'Ya, toko ini',
      cancelLabel: 'Bukan',
      variant: 'primary',
    })
    if (isMeant) return store
  }
  return undefined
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

/** The owner may have given all stores the same PIN. */
async function chooseByPin(stores: readonly StoreLoginData[], pin: string): Promise<StoreLoginData | undefined> {
  const answers = await Promise.all(
    stores.map(({ store_id }) =>
      supabaseClient.rpc(DATABASE_RPC.VERIFY_STORE_PIN, { p_store_id: store_id, p_pin: pin }),
    ),
  )
  const verdicts = answers.map(({ data }) => toPlainRecord(data).success)
  const fitting = stores.filter((_, index) => verdicts[index] === true)
  if (fitting.length === 0 && verdicts.some((verdict) => verdict !== false)) throw new Error(NO_ANSWER)
  return fitting.length > 1 ? askWhichStore(fitting) : (fitting[0] ?? stores[0])
}

/*
 * Builds the JSON replies shared by the sign-up and sign-in flows, each with a success flag that
 * the page can test.
 */
import { json, type Reply } from '../http/http.js'
import type { StoreAccount } from './store_accounts.js'

/* The answers that every sign-up and sign-in of the web API shares. */

export function accountReply(account: StoreAccount, more: object = {}): Reply {
  const { store_id, store_name, whatsapp, owner_email, created_at } = account
  // The fields are picked one by one because the account also holds pin_hash, which must not leave
  // the server.
  const license = { store_id, store_name, whatsapp, owner_email, created_at }
  return json(200, { success: true, storeId: store_id, storeName: store_name, license, ...more })
}

export function failure(status: number, message: string, more: object = {}): Reply {
  // Extra fields are spread last, so one named message would replace the text.
  return json(status, { success: false, message, ...more })
}

export function alreadyRegistered(account: StoreAccount | undefined): Reply {
  return failure(409, 'Nomor WhatsApp atau email ini sudah terdaftar. Silakan masuk dengan PIN toko Anda.', {
    code: 'ALREADY_REGISTERED',
    existingStoreId: account?.store_id,
    existingStoreName: account?.store_name,
  })
}

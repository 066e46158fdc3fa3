/*
 * Reads a row of unknown shape into an account, or answers null when it has no usable store id.
 * Each field is looked up under several names, and their order in the call is the order of
 * preference.
 */
import { buildRecord, filledText, firstPresent, nonBlankText, optionalText, presentText } from '../base/fields.js'
import { isPlainObject } from '../base/plain_record.js'
import { normalizeStoreId } from '../base/store_identity.js'

/** The store that this device is signed in to. */
export interface StoreAccountRecord {
  storeId: string
  clientName: string
  ownerEmail?: string
  ownerPhone?: string
  activeSlot: 'K1' | 'K2'
  registeredAt?: string
  pin?: string
}

export function normalizeStoreAccountRecord(row: unknown): StoreAccountRecord | null {
  if (!isPlainObject(row)) return null
  const storeId = normalizeStoreId(firstPresent(row, 'storeId', 'store_id', 'storeCode', 'store'))
  if (storeId === '') return null
  // The type knows two slots, so a missing slot or anything other than K2 ends as K1 below.
  const slot = presentText(row, ['activeSlot', 'terminalSlot', 'terminal_slot']).toUpperCase()
  // Taken as it is, not as text, because a PIN may be stored as a number; 4821 becomes '4821'
  // below.
  const pin = firstPresent(row, 'pin', 'ownerPin', 'supervisorPin')
  return buildRecord<StoreAccountRecord>({
    storeId,
    clientName: filledText(row, ['clientName', 'storeName', 'client_name', 'store_name', 'name'], 'Toko Retail'),
    ownerEmail: optionalText(row, 'ownerEmail', 'owner_email'),
    ownerPhone: optionalText(row, 'ownerPhone', 'whatsapp', 'owner_phone', 'phone'),
    activeSlot: slot === 'K2' ? 'K2' : 'K1',
    registeredAt: optionalText(row, 'registeredAt', 'createdAt', 'created_at'),
    pin: typeof pin === 'number' ? String(pin) : nonBlankText(pin),
  })
}

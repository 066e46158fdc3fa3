import { digitsOf, matchesAnyPin, type StoreAccountRecord, type StoreSettings } from '../../domain/index.js'
import { SHORTEST_PHONE } from '../vendor_contact.js'

/** What every way of signing in learns of the store, in the backend's names. */
export interface StoreLoginData {
  store_id: string
  store_name: string
  whatsapp?: string
  owner_email?: string
  created_at?: string
}

export interface NewStore {
  storeName: string
  phone: string
  pin: string
}

const DIGITS_OF_A_PHONE = 8

export function normalizeWaDigits(text = ''): string {
  const digits = digitsOf(text).replace(/^0/, '62')
  return digits.startsWith('62') || digits.length <= 5 ? digits : `62${digits}`
}

export function isPhone(digits: string): boolean {
  return digits.length >= SHORTEST_PHONE
}

export function isEmail(text: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text)
}

export function isOneTimeCode(text: string): boolean {
  return /^\d{6}$/.test(text)
}

/** The digits of an identifier that may be a phone number, as typed and with the country code; else none. */
export function phoneFormsOf(identifier: string): string[] {
  const digits = digitsOf(identifier)
  return digits.length >= DIGITS_OF_A_PHONE ? [digits, digits.replace(/^0/, '62')] : []
}

/** The backend takes no longer one for a new store or a forgotten PIN. */
export function isStorePin(text: string): boolean {
  return /^\d{4,6}$/.test(text)
}

export function newStoreFault({
  storeName,
  phone,
  pin,
}: NewStore): { field: keyof NewStore; text: string } | undefined {
  if (storeName.length < 2) return { field: 'storeName', text: 'Masukkan Nama Toko terlebih dahulu!' }
  if (!isPhone(phone)) return { field: 'phone', text: 'Masukkan Nomor WhatsApp Owner yang valid (minimal 9 digit)!' }
  return isStorePin(pin) ? undefined : { field: 'pin', text: 'PIN Kasir wajib berupa 4-6 digit angka!' }
}

/** Without the backend, a device knows only its own store. */
export function matchLocalStore(
  identifier: string,
  pin: string,
  account: StoreAccountRecord | null,
  settings: StoreSettings,
): StoreLoginData | undefined {
  const storeId = account?.storeId || settings.storeId || ''
  const phone = account?.ownerPhone || settings.storePhone || ''
  const email = account?.ownerEmail ?? ''
  const lowerCase = identifier.toLowerCase()
  const isOwnStore =
    [storeId.toLowerCase(), email.toLowerCase()].includes(lowerCase) ||
    phoneFormsOf(identifier).some((digits) => phone.includes(digits))
  if (!isOwnStore || !matchesAnyPin(pin, [account?.pin, settings.cosPin, settings.supervisorPin])) return undefined
  return {
    store_id: storeId || identifier,
    store_name: account?.clientName || settings.storeName || 'Toko Retail',
    whatsapp: phone || (phoneFormsOf(identifier)[0] ?? ''),
    owner_email: email || (identifier.includes('@') ? lowerCase : ''),
    ...(account?.registeredAt && { created_at: account.registeredAt }),
  }
}

/** The gateway's own words, unless they point to a button that isn't shown. */
export function formatWaOfflineNotice(message = ''): string {
  return message.trim() === '' || /kirim via email darurat/i.test(message)
    ? 'WhatsApp gateway sedang offline. Silakan coba kirim ulang beberapa saat lagi atau hubungi Pusat Bantuan.'
    : message.trim()
}

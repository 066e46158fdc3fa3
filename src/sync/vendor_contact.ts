/*
 * Keeps a WhatsApp number for support at hand, with or without the backend. A fetched
 * configuration is split into its number and its other fields; a usable number goes to a page
 * global and, with those fields, into stored JSON. Reading without the backend tries the global,
 * then the stored copy, then the deployment's default.
 */
import { deployment, digitsOf, isPlainObject, type PlainRecord, parseJsonText, STORAGE_KEYS } from '../domain/index.js'
import { lookup } from '../globals.js'
import { readJson, writeStorageItem } from '../store/disk/key_value.js'
import { isOnline } from './connection/online.js'
import { type SupabaseClient, supabaseClient } from './connection/rest_client.js'

declare module '../globals.js' {
  interface GlobalKeys {
    /** The support number that this page has learned last. */
    SYS_VENDOR_WA: string
  }
}

export const ABOUT_CONFIG_ROW = 'app_about_config'
export const DEFAULT_VENDOR_WA = deployment.supportWhatsApp
export const SHORTEST_PHONE = 9

export function normalizeVendorWaDigits(value: unknown, fallback = DEFAULT_VENDOR_WA): string {
  // "0812-3456-789" and "8123456789" both become 628123456789. The length counts with the country
  // code on: 0812345 gives 62812345, one digit short, so the fallback is answered as it stands.
  const digits = digitsOf(value)
  const lacksCountry = digits.startsWith('8') || (!digits.startsWith('62') && digits.length >= SHORTEST_PHONE)
  const number = digits.startsWith('0') || lacksCountry ? `62${digits.replace(/^0/, '')}` : digits
  return number.length >= SHORTEST_PHONE ? number : fallback
}

export function isValidVendorWaNumber(value: unknown): boolean {
  // With '' as the fallback, a number that is too short becomes '' and is refused together with
  // the placeholder, however that is written.
  return !['', normalizeVendorWaDigits(deployment.placeholderWhatsApp, '')].includes(normalizeVendorWaDigits(value, ''))
}

/** The support number as far as it is known without asking the backend. */
export function getSyncVendorWhatsAppNumber(): string {
  // The order matters: the page's number wins over the stored one, and an unusable one is passed
  // over.
  const known = [lookup('SYS_VENDOR_WA'), readStoredJsonConfig(STORAGE_KEYS.ABOUT_CONFIG)?.helpdeskWa]
  return normalizeVendorWaDigits(known.find(isValidVendorWaNumber))
}

/** Makes a number current. Only one from the about configuration outlasts the page. */
export function applyVendorWhatsAppNumber(number: unknown, source?: string, updatedAt?: string): string {
  if (!isValidVendorWaNumber(number)) return getSyncVendorWhatsAppNumber()
  const helpdeskWa = normalizeVendorWaDigits(number)
  Object.assign(globalThis, { SYS_VENDOR_WA: helpdeskWa })
  if (source === ABOUT_CONFIG_ROW) cacheAboutConfig({ helpdeskWa }, updatedAt)
  return helpdeskWa
}

export async function fetchVendorConfigRows(client: SupabaseClient): Promise<PlainRecord[]> {
  const { data, error } = await client.from('app_config').select('key,value,updated_at').in('key', [ABOUT_CONFIG_ROW])
  if (error) console.warn('[VendorContact] Gagal memuat WA Portal Vendor:', error.message)
  return data ?? []
}

/** Asks the backend; without its answer the known number stays. */
export async function getVendorWhatsAppNumber(client?: SupabaseClient | null): Promise<string> {
  const [row] = isOnline() ? await fetchVendorConfigRows(client ?? supabaseClient) : []
  const config = parseJsonText(row?.value)
  if (!isPlainObject(config)) return getSyncVendorWhatsAppNumber()
  // The number is held back from the cache here: stored unchecked, an unusable one would replace
  // the good one that later reads rely on.
  const { helpdeskWa, ...rest } = config
  const updatedAt = [row?.updated_at, config.updatedAt].find((stamp) => typeof stamp === 'string')
  cacheAboutConfig(rest, updatedAt)
  return applyVendorWhatsAppNumber(helpdeskWa, ABOUT_CONFIG_ROW, updatedAt)
}

export function readStoredJsonConfig(key: string): PlainRecord | undefined {
  const config = readJson(key)
  return isPlainObject(config) ? config : undefined
}

function cacheAboutConfig(fields: PlainRecord, updatedAt?: string): void {
  const cached = readStoredJsonConfig(STORAGE_KEYS.ABOUT_CONFIG)
  // Merged over what is stored, so that writing the number alone keeps the other fields. The stamp
  // comes last to win over one among them.
  const config = { ...cached, ...fields, updatedAt: updatedAt || new Date().toISOString() }
  writeStorageItem(STORAGE_KEYS.ABOUT_CONFIG, JSON.stringify(config))
}

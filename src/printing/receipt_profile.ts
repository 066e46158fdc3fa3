/*
 * Works out the shop's texts and the cashier's name for a receipt. Both resolvers line up
 * candidates from the caller, live state and localStorage, and take the first usable one. They
 * read at each call and keep nothing, so a changed setting shows on the next slip. What counts as
 * usable differs: the profile skips blank texts, and the cashier's name also skips the
 * placeholder.
 */
import {
  INITIAL_SETTINGS,
  isLegacyDummyStoreId,
  normalizeSettingsRecord,
  normalizeStoreAccountRecord,
  normalizeStoreId,
  resolveCurrentStoreId,
  STORAGE_KEYS,
  type StoreSettings,
  sanitizeStoreName,
  toPlainRecord,
  toTrimmedText,
} from '../domain/index.js'
import { readJson, readStorageItem } from '../store/disk/key_value.js'
import { authStore } from '../store/live/auth_store.js'
import { pos } from '../store/state/pos.js'
import { Fields, firstFilled } from './fields.js'
import { DEFAULT_STORE_NAME } from './layouts/slip_parts.js'

/** The head and the foot of a receipt. */
export interface ReceiptProfile {
  storeName: string
  storeTagline: string
  storeAddress: string
  storePhone: string
  receiptFooter: string
  storeId: string
}

/**
 * Values are unknown because callers may pass fields of an unchecked record.
 */
type ExplicitProfile = { [Name in keyof ReceiptProfile]?: unknown }

/** Each text from the first place that has it: the caller, the settings, the store account, the keys of older versions. */
export function resolveEffectiveReceiptProfile(explicit?: ExplicitProfile | null): ReceiptProfile {
  const given = explicit ?? {}
  const live = pos.settings
  const stored = normalizeSettingsRecord(readJson(STORAGE_KEYS.SETTINGS))
  const setting = (name: keyof StoreSettings) => firstFilled(live[name], stored[name])
  // The account in memory ranks before the one on disk. The legacy key is read only when the
  // current key gives null or undefined.
  const accounts = [pos.license, readJson(STORAGE_KEYS.LICENSE) ?? readJson(STORAGE_KEYS.LEGACY_LICENSE)].map(
    readAccount,
  )
  const account = (name: keyof Account) => firstFilled(...accounts.map((each) => each[name]))

  // Each name is sanitized before one is chosen, so a name that comes out empty makes room for the
  // next source. A name given by the caller is not sanitized.
  const storeNames = [
    setting('storeName'),
    account('name'),
    keyed(STORAGE_KEYS.ACTIVE_STORE_NAME, STORAGE_KEYS.LEGACY_STORE_NAME, STORAGE_KEYS.LEGACY_OWNER_STORE_NAME),
  ].map((name) => sanitizeStoreName(name))
  // In order of rank. The search below skips empty and dummy ids, so a caller's "str-001" gives
  // way to the shop's own id.
  const storeIds = [given, live, stored, ...accounts, { storeId: keyed(STORAGE_KEYS.LEGACY_STORE_ID) }].map(
    ({ storeId }) => normalizeStoreId(storeId),
  )
  const oldAddress = keyed(STORAGE_KEYS.LEGACY_STORE_ADDRESS, STORAGE_KEYS.LEGACY_OWNER_ADDRESS)
  const oldPhone = keyed(STORAGE_KEYS.LEGACY_STORE_PHONE, STORAGE_KEYS.LEGACY_OWNER_PHONE)
  return {
    storeName: firstFilled(given.storeName, ...storeNames, DEFAULT_STORE_NAME),
    // A tagline that was emptied stays empty.
    storeTagline: firstFilled(given.storeTagline, ('storeTagline' in live ? live : stored).storeTagline),
    storeAddress: firstFilled(given.storeAddress, setting('storeAddress'), account('address'), oldAddress),
    storePhone: firstFilled(given.storePhone, setting('storePhone'), account('phone'), oldPhone),
    receiptFooter: firstFilled(given.receiptFooter, setting('receiptFooter'), INITIAL_SETTINGS.receiptFooter),
    storeId: storeIds.find((id) => id !== '' && !isLegacyDummyStoreId(id)) ?? resolveCurrentStoreId(),
  }
}

/** A person's name for the cashier's line, where the record has only the placeholder "Kasir". */
export function resolveEffectiveCashierName(name?: unknown): string {
  // The order matters: a real name from the caller or the sign-in, then the holder of the shift,
  // then the older key and the setting. The last step accepts the placeholder again: given "KASIR"
  // and an unknown NIK 9999, the slip says "KASIR".
  const signedIn = readJson(STORAGE_KEYS.ACTIVE_EMPLOYEE)
  return (
    firstName(name, authStore.currentUser?.name, pos.currentUser?.name, toPlainRecord(signedIn).name) ||
    shiftCashierName() ||
    firstName(keyed(STORAGE_KEYS.LEGACY_LOCKED_CASHIER_NAME), pos.settings.cashierName) ||
    firstFilled(name, 'Kasir')
  )
}

type Account = Record<'name' | 'address' | 'phone' | 'storeId', unknown>

function readAccount(record: unknown): Account {
  const { client, address } = toPlainRecord(record)
  const account = normalizeStoreAccountRecord(record)
  return { name: account?.clientName ?? client, address, phone: account?.ownerPhone, storeId: account?.storeId }
}

function keyed(...keys: string[]): string {
  return firstFilled(...keys.map((key) => readStorageItem(key)))
}

/**
 * Skips blanks and "kasir" in any case. It answers '' and not undefined, so the `||` chain above
 * moves on.
 */
function firstName(...candidates: unknown[]): string {
  return candidates.map(toTrimmedText).find((name) => name !== '' && name.toLowerCase() !== 'kasir') ?? ''
}

/** The key holds a NIK; older versions put the name there. */
function shiftCashierName(): string {
  const value = keyed(STORAGE_KEYS.ACTIVE_SHIFT_CASHIER)
  // A value with a non-digit that isn't the placeholder is taken as the name itself: "Joko"
  // returns at once, "1002" goes on to the search.
  if (value === '' || (firstName(value) && /\D/.test(value))) return value
  const stored = readJson(STORAGE_KEYS.EMPLOYEES)
  // Live employees come first, so `find` prefers them to a stored record with the same NIK. Stored
  // data that isn't an array is ignored.
  const employees = [...pos.employees, ...(Array.isArray(stored) ? stored : [])].map((each) => new Fields(each))
  return employees.find((employee) => employee.text('nik') === value)?.text('name') ?? ''
}

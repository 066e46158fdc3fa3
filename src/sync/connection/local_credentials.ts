/*
 * Gathers the store id and PIN for a login without the user, out of what the device has stored.
 * The id comes from the store account or else the current scope, the PIN from the account, the
 * active owners or the settings, in that order. Unless both are found, the caller gets nothing.
 */
import {
  isOwner,
  isPlainObject,
  normalizeEmployeeRecord,
  STORAGE_KEYS,
  toPlainRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { readJson } from '../../store/disk/key_value.js'
import { revealPin } from '../../store/disk/pin_vault.js'
import { currentStoreScope, isRemoteOwnerLinkSession, readStoredStoreAccount, usableStoreId } from './store_scope.js'

export const SHORTEST_PIN = 4

export interface StoreCredentials {
  storeId: string
  pin: string
}

/** What the background login signs in with. */
export async function resolveLocalStoreCredentials(): Promise<StoreCredentials | undefined> {
  if (isRemoteOwnerLinkSession()) return undefined
  const storeId = usableStoreId(readStoredStoreAccount()?.storeId) || usableStoreId(currentStoreScope())
  const pin = await readStorePin()
  return storeId && pin ? { storeId, pin } : undefined
}

/** The one place that reads the store's PIN, as it was typed, in order to send it. A digest is never sent. */
async function readStorePin(): Promise<string | undefined> {
  const { cosPin, supervisorPin } = toPlainRecord(readJson(STORAGE_KEYS.SETTINGS))
  // The supervisor's PIN stands in only when cosPin is empty, and either one ranks behind the
  // owners' PINs.
  const ownerPins = [...storedOwnerPins(), toTrimmedText(cosPin) || toTrimmedText(supervisorPin)]
  // Promise.all keeps the order of its input, so the account's PIN is still the first.
  const [accountPin, ...others] = await Promise.all([readStoredStoreAccount()?.pin, ...ownerPins].map(revealPin))
  // The account's PIN is taken at any length. Among the others "12" is passed over and "1234" is
  // taken; a PIN that can't be revealed counts as empty.
  return accountPin ?? others.find((pin = '') => pin.length >= SHORTEST_PIN)
}

function storedOwnerPins(): string[] {
  const rows = readJson(STORAGE_KEYS.EMPLOYEES)
  // Anything but a stored list means no owners, so the settings still get their turn.
  return (Array.isArray(rows) ? rows : [])
    .filter(isPlainObject)
    .filter(({ status }) => toTrimmedText(status).toUpperCase() !== 'INACTIVE')
    .map((row) => normalizeEmployeeRecord(row))
    .filter((employee) => employee.isActive && isOwner(employee))
    .map(({ pin }) => toTrimmedText(pin))
}

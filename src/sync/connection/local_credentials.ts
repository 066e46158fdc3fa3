import {
  isOwner,
  isPinDigest,
  isPlainObject,
  normalizeEmployeeRecord,
  STORAGE_KEYS,
  toPlainRecord,
  toTrimmedText,
} from '../../domain/index.js'
import { readJson } from '../../store/disk/key_value.js'
import { currentStoreScope, isRemoteOwnerLinkSession, readStoredStoreAccount, usableStoreId } from './store_scope.js'

export const SHORTEST_PIN = 4

export interface StoreCredentials {
  storeId: string
  pin: string
}

/** What the background login signs in with. */
export function resolveLocalStoreCredentials(): StoreCredentials | undefined {
  if (isRemoteOwnerLinkSession()) return undefined
  const storeId = usableStoreId(readStoredStoreAccount()?.storeId) || usableStoreId(currentStoreScope())
  const pin = readStorePin()
  return storeId && pin ? { storeId, pin } : undefined
}

/** The one place that reads the store's PIN, as it was typed, in order to send it. A digest is never sent. */
function readStorePin(): string | undefined {
  const { cosPin, supervisorPin } = toPlainRecord(readJson(STORAGE_KEYS.SETTINGS))
  const ownerPins = [...storedOwnerPins(), toTrimmedText(cosPin) || toTrimmedText(supervisorPin)]
  return [readStoredStoreAccount()?.pin, ...ownerPins.filter((pin) => pin.length >= SHORTEST_PIN)].find(
    (pin) => pin && !isPinDigest(pin),
  )
}

function storedOwnerPins(): string[] {
  const rows = readJson(STORAGE_KEYS.EMPLOYEES)
  return (Array.isArray(rows) ? rows : [])
    .filter(isPlainObject)
    .filter(({ status }) => toTrimmedText(status).toUpperCase() !== 'INACTIVE')
    .map((row) => normalizeEmployeeRecord(row))
    .filter((employee) => employee.isActive && isOwner(employee))
    .map(({ pin }) => toTrimmedText(pin))
}

import {
  activeOwner,
  DATABASE_RPC,
  isOwner,
  isPinDoubted,
  isRealStoreId,
  matchesAnyPin,
  NEVER_EDITED,
  normalizeEmployeeRecord,
  type PlainRecord,
  resolveCurrentStoreId,
  STORAGE_KEYS,
  toPlainRecord,
  USER_ROLES,
} from '../../domain/index.js'
import { readJson, readStorageItem } from '../../store/disk/key_value.js'
import { isLeftToTill } from '../../store/disk/owner_session.js'
import { pos } from '../../store/state/pos.js'
import { SHORTEST_PIN } from '../connection/local_credentials.js'
import { isOnline } from '../connection/online.js'
import { supabaseClient } from '../connection/rest_client.js'

const OWNER_PERMISSIONS = [
  'MANAGE_INVENTORY',
  'VIEW_FINANCIALS',
  'PROCESS_RETURNS',
  'SYSTEM_SETTINGS',
  'MANAGE_EMPLOYEES',
  'STOCK_OPNAME',
  'LOGISTICS_INBOUND',
  'REPACK_STOCK',
]

/** For embedders, whoever is at the till: only an owner changes an owner. */
export async function autoProvisionCosEmployee(storeName: string, pin = '', phone = ''): Promise<void> {
  const hasOwner = pos.employees.some((employee) => isOwner(employee) && employee.updatedAt !== NEVER_EDITED)
  if (isLeftToTill('Akun Owner') || (hasOwner && !isOwner(pos.currentUser))) return
  await provisionOwner(storeName, pin, phone)
}

/** Gives the owner the PIN that the store has signed in with; a store that has no owner here gets one. */
export async function provisionOwner(storeName: string, givenPin: string, givenPhone: string): Promise<void> {
  const [pin, phone] = [givenPin.trim(), givenPhone.trim()]
  // A device without a store has made itself a placeholder, which knows neither this store's id nor its name.
  if (pin)
    pos.employees = pos.employees.filter(
      ({ updatedAt, storeId }) => updatedAt !== NEVER_EDITED || isRealStoreId(storeId),
    )
  const owner = pos.employees.find(({ role }) => role === USER_ROLES.OWNER)
  if (owner) Object.assign(owner, pin && { pin }, phone && { phone })
  else if (pin) pos.employees.push(newOwner(storeName, pin, phone))
  else return
  await pos.saveEmployees()
}

/** Whether the PIN is the owner's by any copy that the device has, that of the owner page included. */
export function verifyLocalOwnerPinForForceLogout(pin: string): boolean {
  const storeId = resolveCurrentStoreId()
  const owners = pos.employees.filter((employee) => employee.isActive && isOwner(employee))
  const credentials = [
    ...valuesOf(readJson(STORAGE_KEYS.LICENSE), 'pin', 'pinHash', 'pin_hash', 'ownerPinHash'),
    ...valuesOf(pos.settings, 'cosPin', 'ownerPin', 'supervisorPin', 'pinHash', 'ownerPinHash'),
    ...owners.flatMap((owner) => valuesOf(owner, 'pin', 'pinHash', 'pin_hash')),
    isRealStoreId(storeId) ? readStorageItem(STORAGE_KEYS.OWNER_PIN_HASH_PREFIX + storeId) : undefined,
    readStorageItem(STORAGE_KEYS.LEGACY_OWNER_PIN_HASH),
  ]
  return pin.trim().length >= SHORTEST_PIN && matchesAnyPin(pin, credentials)
}

/** As the device knows it; where the owner has changed it elsewhere, as the backend does, if that answers. */
export async function isOwnerPin(pin: string): Promise<boolean> {
  const isKnown = verifyLocalOwnerPinForForceLogout(pin)
  const owner = activeOwner(pos.employees)
  if (!owner || !isPinDoubted(owner) || !isOnline()) return isKnown
  const args = { p_store_id: resolveCurrentStoreId(), p_pin: pin }
  const { data, error } = await supabaseClient.rpc(DATABASE_RPC.VERIFY_STORE_PIN, args)
  return error ? isKnown : toPlainRecord(data).success === true
}

function newOwner(storeName: string, pin: string, phone: string) {
  const owner = { nik: '1000', name: `Kepala Toko (${storeName})`, role: USER_ROLES.OWNER, pin, phone, isActive: true }
  // On a second till it must give way to the real owner, not overwrite them in the backend.
  const updatedAt = NEVER_EDITED
  return normalizeEmployeeRecord({ ...owner, permissions: OWNER_PERMISSIONS, updatedAt }, resolveCurrentStoreId())
}

function valuesOf(record: unknown, ...fields: string[]): unknown[] {
  const plain: PlainRecord = toPlainRecord(record)
  return fields.map((field) => plain[field])
}

import {
  activeOwner,
  type EmployeeRecord,
  isLegacyDummyStoreId,
  isOwner,
  isPlainObject,
  normalizeMemberRecord,
  normalizeStoreId,
  resolveCurrentStoreId,
  STORAGE_KEYS,
  STORE_SENTINELS,
  toFiniteNumber,
  toPlainRecord,
  toTrimmedText,
} from '../../../domain/index.js'
import { lookup } from '../../../globals.js'
import { collections, dirtyFlags, dirtyKeys, type ListField } from '../../disk/collections.js'
import { readJson, readStorageItem } from '../../disk/key_value.js'
import { indexedDbHelper } from '../../disk/object_store.js'
import { endOwnerVisit, isOwnerPage, isVisitGoingOn } from '../../disk/owner_session.js'
import { mirroredRows } from '../../disk/page_lists.js'
import type { ActiveShiftRecord } from '../../disk/session_records.js'
import { readActiveCart } from '../../live/cart_persistence.js'
import { toActiveShift } from '../active_shift.js'
import type { POSStore } from '../pos_state.js'
import { normalizeEmployee, readStoreAccount, syncOwnerPinEverywhere } from '../repairs/pos_heal.js'
import { repairSettings } from '../repairs/settings_repair.js'
import { readMirroredSettings, rewriteMirroredSettings } from '../stored_settings.js'
import { ownRecords } from './own_records.js'

/** Fills the page from the key-value store, so that it can sell before the object store has answered. */
export function loadPosState(pos: POSStore): void {
  loadSettings(pos)
  for (const field of listFields) loadList(pos, field)
  loadDirtyFlags(pos)
  forgetDeletedMembers(pos)
  pos.holdCarts = mirroredRows('holdCarts')
  pos.activeShift = readStoredActiveShift()
  loadCart(pos)
  restoreStaff(pos)
  showProducts(pos)
}

/** For a page that doesn't read the object store: its lists, and what counts as unsent, follow the till's mirrors. */
export function followMirrors(pos: POSStore): void {
  const takeAsStored = (field: ListField) =>
    indexedDbHelper.baselineOf(collections[field].store).startFromMirror(pos[field])
  listFields.forEach(takeAsStored)
  window.addEventListener('storage', ({ key }) => {
    const field = listFields.find((each) => key && collections[each].keys.includes(key))
    if (field) {
      loadList(pos, field)
      takeAsStored(field)
    }
    if (field === 'products') showProducts(pos)
    loadDirtyFlags(pos)
  })
}

/** The lists that both stores keep. A held cart is only in the key-value store. */
export const listFields = Object.keys(collections).filter(
  (field): field is Exclude<ListField, 'holdCarts'> => field !== 'holdCarts',
)

/** A deleted member stays in the list until the backend has heard of it. */
export function forgetDeletedMembers(pos: POSStore): void {
  if (!pos._membersDirty) pos.members = pos.members.filter((member) => member.isActive)
}

/** The owner has the PIN of the store account, and who was signed in still is. */
export function restoreStaff(pos: POSStore): void {
  syncOwnerPinEverywhere(pos, readStoreAccount()?.pin ?? '', false)
  // Who is signed in is stored for every tab, and would outlast the owner page's lock.
  if (isOwnerPage()) return
  pos.saveCurrentUser(findSignedIn(pos) ?? null)
  endVisitUnlessOwner(pos)
}

/** For whenever the till comes back from the owner page, which the browser's back button opens again. */
export function endVisitUnlessOwner({ currentUser }: POSStore): void {
  if (!isOwner(currentUser)) endOwnerVisit()
}

export function showProducts(pos: POSStore): void {
  const inventory = lookup('inventoryStore')
  if (!inventory) return
  // Assigned first, so that setProducts skips normalising these again.
  inventory.products = pos.products
  inventory.setProducts(pos.products)
}

function loadDirtyFlags(pos: POSStore): void {
  for (const flag of dirtyFlags) pos[flag] = readStorageItem(dirtyKeys[flag]) === 'true'
  pos._productsDirty ||= pos.products.some(({ synced }) => synced === false)
}

function loadSettings(pos: POSStore): void {
  const settings = repairSettings(readMirroredSettings(pos), readStoreAccount())
  if (!settings.storeId || isLegacyDummyStoreId(settings.storeId)) {
    settings.storeId = resolveCurrentStoreId('', STORE_SENTINELS.GUEST)
  }
  pos.settings = settings
  rewriteMirroredSettings(pos)
}

function loadList<Field extends ListField>(pos: POSStore, field: Field): void {
  const records = ownRecords(pos, field, mirroredRows(field))
  Object.assign(pos, { [field]: collections[field].merge(records, []) })
}

export function readStoredActiveShift(): ActiveShiftRecord | null {
  return toActiveShift(readJson(STORAGE_KEYS.ACTIVE_SHIFT))
}

/** The cart store has restored its carts by now; the rest stands beside them. */
function loadCart(pos: POSStore): void {
  pos.cart = pos.posStore?.items ?? []
  pos.pendingCart = pos.posStore?.pendingCart ?? null
  const { activeMember, activeDiscount, cashierNik } = readActiveCart()
  if (isPlainObject(activeMember)) pos.activeMember = normalizeMemberRecord(activeMember)
  if (isPlainObject(activeDiscount)) {
    const { type, value, reason } = activeDiscount
    pos.activeDiscount = {
      type: toTrimmedText(type) || 'percent',
      value: toFiniteNumber(value),
      reason: toTrimmedText(reason),
    }
  }
  pos.activeCartCashierNik = toTrimmedText(cashierNik) || null
}

function findSignedIn(pos: POSStore): EmployeeRecord | undefined {
  const stored = toPlainRecord(readJson(STORAGE_KEYS.ACTIVE_EMPLOYEE))
  const nik = toTrimmedText(stored.nik)
  if (nik !== '') {
    // Who was dismissed is still in the list; the stored copy would bring them back with their old rights.
    const user = pos.employees.find((employee) => employee.nik === nik) ?? normalizeEmployee(pos, stored)
    if (user.isActive) return user
  }
  return isOwnerOfStore(pos) ? activeOwner(pos.employees) : undefined
}

/** Whether the owner page was signed in to this device's store in this tab. It opens other stores as well. */
function isOwnerOfStore({ settings }: POSStore): boolean {
  const { OWNER_SESSION, OWNER_SESSION_ROLE, OWNER_SESSION_PREFIX, OWNER_STORE_ID } = STORAGE_KEYS
  const inSession = (key: string) => readStorageItem(key, true)
  const isAdmitted = inSession(OWNER_SESSION) === 'active' && isVisitGoingOn()
  if (!isAdmitted || inSession(OWNER_SESSION_ROLE) !== 'OWNER') return false
  const store = normalizeStoreId(readStorageItem(OWNER_STORE_ID))
  return store === '' || (store === settings.storeId && inSession(OWNER_SESSION_PREFIX + store) === 'active')
}

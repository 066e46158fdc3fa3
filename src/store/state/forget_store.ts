import { lookup } from '../../globals.js'
import { collections, dirtyKeys } from '../disk/collections.js'
import { removeStorageItem } from '../disk/key_value.js'
import { ACTIVE_EMPLOYEE_KEY } from '../disk/session_records.js'
import type { POSStore } from './pos_state.js'

const STORE_KEYS: readonly string[] = [
  ...Object.values(collections).flatMap(({ keys }) => keys),
  ...Object.values(dirtyKeys),
  'drovi_pos_active_cart',
  'drovi_pos_pending_cart',
  'drovi_pos_active_shift',
  'drovi_pos_active_shift_cashier',
  'drovi_pos_locked_cashier_nik',
  ACTIVE_EMPLOYEE_KEY,
  'drovi_pos_last_active_nik',
  'drovipos_store_auth',
]

/** Before another store uses the device: nothing of the former one stays on the page or in the key-value store. */
export function forgetStore(): void {
  const pos = lookup('pos')
  if (pos) emptyState(pos)
  const authStore = lookup('authStore')
  authStore?.logout()
  authStore?.closeShift()
  const posStore = lookup('posStore')
  if (posStore) posStore.pendingCart = null
  posStore?.clearCart()

  // After the services above, which write what they change.
  for (const key of STORE_KEYS) removeStorageItem(key)
  removeStorageItem(ACTIVE_EMPLOYEE_KEY, true)
}

function emptyState(pos: POSStore): void {
  for (const field of Object.keys(collections)) {
    const list: unknown = Reflect.get(pos, field)
    // In place, because other services hold the same list.
    if (Array.isArray(list)) list.length = 0
  }
  for (const flag of Object.keys(dirtyKeys)) Reflect.set(pos, flag, false)
  pos.clearActiveCart()
  pos.pendingCart = null
  pos.activeShift = null
  pos.currentUser = null
}

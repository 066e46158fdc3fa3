import { lookup } from '../globals.js'
import { collections, dirtyKeys } from './collections.js'
import { removeStorageItem } from './key_value.js'

const ACTIVE_EMPLOYEE_KEY = 'drovi_pos_active_employee'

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

/** Before another store uses the device: nothing of the former one is left in the key-value store and in `pos`. */
export function forgetStore(): void {
  for (const key of STORE_KEYS) removeStorageItem(key)
  removeStorageItem(ACTIVE_EMPLOYEE_KEY, true)

  const pos = lookup('pos')
  if (!pos) return
  for (const field of Object.keys(collections)) {
    const list: unknown = Reflect.get(pos, field)
    // In place, because other services hold the same list.
    if (Array.isArray(list)) list.length = 0
  }
  pos.clearActiveCart()
  pos.pendingCart = null
  pos.activeShift = null
  pos.currentUser = null
}

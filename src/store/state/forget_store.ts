import { attempt } from '../../attempt.js'
import { SHOP_KEYS, STORE_SENTINELS } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { dirtyFlags } from '../disk/collections.js'
import { removeKeysOf, removeStorageItem } from '../disk/key_value.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { emptyVault } from '../disk/pin_vault.js'
import { listFields } from './loading/pos_load.js'
import type { POSStore } from './pos_state.js'

/** On a new device, somebody may have signed in to the owner page before it is emptied. */
const { OWNER_VISIT: _, ...KEYS_OF_TILL } = SHOP_KEYS

/**
 * Before another store uses the device: empties the page, the key-value store and the object store in one go.
 * Rejects when records of the former store are left. A list that is still being read would bring them back.
 */
export async function forgetStore(storeId: string = STORE_SENTINELS.GUEST): Promise<void> {
  const pos = lookup('pos')
  if (pos) emptyState(pos)
  const authStore = lookup('authStore')
  authStore?.logout()
  authStore?.closeShift()
  const posStore = lookup('posStore')
  if (posStore) posStore.pendingCart = null
  posStore?.clearCart()

  // After the services above, which write what they change.
  removeKeysOf(KEYS_OF_TILL, storeId)
  removeStorageItem(SHOP_KEYS.ACTIVE_EMPLOYEE, true)

  const idb = lookup('posDB') ?? indexedDbHelper
  const isCleared: boolean = await idb.clearAllStoreScopedData()
  if (!isCleared) throw new Error('Penyimpanan lokal menolak pembersihan data toko.')
  // A vault that can't be opened must not keep the device from its next store.
  await attempt('[PinVault]', emptyVault)
  if (pos) pos.loaded.isComplete = idb.isAvailable
}

function emptyState(pos: POSStore): void {
  // In place, because other services hold the same lists.
  for (const field of [...listFields, 'holdCarts'] as const) pos[field].length = 0
  for (const flag of dirtyFlags) pos[flag] = false
  pos.clearActiveCart()
  pos.pendingCart = null
  pos.activeShift = null
  pos.currentUser = null
}

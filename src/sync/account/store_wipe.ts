import { SHOP_KEYS, STORAGE_KEYS } from '../../domain/index.js'
import { readJson, removeKeysOf, removeStorageItem } from '../../store/disk/key_value.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { clearOwnerDashboardSession } from '../../store/disk/owner_session.js'
import { forgetStore } from '../../store/state/forget_store.js'
import { guestSettings } from '../../store/state/guest_settings.js'
import { pos } from '../../store/state/pos.js'
import { leftStoreNote } from '../../store/state/recover_store.js'
import { repairSettings } from '../../store/state/repairs/settings_repair.js'
import { mirrorSettings } from '../../store/state/stored_settings.js'
import { getEffectiveStoreId } from '../connection/active_endpoint.js'
import { withoutSync } from '../cycle/sync_link.js'

/** What `pos` holds of a store outside its lists. */
const NOTHING_IN_HAND = {
  _kasbonDirty: false,
  _mutationsDirty: false,
  activeCartCashierNik: null,
  currentMember: null,
  license: null,
  storeAuth: null,
  currentTransaction: null,
  lastCompletedTransaction: null,
  currentRetur: null,
  currentKlerk: null,
  currentLpb: null,
  currentCashDrop: null,
} satisfies Partial<typeof pos>

/**
 * Removes all that the device has of its store, but for the account and its token.
 * When the object store refuses, it rejects and nothing has changed.
 */
export async function cleanStoreScopedData(): Promise<void> {
  const storeId = getEffectiveStoreId()
  await pos.loaded.all
  await withoutSync(() => wipe(storeId))
}

async function wipe(storeId: string): Promise<void> {
  if (!(await indexedDbHelper.clearEverything([leftStoreNote(storeId)])))
    throw new Error('Penyimpanan lokal menolak pembersihan data toko.')

  const settings = repairSettings(guestSettings(readJson(STORAGE_KEYS.SETTINGS)), null)
  await forgetStore(storeId)
  Object.assign(pos, NOTHING_IN_HAND, { settings })
  mirrorSettings(pos)
  // A stock baseline that outlived its products would count the other till's sales twice at the next sign-in.
  removeKeysOf(SHOP_KEYS, storeId)
  removeStorageItem(STORAGE_KEYS.OWNER_STORE_NAME_PREFIX + storeId, true)
  clearOwnerDashboardSession()
}

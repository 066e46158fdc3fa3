import { STORAGE_KEYS } from '../../domain/index.js'
import { readJson, removeStorageItem, storageKeys } from '../../store/disk/key_value.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { clearOwnerDashboardSession } from '../../store/disk/owner_session.js'
import { forgetStore } from '../../store/state/forget_store.js'
import { pos } from '../../store/state/pos.js'
import { repairSettings } from '../../store/state/repairs/settings_repair.js'
import { mirrorSettings } from '../../store/state/stored_settings.js'
import { getEffectiveStoreId } from '../connection/active_endpoint.js'
import { forgetSyncState } from '../cycle/sync_link.js'
import { guestSettings } from './guest_settings.js'

/** Beside the lists, the cart and the shift, which `forgetStore` knows. */
const STORE_KEYS = [
  STORAGE_KEYS.LATEST_AUTO_SNAPSHOT,
  STORAGE_KEYS.QUICK_FAV_IDS,
  STORAGE_KEYS.CLEAR_FMCG_DIRTY,
  STORAGE_KEYS.WRONG_OWNER_PINS,
  STORAGE_KEYS.LEGACY_LICENSE,
  STORAGE_KEYS.LEGACY_WASTE,
  STORAGE_KEYS.LEGACY_STORE_ID,
  STORAGE_KEYS.LEGACY_STORE_NAME,
  STORAGE_KEYS.LEGACY_STORE_ADDRESS,
  STORAGE_KEYS.LEGACY_STORE_PHONE,
  STORAGE_KEYS.LEGACY_LOCKED_CASHIER_NAME,
  STORAGE_KEYS.LEGACY_OWNER_STORE_NAME,
  STORAGE_KEYS.LEGACY_OWNER_ADDRESS,
  STORAGE_KEYS.LEGACY_OWNER_PHONE,
  STORAGE_KEYS.LEGACY_OWNER_PIN_HASH,
  STORAGE_KEYS.LEGACY_VERIFIED_OWNER_PIN,
]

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
  forgetSyncState()
  if (!(await indexedDbHelper.clearEverything())) throw new Error('Penyimpanan lokal menolak pembersihan data toko.')

  const settings = repairSettings(guestSettings(readJson(STORAGE_KEYS.SETTINGS)), null)
  await forgetStore()
  Object.assign(pos, NOTHING_IN_HAND, { settings })
  mirrorSettings(pos)
  // Once more, for a cycle that began in the meantime.
  forgetSyncState()
  // A stock baseline that outlived its products would count the other till's sales twice at the next sign-in.
  for (const key of [...STORE_KEYS, ...storageKeys().filter((key) => isKeyOfStore(key, storeId))])
    removeStorageItem(key)
  removeStorageItem(STORAGE_KEYS.OWNER_STORE_NAME_PREFIX + storeId, true)
  clearOwnerDashboardSession()
}

function isKeyOfStore(key: string, storeId: string): boolean {
  return key.startsWith('drovi_pos_') && `${key}_`.includes(`_${storeId}_`)
}

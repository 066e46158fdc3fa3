import { indexedDbHelper } from '../../store/disk/object_store.js'
import { authStore } from '../../store/live/auth_store.js'
import { posStore } from '../../store/live/cart_store.js'
import { pos } from '../../store/state/pos.js'

/** Reads the device anew, as a reload would: while this tab stood aside, another one went on selling. */
export async function catchUpWithDevice(): Promise<void> {
  await pos.loaded.all
  indexedDbHelper.close()
  authStore.restoreState()
  posStore.restoreCartState()
  pos.start()
  await pos.loaded.all
}

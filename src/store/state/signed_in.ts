import { type EmployeeRecord, toPlainRecord } from '../../domain/index.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import type { IndexedDbHelper } from '../disk/object_store.js'
import type { SaveResult } from '../disk/save_result.js'
import type { POSStore } from './pos_state.js'

const SIGNED_IN_KEY = 'signed_in'

/** The key-value store is written up to a minute late, and would sign in again whoever left before a power cut. */
export function copySignedIn(pos: POSStore, user: EmployeeRecord | null): Promise<SaveResult> {
  pos.hasChangedUser = true
  const value = { storeId: pos.settings.storeId, nik: user?.nik ?? null }
  return pos.saveRecords({ settings: [{ key: SIGNED_IN_KEY, value }] })
}

/** Only whoever both stores name is signed in. A device of an older version has no copy, and says nothing by that. */
export async function settleSignedIn(pos: POSStore, idb: IndexedDbHelper): Promise<void> {
  if (pos.hasChangedUser) return
  const { value } = toPlainRecord(await idb.get('settings', SIGNED_IN_KEY))
  const { storeId, nik } = toPlainRecord(value)
  if (!pos.currentUser || storeId !== pos.settings.storeId || nik === pos.currentUser.nik) return
  pos.saveCurrentUser(null)
  refreshScreens('renderEmployeeHeader', 'updateCashierShiftButtonState', 'syncVelMenuPermissions')
  callGlobal('ensurePosLandingView')
}

import { isOwner, isPinDoubted, STORAGE_KEYS, withDoubtedPin } from '../../domain/index.js'
import { readStorageItem } from '../disk/key_value.js'
import { isOwnerPage } from '../disk/owner_session.js'
import { pos } from './pos.js'

/** The backend has refused the store's PIN that this device has. Unless it was never told of it, the owner has another one. */
export async function doubtOwnerPin(): Promise<void> {
  if (isOwnerPage() || readStorageItem(STORAGE_KEYS.STORE_PIN_UNSENT)) return
  const owners = pos.employees.filter((employee) => isOwner(employee) && !isPinDoubted(employee))
  if (owners.length > 0) await pos.saveRecords({ employees: owners.map(withDoubtedPin) }, { markDirty: false })
}

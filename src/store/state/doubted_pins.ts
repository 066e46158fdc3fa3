import { isOwner, isPinDoubted, withDoubtedPin } from '../../domain/index.js'
import { isOwnerPage } from '../disk/owner_session.js'
import { pos } from './pos.js'

/** The backend has refused the store's PIN that this device has, so the owner has another one by now. */
export async function doubtOwnerPin(): Promise<void> {
  if (isOwnerPage()) return
  const owners = pos.employees.filter((employee) => isOwner(employee) && !isPinDoubted(employee))
  if (owners.length > 0) await pos.saveRecords({ employees: owners.map(withDoubtedPin) }, { markDirty: false })
}

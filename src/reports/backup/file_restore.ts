import { resolveCurrentStoreId, STORE_SENTINELS } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { refuse } from '../../shell/page_elements.js'
import { hasRight } from '../../shell/rights.js'
import { posStore } from '../../store/live/cart_store.js'
import { lostRecordsNote } from '../../store/state/lost_records.js'
import { markDirty } from '../../store/state/mark_dirty.js'
import { pos } from '../../store/state/pos.js'
import { signedInAccount } from '../../sync/account/account_record.js'
import { restoredDocumentsNote } from '../../sync/push/restored_documents.js'
import { takeCatalogTurn } from '../../sync/stock/catalog_turn.js'
import { hasOwnerRight } from '../settings/owner_right.js'
import { hasWholeHistory } from '../whole_history.js'
import { type BackupPayload, isBackupPayload } from './backup_file.js'
import { FileRecords } from './file_records.js'
import { mergeFull, mergeSmart } from './restore_rules.js'
import { type Restore, writeRestore } from './restore_write.js'

export const NO_BACKUP = 'Format file JSON cadangan tidak valid!'

/** No supervisor can stand in for it. `what` names the source in the refusal. */
export function mayRestore(what = 'database'): boolean {
  const isAllowed = hasOwnerRight()
  if (!isAllowed) refuse(`Akses ditolak: pemulihan ${what} memerlukan otorisasi Owner.`)
  return isAllowed
}

/** Whether the backup is now the store's state. If not, nothing has changed and the user has been told why. */
export async function applySmartRestore(payload: unknown, mode = 'smart'): Promise<boolean> {
  if (!payload || !mayRestore() || !(await hasWholeHistory())) return false
  if (!isBackupPayload(payload)) return failed(NO_BACKUP)
  const saved = await takeCatalogTurn(() => writeRestore(() => planRestore(payload, mode)))
  if (!saved.success) return failed(saved.error)

  markDirty(pos, '_settingsDirty', '_membersDirty', '_employeesDirty')
  if (mode === 'full') markDirty(pos, '_productsDirty')
  // The cart's rows have the former prices, and may be of products that are gone.
  posStore.clearCart()
  callGlobal('detachMemberFromCart')
  callGlobal('triggerBackgroundSync', 1500)
  return true
}

function planRestore(payload: BackupPayload, mode: string): Restore {
  const storeId =
    signedInAccount()?.storeId ??
    resolveCurrentStoreId(payload.settings.storeId || payload.storeId, STORE_SENTINELS.GUEST)
  const merge = mode === 'full' ? mergeFull : mergeSmart
  // Another store's sales keep their ids, whose rows are that store's: they would be refused for ever.
  const entries = new FileRecords(payload, storeId).isOfOtherStore ? [] : [restoredDocumentsNote(storeId)]
  if (mode === 'full') entries.push(lostRecordsNote())
  const { lists, settings } = merge(pos, payload, storeId)
  // A file may name another owner.
  const staff = hasRight('MANAGE_OWNER') ? {} : { employees: pos.employees }
  return { lists: { ...lists, ...staff }, settings, entries, storeId, replacesStock: mode === 'full' }
}

function failed(reason: string): false {
  refuse(`Gagal memulihkan data: ${reason}`)
  return false
}

import { isRealStoreId } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { byId, setDisabled, whileBusy } from '../../shell/page_elements.js'
import type { SaveResult } from '../../store/disk/save_result.js'
import type { Refusal } from '../../store/disk/write_records.js'
import { pos } from '../../store/state/pos.js'
import { type Replacement, replaceLists } from '../../store/state/replace_lists.js'
import { redrawForStore } from '../../sync/account/store_screens.js'
import { SyncLink } from '../../sync/cycle/sync_link.js'
import { type RestoredBaseline, readAgreement, restoredBaseline } from '../../sync/stock/agreement.js'
import { initBackupModal } from './backup_dialog.js'

export interface Restore extends Replacement {
  /** The store whose restored counts are no movements to send, but what it has agreed on with the backend. */
  baselineOf?: string | undefined
}

/** Stores what a restore has worked out, all or nothing, and redraws. To be called within a turn of the catalogue. */
export async function writeRestore(plan: (rowIds: Map<string, string>) => Restore | Refusal): Promise<SaveResult> {
  const link = SyncLink.open()
  const rowIds = link ? (await readAgreement(link)).rowIds : new Map<string, string>()
  let baseline: RestoredBaseline | undefined
  const saved = await replaceLists(pos, () => {
    const restore = plan(rowIds)
    if ('error' in restore) return restore
    const { baselineOf = '', lists } = restore
    if (isRealStoreId(baselineOf) && lists.products) baseline = restoredBaseline(baselineOf, lists.products, rowIds)
    return { ...restore, entries: baseline ? [baseline.entry] : [] }
  })
  if (!saved.success) return saved

  baseline?.adopt()
  const user = pos.employees.find(({ nik }) => nik === pos.currentUser?.nik)
  if (user?.isActive) pos.saveCurrentUser({ ...user, shift: pos.currentUser?.shift || user.shift })
  redrawForStore()
  refreshScreens('renderVelStaffList', 'syncVelMenuPermissions', 'renderReports')
  initBackupModal()
  return saved
}

/** A restore can't be called off half way: while it runs, its dialog neither closes nor starts another. */
export function whileRestoring(
  ids: { dialog: string; run: string; cancel: string },
  text: string,
  work: () => Promise<void>,
): Promise<void> {
  const lock = (isLocked: boolean) => {
    byId(ids.dialog).dataset.locked = String(isLocked)
    setDisabled(ids.cancel, isLocked)
  }
  return whileBusy(ids.run, text, () => {
    lock(true)
    return work().finally(() => lock(false))
  })
}

import { isRealStoreId, type ProductRecord } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { byId, setDisabled, whileBusy } from '../../shell/page_elements.js'
import type { SaveResult } from '../../store/disk/save_result.js'
import type { Refusal } from '../../store/disk/writing/write_records.js'
import { pos } from '../../store/state/pos.js'
import { type Replacement, replaceLists } from '../../store/state/replace_lists.js'
import { redrawForStore } from '../../sync/account/store_screens.js'
import { SyncLink } from '../../sync/cycle/sync_link.js'
import {
  type Agreement,
  agreementOn,
  firstAgreement,
  type RestoredAgreement,
  readAgreement,
  restoredAgreement,
} from '../../sync/stock/agreement.js'
import { deltaOf } from '../../sync/stock/stock_deltas.js'
import { initBackupModal } from './backup_dialog.js'

export interface Restore extends Replacement {
  storeId: string
  /** Whether the counts are the restored ones. They are no movements to send, but count as agreed with the backend. */
  replacesStock: boolean
}

/** Stores what a restore has worked out, all or nothing, and redraws. To be called within a turn of the catalogue. */
export async function writeRestore(plan: (rowIds: Map<string, string>) => Restore | Refusal): Promise<SaveResult> {
  const link = SyncLink.open()
  const before = link ? await readAgreement(link) : firstAgreement()
  const { rowIds } = before
  let agreement: RestoredAgreement | undefined
  const saved = await replaceLists(pos, () => {
    const restore = plan(rowIds)
    if ('error' in restore) return restore
    const { storeId, replacesStock, lists, entries = [] } = restore
    if (!isRealStoreId(storeId) || !lists.products) return restore
    const agreed = replacesStock ? { ...agreementOn(withoutUnsentStock(lists.products, before)), rowIds } : before
    agreement = restoredAgreement(storeId, agreed)
    return { ...restore, entries: [...entries, agreement.entry] }
  })
  if (!saved.success) return saved

  agreement?.adopt()
  const user = pos.employees.find(({ nik }) => nik === pos.currentUser?.nik)
  if (user?.isActive) pos.saveCurrentUser({ ...user, shift: pos.currentUser?.shift || user.shift })
  redrawForStore()
  refreshScreens('renderVelStaffList', 'syncVelMenuPermissions', 'renderReports')
  initBackupModal()
  return saved
}

/** The counts of a file are no movements, but what this till has moved itself has still to be sent. */
function withoutUnsentStock(restored: readonly ProductRecord[], before: Agreement) {
  const unsent = new Map(pos.products.map((product) => [product.id, deltaOf(product, before)]))
  return restored.map(({ id, stock }) => ({ id, stock: stock - (unsent.get(id) ?? 0) }))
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

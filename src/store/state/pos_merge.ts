/*
 * Brings the lists that a page loaded from its mirrors together with the full records in the
 * object store, while the page is already being used. Products go first and under the stock turn,
 * the other lists follow side by side, and then repairs run over the merged result in one batch
 * before the screens are drawn again. A failure leaves the page working with what it has. The
 * baseline adopted for a merged list tells later saves which stored records the page knew, and so
 * which ones they may delete.
 */
import { isRealStoreId, STORAGE_KEYS } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { collections, type ListField, type ListRecord, type PosLists } from '../disk/collections.js'
import { readPortions } from '../disk/database.js'
import { readStorageItem, removeStorageItem } from '../disk/key_value.js'
import { ListBaseline } from '../disk/list_baseline.js'
import type { IndexedDbHelper } from '../disk/object_store.js'
import { writeMirror } from '../disk/page_lists.js'
import { takeStockTurn } from '../disk/stock_turn.js'
import { dropFinishedWork } from './finished_work.js'
import { ownRecords } from './own_records.js'
import { sanitizeTransactions } from './pos_heal.js'
import { forgetDeletedMembers, listFields, restoreStaff, showProducts } from './pos_load.js'
import type { POSStore } from './pos_state.js'
import { repairIdsAndReceipts } from './receipt_repair.js'

const screens = [
  'populateLoginEmployeeDropdown',
  'renderPosCart',
  'renderInventoryTable',
  'renderTouchGrid',
  'renderVelProductsModal',
  'renderVelLpbHistory',
] as const

/** Adds what only the object store has to the lists of the page, which is in use by then. */
export async function mergeObjectStore(pos: POSStore): Promise<void> {
  const idb = pos._getPosDB()
  if (!idb) return
  // Both snapshots are taken before the first `await`, since the user may sell or close a shift
  // during the waits below.
  const loadedProducts = new ListBaseline('products', pos.products)
  const loadedClosings = new Set(pos.klerkHistory.map(({ id }) => id))
  try {
    await lookup('AppBootstrapService')?.waitForCleanSlate()
    await idb.init()
    if (idb.isAvailable) await mergeLists(pos, idb, loadedProducts)
  } catch (error) {
    console.warn('[POSStore] Database lokal gagal dimulai, fallback to storage:', error)
  }
  // From here on a save also deletes what the page has removed.
  pos._idbHydrated = true
  dropFinishedWork(pos, loadedClosings)
  pos.batch(() => {
    restoreStaff(pos)
    forgetDeletedMembers(pos)
    sanitizeTransactions(pos)
    repairIdsAndReceipts(pos)
  })
  refreshScreens()
}

async function mergeLists(pos: POSStore, idb: IndexedDbHelper, loadedProducts: ListBaseline): Promise<void> {
  // The till waits for these, and a sale for them.
  await takeStockTurn(() => mergeList(pos, idb, 'products', loadedProducts))
  if (!servesStore(pos)) {
    // They stay in the object store.
    pos.products = []
    removeStorageItem('drovi_pos_products')
  }
  showProducts(pos)
  // `mergeList` catches a failed read itself, so one broken store doesn't keep the others from
  // being merged.
  await Promise.all(listFields.filter((field) => field !== 'products').map((field) => mergeList(pos, idb, field)))
  await idb.put('settings', { key: 'store_config', value: pos.settings })
}

/** With a baseline of the loaded list, what the page has changed in it since goes over the stored records. */
async function mergeList<Field extends ListField>(
  pos: POSStore,
  idb: IndexedDbHelper,
  field: Field,
  loaded?: ListBaseline,
): Promise<void> {
  const lists: PosLists = pos
  const { store, cap, merge } = collections[field]
  // Without the store the list stays as the mirror gave it.
  if (!idb.db || !idb.hasStores(store)) return
  try {
    const baseline = new ListBaseline(store)
    const stored: ListRecord<Field>[] = []
    for await (const rows of readPortions(idb.db, store)) {
      // Records that aren't the page's own stay out of the baseline too, so a later save doesn't
      // take them for removed.
      const records = ownRecords(pos, field, rows)
      baseline.remember(records)
      stored.push(...records)
    }
    // Read after the loop, so that edits made while the portions came in are part of the merge.
    const page = lists[field]
    const isMirrorCurrent = page.every((record) => baseline.has(record))
    // For products, a stock loaded as 9 and now 8 turns a stored 12 into 11, while an untouched
    // stock takes the stored value.
    const list = merge(page, loaded ? loaded.carryChanges(page, stored) : stored)
    if (list.length > stored.length) void idb.putMany(store, baseline.takeMissing(list))
    // While no store is signed in, only staff and attendance are taken up. Leaving here also skips
    // the baseline, so saving another list can't delete what was hidden.
    if (!servesStore(pos) && field !== 'employees' && field !== 'attendance') return

    Object.assign(pos, { [field]: list })
    idb.adoptBaseline(store, baseline)
    // A capped mirror is full at its cap: with a cap of 120, 120 loaded records suffice for 1200
    // merged ones. Without a cap it must hold as many as the merged list.
    const isMirrorFull = page.length >= Math.min(list.length, cap || list.length)
    if (!isMirrorFull || !isMirrorCurrent) writeMirror(field, list)
  } catch (error) {
    console.warn(`[AutoMigrate] Gagal sinkronisasi ${store}:`, error)
  }
}

function servesStore({ settings }: POSStore): boolean {
  return readStorageItem(STORAGE_KEYS.LICENSE) !== undefined && isRealStoreId(settings.storeId)
}

function refreshScreens(): void {
  for (const name of screens) {
    // Caught one by one, so that a screen that fails doesn't keep the next ones from being drawn.
    try {
      callGlobal(name)
    } catch (error) {
      console.warn(`[POSStore] ${name}:`, error)
    }
  }
}

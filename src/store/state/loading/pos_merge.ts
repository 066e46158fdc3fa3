import { STORAGE_KEYS } from '../../../domain/index.js'
import { lookup, refreshScreens } from '../../../globals.js'
import { unpackBundles } from '../../disk/bundles.js'
import { removeStorageItem, writeStorageItem } from '../../disk/key_value.js'
import type { IndexedDbHelper } from '../../disk/object_store.js'
import { takeStockTurn } from '../../disk/writing/stock_turn.js'
import { noteLostRecords } from '../lost_records.js'
import type { POSStore } from '../pos_state.js'
import { followObjectStore } from '../recover_store.js'
import { refillWhenCleared } from '../refill_device.js'
import {
  dropSoldCart,
  markChangedMembers,
  markEditedStaff,
  markMembersUnsent,
  markRestoredUnsent,
  settleOpenShift,
} from '../repairs/finished_work.js'
import { sanitizeTransactions } from '../repairs/pos_heal.js'
import { repairIdsAndReceipts } from '../repairs/receipt_repair.js'
import { missedReplacement } from '../replace_lists.js'
import { settleSignedIn } from '../signed_in.js'
import { mergeStoredSettings } from '../stored_settings.js'
import { ListMerge, servesStore } from './list_merge.js'
import { forgetDeletedMembers, listFields, restoreStaff, showProducts } from './pos_load.js'
import { type Stage, StartStages } from './start_stages.js'

const SCREENS = [
  'populateLoginEmployeeDropdown',
  'renderPosCart',
  'renderInventoryTable',
  'renderTouchGrid',
  'renderVelProductsModal',
  'renderVelLpbHistory',
] as const

/** The lists that have a stage of their own, or come before the other documents. */
const STAGED_LISTS: readonly string[] = ['products', 'klerkHistory', 'transactions', 'mutations']

/** Adds what only the object store has to the lists of the page, which is in use by then: the most urgent first. */
export async function mergeObjectStore(pos: POSStore, inStockTurn = takeStockTurn): Promise<void> {
  if (pos.loaded.has('products')) pos.loaded = new StartStages()
  const stages = pos.loaded
  const idb = pos._getPosDB()
  if (!idb) return stages.end('all')
  const lists = new ListMerge(pos, idb)
  const mirroredStaff = pos.employees
  let hasFailed = false
  const stage = async (name: Stage, work: () => Promise<void>) => {
    try {
      await work()
    } catch (error) {
      hasFailed = true
      console.warn(`[POSStore] Tahap ${name} gagal:`, error)
    }
    stages.end(name)
  }

  const isOpen = await openObjectStore(idb)
  // No stage ends: the page must not join one store's mirrors with another's records.
  if (isOpen && (await isBeingReloaded(pos))) return
  let missed: string | undefined
  await stage('products', async () => {
    if (!isOpen) return
    await settleSignedIn(pos, idb)
    if (idb.isNew && servesStore(pos)) await noteLostRecords(pos)
    await mergeStoredSettings(pos, idb)
    missed = await missedReplacement(idb)
    lists.areMirrorsOutdated = missed !== undefined
    if (missed) markRestoredUnsent(pos)
    await inStockTurn(() => lists.merge('products'))
    if (!servesStore(pos)) hideProducts(pos)
    showProducts(pos)
  })
  await stage('documents', async () => {
    if (isOpen) {
      await settleOpenShift(pos, idb)
      await lists.merge('klerkHistory')
      await Promise.all(listFields.filter((field) => !STAGED_LISTS.includes(field)).map((field) => lists.merge(field)))
    }
    restoreStaff(pos)
    markChangedMembers(pos)
    if (servesStore(pos)) markEditedStaff(pos, mirroredStaff)
    forgetDeletedMembers(pos)
  })
  await stage('sales', async () => {
    if (isOpen) await lists.merge('transactions', dropSoldCart, markMembersUnsent)
    // Not before the merge: an old mirror shows sales as open that the object store knows as closed.
    sanitizeTransactions(pos)
  })
  await stage('all', async () => {
    if (isOpen) await lists.merge('mutations')
    pos._idbHydrated = true
    void pos.batch(() => void repairIdsAndReceipts(pos))
    stages.isComplete = lists.areAllRead && !hasFailed
    if (missed && stages.isComplete) writeStorageItem(STORAGE_KEYS.LISTS_REPLACED_AT, missed)
    if (stages.isComplete) refillWhenCleared(pos, idb)
    else idb.onceReopened(() => void mergeAgain(pos))
  })
  refreshScreens(...SCREENS)
  if (idb.db) void unpackBundles(idb.db)
}

/** Reads what the start couldn't. The write that found the database open again may have a turn, and goes first. */
function mergeAgain(pos: POSStore): Promise<void> {
  return takeStockTurn(async () => {
    void mergeObjectStore(pos, (work) => work())
    await pos.loaded.products
  })
}

async function openObjectStore(idb: IndexedDbHelper): Promise<boolean> {
  try {
    await lookup('AppBootstrapService')?.waitForCleanSlate()
    await idb.init()
    return idb.isAvailable
  } catch (error) {
    console.warn('[POSStore] Database lokal gagal dimulai, fallback to storage:', error)
    return false
  }
}

async function isBeingReloaded(pos: POSStore): Promise<boolean> {
  try {
    return await followObjectStore(pos)
  } catch (error) {
    console.warn('[POSStore] Toko terakhir tidak terbaca:', error)
    return false
  }
}

/** While no store is signed in, the products stay in the object store only. */
function hideProducts(pos: POSStore): void {
  pos.products = []
  removeStorageItem(STORAGE_KEYS.PRODUCTS)
}

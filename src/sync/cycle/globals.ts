/*
 * Gathers the sync's functions, two classes and shared objects under one plain object. Most
 * entries are the imported thing itself, so whoever reads `syncStore` or `STOCK_RECON` here sees
 * the same state as the modules do; the rest are thin arrows that settle how a call is made.
 */
import { hasLocalStockDelta, hasPendingSyncChanges } from '../pending/pending_changes.js'
import { getPendingSyncDetails } from '../pending/pending_details.js'
import { pullStoreCatalogAndLpbFromCloud } from '../pull/catalog_pull.js'
import { hearOfDrawer, hearOtherTills } from '../pull/other_tills.js'
import { pullOtherTerminalTransactions } from '../pull/sales_pull.js'
import {
  syncProductsStockToCloud,
  syncRepackLogToCloud,
  syncSingleLpbToCloud,
  syncStockMutationToCloud,
} from '../push/single_pushes.js'
import { setStockBaselineAfterRestore } from '../stock/agreement.js'
import { reconcileStockWithCloud, STOCK_RECON } from '../stock/reconcile.js'
import { syncToSupabase, triggerBackgroundSync } from './sync_cycle.js'
import { type RepositorySyncResult, SyncRepository, syncRepository } from './sync_repository.js'
import { SyncStore, syncStore, updateCloudStatus } from './sync_store.js'
import { startAutoSyncTimer } from './triggers.js'

type Synced = Promise<RepositorySyncResult>

/** What starts a sync or tells of one. Each page publishes it with its own start: a till must ask for its lock first. */
export const cycleGlobals = {
  syncToSupabase,
  startAutoSyncTimer,
  triggerBackgroundSync,
  // Called through the repository, so its `this` holds even when a page calls the bare global;
  // arguments such as a click event are dropped.
  triggerManualSync: (): Synced => syncRepository.triggerManualSync(),
  // The argument is accepted and ignored: the repository gets MORNING_SYNC whatever the caller
  // passes.
  triggerSmartMorningSync: (_reason?: string): Synced => syncRepository.sync({ reason: 'MORNING_SYNC' }),
  triggerKlerkEodSync: (): Synced => syncRepository.sync({ reason: 'KLERK_EOD' }),
  updateCloudStatus,
  SyncRepository,
  syncRepository,
  SyncStore,
  syncStore,

  hasPendingSyncChanges: (): boolean => hasPendingSyncChanges(),
  // The cycle passes a store id to this function, so the arrow keeps a caller's stray argument
  // from being taken for one.
  hasLocalStockDelta: (): boolean => hasLocalStockDelta(),
  getPendingSyncDetails,

  STOCK_RECON,
  reconcileStockWithCloud,
  setStockBaselineAfterRestore,
  hearOfDrawer,
  hearOtherTills,
  pullOtherTerminalTransactions,
  pullStoreCatalogAndLpbFromCloud,

  syncProductsStockToCloud,
  syncSingleLpbToCloud,
  syncStockMutationToCloud,
  syncRepackLogToCloud,
}

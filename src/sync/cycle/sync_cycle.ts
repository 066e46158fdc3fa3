import { attempt } from '../../attempt.js'
import { lookup } from '../../globals.js'
import { isLeftToTill } from '../../store/disk/owner_session.js'
import { pos } from '../../store/state/pos.js'
import { connectionManager } from '../connection/connection_manager.js'
import { isOnline } from '../connection/online.js'
import { hasPendingSyncChanges } from '../pending/pending_changes.js'
import { isSweepOwed } from '../push/catalog_sweep.js'
import {
  reportCompletion,
  reportException,
  reportStepErrors,
  type SyncResult,
  tellOfWrongClock,
} from './cycle_outcome.js'
import { type Cycle, runSteps, sendNews } from './cycle_steps.js'
import { SyncLink } from './sync_link.js'
import { AUTO_SYNC_SECONDS, type SyncOptions, type SyncRequest, syncState } from './sync_state.js'
import { updateCloudStatus } from './sync_store.js'

export type { SyncResult }

const WATCHDOG_MS = 15_000
const RERUN_DELAY_MS = 50
/** Between the cycles that work a backlog off, the till has the page to itself. */
const BACKLOG_PAUSE_MS = 300

/** One cycle: brings this device and the backend into step. One that isn't silent sends and pulls everything. */
export async function syncToSupabase(silent = true, fullSync = false, options: SyncOptions = {}): Promise<SyncResult> {
  const request = { silent, isFullSync: fullSync || !silent, options }
  // The tab that is the till does the sync.
  if (isLeftToTill('Sync') || lookup('sessionGuard')?.isSteppedDown)
    return { success: false, reason: 'ALREADY_SYNCING' }
  if (isCycleRunning()) {
    syncState.queuedSyncRequest = folded(syncState.queuedSyncRequest, request)
    return { success: false, reason: 'ALREADY_SYNCING' }
  }
  const link = SyncLink.open()
  if (!link) {
    updateCloudStatus('offline', 'Mode Lokal (Belum Terdaftar)')
    return { success: true, mode: 'UNREGISTERED_LOCAL' }
  }
  const isFullUpload = !silent || options.forceFullUpload === true
  const isPulling = request.isFullSync || Boolean(options.forcePull || options.pullUpdates)
  if (!isPulling && !isFullUpload && !hasPendingSyncChanges(link.storeId) && !isSweepOwed()) {
    restartCountdown()
    return { success: true, mode: 'IDLE_ZERO_QUERY' }
  }

  const isRoutine = options.reason === 'MORNING_SYNC'
  const cycle: Cycle = { link, isFullUpload, isPulling, isRoutine, sent: {}, hasBacklog: false }
  const isAnnounced = !silent && (options.showToast === true || options.reason === 'HEADER_MANUAL_SYNC')
  Object.assign(syncState, { syncInFlight: true, syncStartedAt: Date.now() })
  try {
    return await run(cycle, isAnnounced)
  } catch (error) {
    return reportException(error, isAnnounced)
  } finally {
    release(cycle)
  }
}

/** One silent cycle, this long after the last call; beside one that is under way, only the news go. */
export function triggerBackgroundSync(delayMs = 1_500): void {
  if (isLeftToTill('Sync')) return
  clearTimeout(syncState.backgroundSyncTimer)
  syncState.backgroundSyncTimer = setTimeout(() => syncIfFree(), delayMs)
}

export function syncIfFree(options: SyncOptions = {}): void {
  if (!isOnline()) return
  if (syncState.syncInFlight) void attempt('[Sync] Gagal mengirim:', sendBesideCycle)
  else void syncToSupabase(true, false, options)
}

/** A full sync takes minutes on a slow line, and today's sales don't wait for its end. */
async function sendBesideCycle(): Promise<void> {
  const link = SyncLink.open()
  if (link) await sendNews({ link, isFullUpload: false, isPulling: false, sent: {}, hasBacklog: false })
}

async function run(cycle: Cycle, isAnnounced: boolean): Promise<SyncResult> {
  const { link } = cycle
  if (isOnline()) await Promise.all([connectionManager.resolveActiveEndpoint(cycle.isFullUpload), pos.loaded.all])
  if (!isOnline()) {
    updateCloudStatus('offline', 'Internet Putus')
    return { success: false, reason: 'NETWORK_OFFLINE' }
  }
  clearTimeout(syncState.backgroundSyncTimer)
  updateCloudStatus('syncing')
  const beganOnMirror = link.isMirror
  await runSteps(cycle)
  tellOfWrongClock()
  if (link.errors.length > 0) return reportStepErrors(cycle, isAnnounced)
  return reportCompletion(cycle, beganOnMirror || link.isMirror, isAnnounced)
}

/** A cycle that hangs doesn't keep the lock. It may still end: what it does then is safe to do twice. */
function isCycleRunning(): boolean {
  if (!syncState.syncInFlight) return false
  if (Date.now() - syncState.syncStartedAt <= WATCHDOG_MS) return true
  console.warn('[Sync] Watchdog: lock isSyncing kadaluarsa (>15s), membuka lock otomatis.')
  Object.assign(syncState, { syncInFlight: false, syncStartedAt: 0 })
  return false
}

function folded(queued: SyncRequest | undefined, request: SyncRequest): SyncRequest {
  if (!queued) return request
  return {
    silent: queued.silent && request.silent,
    isFullSync: queued.isFullSync || request.isFullSync,
    options: { ...queued.options, ...request.options },
  }
}

function release({ hasBacklog }: Cycle): void {
  const queued = syncState.queuedSyncRequest
  Object.assign(syncState, { syncInFlight: false, syncStartedAt: 0, queuedSyncRequest: undefined })
  restartCountdown()
  if (queued) setTimeout(() => syncToSupabase(queued.silent, queued.isFullSync, queued.options), RERUN_DELAY_MS)
  else if (hasBacklog) triggerBackgroundSync(BACKLOG_PAUSE_MS)
}

function restartCountdown(): void {
  syncState.syncCountdownSeconds = AUTO_SYNC_SECONDS
  if (syncState.cloudIndicatorStatus === 'online') updateCloudStatus('online')
}

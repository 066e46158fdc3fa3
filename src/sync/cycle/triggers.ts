import { isLeftToTill } from '../../store/disk/owner_session.js'
import { connectionManager } from '../connection/connection_manager.js'
import { isOnline } from '../connection/online.js'
import { storeAuthService } from '../connection/store_auth.js'
import { hasPendingSyncChanges } from '../pending/pending_changes.js'
import { syncIfFree, syncToSupabase } from './sync_cycle.js'
import { AUTO_SYNC_SECONDS, syncState } from './sync_state.js'
import { showCountdown, updateCloudStatus } from './sync_store.js'

/** Every so many due points, about ten minutes, the till pulls even when it has nothing to send. */
const DUE_POINTS_A_PULL = 20
const RECONNECT_DELAY_MS = 1_200
const RESUME_DELAY_MS = 800
const RESUME_PAUSE_MS = 180_000

let autoSyncInterval: ReturnType<typeof setInterval> | undefined
let autoSyncRunCount = 0
let lastVisibilityPullAt = 0

/** Starts the countdown anew. The interval counts for its first round only. */
export function startAutoSyncTimer(intervalMs = AUTO_SYNC_SECONDS * 1_000): void {
  if (isLeftToTill('Auto-sync')) return
  clearInterval(autoSyncInterval)
  syncState.syncCountdownSeconds = Math.max(5, Math.round(intervalMs / 1_000))
  // A listener that is added again stays one listener.
  window.addEventListener('online', pullAfterReconnect)
  document.addEventListener('visibilitychange', pullAfterResume)
  autoSyncInterval = setInterval(tick, 1_000)
}

export function stopAutoSync(): void {
  clearInterval(autoSyncInterval)
  clearTimeout(syncState.backgroundSyncTimer)
}

function tick(): void {
  if (syncState.syncInFlight) {
    updateCloudStatus('syncing')
  } else if (!isOnline()) {
    if (syncState.cloudIndicatorStatus !== 'offline') updateCloudStatus('offline', 'Koneksi Offline')
  } else if (--syncState.syncCountdownSeconds <= 0) {
    void reachDuePoint()
  } else if (syncState.cloudIndicatorStatus === 'online') showCountdown()
}

async function reachDuePoint(): Promise<void> {
  syncState.syncCountdownSeconds = AUTO_SYNC_SECONDS
  const isPeriodic = ++autoSyncRunCount % DUE_POINTS_A_PULL === 0
  if (!isPeriodic && !hasPendingSyncChanges()) {
    if (syncState.cloudIndicatorStatus !== 'online') updateCloudStatus('online')
    return
  }
  updateCloudStatus('syncing')
  await syncToSupabase(true, false, {
    pullUpdates: isPeriodic,
    reason: isPeriodic ? 'PERIODIC_RECONCILE' : 'AUTO_DELTA',
  })
  if (syncState.cloudIndicatorStatus !== 'offline') updateCloudStatus('online')
}

function pullAfterReconnect(): void {
  // What has failed for want of a line says nothing about the primary, nor about the store's PIN.
  connectionManager.lastHealthCheck = 0
  storeAuthService.silentFailAt = 0
  syncState.syncCountdownSeconds = 2
  setTimeout(() => syncIfFree({ pullUpdates: true, reason: 'NETWORK_RECONNECT' }), RECONNECT_DELAY_MS)
}

function pullAfterResume(): void {
  if (document.visibilityState !== 'visible' || !isOnline() || syncState.syncInFlight) return
  if (Date.now() - lastVisibilityPullAt <= RESUME_PAUSE_MS) return
  lastVisibilityPullAt = Date.now()
  setTimeout(() => syncIfFree({ pullUpdates: true, reason: 'VISIBILITY_RESUME' }), RESUME_DELAY_MS)
}

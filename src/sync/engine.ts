/*
 * Bundles the parts of the sync in one shared object, starts them on the till in a fixed order,
 * and turns the outcome of a sync into a report. The start waits until the device has been emptied
 * where needed and its database is open, and only then come the shortcuts, the timer and the login
 * check. Background and manual syncs both run through reportOf, which times a success and hands
 * every other answer to mapSyncFailureResult. A sync that rejects thus ends as an ERROR report,
 * not as a rejection for the caller.
 */
import { toFiniteNumber, toPlainRecord } from '../domain/index.js'
import { lookup } from '../globals.js'
import { AppBootstrapService } from '../shell/bootstrap.js'
import { nativeDeviceService } from '../shell/device/device.js'
import { navigationRouterService } from '../shell/frame/navigation.js'
import { indexedDbHelper } from '../store/disk/object_store.js'
import { checkStoreLoginOnStartup, storeAccountService } from './account/store_account.js'
import { activeKey, activeUrl, getActiveSupabaseClient, getEffectiveStoreId } from './connection/active_endpoint.js'
import { supabaseClient } from './connection/rest_client.js'
import { syncRepository } from './cycle/sync_repository.js'
import { syncStore } from './cycle/sync_store.js'
import { sessionGuardService } from './guard/session_guard.js'
import { hasPendingSyncChanges } from './pending/pending_changes.js'
import { getErrorMessage } from './rows/backend_errors.js'

const AUTO_SYNC_MS = 30_000

/**
 * The status tells the three cases apart for the type checker: syncedCount can be read only after
 * a check for SUCCESS, and pendingCount only after one for OFFLINE.
 */
export type EngineSyncReport = { timestamp: number } & (
  | { status: 'SUCCESS'; success: true; syncedCount: number; durationMs: number }
  | { status: 'OFFLINE'; success: false; pendingCount: number; message: string }
  | { status: 'ERROR'; success: false; errorMessage: string }
)

/** The parts of the sync in one object, and the order in which the till starts them. */
export class OfflineSyncEngine {
  readonly indexedDbHelper = indexedDbHelper
  readonly syncRepository = syncRepository
  readonly syncStore = syncStore
  readonly supabaseClient = supabaseClient
  readonly storeAccountService = storeAccountService
  readonly sessionGuardService = sessionGuardService
  readonly nativeDeviceService = nativeDeviceService
  readonly navigationRouterService = navigationRouterService

  readonly cleanSupabaseUrl = activeUrl
  readonly cleanSupabaseKey = activeKey
  readonly getEffectiveStoreId = getEffectiveStoreId
  readonly getOrCreateStoreId = getEffectiveStoreId
  readonly getActiveSupabaseClient = getActiveSupabaseClient
  readonly hasPendingSyncChanges = hasPendingSyncChanges
  readonly mapSyncFailureResult = mapSyncFailureResult
  readonly triggerBackgroundSync = triggerBackgroundSync
  readonly triggerManualSync = triggerManualSync
  readonly switchTab = navigationRouterService.switchTab
  readonly setupKeyboardShortcuts = setupKeyboardShortcuts
  readonly checkStoreLoginOnStartup = checkStoreLoginOnStartup
  readonly initEngine = initEngine

  /**
   * Returns the constant made below the class, so each caller shares one engine. It can't be
   * called before this module has finished loading.
   */
  static getInstance(): OfflineSyncEngine {
    return offlineSyncEngine
  }

  /**
   * The widget is looked up at each call, and where there is none, nothing happens. None of these
   * four methods uses this, so they also work when taken off the object, as the globals do.
   */
  openStoreLoginModal(): void {
    lookup('storeAccountModalWidget')?.openStoreLoginModal()
  }

  closeStoreLoginModal(): void {
    lookup('storeAccountModalWidget')?.closeStoreLoginModal()
  }

  async openStoreLoginOrAccountModal(): Promise<void> {
    await lookup('storeAccountModalWidget')?.openStoreLoginOrAccountModal()
  }

  closeStoreAccountModal(): void {
    lookup('storeAccountModalWidget')?.closeStoreAccountModal()
  }
}

/**
 * The fields are filled here, while the module loads. They can name the functions below only
 * because those are hoisted declarations; a const arrow function in their place would throw.
 */
export const offlineSyncEngine = new OfflineSyncEngine()

/** Rejects, and starts nothing, on a device that couldn't be emptied for a new store. */
async function initEngine(): Promise<void> {
  await AppBootstrapService.waitForCleanSlate()
  await indexedDbHelper.init()
  AppBootstrapService.initBootstrap()
  if (nativeDeviceService.isAvailable()) {
    await nativeDeviceService.enableKeepAwake()
    await nativeDeviceService.setupStatusBar()
    nativeDeviceService.setupHardwareBackButton()
  }
  setupKeyboardShortcuts()
  syncRepository.startAutoSync(AUTO_SYNC_MS)
  // Adding the same named function again leaves one listener, so a second start doesn't double the
  // sync on reconnecting.
  window.addEventListener('online', reconnect)
  checkStoreLoginOnStartup()
}

function reconnect(): void {
  console.log('[OfflineSyncEngine] Koneksi kembali online.')
  void triggerBackgroundSync()
  // Does nothing while the tab is locked or has stepped down, or has no real store.
  sessionGuardService.subscribeRealtime()
}

function setupKeyboardShortcuts(): void {
  navigationRouterService.setupKeyboardShortcuts(triggerManualSync)
}

function triggerBackgroundSync(silent = true): Promise<EngineSyncReport> {
  return reportOf(() => syncRepository.sync({ silent, isFullSync: false, reason: 'BACKGROUND' }))
}

function triggerManualSync(): Promise<EngineSyncReport> {
  return reportOf(() => syncRepository.triggerManualSync())
}

async function reportOf(sync: () => Promise<unknown>): Promise<EngineSyncReport> {
  const startedAt = Date.now()
  const answer = toPlainRecord(await sync().catch((error: unknown) => ({ error })))
  if (!answer.success) return mapSyncFailureResult(answer)
  const cycle = toPlainRecord(answer.result)
  // Only null or undefined moves on to the next source, so a count of 0 stands. An answer whose
  // result holds just transactions: 3 reports 3.
  const syncedCount = toFiniteNumber(answer.syncedCount ?? cycle.syncedCount ?? cycle.transactions)
  const timestamp = Date.now()
  return { status: 'SUCCESS', success: true, syncedCount, durationMs: timestamp - startedAt, timestamp }
}

function mapSyncFailureResult(result: unknown): EngineSyncReport {
  const answer = toPlainRecord(result)
  const cycle = toPlainRecord(answer.result)
  const reason = answer.reason ?? cycle.reason
  const failure = { success: false, timestamp: Date.now() } as const
  if (reason === 'NETWORK_OFFLINE') {
    const pendingCount = syncRepository.getPendingChangesCount()
    return { status: 'OFFLINE', pendingCount, message: 'Perangkat sedang offline.', ...failure }
  }
  // The error comes before the reason, and an empty text falls through to the next one, so the
  // report has a message in any case.
  const errorMessage = getErrorMessage(answer.error ?? cycle.error) || getErrorMessage(reason) || 'Sinkronisasi gagal'
  return { status: 'ERROR', errorMessage, ...failure }
}

/*
 * Turns the end of a sync cycle into a result for the caller, a text for the indicator and, when
 * the user has asked for the cycle, a toast. There is one function for each ending: completion,
 * failed steps and an exception. The notice about a wrong clock stands apart from these and relies
 * on the one flag kept here.
 */
import { formatDottedTimeWithSeconds } from '../../domain/index.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import { showStorageNotice } from '../../shell/notices/storage_notice.js'
import { toast } from '../../shell/notices/toast.js'
import { pos } from '../../store/state/pos.js'
import { isClockWrong } from '../connection/server_clock.js'
import { getErrorMessage, isAuthFailure } from '../rows/backend_errors.js'
import type { Cycle } from './cycle_steps.js'
import { syncStore, updateCloudStatus } from './sync_store.js'

/**
 * Test `success` first: the functions here give a `mode` only on completion and a `reason` only
 * for failed steps.
 */
export interface SyncResult {
  success: boolean
  mode?: 'PRIMARY' | 'CLOUD_MIRROR' | 'IDLE_ZERO_QUERY' | 'UNREGISTERED_LOCAL'
  /** None where an exception has ended the cycle. */
  reason?: 'ALREADY_SYNCING' | 'NETWORK_OFFLINE' | 'SYNC_AUTH_EXPIRED' | 'SYNC_PARTIAL_ERROR'
  /** The failures of the steps as one text, or the exception. */
  error?: unknown
  /**
   * A text formatted for display, not a timestamp to calculate with.
   */
  syncTime?: string
  /** How many sales and stock movements have arrived. */
  transactions?: number
  mutations?: number
}

const SESSION_EXPIRED = '⚠️ Sesi cloud kedaluwarsa. Masukkan PIN Toko untuk memperbarui sesi tanpa hapus data.'
const PARTLY_SENT = '⚠️ Sebagian data belum tersinkron ke server. Periksa koneksi internet lalu coba lagi.'

/**
 * True only while the clock was found wrong at the last check.
 */
let hasToldOfClock = false

/* How a cycle ends: the indicator always says it, a toast only when the user has asked for the cycle. */

export async function reportCompletion(cycle: Cycle, wasOnMirror: boolean, isAnnounced: boolean): Promise<SyncResult> {
  const syncTime = formatDottedTimeWithSeconds()
  // Only the saved setting depends on this; the indicator and the result show the time in either
  // case.
  if (cycle.link.isCurrent) {
    pos.settings.lastSyncTime = syncTime
    // Awaited before the indicator changes, so if saving raises, no success is shown.
    await pos.saveSettings(false)
  }
  syncStore.lastSyncTime = syncTime
  updateCloudStatus('online', `${wasOnMirror ? 'Cloud Cadangan' : 'Sync'} ${syncTime}`)
  refreshScreens('renderStoreAccountSyncPanel')
  if (isAnnounced && wasOnMirror) {
    const text = `Tersinkron ke Cloud Cadangan (${syncTime}) — Server utama offline; data otomatis masuk ke Server Utama saat menyala.`
    toast(text, 'success', 5_000)
  } else if (isAnnounced) toast(`Sinkronisasi Cloud Berhasil (${syncTime})`, 'success', 3_000)
  return { success: true, mode: wasOnMirror ? 'CLOUD_MIRROR' : 'PRIMARY', syncTime, ...countsOf(cycle) }
}

export function reportStepErrors(cycle: Cycle, isAnnounced: boolean): SyncResult {
  // The errors "a" and "b" become "a; b". The check for an expired session reads this joined text,
  // so it gives one verdict for the whole cycle.
  const error = cycle.link.errors.join('; ')
  console.warn('[Sync] Sebagian tabel gagal tersinkron ke Cloud:', error)
  const needsSession = isAuthFailure(error)
  updateCloudStatus('offline', needsSession ? 'Perlu Perbarui Sesi' : 'Gagal Sync')
  if (isAnnounced) toast(needsSession ? SESSION_EXPIRED : PARTLY_SENT, 'error', 5_000)
  refreshScreens('renderStoreAccountSyncPanel')
  // The dialog for the PIN opens only for a cycle that the user asked for. One in the background
  // leaves it at the indicator, so nobody is interrupted.
  if (isAnnounced && needsSession) callGlobal('openStoreSyncGuardModal', 'reauth')
  return {
    success: false,
    reason: needsSession ? 'SYNC_AUTH_EXPIRED' : 'SYNC_PARTIAL_ERROR',
    error,
    ...countsOf(cycle),
  }
}

/**
 * Here `error` is the exception itself, not a text as with failed steps, and no counts are given.
 */
export function reportException(error: unknown, isAnnounced: boolean): SyncResult {
  console.error('Gagal sinkronisasi Supabase:', error)
  updateCloudStatus('offline', 'Gagal Sync')
  if (isAnnounced) toast(`❌ Gagal Sinkronisasi: ${getErrorMessage(error)}`, 'error', 4_500)
  return { success: false, error }
}

/** Once, until the clock has been put right. */
export function tellOfWrongClock(): void {
  // For a clock found wrong, wrong, right and wrong again, the notice comes at the first and the
  // fourth check. The flag is updated each time, since the right reading is what allows the next
  // notice.
  const isWrong = isClockWrong()
  if (isWrong && !hasToldOfClock) showStorageNotice('clock')
  hasToldOfClock = isWrong
}

/**
 * A collection that the cycle never got to fill counts as 0, so the numbers are there after a
 * partial failure too.
 */
function countsOf({ sent: { transactions, mutations } }: Cycle) {
  return { transactions: transactions?.size ?? 0, mutations: mutations?.size ?? 0 }
}

/*
 * Keeps the state of the sync and paints it into the header, the mobile label and the drawer. A
 * change goes through a setter, which ends in notify: subscribers hear of it first, then the page
 * elements are written. The sync cycle comes in through updateCloudStatus, which also records
 * status and text in syncState for the countdown. The countdown itself writes straight to the page
 * and leaves the store's label as it was.
 */
import { formatDottedTimeWithSeconds } from '../../domain/index.js'
import { optional, setTone, type Tone, writeText } from '../../shell/page_elements.js'
import { ObservableStore } from '../../store/live/observable.js'
import { type SyncStatus, syncState } from './sync_state.js'

/**
 * Used when setStatus gets no label. Calls through updateCloudStatus don't reach these, as they
 * pass at least the countdown, such as "30s".
 */
const DEFAULT_LABELS = { online: 'AUTO 30s', syncing: 'SYNC...', offline: 'OFFLINE' }
const TONES: Readonly<Record<SyncStatus, Tone>> = { online: 'ok', syncing: 'warn', offline: 'bad' }

export interface SyncStoreState {
  status: SyncStatus
  label: string
  pendingCount: number
  lastSyncTime: string
  /**
   * Outlives a change to syncing or offline; only going online clears it.
   */
  errorMessage: string | null
  isSyncing: boolean
}

/** The state of the sync as the header shows it. */
export class SyncStore extends ObservableStore<SyncStoreState> {
  status: SyncStatus = 'online'
  label = DEFAULT_LABELS.online
  pendingCount = 0
  lastSyncTime = '--:--:--'
  errorMessage: string | null = null

  constructor() {
    super('SyncStore')
  }

  getState(): SyncStoreState {
    const { status, label, pendingCount, lastSyncTime, errorMessage } = this
    return { status, label, pendingCount, lastSyncTime, errorMessage, isSyncing: status === 'syncing' }
  }

  setStatus(status: SyncStatus, label = ''): void {
    this.status = status
    this.label = label || DEFAULT_LABELS[status]
    if (status === 'online') this.errorMessage = null
    this.notify()
  }

  setPendingCount(count: unknown): void {
    // Takes whatever parseInt can read: "12" gives 12, 2.9 gives 2, while -3 and "abc" both give
    // 0.
    this.pendingCount = Math.max(0, Number.parseInt(String(count), 10) || 0)
    this.notify()
  }

  setLastSyncSuccess(time?: string): void {
    // The time is set before the status, because setStatus paints the title that contains it.
    this.lastSyncTime = time || formatDottedTimeWithSeconds()
    this.setStatus('online')
  }

  /**
   * If the store is offline with the label "Internet Putus", that label stays and only the message
   * changes. Coming from syncing, the label becomes "OFFLINE". The message must be set first, as
   * setStatus paints it into the title.
   */
  setError(message?: unknown): void {
    this.errorMessage = String(message || 'Koneksi terputus')
    // A cycle that has failed has said already what is the matter, such as a session to renew.
    this.setStatus('offline', this.status === 'offline' ? this.label : '')
  }

  updateDOM(): void {
    const { status, label, lastSyncTime, errorMessage } = this
    setTone(optional('cloud-status-dot') ?? optional('status-dot'), TONES[status])
    setTone(optional('mobile-cloud-dot'), TONES[status])
    if (status === 'online') {
      const title = `Cloud Terhubung • Auto-Sync Tiap 30 Detik • Terakhir: ${lastSyncTime} • Klik untuk Sinkron Manual`
      // A label of "30s" reads "30s" in the header and "Sync 30s" on mobile.
      showTexts(label, label ? `Sync ${label}` : 'Cloud Online', title)
      writeText(optional('drawer-last-sync'), `Sync: ${lastSyncTime}`)
    } else if (status === 'syncing') {
      // The stored label is passed over here: updateCloudStatus('syncing') stores "30s", yet the
      // header reads "SYNC...".
      showTexts('SYNC...', 'Syncing...', 'Sedang menyinkronkan data penjualan, LPB, retur & stock opname...')
    } else {
      showTexts(label || 'OFFLINE', 'Offline', `Status: Terputus / Offline (${errorMessage ?? 'Mode Standalone'})`)
    }
  }

  protected override notify(): void {
    super.notify()
    this.updateDOM()
  }
}

export const syncStore = new SyncStore()

/** The engine's one way to the indicator. Without a text, the label is the countdown. */
export function updateCloudStatus(status: SyncStatus, text = ''): void {
  syncState.cloudIndicatorStatus = status
  // A call without a text leaves the last one in place, so showCountdown goes on naming the latest
  // outcome in its title.
  if (text !== '') {
    syncState.cloudIndicatorText = text
    writeText(optional('drawer-last-sync'), `Sync: ${text}`)
  }
  syncStore.setStatus(status, text || `${syncState.syncCountdownSeconds}s`)
}

/** Every second, so past the store and its subscribers. */
export function showCountdown(): void {
  const countdown = `${syncState.syncCountdownSeconds}s`
  const latest = syncState.cloudIndicatorText || 'Siap'
  const title = `Cloud Supabase Terhubung • Smart Sync Aktif (Cek tiap 30s, Next: ${countdown}) • ${latest} • Klik untuk Sinkron Manual [F9]`
  showTexts(countdown, countdown, title)
}

/**
 * Each element is looked up under its first id and then its second, and a page without the
 * indicator simply gets no title.
 */
function showTexts(label: string, mobileLabel: string, title: string): void {
  writeText(optional('cloud-status-label') ?? optional('status-label'), label)
  writeText(optional('mobile-cloud-label'), mobileLabel)
  const indicator = optional('cloud-status-indicator') ?? optional('status-indicator')
  indicator?.setAttribute('title', title)
}

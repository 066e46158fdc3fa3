export type SyncStatus = 'online' | 'syncing' | 'offline'

export interface SyncOptions {
  forcePull?: boolean
  pullUpdates?: boolean
  forceFullUpload?: boolean
  showToast?: boolean
  reason?: string
}

export interface SyncRequest {
  silent: boolean
  isFullSync: boolean
  options: SyncOptions
}

export const AUTO_SYNC_SECONDS = 30

interface SyncState {
  syncInFlight: boolean
  /** 0 while no cycle runs. */
  syncStartedAt: number
  /** All that was asked for while a cycle ran, folded into one request. */
  queuedSyncRequest: SyncRequest | undefined
  syncCountdownSeconds: number
  backgroundSyncTimer: ReturnType<typeof setTimeout> | undefined
  cloudIndicatorStatus: SyncStatus
  cloudIndicatorText: string
}

/** What the cycle, its timers and the indicator share. */
export const syncState: SyncState = {
  syncInFlight: false,
  syncStartedAt: 0,
  queuedSyncRequest: undefined,
  syncCountdownSeconds: AUTO_SYNC_SECONDS,
  backgroundSyncTimer: undefined,
  cloudIndicatorStatus: 'offline',
  cloudIndicatorText: '',
}

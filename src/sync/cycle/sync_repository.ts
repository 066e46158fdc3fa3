/*
 * Runs a sync cycle on behalf of callers and turns its outcome into what the status store shows. A
 * call to sync passes a lock and the online check, awaits the cycle, then reports either a new
 * success time or an error. Beside that, records can be handed in as unsent, and the pending count
 * is worked out from the unsent keys of the saved lists, not from a queue kept here. The lock
 * covers calls through one object; the cycle has its own in syncState.
 */
import { isPlainObject, sumBy, toTrimmedText } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { collections, type DocumentField, documentFields } from '../../store/disk/collections.js'
import { isLeftToTill } from '../../store/disk/owner_session.js'
import { pos } from '../../store/state/pos.js'
import { getEffectiveStoreId } from '../connection/active_endpoint.js'
import { isOnline } from '../connection/online.js'
import { listOf } from '../pending/unsent.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { type SyncResult, syncToSupabase } from './sync_cycle.js'
import { type SyncStore, syncStore } from './sync_store.js'
import { startAutoSyncTimer, stopAutoSync } from './triggers.js'

export interface RepositorySyncOptions {
  silent?: boolean
  isFullSync?: boolean
  forcePull?: boolean
  reason?: string
}

/**
 * A reason is set when the call was refused before any cycle began, and a result once a cycle has
 * returned. The error is a text if the cycle reported failure, but the raw thrown value if it
 * raised.
 */
export interface RepositorySyncResult {
  success: boolean
  reason?: 'ALREADY_SYNCING' | 'NETWORK_OFFLINE'
  result?: SyncResult
  error?: unknown
}

/** The names under which callers know each list; the others are only saved with their features. */
const KIND_NAMES: Record<DocumentField, readonly string[]> = {
  klerkHistory: ['klerk', 'klerk_records', 'klerkhistory'],
  lpbRecords: ['lpb', 'lpb_records', 'lpbrecords'],
  transactions: ['transaction', 'transactions'],
  returns: ['return', 'returns'],
  mutations: ['mutation', 'mutations', 'stock_mutation', 'stock_mutations'],
  wasteRecords: ['waste', 'waste_records'],
  expenses: ['expense', 'expenses'],
  repackLogs: ['repack', 'repack_logs'],
  supplierReturns: ['supplier_return', 'supplier_returns'],
  cashDrops: [],
  attendance: [],
  kasbonRecords: [],
  kasbonPayments: [],
}

/**
 * Two unsent transactions and one unsent expense count as 3; an unsent mutation adds nothing,
 * though enqueue accepts it.
 */
const COUNTED = ['transactions', 'returns', 'klerkHistory', 'lpbRecords', 'expenses'] as const

/** The data layer's way to the sync, which tells the status store how each cycle went. */
export class SyncRepository {
  readonly syncStore: SyncStore
  isSyncing = false

  /**
   * A store passed in gets what this object reports, while the cycle's own updates still go to the
   * shared syncStore through updateCloudStatus.
   */
  constructor(store = syncStore) {
    this.syncStore = store
  }

  readonly startAutoSync = startAutoSyncTimer
  readonly stopAutoSync = stopAutoSync

  getPendingChangesCount(): number {
    const count = sumBy(COUNTED, (field) => pos.unsentKeys(field).size)
    this.syncStore.setPendingCount(count)
    return count
  }

  /**
   * Case doesn't matter: "LPB_Records" finds lpbRecords. An unknown kind, or a record without an
   * id, is dropped without an error, and the count is refreshed all the same.
   */
  enqueue(kind: string, record: unknown): void {
    const name = toTrimmedText(kind).toLowerCase()
    const field = documentFields.find((each) => KIND_NAMES[each].includes(name))
    if (field && isPlainObject(record) && record.id && !isLeftToTill('Antrean sync')) listAsUnsent(field, record)
    this.getPendingChangesCount()
  }

  async sync(options: RepositorySyncOptions = {}): Promise<RepositorySyncResult> {
    if (this.isSyncing) {
      console.log('[SyncRepository] Sinkronisasi sedang berlangsung, abaikan pemanggilan ganda.')
      return { success: false, reason: 'ALREADY_SYNCING' }
    }
    if (!isOnline()) {
      this.syncStore.setStatus('offline')
      return { success: false, reason: 'NETWORK_OFFLINE' }
    }
    // Without options the cycle isn't silent, and syncToSupabase makes such a cycle a full one
    // even though isFullSync is false here.
    const { silent = false, isFullSync = false, forcePull = false, reason = 'MANUAL' } = options
    this.isSyncing = true
    this.syncStore.setStatus('syncing')
    try {
      // The await has to stay inside the try: without it a rejection would pass the catch by, and
      // the lock would open while the cycle still runs.
      return this.#report(await (lookup('syncToSupabase') ?? syncToSupabase)(silent, isFullSync, { forcePull, reason }))
    } catch (error) {
      console.error('[SyncRepository] Gagal sinkronisasi:', error)
      this.syncStore.setError(getErrorMessage(error) || 'Gagal sinkron')
      return { success: false, error }
    } finally {
      this.isSyncing = false
    }
  }

  syncAll(options?: RepositorySyncOptions): Promise<RepositorySyncResult> {
    return this.sync(options)
  }

  triggerManualSync(options?: RepositorySyncOptions): Promise<RepositorySyncResult> {
    // The caller's options come last and win, so { silent: true } makes even this sync silent.
    return this.sync({ silent: false, isFullSync: true, forcePull: true, reason: 'MANUAL_TRIGGER', ...options })
  }

  #report(result: SyncResult): RepositorySyncResult {
    if (!result.success) {
      const error = result.reason || getErrorMessage(result.error) || 'Gagal sinkron'
      this.syncStore.setError(error)
      return { success: false, result, error }
    }
    // A cycle that found nothing to send or pull is a success too and moves the time on.
    this.syncStore.setLastSyncSuccess()
    this.getPendingChangesCount()
    return { success: true, result }
  }
}

export const syncRepository = new SyncRepository()

/** What is pending is read from the saved records, so one that its caller hasn't saved as unsent is saved here. */
function listAsUnsent<Field extends DocumentField>(field: Field, given: object): void {
  const record = collections[field].normalize({ ...given, synced: false }, getEffectiveStoreId())
  const listed = listOf(field).find(({ id }) => id === record.id)
  // A record that is already unsent is changed in place, and no further write is started. Any
  // other goes through updateRecords, laid over the listed one so that fields only the latter has
  // are kept.
  if (listed && pos.unsentKeys(field).has(record.id)) {
    Object.assign(listed, record)
    return
  }
  const records = { [field]: [{ ...listed, ...record }] }
  void pos.updateRecords([field], () => records, { preview: records })
}

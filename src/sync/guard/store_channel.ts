/*
 * Keeps at most one realtime channel open, for the store that was subscribed last. A staff change
 * heard on it leads to a forced pull, and a change to the vendor's row refreshes the contact
 * details on screen. When the channel drops, it is closed and, if the device is online, opened
 * again after five seconds.
 */
import { attempt } from '../../attempt.js'
import { type PlainRecord, toPlainRecord } from '../../domain/index.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import { isOnline } from '../connection/online.js'
import type { RealtimeChannel } from '../connection/realtime.js'
import { type SupabaseClient, supabaseClient } from '../connection/rest_client.js'
import { ABOUT_CONFIG_ROW } from '../vendor_contact.js'

const STAFF_CHANGED = 'EMPLOYEES_UPDATED'
const RETRY_MS = 5_000

/** Over it the devices of a store tell each other of changed staff, and hear of the vendor's configuration. */
class StoreChannel {
  realtimeSubscription: RealtimeChannel | null = null
  #storeId = ''
  #reconnectTimer: ReturnType<typeof setTimeout> | undefined

  subscribe(storeId: string, client: SupabaseClient = supabaseClient): void {
    this.stop()
    this.#storeId = storeId
    // Each character other than a letter a to z or a digit becomes an underscore: AB-12 gives
    // guard_sess_ab_12. Devices meet only if they derive the same name.
    this.realtimeSubscription = client
      .channel(`guard_sess_${storeId.toLowerCase().replace(/[^a-z0-9]/g, '_')}`)
      .on('broadcast', { event: STAFF_CHANGED }, pullStaff)
      .on('postgres_changes', { event: '*', schema: 'public', table: 'app_config' }, followVendorConfig)
      .subscribe((status, error) => this.#hear(status, error))
  }

  stop(): void {
    // Without this, a retry that is still waiting would reopen the channel after a stop.
    clearTimeout(this.#reconnectTimer)
    this.realtimeSubscription?.unsubscribe()
    this.realtimeSubscription = null
  }

  /**
   * Goes out over the channel that is open now, whatever storeId says; with none open, nothing is
   * sent.
   */
  tellOfStaffChange(storeId = this.#storeId): void {
    const message = { type: 'broadcast', event: STAFF_CHANGED, payload: { storeId, timestamp: Date.now() } }
    void attempt('[SessionGuard] broadcastEmployeeUpdateSignal notice:', () => this.realtimeSubscription?.send(message))
  }

  #hear(status: string, error: unknown): void {
    if (status === 'SUBSCRIBED') {
      console.log('[SessionGuard] Realtime guard channel:', status)
      return
    }
    console.warn('[SessionGuard] Realtime guard channel dropped:', status, error)
    this.stop()
    // Offline no retry is set; the session guard subscribes again when the browser reports a
    // connection.
    if (isOnline()) this.#reconnectTimer = setTimeout(() => this.subscribe(this.#storeId), RETRY_MS)
  }
}

export const storeChannel = new StoreChannel()

/** Makes the store's other devices fetch the staff. */
export function broadcastEmployeeUpdateSignal(storeId?: string): void {
  storeChannel.tellOfStaffChange(storeId)
}

function pullStaff(): void {
  if (!isOnline()) return
  const options = { forcePull: true, reason: 'REALTIME_EMPLOYEES' }
  void attempt('[SessionGuard]', () => callGlobal('syncToSupabase', true, false, options))
}

function followVendorConfig(change: PlainRecord): void {
  // The subscription covers the whole table, so changes to its other rows end here.
  if (toPlainRecord(change.new).key !== ABOUT_CONFIG_ROW) return
  console.log('[SessionGuard] Konfigurasi vendor berubah:', ABOUT_CONFIG_ROW)
  refreshScreens('fetchAndApplyAboutConfig', 'updateVendorWhatsAppLinks')
}

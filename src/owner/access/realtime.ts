import { type PlainRecord, toPlainRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { isOnline } from '../../sync/connection/online.js'
import type { RealtimeChannel } from '../../sync/connection/realtime.js'
import { getLibraryClient, type SupabaseClient } from '../../sync/connection/rest_client.js'
import { timeOf } from '../../sync/rows/row_context.js'
import { rereadSalesSince } from '../loading/held_store.js'
import { updateOwnerCloudIndicator } from './cloud_indicator.js'
import { getSupabaseUrlAndKey, tokenAt } from './endpoint.js'
import { getActiveStoreId } from './store_identity.js'

const TABLES = ['returns', 'transactions', 'products', 'stock_mutations', 'members', 'expenses']
const RETRY_MS = 5_000

let client: SupabaseClient | null = null
let subscription: { channel: RealtimeChannel; token: string | undefined } | undefined
let retry: ReturnType<typeof setTimeout> | undefined
/** How often the channel has failed since it last worked. */
let drops = 0

export function initOwnerSupabase(): boolean {
  const { url, key } = getSupabaseUrlAndKey()
  const isConfigured = url !== '' && key !== ''
  updateOwnerCloudIndicator(isConfigured)
  if (!isConfigured) return false
  client = getLibraryClient(url, key)
  subscribeOwnerRealtime()
  return true
}

export function getOwnerSupabaseClient(): SupabaseClient | null {
  return client
}

/** A load may have moved to the mirror, or got the token without which the channel hears nothing. */
export function followEndpoint(storeId: string): void {
  const endpoint = getSupabaseUrlAndKey()
  const isCurrent = client?.supabaseUrl === endpoint.url && subscription?.token === tokenAt(endpoint, storeId)
  if (client && !isCurrent) initOwnerSupabase()
}

export function resumeRealtime(): void {
  if (!subscription) subscribeOwnerRealtime()
  catchUp()
}

/** For good: neither a retry nor the network's return opens the channel of a locked page. */
export function disconnect(): void {
  unsubscribeOwnerRealtime()
  client = null
  drops = 0
}

function subscribeOwnerRealtime(): void {
  const storeId = getActiveStoreId()
  if (!client || storeId === '') return
  unsubscribeOwnerRealtime()
  const channel = client.channel(`owner_live_changes_${storeId}`)
  for (const table of TABLES) {
    const rows = { event: '*', schema: 'public', table, filter: `store_id=eq.${storeId}` }
    channel.on('postgres_changes', rows, (change) => onChange(table, change))
  }
  subscription = { channel: channel.subscribe(onStatus), token: tokenAt(channel.endpoint, storeId) }
}

function unsubscribeOwnerRealtime(): void {
  clearTimeout(retry)
  subscription?.channel.unsubscribe()
  subscription = undefined
}

function onChange(table: string, change: PlainRecord): void {
  // A till that was offline sends sales that are older than those the page has.
  if (table === 'transactions') rereadSalesSince(timeOf(toPlainRecord(change.new).created_at))
  void callGlobal('fetchDashboardData')
}

/** Only the current channel is heard: one that was left reports nothing more. */
function onStatus(status: string): void {
  if (status === 'SUBSCRIBED') {
    if (drops > 0) catchUp()
    return
  }
  console.warn('[OwnerAuth] Realtime channel dropped:', status)
  unsubscribeOwnerRealtime()
  drops++
  if (isOnline()) retry = setTimeout(subscribeOwnerRealtime, RETRY_MS)
  // More than a hiccup: a load goes over to the mirror, or says that the figures no longer follow the shop.
  if (drops === 2 || !isOnline()) void callGlobal('fetchDashboardData')
}

function catchUp(): void {
  drops = 0
  rereadSalesSince(0)
  void callGlobal('fetchDashboardData')
}

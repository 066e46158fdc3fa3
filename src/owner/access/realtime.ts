import { callGlobal } from '../../globals.js'
import { getLibraryClient, type SupabaseClient } from '../../sync/connection/rest_client.js'
import type { EndpointConfig } from '../../sync/connection/types.js'
import { noteChange } from '../loading/changes.js'
import { LIST_NAMES, type ListName } from '../loading/lists.js'
import { tableOf } from '../loading/remote_bundle.js'
import { ChangeChannel } from './change_channel.js'
import { updateOwnerCloudIndicator } from './cloud_indicator.js'
import { getSupabaseUrlAndKey, isOnMirror, mirrorEndpoint, primaryEndpoint } from './endpoint.js'
import { getActiveStoreId } from './store_identity.js'

const MAIN_LISTS: readonly ListName[] = ['returns', 'transactions', 'products', 'mutations', 'members', 'expenses']

/** Two, since a channel that asks for a table which the backend doesn't publish is told of none. */
const TOPICS: Readonly<Record<string, readonly ListName[]>> = {
  owner_live_changes: MAIN_LISTS,
  owner_live_records: LIST_NAMES.filter((name) => !MAIN_LISTS.includes(name)),
}

let client: SupabaseClient | null = null
let channels: ChangeChannel[] = []

export function initOwnerSupabase(): boolean {
  const { url, key } = getSupabaseUrlAndKey()
  const isConfigured = url !== '' && key !== ''
  updateOwnerCloudIndicator(isConfigured)
  if (!isConfigured) return false
  client = getLibraryClient(url, key)
  followEndpoints(getActiveStoreId())
  return true
}

export function getOwnerSupabaseClient(): SupabaseClient | null {
  return client
}

/** Listens to the primary, which may be well again, and to the mirror for as long as the tills may be working there. */
export function followEndpoints(storeId: string): void {
  if (!client || storeId === '') return
  const endpoints = isOnMirror() ? [primaryEndpoint(), mirrorEndpoint()] : [primaryEndpoint()]
  const isOf = (url: string) => (channel: ChangeChannel) => channel.endpoint.url === url
  const kept = endpoints.flatMap((endpoint) => {
    const open = channels.filter(isOf(endpoint.url))
    return open.length > 0 ? open : channelsTo(endpoint, storeId)
  })
  for (const channel of channels) if (!kept.includes(channel)) channel.close()
  channels = kept
  for (const channel of channels) channel.open()
}

/** With the network's return. */
export function resumeRealtime(): void {
  for (const channel of channels) channel.open()
  loadAll()
}

/** For good: neither a retry nor the network's return opens the channels of a locked page. */
export function disconnect(): void {
  for (const channel of channels) channel.close()
  channels = []
  client = null
}

function channelsTo(endpoint: EndpointConfig, storeId: string): ChangeChannel[] {
  return Object.entries(TOPICS).map(([name, lists]) => {
    const listOf = new Map(lists.map((list) => [tableOf(list), list]))
    return new ChangeChannel(endpoint, {
      name,
      storeId,
      tables: [...listOf.keys()],
      onChange(table, row, former) {
        const list = listOf.get(table)
        if (list) noteChange(list, row, former)
      },
      // One socket carries both, so a gap in one is a gap in the other.
      onGap: lists === MAIN_LISTS ? loadAll : () => {},
    })
  })
}

function loadAll(): void {
  void callGlobal('fetchDashboardData')
}

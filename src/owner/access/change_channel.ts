import { type PlainRecord, toPlainRecord } from '../../domain/index.js'
import { isOnline } from '../../sync/connection/online.js'
import type { RealtimeChannel } from '../../sync/connection/realtime.js'
import { getLibraryClient } from '../../sync/connection/rest_client.js'
import type { EndpointConfig } from '../../sync/connection/types.js'
import { tokenAt } from './endpoint.js'

const RETRY_MS = 5_000

/** What a channel hears, and who is told. */
export interface ChannelTopic {
  name: string
  storeId: string
  tables: readonly string[]
  onChange(table: string, row: PlainRecord, former: PlainRecord): void
  /** Nothing was told for a while, or nothing is. */
  onGap(): void
}

/** Tells of the changes in some tables at one endpoint, and comes back after every failure. */
export class ChangeChannel {
  #joined: { channel: RealtimeChannel; token: string | undefined } | undefined
  #retry: ReturnType<typeof setTimeout> | undefined
  /** How often it has failed since it last worked. */
  #drops = 0

  constructor(
    readonly endpoint: EndpointConfig,
    private readonly topic: ChannelTopic,
  ) {}

  /** Joins again when the store has another token: without the right one a channel hears nothing. */
  open(): void {
    const { name, storeId, tables, onChange } = this.topic
    const token = tokenAt(this.endpoint, storeId)
    if (this.#joined && this.#joined.token === token) return
    this.close()
    const channel = getLibraryClient(this.endpoint.url, this.endpoint.key).channel(`${name}_${storeId}`)
    for (const table of tables) {
      const rows = { event: '*', schema: 'public', table, filter: `store_id=eq.${storeId}` }
      channel.on('postgres_changes', rows, (change) =>
        onChange(table, toPlainRecord(change.new), toPlainRecord(change.old)),
      )
    }
    this.#joined = { channel: channel.subscribe((status) => this.#onStatus(status)), token }
  }

  close(): void {
    clearTimeout(this.#retry)
    this.#joined?.channel.unsubscribe()
    this.#joined = undefined
  }

  #onStatus(status: string): void {
    if (status === 'SUBSCRIBED') {
      if (this.#drops > 0) this.topic.onGap()
      this.#drops = 0
      return
    }
    console.warn('[OwnerAuth] Realtime channel dropped:', status)
    this.close()
    this.#drops++
    if (isOnline()) this.#retry = setTimeout(() => this.open(), RETRY_MS)
    // More than a hiccup: a load goes over to the mirror, or says that the figures no longer follow the shop.
    if (this.#drops === 2 || !isOnline()) this.topic.onGap()
  }
}

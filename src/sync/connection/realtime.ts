import type { RealtimeChannel as Joined, RealtimeClient } from '@supabase/realtime-js'
import { attempt } from '../../attempt.js'
import { isPlainObject, type PlainRecord, toPlainRecord } from '../../domain/index.js'
import { REST_PATH } from './backend_url.js'
import { currentToken } from './token_records.js'
import type { EndpointConfig } from './types.js'

export interface ChannelFilter {
  event?: string
  schema?: string
  table?: string
  /** Such as "store_id=eq.TOKO1". */
  filter?: string
}

/** Hears "SUBSCRIBED", "CHANNEL_ERROR", "TIMED_OUT" and "CLOSED". */
type StatusListener = (status: string, error?: unknown) => void

/** One socket for each endpoint. Joining and leaving take turns, since a name can be joined only once. */
interface Line {
  client?: RealtimeClient
  turn: Promise<void>
}

const lines = new Map<string, Line>()

/** Broadcasts and table changes. The protocol's client is loaded with the first subscription. */
export class RealtimeChannel {
  readonly #listeners: ((channel: Joined) => void)[] = []
  readonly #line: Line
  #joined: Joined | undefined
  #hasEnded = false

  constructor(
    readonly endpoint: EndpointConfig,
    readonly name: string,
  ) {
    const lineKey = `${endpoint.url}::${endpoint.key}`
    this.#line = lines.get(lineKey) ?? { turn: Promise.resolve() }
    lines.set(lineKey, this.#line)
  }

  /** A table change brings its row as `new`, a broadcast its content as `payload`. */
  on(kind: 'broadcast' | 'postgres_changes', filter: ChannelFilter, callback: (message: PlainRecord) => void): this {
    const { event = '*', schema = 'public', ...rows } = filter
    const hear = (message: unknown) => {
      if (!this.#hasEnded) callback(toPlainRecord(message))
    }
    const change = (['INSERT', 'UPDATE', 'DELETE'] as const).find((known) => known === event) ?? '*'
    this.#listeners.push((channel) =>
      kind === 'broadcast'
        ? channel.on('broadcast', { event }, hear)
        : channel.on('postgres_changes', { event: change, schema, ...rows }, hear),
    )
    return this
  }

  /** Nothing is reported after `unsubscribe`, so the end of an old channel is never taken for that of a new one. */
  subscribe(onStatus: StatusListener = () => {}): this {
    const report: StatusListener = (status, error) => {
      if (!this.#hasEnded) onStatus(status, error)
    }
    this.#inTurn(() => this.#join(report).catch((error) => report('CHANNEL_ERROR', error)))
    return this
  }

  unsubscribe(): void {
    this.#hasEnded = true
    this.#inTurn(() => this.#joined && this.#line.client?.removeChannel(this.#joined))
  }

  /** A message is dropped while the channel is down. */
  async send(message: unknown): Promise<void> {
    if (!isPlainObject(message) || this.#joined?.state !== 'joined') return
    const type = (['presence', 'postgres_changes'] as const).find((known) => known === message.type) ?? 'broadcast'
    const event = typeof message.event === 'string' ? message.event : ''
    await this.#joined.send({ type, event, payload: message.payload })
  }

  async #join(report: StatusListener): Promise<void> {
    if (this.#hasEnded) return
    const { url, key } = this.endpoint
    const { RealtimeClient } = await import('@supabase/realtime-js')
    const address = `${url.replace(/^http/, 'ws')}/realtime/v1`
    this.#line.client ??= new RealtimeClient(address, { params: { apikey: key }, vsn: '1.0.0' })
    const { client } = this.#line
    const former = client.getChannels().find(({ subTopic }) => subTopic === this.name)
    if (former) await client.removeChannel(former)
    await client.setAuth(currentToken(url + REST_PATH) ?? key)
    this.#joined = client.channel(this.name)
    for (const listen of this.#listeners) listen(this.#joined)
    this.#joined.subscribe(report)
  }

  #inTurn(step: () => unknown): void {
    this.#line.turn = this.#line.turn.then(() => attempt('[Realtime]', step))
  }
}

import type { Server } from 'node:http'
import { WebSocket, WebSocketServer } from 'ws'
import type { Change, Endpoint } from './endpoint.js'
import { asList, asRecord, asText, parseJson } from './json.js'
import type { Caller } from './tokens.js'

interface Message {
  topic: string
  event: string
  payload: Record<string, unknown>
  ref: unknown
  join_ref: unknown
}

interface Listener {
  id: number
  event: string
  schema: string
  table: string
  filter: string
}

interface Channel {
  socket: WebSocket
  topic: string
  caller: Caller
  listeners: Listener[]
}

/** The channels of one endpoint: broadcasts between the clients of a topic, and the changes of the tables. */
export class Realtime {
  private channels: Channel[] = []
  private readonly sockets: WebSocketServer

  constructor(
    server: Server,
    private readonly endpoint: Endpoint,
  ) {
    this.sockets = new WebSocketServer({
      server,
      path: '/realtime/v1/websocket',
      verifyClient: ({ req }, answer) => {
        endpoint.tokens.verify(apiKey(req.url)).then(
          () => answer(true),
          () => answer(false, 401),
        )
      },
    })
    this.sockets.on('connection', (socket, { url }) => {
      socket.on('error', () => socket.terminate())
      socket.on('close', () => this.leave(socket))
      socket.on('message', (data) => this.receive(socket, apiKey(url), readMessage(String(data))))
    })
    endpoint.onChanges = (changes) => this.tell(changes)
  }

  close(): void {
    for (const socket of this.sockets.clients) socket.terminate()
  }

  private receive(socket: WebSocket, key: string, message: Message): void {
    if (message.event === 'phx_join') void this.join(socket, key, message)
    if (message.event === 'broadcast') this.broadcast(socket, message)
    if (message.event === 'phx_leave') this.leave(socket, message.topic)
    if (message.event === 'phx_leave' || message.event === 'heartbeat') reply(socket, message, 'ok')
  }

  private async join(socket: WebSocket, key: string, message: Message): Promise<void> {
    const { topic, payload } = message
    const caller = await this.endpoint.tokens.verify(asText(payload.access_token) || key).catch(() => undefined)
    if (!caller) return reply(socket, message, 'error', { reason: 'JWT invalid' })
    const listeners = asList(asRecord(payload.config).postgres_changes).map(readListener)
    this.leave(socket, topic)
    if (socket.readyState === WebSocket.OPEN) this.channels.push({ socket, topic, caller, listeners })
    reply(socket, message, 'ok', { postgres_changes: listeners })
  }

  private leave(socket: WebSocket, topic?: string): void {
    this.channels = this.channels.filter((channel) => channel.socket !== socket || (topic && channel.topic !== topic))
  }

  private broadcast(sender: WebSocket, { topic, payload }: Message): void {
    const members = this.channels.filter((channel) => channel.topic === topic)
    if (!members.some(({ socket }) => socket === sender)) return
    for (const { socket } of members) if (socket !== sender) send(socket, topic, 'broadcast', payload)
  }

  private tell(changes: Change[]): void {
    for (const change of changes) {
      const data = { schema: 'public', ...change, commit_timestamp: new Date().toISOString() }
      for (const { socket, topic, caller, listeners } of this.channels) {
        const ids = listeners.filter((listener) => listensFor(listener, change)).map(({ id }) => id)
        if (ids.length > 0 && mayRead(caller, change)) send(socket, topic, 'postgres_changes', { ids, data })
      }
    }
  }
}

function apiKey(url = ''): string {
  return new URL(`http://localhost${url}`).searchParams.get('apikey') ?? ''
}

function readMessage(text: string): Message {
  const { topic, event, payload, ref, join_ref } = asRecord(parseJson(text))
  return { topic: asText(topic), event: asText(event), payload: asRecord(payload), ref, join_ref }
}

function readListener(value: unknown, index: number): Listener {
  const { event, schema, table, filter } = asRecord(value)
  return { id: index + 1, event: asText(event), schema: asText(schema), table: asText(table), filter: asText(filter) }
}

function listensFor({ event, schema, table, filter }: Listener, change: Change): boolean {
  if (schema !== 'public' || table !== change.table || (event !== '*' && event !== change.type)) return false
  const [, column = '', value] = /^(\w+)=eq\.(.*)$/.exec(filter) ?? []
  return !filter || String(changedRow(change)[column]) === value
}

/** A channel tells nobody more than a request would. */
function mayRead({ role, storeId }: Caller, change: Change): boolean {
  if (role === 'vendor' || change.table === 'app_config') return true
  return role === 'store' && changedRow(change).store_id === storeId
}

function changedRow({ record, old_record }: Change): Record<string, unknown> {
  return record ?? old_record ?? {}
}

function reply(socket: WebSocket, message: Message, status: 'ok' | 'error', response: object = {}): void {
  socket.send(JSON.stringify({ ...message, event: 'phx_reply', payload: { status, response } }))
}

function send(socket: WebSocket, topic: string, event: string, payload: object): void {
  socket.send(JSON.stringify({ topic, event, payload, ref: null, join_ref: null }))
}

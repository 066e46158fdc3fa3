/*
 * Serves a WebSocket endpoint on the HTTP server that it is given, where clients join topics,
 * broadcast to each other and hear of table changes. A socket is let in by the key in its URL, and
 * its messages then pass one at a time through receive, which joins, changes the caller,
 * broadcasts or leaves. These steps share one list of channels, which holds the caller and
 * listeners of each joined topic. Table changes enter through onChanges, and tell sends them to
 * the channels whose listeners match and whose caller may read the row.
 */
import type { Server } from 'node:http'
import { WebSocket, WebSocketServer } from 'ws'
import { identifyCaller } from './accounts/sessions.js'
import type { Caller } from './accounts/tokens.js'
import type { Change, Endpoint } from './database/endpoint.js'
import { MAX_BYTES } from './http/http.js'
import { asList, asRecord, asText, parseJson } from './http/json.js'
import { comesFromThisMachine } from './http/this_machine.js'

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
  schema: string | undefined
  table: string | undefined
  filter: string | undefined
}

interface Channel {
  socket: WebSocket
  topic: string
  caller: Caller
  listeners: Listener[]
}

const INTERNAL_ERROR = 1011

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
      maxPayload: MAX_BYTES,
      // Taking two parameters makes ws wait for answer, so the upgrade is held while the key is
      // checked: 403 when the header check fails, 401 when identifyCaller rejects.
      verifyClient: ({ req }, answer) => {
        if (!comesFromThisMachine(req.headers)) return answer(false, 403)
        identifyCaller(endpoint, apiKey(req.url)).then(
          () => answer(true),
          () => answer(false, 401),
        )
      },
    })
    this.sockets.on('connection', (socket, { url }) => this.serve(socket, apiKey(url)))
    endpoint.onChanges = (changes) => this.tell(changes)
  }

  /** One for each channel that is joined. */
  get topics(): string[] {
    return this.channels.map(({ topic }) => topic)
  }

  /** Closes the channels of a store, but for those of one device. */
  endSessions(storeId: string, keptDevice: string): void {
    // leave puts a new array in this.channels and does not touch the one this loop walks, so
    // closing a channel here makes it skip none.
    for (const channel of this.channels) {
      const { caller } = channel
      if (caller.storeId === storeId && (!keptDevice || caller.deviceId !== keptDevice)) this.close(channel)
    }
  }

  /** Cuts the sockets that are open; new ones are still taken. */
  cutSockets(): void {
    // Each cut socket then fires its close event, and that handler takes its channels off the
    // list.
    for (const socket of this.sockets.clients) socket.terminate()
  }

  private serve(socket: WebSocket, key: string): void {
    // Messages take turns: checking a token takes a moment, and the next message counts on its outcome.
    let turn = Promise.resolve()
    socket.on('message', (data) => {
      // The catch leaves turn resolved, so one failed message does not block those queued behind
      // it. readMessage runs inside the chain, so whatever it throws also ends in a close with
      // 1011.
      turn = turn
        .then(() => this.receive(socket, key, readMessage(String(data))))
        .catch((error) => {
          console.error('Realtime message', error)
          socket.close(INTERNAL_ERROR)
        })
    })
    socket.on('error', () => socket.terminate())
    socket.on('close', () => this.leave(socket))
  }

  private async receive(socket: WebSocket, key: string, message: Message): Promise<void> {
    if (message.event === 'phx_join') await this.join(socket, key, message)
    if (message.event === 'access_token') await this.changeCaller(socket, key, message)
    if (message.event === 'broadcast') this.broadcast(socket, message)
    if (message.event === 'phx_leave') this.leave(socket, message.topic)
    if (message.event === 'phx_leave' || message.event === 'heartbeat') reply(socket, message, 'ok')
  }

  private async join(socket: WebSocket, key: string, message: Message): Promise<void> {
    const { topic, payload } = message
    const caller = await this.identify(key, message)
    if (!caller) return reply(socket, message, 'error', { reason: 'JWT invalid' })
    const listeners = asList(asRecord(payload.config).postgres_changes).map(readListener)
    // Joining a topic again replaces the earlier channel; two entries would send each change
    // twice.
    this.leave(socket, topic)
    // Identifying the caller was awaited, and the socket may have closed in that time. Its close
    // event has then already run leave, so a channel added now would stay on the list for good.
    if (socket.readyState === WebSocket.OPEN) this.channels.push({ socket, topic, caller, listeners })
    reply(socket, message, 'ok', { postgres_changes: listeners })
  }

  /** A token that is refused ends the channel, or its client would go on waiting for changes. */
  private async changeCaller(socket: WebSocket, key: string, message: Message): Promise<void> {
    const caller = await this.identify(key, message)
    const channel = this.channels.find((each) => each.socket === socket && each.topic === message.topic)
    if (!channel) return
    if (caller) channel.caller = caller
    else this.close(channel)
  }

  private identify(key: string, { payload }: Message): Promise<Caller | undefined> {
    // A rejection becomes undefined, so join and changeCaller each decide what a refusal means: an
    // error reply or a closed channel.
    return identifyCaller(this.endpoint, asText(payload.access_token) || key).catch(() => undefined)
  }

  private close({ socket, topic }: Channel): void {
    this.leave(socket, topic)
    send(socket, topic, 'phx_close', {})
  }

  private leave(socket: WebSocket, topic?: string): void {
    // A channel stays if it belongs to another socket, or if a topic is given and it has a
    // different one. Without a topic all channels of the socket go, as its close event needs.
    this.channels = this.channels.filter((channel) => channel.socket !== socket || (topic && channel.topic !== topic))
  }

  private broadcast(sender: WebSocket, { topic, payload }: Message): void {
    const members = this.channels.filter((channel) => channel.topic === topic)
    // A sender must be a member itself, and it gets no copy: with A, B and C on a topic, a message
    // from A goes to B and C.
    if (!members.some(({ socket }) => socket === sender)) return
    for (const { socket } of members) if (socket !== sender) send(socket, topic, 'broadcast', payload)
  }

  private tell(changes: Change[]): void {
    for (const change of changes) {
      // Clients convert the values of the columns that are listed; these are JSON already.
      const data = {
        schema: 'public',
        ...change,
        columns: [],
        errors: null,
        commit_timestamp: new Date().toISOString(),
      }
      for (const { socket, topic, caller, listeners } of this.channels) {
        // A channel gets one message per change however many of its listeners match: if the first
        // and third do, ids is [1, 3].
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

/** Clients compare the listeners of the reply with their own, so what they left out stays out. */
function readListener(value: unknown, index: number): Listener {
  const given = asRecord(value)
  const [schema, table, filter] = [given.schema, given.table, given.filter].map((part) =>
    typeof part === 'string' ? part : undefined,
  )
  return { id: index + 1, event: asText(given.event), schema, table, filter }
}

function listensFor({ event, schema, table, filter = '' }: Listener, change: Change): boolean {
  if (schema !== 'public' || table !== change.table || (event !== '*' && event !== change.type)) return false
  // store_id=eq.S1 gives column store_id and value S1. A filter of another form leaves value
  // undefined, which no string equals, so that listener hears nothing.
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

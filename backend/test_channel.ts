import { once } from 'node:events'
import { WebSocket } from 'ws'
import { asRecord, parseJson } from './json.js'
import type { Backend } from './server.js'

/** A client of one realtime channel of the primary. */
export class TestChannel {
  private readonly messages: Record<string, unknown>[] = []

  private constructor(
    private readonly socket: WebSocket,
    private readonly topic: string,
  ) {
    socket.on('message', (data) => this.messages.push(asRecord(parseJson(String(data)))))
  }

  static async join({ settings }: Backend, name: string, token: string, config: object = {}): Promise<TestChannel> {
    const address = settings.primaryUrl.replace('http', 'ws')
    const socket = new WebSocket(`${address}/realtime/v1/websocket?apikey=${settings.primaryAnonKey}&vsn=1.0.0`)
    await once(socket, 'open')
    const channel = new TestChannel(socket, `realtime:${name}`)
    channel.send('phx_join', { config, access_token: token })
    await once(socket, 'message')
    return channel
  }

  send(event: string, payload: object): void {
    this.socket.send(JSON.stringify({ topic: this.topic, event, payload, ref: '1', join_ref: '1' }))
  }

  /** The payloads of one kind of message, in the order of their arrival. */
  heard(event: string): unknown[] {
    return this.messages.filter((message) => message.event === event).map(({ payload }) => payload)
  }
}

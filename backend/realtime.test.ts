/*
 * Tests the realtime channels through the published client and through bare sockets. One backend
 * serves all the tests, and startAfresh resets one endpoint before each of them and signs in
 * again, which leaves an anonymous client and a store client to work with. join subscribes one of
 * them to a topic and collects what it hears in arrays, which the tests poll because news arrives
 * in its own time.
 */
import { once } from 'node:events'
import { afterAll, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { MAX_BYTES } from './http/http.js'
import type { Backend } from './server.js'
import { startTestBackend } from './testing/test_backend.js'
import { TEST_STORE, TestClient } from './testing/test_client.js'
import { realtimeOf } from './testing/test_realtime.js'

const { id: STORE, pin: PIN } = TEST_STORE
const NEWS = { type: 'broadcast', event: 'EMPLOYEES_UPDATED', payload: { storeId: STORE } } as const
const NEW_SETTING = "insert into app_config(key) values ('app_about_config')"

let backend: Backend
let anon: TestClient
let store: TestClient

beforeAll(async () => {
  // The client looks for the browser's socket, which older versions of Node don't have.
  vi.stubGlobal('WebSocket', WebSocket)
  backend = await startTestBackend()
})
afterAll(() => backend.close())

async function startAfresh(endpoint: 'primary' | 'mirror'): Promise<void> {
  anon = new TestClient(backend.settings[`${endpoint}Url`], backend.settings[`${endpoint}AnonKey`])
  await anon.send('POST /__test/reset')
  store = await anon.signIn(STORE, PIN)
}

/** Listens as a till does: to the store's products, to the settings without a filter, and to the other tills. */
async function join(topic: string, device: TestClient) {
  const client = await realtimeOf(device)
  const changes: unknown[] = []
  const broadcasts: unknown[] = []
  // Keeps each state in order, so that a test can tell a reconnect from a channel that never
  // dropped.
  const states: string[] = []
  const products = { event: '*', schema: 'public', table: 'products', filter: `store_id=eq.${STORE}` } as const
  const channel = client
    .channel(topic)
    .on('postgres_changes', products, (change) => changes.push(change))
    .on('postgres_changes', { event: '*', schema: 'public', table: 'app_config' }, (change) => changes.push(change))
    .on('broadcast', { event: NEWS.event }, (news) => broadcasts.push(news))
    .subscribe((state) => states.push(state))
  // Waits for the first state of any kind, so a refused join fails at the next line with its state
  // rather than by timeout.
  await expect.poll(() => states).not.toEqual([])
  expect(states).toEqual(['SUBSCRIBED'])
  return { client, channel, changes, broadcasts, states }
}

describe.each(['primary', 'mirror'] as const)('the published client on the %s', (endpoint) => {
  beforeEach(() => startAfresh(endpoint))

  test('hears the others of its topic, and the changes that it may read', async () => {
    const till = await join('tills', anon)
    const owner = await join('tills', store)
    const stranger = await join('elsewhere', anon)

    await till.channel.send(NEWS)
    await store.send('POST /rest/v1/products', { id: 'P1', store_id: STORE, name: 'Teh' })
    await store.send('PATCH /rest/v1/products?id=eq.P1', { name: 'Kopi' })
    await store.send('DELETE /rest/v1/products?id=eq.P1')
    await anon.send('POST /__test/sql', { endpoint, sql: NEW_SETTING })

    const setting = { table: 'app_config', eventType: 'INSERT', new: { key: 'app_about_config' } }
    await expect
      .poll(() => owner.changes)
      .toMatchObject([
        { schema: 'public', table: 'products', eventType: 'INSERT', new: { id: 'P1', name: 'Teh' }, errors: null },
        { eventType: 'UPDATE', new: { name: 'Kopi' }, old: { name: 'Teh' } },
        { eventType: 'DELETE', old: { id: 'P1' } },
        setting,
      ])
    await expect.poll(() => owner.broadcasts).toEqual([NEWS])
    // Without the store's token a till hears of the setting but of none of the three product
    // changes.
    await expect.poll(() => [till.changes, stranger.changes]).toMatchObject([[setting], [setting]])
    // Checked after the setting, which was written last, has arrived. The sender does not hear its
    // own broadcast, and the other topic hears nothing.
    expect([till.broadcasts, stranger.broadcasts]).toEqual([[], []])
  })

  test('comes back after a test has cut its socket', async () => {
    const { states } = await join('tills', store)
    await anon.send('POST /__test/cut-sockets', { endpoint })
    // The test does nothing to rejoin: the client itself does so after the error.
    await expect.poll(() => states).toEqual(['SUBSCRIBED', 'CHANNEL_ERROR', 'SUBSCRIBED'])
  })
})

describe('a socket', () => {
  beforeEach(() => startAfresh('primary'))

  function connect(headers: Record<string, string> = {}): WebSocket {
    return new WebSocket(`${anon.url}/realtime/v1/websocket?apikey=${anon.key}`, { headers })
  }

  test('may bring its token after the join, and loses the channel with a false one', async () => {
    const late = await join('tills', anon)
    const witness = await join('tills', anon)
    await late.client.setAuth(store.token)
    // A token gets no reply, but what is sent after it is handled after it.
    await late.channel.send(NEWS)
    // Once the witness hears this, the server has also handled the token before it, so the product
    // written next must reach the late one.
    await expect.poll(() => witness.broadcasts).toEqual([NEWS])
    await store.send('POST /rest/v1/products', { id: 'P1', store_id: STORE })
    await expect.poll(() => late.changes).toMatchObject([{ new: { id: 'P1' } }])

    // One added letter makes the token false, and the channel then ends as CLOSED, not with an
    // error.
    await late.client.setAuth(`${store.token}x`)
    await expect.poll(() => late.states).toEqual(['SUBSCRIBED', 'CLOSED'])
  })

  // Valid JSON of 20000 characters, far below the size limit, so only its depth can be the
  // trouble.
  const nested = `${'['.repeat(10_000)}${']'.repeat(10_000)}`
  test.each([
    ['a heartbeat nested too deeply', `{"topic":"phoenix","event":"heartbeat","ref":${nested}}`],
    ['a join nested too deeply', `{"topic":"realtime:tills","event":"phx_join","ref":${nested}}`],
    ['a message that is too large', ' '.repeat(MAX_BYTES + 1)],
  ])('is closed for %s, and no other is', async (_, message) => {
    const complaints = vi.spyOn(console, 'error').mockImplementation(() => {})
    onTestFinished(() => complaints.mockRestore())
    const bystander = await join('tills', anon)
    const socket = connect()
    // A socket throws when it is sent to before it is open.
    await once(socket, 'open')
    socket.send(message)
    await once(socket, 'close')
    await anon.send('POST /__test/sql', { sql: NEW_SETTING })
    // The bystander still hears of a change, which shows that the server and its socket lived on.
    await expect.poll(() => bystander.changes).toHaveLength(1)
  })

  test.each([{ origin: 'https://jahat.example' }, { host: 'jahat.example' }])('is refused with %j', async (headers) => {
    // The refusal comes in place of the upgrade, so the socket emits an error with the status, and
    // once rejects with it.
    await expect(once(connect(headers), 'open')).rejects.toThrow('403')
  })
})

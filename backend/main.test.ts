/*
 * Runs the real server as a child process on a temporary data folder, to see what survives a hard
 * kill. start waits for a printed text and gives back a client for the printed address; kill waits
 * for the process to end, since the next server needs the same folder.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { afterAll, expect, onTestFinished, test } from 'vitest'
import { TokenIssuer } from './accounts/tokens.js'
import { SHOP } from './demo/shop.js'
import { TestClient } from './testing/test_client.js'

const data = mkdtempSync(join(tmpdir(), 'velmoran-data-'))
afterAll(() => rmSync(data, { recursive: true }))

/** Starts the server as `npm start` does, and answers once it has printed a text. */
async function start(text: string) {
  const main = fileURLToPath(new URL('main.ts', import.meta.url))
  const server = spawn(process.execPath, ['--import', 'tsx', main, '--data', data, '--demo'])
  onTestFinished(() => kill(server))
  let printed = ''
  for (const stream of [server.stdout, server.stderr]) stream.on('data', (chunk) => (printed += chunk))
  await expect.poll(() => printed).toContain(text)
  const secret = readFileSync(join(data, 'secret'))
  const url = /http:\S+/.exec(printed)?.[0] ?? ''
  return { server, till: new TestClient(url, await new TokenIssuer('drovipos', secret).anonKey()) }
}

/** Answers once its data are free. */
async function kill(server: ChildProcess): Promise<void> {
  // A process that is already gone sends no further exit event, so waiting for one would hang.
  if (server.exitCode !== null || server.signalCode !== null) return
  // Listens before the kill, so that the event cannot be missed.
  const ended = once(server, 'exit')
  server.kill('SIGKILL')
  await ended
}

test('a killed server has lost nothing that it acknowledged, and its data belong to one server', async () => {
  const first = await start('KASIR')
  const store = await first.till.signIn(SHOP.id, SHOP.pin)
  const deltas = Array.from({ length: 20 }, () => ({ p_store_id: SHOP.id, p_deltas: [{ id: 'P', delta: 1 }] }))
  await store.send('POST /rest/v1/products', { id: 'P', store_id: SHOP.id })
  for (const delta of deltas) await store.call('apply_stock_delta', delta)
  // The first server still holds the folder, so this one is expected only to print its refusal.
  await start('Another server is using')
  await kill(first.server)

  const second = await start('KASIR')
  // The old token goes to the new server: it has to stay valid across the restart, as the secret
  // lies in the data folder.
  const sameStore = new TestClient(second.till.url, second.till.key, store.token)
  const { body } = await sameStore.send('GET /rest/v1/products?id=eq.P&select=stock')
  expect(body).toEqual([{ stock: 20 }])
  expect((await second.till.send('POST /__test/sql', { sql: 'select 1' })).status).toBe(404)
})

/*
 * Checks the test backend itself, through the calls that other tests rely on. Both tests take a
 * primary and a mirror from `testBackend()`: the first breaks them in turn around a sale, the
 * second listens on a socket while rows change.
 */
import { expect, test } from 'vitest'
import { getOfficialApiUrl } from '../../src/store/backend_address.js'
import { realtimeOf, testBackend } from './backend.js'
import { STORE_ID } from './samples.js'

test('the app is led to a backend that can be prepared, broken and read', async () => {
  const { primary, mirror } = await testBackend()
  expect(getOfficialApiUrl('api')).toBe(`${primary.anon.url}/api`)
  await primary.insert('products', [{ id: 'P1', stock: 10 }])
  const till = await primary.signIn()
  const sellOne = () => till.call('apply_stock_delta', { p_store_id: STORE_ID, p_deltas: [{ id: 'P1', delta: -1 }] })

  // On a kept-alive connection, where the browser is tempted to ask again by itself.
  await primary.loseAnswers({ times: 1 })
  await expect(sellOne()).rejects.toThrow('Failed to fetch')
  await primary.loseRequests()
  await mirror.refuse({ path: '/rest/' }, 503)
  await expect(sellOne()).rejects.toThrow('Failed to fetch')
  await primary.recover()
  await sellOne()

  // Of three sales two count, 10 - 1 - 1 = 8: the one whose answer was lost was still booked, the
  // one whose request was lost was not.
  expect(await primary.rows('products')).toMatchObject([{ id: 'P1', stock: 8 }])
  expect((await primary.requests()).map(({ status }) => status)).toEqual([200, 0, 0, 200])
  // `recover()` on the primary leaves the mirror's refusal standing.
  expect((await mirror.anon.send('GET /rest/v1/products')).status).toBe(503)
})

test('the next test finds it fresh, and hears it over a socket', async () => {
  const { primary, mirror } = await testBackend()
  expect(await primary.rows('products')).toEqual([])
  const client = await realtimeOf(await mirror.signIn())
  const heard: string[] = []
  client
    .channel('tills')
    .on('postgres_changes', { event: '*', schema: 'public', table: 'products' }, (change) =>
      heard.push(change.eventType),
    )
    .subscribe((state) => heard.push(state))

  // The insert waits for this, since a change made before the subscription stands may go unheard.
  await expect.poll(() => heard).toContain('SUBSCRIBED')
  await mirror.insert('products', [{ id: 'P1' }])
  await expect.poll(() => heard).toContain('INSERT')
  await mirror.cutSockets()
  await expect.poll(() => heard).toContain('CHANNEL_ERROR')
})

/*
 * Runs the connection layer in a browser against a test backend that has a primary and a mirror.
 * Each test starts without a token but with the store's PIN on the device, then makes an endpoint
 * refuse, delay or lose requests. Most results are judged by the request log as well as by the
 * answer, because an extra login, renewal or probe would not show in the data. Reading that log
 * through the helper also empties it, so the order of those reads matters.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { realtimeOf, TEST_STORE, testBackend } from '../../../test/support/backend.js'
import { holdAnswer } from '../../../test/support/sync.js'
import { pinDigest, STORAGE_KEYS } from '../../domain/index.js'
import { emptyVault } from '../../store/disk/pin_vault.js'
import { PRIMARY_ENDPOINT } from './backend_url.js'
import { connectionManager } from './connection_manager.js'
import { fetchWithTimeout, getLibraryClient, supabaseClient } from './rest_client.js'
import { storeAuthService as auth } from './store_auth.js'

type Backend = Awaited<ReturnType<typeof testBackend>>
let primary: Backend['primary']
let mirror: Backend['mirror']

const REST = `${PRIMARY_ENDPOINT.url}/rest/v1/`
const PRODUCTS = { path: '/rest/v1/products' }
const readProducts = (storeId = TEST_STORE.id) => supabaseClient.from('products').select('id').eq('store_id', storeId)
/**
 * Without an argument the record has no PIN at all, since JSON.stringify drops undefined fields.
 */
const setAccount = (pin?: string) =>
  localStorage.setItem(STORAGE_KEYS.LICENSE, JSON.stringify({ storeId: TEST_STORE.id, pin }))

/**
 * Shortens each request to its last path segment and status, so /rest/v1/products answered with
 * 200 reads "products 200". The log is cleared afterwards, and the next call sees only what came
 * later.
 */
async function asked(endpoint = primary): Promise<string[]> {
  const requests = await endpoint.requests()
  await endpoint.handle('DELETE /__test/log')
  return requests.map(({ path, status }) => `${String(path).replace(/.*\//, '')} ${status}`)
}

/** Signs in, then changes the stored token record. */
async function holdToken(changes: object = {}): Promise<void> {
  await auth.silentLogin()
  auth.save({ ...auth.load(), ...changes })
  // Drops the login from the log, so that a test's expected requests begin after the sign-in.
  await asked()
}

beforeEach(async () => {
  ;({ primary, mirror } = await testBackend())
  localStorage.clear()
  sessionStorage.clear()
  await emptyVault()
  auth.clear()
  // The manager is shared by all tests here, so a failover or a recent health check in one would
  // otherwise steer the next.
  Object.assign(connectionManager, { activeMode: 'primary', lastHealthCheck: 0 })
  setAccount(TEST_STORE.pin)
  await primary.insert('products', [{ id: 'P1' }])
})

describe('the choice of the endpoint', () => {
  // A 401 or 403 still shows that the backend is there. The 200 is a made-up answer in place of
  // the product list, so the status alone doesn't prove the primary to be up.
  test.for([
    [401, false],
    [403, false],
    [404, true],
    [503, true],
    [200, true],
  ] as const)('a probe answered with %i selects the mirror: %s', async ([status, isMirror]) => {
    await primary.refuse(PRODUCTS, status)
    const both = [connectionManager.resolveActiveEndpoint(), connectionManager.resolveActiveEndpoint(true)]
    expect(await Promise.all(both)).toMatchObject([{ isMirror }, { isMirror }])
    // The plain and the forced call start together and must share one probe.
    expect(await asked()).toHaveLength(1)
  })

  test('after a failover, only a forced probe leads back at once', async () => {
    const modes: string[] = []
    onTestFinished(connectionManager.onModeChange((mode) => modes.push(mode)))
    // The second switch finds the mirror already active and returns false; it doesn't notify the
    // listeners either, as the two recorded modes show.
    expect([connectionManager.switchToCloudMirror(), connectionManager.switchToCloudMirror()]).toEqual([true, false])
    expect((await connectionManager.resolveActiveEndpoint()).isMirror).toBe(true)
    expect((await connectionManager.resolveActiveEndpoint(true)).isMirror).toBe(false)
    expect(modes).toEqual(['cloud_mirror', 'primary'])
  })

  test("a stored mirror counts only on the provider's domain", () => {
    const kept = ['https://lain.mirror-host.example', 'https://lain.velmoran.example'].map((url) => {
      connectionManager.setCloudMirrorConfig(url, 'K')
      connectionManager.loadStoredConfig()
      return connectionManager.cloudMirrorUrl
    })
    // The second address isn't on the provider's domain, so loading falls back to the mirror of
    // the test backend.
    expect(kept).toEqual(['https://lain.mirror-host.example', mirror.anon.url])
  })
})

describe('the token of a request', () => {
  test("is fetched with the device's PIN, and isn't sent for another store", async () => {
    expect(await readProducts()).toMatchObject({ data: [{ id: 'P1' }], hadToken: true })
    // The foreign store's read goes out without a token and gets an empty list, not an error.
    expect(await readProducts('STR-LAIN')).toMatchObject({ data: [], hadToken: false })
  })

  test('is that of the till after the owner page has looked at another shop', async () => {
    await holdToken()
    localStorage.setItem(STORAGE_KEYS.OWNER_STORE_ID, 'STR-LAIN')
    // The appended x spoils the token as well as the store changing, so sending this record for
    // the till would be refused. The single 201 below proves that the till's own token was used,
    // with no login or renewal.
    auth.save({ ...auth.load(), storeId: 'STR-LAIN', token: `${auth.load()?.token}x` })
    expect((await supabaseClient.upsert('products', { id: 'P2', store_id: TEST_STORE.id }, 'id')).error).toBeNull()
    expect(await asked()).toEqual(['products 201'])

    const { href } = location
    onTestFinished(() => history.replaceState(null, '', href))
    // Changes the path without loading a page, which is enough for the scope to follow the owner
    // page's store.
    history.replaceState(null, '', '/owner.html')
    expect(auth.currentStoreScope()).toBe('STR-LAIN')
  })

  test.for([
    [2, ['store_refresh 200', 'products 200']],
    [4, ['products 200']],
  ] as const)('is renewed or not with %i days left', async ([days, requests]) => {
    // The expiry is in seconds, as in a JWT: two days are 172,800 seconds ahead. The cases show
    // that the limit for an early renewal lies between two and four days.
    await holdToken({ exp: Date.now() / 1_000 + days * 86_400 })
    await readProducts()
    expect(await asked()).toEqual(requests)
  })

  test.for([
    ['before', []],
    ['after', ['store_refresh 200']],
  ] as const)(
    'is renewed once at most when the clock of the device jumps ahead %s the sign-in',
    async ([when, renewals]) => {
      onTestFinished(() => void vi.useRealTimers())
      // Only Date is faked, 60 days ahead; real timers keep the requests running. A jump before
      // the sign-in must cause no renewal, and one after it a single renewal, not one for each
      // read.
      const jumpAhead = () => vi.useFakeTimers({ now: Date.now() + 60 * 86_400_000, toFake: ['Date'] })
      if (when === 'before') jumpAhead()
      await holdToken()
      if (when === 'after') jumpAhead()
      await readProducts()
      await readProducts()
      expect(await asked()).toEqual([...renewals, 'products 200', 'products 200'])
    },
  )

  test('is renewed once for all the requests that it was refused for', async () => {
    await holdToken()
    auth.save({ ...auth.load(), token: `${auth.load()?.token}x` })
    const answers = await Promise.all([readProducts(), readProducts(), readProducts()])
    expect(answers.map(({ data }) => data?.length)).toEqual([1, 1, 1])
    // Three parallel reads are refused for the spoiled token, yet they must wait for the same
    // renewal.
    expect((await asked()).filter((request) => request.startsWith('store_'))).toEqual(['store_refresh 200'])
  })

  test('is replaced by a login when it cannot be renewed, but not for a refusal of another kind', async () => {
    await holdToken({ refresh: 'used-up' })
    // Each refusal is used once, in this order. The first 403 has no code and is returned as it
    // is. The second carries 42501, Postgres's code for insufficient privilege, and sets off the
    // renewal, then the login, then the repeated read.
    await primary.refuse({ ...PRODUCTS, times: 1 }, 403, { message: 'blocked' })
    await primary.refuse({ ...PRODUCTS, times: 1 }, 403, { code: '42501' })
    expect([(await readProducts()).status, (await readProducts()).status]).toEqual([403, 200])
    expect(await asked()).toEqual([
      'products 403',
      'products 403',
      'store_refresh 200',
      'store_login 200',
      'products 200',
    ])
  })
})

describe('the background login', () => {
  test('pauses after a failure, unless it is forced', async () => {
    setAccount('000000')
    expect([await auth.silentLogin(), await auth.silentLogin()]).toEqual([false, false])
    // The second attempt fell into the pause, so just one request was logged. The forced login
    // further down gets through in spite of it.
    expect(await asked()).toHaveLength(1)
    setAccount(TEST_STORE.pin)
    expect(await auth.silentLogin('', true)).toBe(true)
  })

  test.for([
    ['without a PIN', () => setAccount()],
    ['with the digest of a PIN', () => setAccount(pinDigest(TEST_STORE.pin))],
    ["for a visitor of the owner's link", () => sessionStorage.setItem(STORAGE_KEYS.ACCESS_SOURCE, 'link')],
  ] as const)('sends nothing %s', async ([, prepare]) => {
    prepare()
    expect(await auth.silentLogin()).toBe(false)
    expect(await asked()).toEqual([])
  })

  // The account has no PIN here, so the employee list must supply it. The inactive owner with
  // 111111 is passed over, and the entry with nik 1000 is taken although it has no role.
  test("takes the active owner's PIN, and turns to the mirror when the primary is gone", async () => {
    setAccount()
    const employees = [
      { nik: '1001', role: 'OWNER', pin: '111111', status: 'inactive' },
      { nik: '1000', pin: TEST_STORE.pin },
    ]
    localStorage.setItem(STORAGE_KEYS.EMPLOYEES, JSON.stringify(employees))
    await primary.loseRequests()
    expect(await auth.silentLogin()).toBe(true)
    expect([connectionManager.getMode(), auth.load()?.origin]).toEqual(['cloud_mirror', mirror.anon.url])
  })

  test('leaves no token on a device that has logged out meanwhile', async () => {
    // Not awaited, so that the account disappears while the login is under way. The login must
    // then report false and store nothing.
    const login = auth.silentLogin()
    localStorage.removeItem(STORAGE_KEYS.LICENSE)
    expect([await login, auth.load()]).toEqual([false, undefined])
  })

  test("a typed PIN that the primary calls wrong isn't tried on the mirror", async () => {
    expect(await auth.reauthenticateWithPin(TEST_STORE.id, '000000')).toEqual({
      success: false,
      message: 'PIN Toko salah.',
    })
    // A wrong PIN is an answer and no outage, so the mirror's log stays empty.
    expect(await asked(mirror)).toEqual([])
  })
})

describe('a request that fails on the primary', () => {
  // PGRST205 is PostgREST's own code for an unknown table, so that 404 comes from a working
  // backend and is final, as are 400 and 409. A bare 404, a 429, a 503 or a 200 without rows sends
  // the read to the mirror.
  test.for([
    [404, { code: 'PGRST205' }, false],
    [400, {}, false],
    [409, {}, false],
    [404, {}, true],
    [429, {}, true],
    [503, {}, true],
    [200, {}, true],
  ] as const)('with %i %j goes to the mirror: %s', async ([status, body, isMirror]) => {
    await primary.refuse(PRODUCTS, status, body)
    const { error, ...answer } = await readProducts()
    expect(answer).toMatchObject({ isMirror, hadToken: true, status: isMirror ? 200 : status })
    expect(error?.message).toBe(isMirror ? undefined : `Select on products failed [${status}]: ${JSON.stringify(body)}`)
    expect(connectionManager.getActiveConfig().isMirror).toBe(isMirror)
  })

  test("and on the mirror answers the mirror's refusal, but for a function, which may have run", async () => {
    await holdToken()
    await primary.loseRequests()
    await mirror.refuse({}, 400)
    expect((await readProducts()).error?.message).toBe('Select on products mirror failed [400]: {}')
    connectionManager.switchToPrimary()
    // The primary still loses requests, hence status 0. A lost answer doesn't tell whether the
    // function ran, and a repeat on the mirror could apply the stock change twice.
    expect(await supabaseClient.rpc('apply_stock_delta')).toMatchObject({ status: 0, data: null })
  })

  test('stays failed for a client that is pinned to it', async () => {
    await holdToken()
    await primary.refuse(PRODUCTS, 503)
    // This client is bound to the given address: the 503 reaches the caller after one request, and
    // the mode stays primary.
    expect((await getLibraryClient(primary.anon.url, primary.anon.key).from('products')).status).toBe(503)
    expect([await asked(), connectionManager.getMode()]).toEqual([['products 503'], 'primary'])
  })

  test('is none that carries much and takes its time', async () => {
    await holdToken()
    const { held, release } = holdAnswer('POST', 'products')
    onTestFinished(() => void vi.useRealTimers())
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const row = { id: 'P2', store_id: TEST_STORE.id, description: 'x'.repeat(100_000) }
    const upsert = supabaseClient.upsert('products', row, 'id')
    // The clock may move only after the request has arrived, or the timeout might not be running
    // yet. Twenty seconds must not abort an upload with a description of 100,000 characters.
    await held
    vi.advanceTimersByTime(20_000)
    release()
    expect(await upsert).toMatchObject({ error: null, isMirror: false })
  })

  test('ends in time even while it waits for a token', async () => {
    await primary.delay({ path: '/rest/v1/rpc/store_login' }, 600_000)
    // The limit of 50 ms also covers the wait for the login, which is delayed by ten minutes. The
    // one logged request is that login.
    await expect(fetchWithTimeout(`${REST}products`, {}, 50)).rejects.toThrow(/abort/)
    await expect.poll(() => primary.requests()).toHaveLength(1)
    await testBackend()
    // Lets the background login settle, so that it can't reach into the next test.
    await auth.silentPromise
  })
})

test('an update reaches only the rows that it names, whatever their ids contain', async () => {
  // Commas, quotes and brackets have a meaning in a PostgREST list. Unquoted, "P1,P2" would be
  // read as the two ids P1 and P2, and both of those rows exist here.
  await primary.insert('products', [{ id: 'P1,P2' }, { id: 'P2' }, { id: 'P"(3)' }])
  const products = () => supabaseClient.from('products')
  await products().update({ name: 'Baru' }).in('id', ['P1,P2', 'P"(3)'])
  const { data } = await products().select('id').eq('name', 'Baru')
  expect(data?.map(({ id }) => id).sort()).toEqual(['P"(3)', 'P1,P2'])
  // A single row that isn't found gives null without an error.
  expect(await products().eq('id', 'P9').single()).toMatchObject({ data: null, error: null })
})

test("a channel hears the store's changes and broadcasts, and takes the place of its forerunner", async () => {
  await holdToken()
  const heard: unknown[] = []
  const listen = (tag: string) =>
    supabaseClient
      .channel('toko')
      .on('postgres_changes', { table: 'products' }, ({ eventType }) => heard.push(`${tag} ${eventType}`))
      .on('broadcast', { event: 'halo' }, ({ payload }) => heard.push(payload))
      .subscribe((status) => heard.push(`${tag} ${status}`))
  const old = listen('old')
  await expect.poll(() => heard).toContain('old SUBSCRIBED')
  // Both channels have the same name, so this also checks that closing the first doesn't silence
  // the second.
  old.unsubscribe()
  const current = listen('new')
  onTestFinished(() => current.unsubscribe())
  await expect.poll(() => heard).toContain('new SUBSCRIBED')
  await primary.insert('products', [{ id: 'P2' }])
  // The broadcast comes from a second signed-in client, which sends it once its own subscription
  // reports back.
  const other = (await realtimeOf(await primary.signIn())).channel('toko')
  other.subscribe(() => other.send({ type: 'broadcast', event: 'halo', payload: { n: 1 } }))
  // The exact list also rules out a late event for the old channel and a doubled insert.
  await expect.poll(() => heard).toEqual(['old SUBSCRIBED', 'new SUBSCRIBED', 'new INSERT', { n: 1 }])
})

/*
 * Exercises a running backend over HTTP, from sign-up and PIN resets to Google sign-in, served
 * pages, injected faults and demo data. One backend serves the whole file and is reset before each
 * test, so the tests must not run side by side. Requests go mainly through the anon client, and
 * store clients come from signing in with it. The /__test/ paths steer the server, and the tests
 * count on its codes being '123456'.
 */
import { once } from 'node:events'
import { type RequestOptions, request } from 'node:http'
import { runInNewContext } from 'node:vm'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { MAX_BYTES } from './http/http.js'
import { asRecord } from './http/json.js'
import type { Backend } from './server.js'
import { startTestBackend } from './testing/test_backend.js'
import { TEST_STORE, TestClient } from './testing/test_client.js'

const { id: STORE, pin: PIN, phone: PHONE, email: EMAIL } = TEST_STORE

let backend: Backend
let anon: TestClient

beforeAll(async () => {
  backend = await startTestBackend()
  anon = new TestClient(backend.settings.primaryUrl, backend.settings.primaryAnonKey)
})
// A reset also ends the sessions of earlier tests, so a signed-in client cannot be kept from one
// test to the next.
beforeEach(() => anon.send('POST /__test/reset'))
afterAll(() => backend.close())

/**
 * Puts the HTTP status beside the fields of the body, so one toMatchObject can check both. A body
 * field called status would replace it.
 */
async function post(path: string, body: object) {
  const answer = await anon.send(`POST ${path}`, body)
  return { status: answer.status, ...asRecord(answer.body) }
}

async function canSignIn(store: string, pin: string): Promise<unknown> {
  return asRecord((await anon.call('store_login', { p_store_id: store, p_pin: pin })).body).success
}

/**
 * Signs in anew on each call, because a token from before a reset no longer works after it.
 */
async function products(): Promise<unknown> {
  return (await (await anon.signIn(STORE, PIN)).send('GET /rest/v1/products')).body
}

/**
 * node:http sends the path and the Host header as given, whereas fetch would resolve '/../' and
 * set its own Host. resume() discards the body, so the socket is not left waiting for a reader.
 */
async function statusOf(options: RequestOptions): Promise<number> {
  const [response] = await once(request(anon.url, options).end(), 'response')
  return response.resume().statusCode
}

test('a store signs up with the code sent to its number', async () => {
  // The dashes go and the leading 0 becomes 62, so 0857-0000-111 turns into 628570000111. The
  // sign-in below writes the number with spaces, to show that the spelling does not matter.
  const phone = '0857-0000-111'
  const sent = await post('/api/send-otp', { phone, whatsapp: phone, storeName: 'Toko Baru', action: 'REGISTER' })
  expect(sent).toMatchObject({ status: 200, success: true, phone: '628570000111', waSent: true })
  const code = await anon.send('GET /__test/otp?to=628570000111')
  expect(code.body).toEqual({ code: '123456' })

  const form = { ...sent, storeName: 'Toko Baru', pin: '4455', deviceId: 'DEV-1' }
  // A wrong code must not use up the right one: the same form passes next with '123456'.
  expect(await post('/api/verify-otp', { ...form, otp: '000000' })).toMatchObject({ status: 400, success: false })
  const created = await post('/api/verify-otp', { ...form, otp: '123456' })
  expect(created).toMatchObject({ success: true, storeId: expect.stringMatching(/^STR-[A-Z0-9]{4}$/) })
  expect(await canSignIn('0857 0000 111', '4455')).toBe(true)

  const again = await post('/api/send-otp', { phone, whatsapp: phone, action: 'REGISTER' })
  expect(again).toMatchObject({ status: 409, code: 'ALREADY_REGISTERED', existingStoreId: asRecord(created).storeId })
})

// One matching contact is not enough when two are given: the fourth row has the right number but a
// foreign address and gets 404. The last address holds an escape character and is refused with 400
// instead.
test.each([
  [{ phone: PHONE, whatsapp: PHONE }, 200],
  [{ email: EMAIL, channel: 'email' }, 200],
  [{ phone: PHONE, whatsapp: PHONE, email: EMAIL }, 200],
  [{ phone: PHONE, whatsapp: PHONE, email: 'maling@jahat.example' }, 404],
  [{ email: 'siapa@lain.example', channel: 'email' }, 404],
  [{ email: 'kode\u001b[2J@lain.example', channel: 'email' }, 400],
])('a forgotten PIN, asked for with %j', async (contact, status) => {
  const sent = await post('/api/send-otp', { ...contact, action: 'RESET_PIN' })
  expect(sent.status).toBe(status)
  // The reset is tried even after a refusal, to prove that the PIN does not change then.
  await post('/api/reset-pin', { ...sent, ...contact, identifier: PHONE, otp: '123456', newPin: '778899' })
  expect(await canSignIn(STORE, '778899')).toBe(status === 200)
})

test('a new PIN ends the sessions of all other devices, and a reset those of all', async () => {
  const { mirrorUrl, mirrorAnonKey } = backend.settings
  const mirror = new TestClient(mirrorUrl, mirrorAnonKey)
  // Signs a device in and returns a probe. Each run of the probe tries the access token and the
  // refresh token of that sign-in, and hands back the client for further calls.
  const signIn = async (endpoint: TestClient, device: string, pin: string) => {
    const { body } = await endpoint.call('store_login', { p_store_id: STORE, p_pin: pin, p_device_id: device })
    const { token, refresh_token } = asRecord(body)
    const client = endpoint.withToken(token)
    return async () => {
      const { status } = await client.send('GET /rest/v1/products')
      const renewal = await endpoint.call('store_refresh', { p_refresh_token: refresh_token, p_device_id: device })
      return { client, status, isRenewed: asRecord(renewal.body).success }
    }
  }
  const setPin = (client: TestClient, p_pin: string) =>
    client.call('set_store_pin', { p_store_id: STORE, p_pin, p_phone: null })
  // The lost device signs in on both endpoints, since a PIN change made on one must end the
  // sessions on the other too.
  const lost = [await signIn(anon, 'DEV-LOST', PIN), await signIn(mirror, 'DEV-LOST', PIN)]
  const own = await signIn(anon, 'DEV-OWN', PIN)
  // A second session under the same device id, which has to outlive the PIN change that the first
  // one makes.
  const tab = await signIn(anon, 'DEV-OWN', PIN)

  const { client } = await own()
  // Setting the PIN that is already in force comes first, and must leave the client able to make
  // the real change.
  await setPin(client, PIN)
  expect((await setPin(client, '778899')).body).toEqual({ success: true })
  for (const till of lost) {
    const { client, status, isRenewed } = await till()
    expect([status, isRenewed, (await setPin(client, '1111')).status]).toEqual([401, false, 401])
  }
  expect(await tab()).toMatchObject({ status: 200, isRenewed: true })

  const nameless = await signIn(anon, '', '778899')
  const sent = await post('/api/send-otp', { whatsapp: PHONE, action: 'RESET_PIN' })
  await post('/api/reset-pin', { ...sent, otp: '123456', newPin: '224466' })
  expect((await client.send('GET /rest/v1/products')).status).toBe(401)
  expect(await nameless()).toMatchObject({ status: 401, isRenewed: false })
  // The device id itself is not barred: with the new PIN it gets a working session again.
  expect(await (await signIn(anon, 'DEV-LOST', '224466'))()).toMatchObject({ status: 200 })
})

test('a number that two stores have resets no PIN, unless the address or the name tells them apart', async () => {
  const other = { whatsapp: '6285700001111', email: 'lain@toko.example' }
  const signUp = await post('/api/send-otp', other)
  await post('/api/verify-otp', { ...signUp, storeName: 'Toko Lain', pin: '4455', otp: '123456' })
  const store = await anon.signIn(STORE, PIN)
  // Gives the test store the other store's number, so that the number alone now fits two accounts.
  await store.send(`PATCH /rest/v1/store_licenses?store_id=eq.${STORE}&select=id`, { whatsapp: other.whatsapp })

  const refused = await post('/api/send-otp', { whatsapp: other.whatsapp, action: 'RESET_PIN' })
  expect(refused).toMatchObject({ success: false, message: expect.stringContaining('lebih dari satu toko') })

  // The address singles out the other store, so its PIN becomes 778899 while the test store keeps
  // its own. Further down the store name picks the test store in the same way.
  const sent = await post('/api/send-otp', { ...other, action: 'RESET_PIN' })
  await post('/api/reset-pin', { ...sent, otp: '123456', newPin: '778899' })
  expect([await canSignIn(other.email, '778899'), await canSignIn(STORE, PIN)]).toEqual([true, true])

  const named = await post('/api/send-otp', { whatsapp: other.whatsapp, storeName: 'Toko Uji', action: 'RESET_PIN' })
  await post('/api/reset-pin', { ...named, otp: '123456', newPin: '224466' })
  expect([await canSignIn(other.email, '778899'), await canSignIn(STORE, '224466')]).toEqual([true, true])
})

test('a code is worthless after five wrong tries, and for anything but its purpose', async () => {
  const sent = await post('/api/send-otp', { whatsapp: PHONE, action: 'RESET_PIN' })
  // Five failures use up the code, so the sixth try fails although '123456' is right.
  for (const otp of ['1', '2', '3', '4', '5']) await post('/api/reset-pin', { ...sent, otp, newPin: '778899' })
  expect(await post('/api/reset-pin', { ...sent, otp: '123456', newPin: '778899' })).toMatchObject({ status: 400 })

  // The code is right here too, but it was sent for REGISTER and must not open a reset.
  const signUp = await post('/api/send-otp', { whatsapp: '085700001111', action: 'REGISTER' })
  expect(await post('/api/reset-pin', { ...signUp, otp: '123456', newPin: '778899' })).toMatchObject({ status: 400 })
})

test('a Google account signs a new store up, and signs in with a ticket that works once', async () => {
  await anon.send('POST /__test/google', { email: 'ayu@mail.example', name: 'Ayu Wulandari é' })
  const registration = await comeBackFromGoogle()
  const regToken = registration.get('google_reg') ?? ''
  // The part before the dot is base64url of UTF-8 JSON, and the é in the name shows that it
  // survives the trip.
  const profile = JSON.parse(Buffer.from(regToken.split('.')[0] ?? '', 'base64url').toString())
  expect(profile).toMatchObject({ email: 'ayu@mail.example', name: 'Ayu Wulandari é' })

  const form = { storeName: 'Toko Ayu', phone: '6285711', whatsapp: '628571112222', pin: '4455', deviceId: 'DEV-1' }
  // One added character must break the token, and the failed try must leave the unaltered token
  // usable.
  expect(await post('/api/auth/google/complete-signup', { ...form, regToken: `${regToken}x` })).toMatchObject({
    status: 400,
  })
  const created = await post('/api/auth/google/complete-signup', { ...form, regToken })
  expect(created).toMatchObject({ success: true, license: { owner_email: 'ayu@mail.example' } })

  // The address now belongs to a store, so the same trip brings a ticket and not a registration
  // token.
  const ticket = (await comeBackFromGoogle()).get('google_ticket')
  const session = await post('/api/auth/google/exchange', { ticket, deviceId: 'DEV-1' })
  const store = anon.withToken(asRecord(asRecord(session).auth).token)
  expect(await store.send('GET /rest/v1/employees')).toEqual({ status: 200, body: [] })
  expect(await post('/api/auth/google/exchange', { ticket, deviceId: 'DEV-1' })).toMatchObject({ status: 400 })
})

/**
 * Starts the sign-in and reads the parameters of the redirect without following it. With no
 * Location header the URL is 'none:', whose parameters are empty, so a size of 0 tells that
 * nothing was handed over.
 */
async function comeBackFromGoogle(origin = anon.url, init: RequestInit = {}): Promise<URLSearchParams> {
  const query = new URLSearchParams({ target: 'pos', mode: 'login', origin, return_path: '/' })
  const response = await fetch(`${anon.url}/api/auth/google/start?${query}`, { redirect: 'manual', ...init })
  return new URL(response.headers.get('location') ?? 'none:').searchParams
}

test('without a named account Google sign-in asks for one, and for the code in the terminal', async () => {
  const query = new URLSearchParams({ origin: anon.url, return_path: '/owner' })
  const page = await (await fetch(`${anon.url}/api/auth/google/start?${query}`)).text()
  const challenge = /name="challenge" value="(.*?)"/.exec(page)?.[1] ?? ''
  const choose = (code: string) =>
    comeBackFromGoogle(anon.url, { method: 'POST', body: new URLSearchParams({ challenge, code, email: EMAIL }) })
  // The wrong code brings no ticket, and the same challenge must still work with the right code
  // afterwards.
  expect((await choose('000000')).size).toBe(0)
  expect((await choose('123456')).has('google_ticket')).toBe(true)
})

test('a wrong code leaves the typed address standing, as text', async () => {
  const query = new URLSearchParams({ origin: anon.url, return_path: '/' })
  const body = new URLSearchParams({ code: '000000', email: '"><b>@mail.example' })
  const page = await (await fetch(`${anon.url}/api/auth/google/start?${query}`, { method: 'POST', body })).text()
  // The quote is escaped so that the address cannot end the value attribute, and < so that it
  // cannot open a tag; > may stay as it is.
  expect(page).toContain('name="email" value="&#34;>&#60;b>@mail.example"')
})

test('a ticket goes to pages on this machine only', async () => {
  await anon.send('POST /__test/google', { email: EMAIL, name: '' })
  expect((await comeBackFromGoogle('https://jahat.example')).size).toBe(0)
  expect((await comeBackFromGoogle('http://localhost:5173')).has('google_ticket')).toBe(true)
})

test('the pages are served with the settings of this server, and nothing else is', async () => {
  const script = await (await fetch(`${anon.url}/deployment.js`)).text()
  const page = {}
  // The globals that the script sets land on page, which takes the place of the browser's window.
  runInNewContext(script, page)
  expect(page).toMatchObject({ VELMORAN_DEPLOYMENT: { ...backend.settings, pinSalt: expect.any(String) } })

  expect(await statusOf({ path: '/content_policy.js' })).toBe(200)
  // These are plain and encoded ways out of the folder, a zero byte, and a percent sign without
  // digits. The path is compared along with the status so that a failure names it.
  for (const path of [
    '/../package.json',
    '/..%2fpackage.json',
    '/%2e%2e/package.json',
    '/..%5cpackage.json',
    '/%00',
    '/%',
  ]) {
    expect([path, await statusOf({ path })]).toEqual([path, 404])
  }
})

test('faults and the log let a test break and watch the server', async () => {
  const read = 'GET /rest/v1/products?select=id&limit=1'
  await anon.send('POST /__test/fault', {
    endpoint: 'primary',
    method: 'GET',
    path: '/rest/v1/products',
    status: 503,
    times: 1,
  })
  expect((await anon.send(read)).status).toBe(503)
  expect((await anon.send(read)).status).toBe(200)
  await anon.send('POST /__test/fault', { endpoint: 'primary', path: '/rest/', query: 'limit=1', drop: true })
  await expect(anon.send(read)).rejects.toThrow('fetch failed')
  const log = await anon.send('GET /__test/log')
  // A dropped request is logged with status 0. toMatchObject wants arrays of equal length, so this
  // also shows that the calls to /__test/ stay out of the log.
  expect(log.body).toMatchObject([503, 200, 0].map((status) => ({ method: 'GET', query: 'select=id&limit=1', status })))
})

test('an answer can be lost after the request was carried out', async () => {
  const store = await anon.signIn(STORE, PIN)
  await anon.send('POST /__test/fault', { method: 'POST', path: '/rest/v1/products', dropAnswer: true })
  await expect(store.send('POST /rest/v1/products', { id: 'P1', store_id: STORE })).rejects.toThrow('fetch failed')
  // The row is there although its sender saw a failure, so a client cannot take a failed request
  // for one that had no effect.
  expect((await store.send('GET /rest/v1/products?select=id')).body).toEqual([{ id: 'P1' }])
})

test('a request that is held up over a reset is not carried out', async () => {
  const store = await anon.signIn(STORE, PIN)
  // Ten minutes is far longer than the test should take, so it is the reset that has to end the
  // wait.
  await anon.send('POST /__test/fault', { path: '/rest/', delayMs: 600_000 })
  // The catch is attached at once, since the rejection comes while the test is still awaiting the
  // reset.
  const held = store.send('POST /rest/v1/products', { id: 'P1', store_id: STORE }).catch(() => 'cut')
  // Two entries, the sign-in and the held request, show that the server has received the write
  // before the reset is sent.
  await expect.poll(async () => (await anon.send('GET /__test/log')).body).toHaveLength(2)
  await anon.send('POST /__test/reset')
  expect(await held).toBe('cut')
  expect(await products()).toEqual([])
})

test('requests that are under way at a reset leave nothing behind it', async () => {
  const store = await anon.signIn(STORE, PIN)
  // Four requests at once can leave four connections open, enough for the three writes and the
  // reset to set off together.
  await Promise.all([store, store, store, anon].map((client) => client.send('GET /rest/v1/products')))
  const writes = ['P1', 'P2', 'P3'].map((id) => store.send('POST /rest/v1/products', { id, store_id: STORE }))
  // Each request must get some answer, as a rejected one would fail Promise.all. The status of the
  // writes is left open, since it depends on the order in which they arrive.
  await Promise.all([...writes, anon.send('POST /__test/reset')])
  expect(await products()).toEqual([])
})

test('what a device of the time before a reset sends is refused', async () => {
  const store = await anon.signIn(STORE, PIN)
  // node:http lets the body go out in two halves with the reset between them. The token was good
  // when the upload began and is void when the body ends, so the answer must be 401.
  const upload = request(`${anon.url}/rest/v1/products`, {
    method: 'POST',
    headers: { apikey: anon.key, authorization: `Bearer ${store.token}` },
  })
  upload.write('{ "id": "P1", ')
  await anon.send('POST /__test/reset')
  upload.end(`"store_id": "${STORE}" }`)
  const [response] = await once(upload, 'response')
  expect([response.resume().statusCode, await products()]).toEqual([401, []])
})

// The port does not matter, but the host must match as a whole: '127.0.0.1.jahat.example' begins
// like a local address and is refused. Browsers send the origin 'null' for pages such as sandboxed
// frames.
test.each([
  [{ host: 'localhost:4173', origin: 'http://127.0.0.1:5173' }, 200],
  [{ host: 'jahat.example' }, 403],
  [{ host: '127.0.0.1.jahat.example' }, 403],
  [{ origin: 'https://jahat.example' }, 403],
  [{ origin: 'http://localhost.jahat.example' }, 403],
  [{ origin: 'null' }, 403],
])('only pages of this machine are answered: %j', async (headers, status) => {
  expect(await statusOf({ path: '/deployment.js', headers })).toBe(status)
})

test('a body that is too large is refused before it has ended', async () => {
  const upload = request(anon.url, { method: 'POST', path: '/nowhere' })
  // The request is not ended, so an answer can come only if the server counts the bytes as they
  // arrive.
  upload.write(Buffer.alloc(MAX_BYTES + 1))
  const [response] = await once(upload, 'response')
  upload.destroy()
  expect(response.statusCode).toBe(413)
  expect((await anon.send('POST /nowhere', 'x'.repeat(2 * MAX_BYTES))).status).toBe(413)
  // The two bytes left out make room for the quotes of a JSON string, which brings the body to
  // exactly MAX_BYTES. It passes the limit and gets the 404 of an unknown path.
  expect((await anon.send('POST /nowhere', 'x'.repeat(MAX_BYTES - 2))).status).toBe(404)
})

test('the numbers of the demo shop add up', async () => {
  await anon.send('POST /__test/reset', { demo: true })
  // Most columns count rows whose stored total differs from the sum of its parts. A closing
  // expects cash sales plus cash debt payments, less refunds, drops and expenses: 500 + 100 - 50 -
  // 200 - 30 = 320. Its coalesce calls matter, since a sum over no rows is null and would hide a
  // wrong total. sold_short adds up the mutations in order of time: 5, -3, -4 gives 5, 2, -2 and
  // counts once.
  const { body } = await anon.send('POST /__test/sql', {
    sql: `select
      (select count(*)::int from products) as products,
      (select count(*)::int from transactions) > 300 as has_sales,
      (select array_agg(distinct status) from kasbon_records) as debts,
      (select count(*)::int from products where stock <> (
        select sum(qty) from stock_mutations where product_id = products.id)) as wrong_stock,
      (select count(*)::int from transactions where (subtotal, profit) <> (
        select sum(price * qty), sum((price - "costPrice") * qty)
        from jsonb_to_recordset(items) as line(price int, "costPrice" int, qty int))) as wrong_sales,
      (select count(*)::int from members where total_spend <> (
        select sum(payable_amount) from transactions where member_id = members.id)) as wrong_members,
      (select count(*)::int from (
        select sum(qty) over (partition by product_id order by created_at) as stock from stock_mutations) card
        where stock < 0) as sold_short,
      (select count(*)::int from klerk_records closing where expected_cash <>
        (select coalesce(sum(grand_total), 0) from transactions where klerk_id = closing.id and payment_method = 'CASH')
        + (select coalesce(sum(amount), 0) from kasbon_payments where klerk_id = closing.id and payment_method = 'cash')
        - (select coalesce(sum(total_refund), 0) from returns where closing.return_ids ? id)
        - (select coalesce(sum(amount), 0) from cash_drops where klerk_id = closing.id)
        - (select coalesce(sum(amount), 0) from expenses where klerk_id = closing.id)
        or expected_cash < 0) as wrong_closings`,
  })
  const faults = { wrong_stock: 0, wrong_sales: 0, wrong_members: 0, sold_short: 0, wrong_closings: 0 }
  // array_agg(distinct) sorts its values, hence the alphabetical order of debts.
  expect(body).toEqual([{ products: 62, has_sales: true, debts: ['OPEN', 'PAID', 'PARTIAL'], ...faults }])
})

/*
 * Runs the REST interface of a started test backend from the outside, through HTTP clients for an
 * anonymous caller, a signed-in store and the mirror endpoint. The tests share one backend and one
 * set of products that are written once before them, so their order matters: a later test sees
 * what an earlier one changed. Reads and refusals come first, then writes, logins and tokens, and
 * last the changes to the store account. Where a reply alone would not prove the effect, the sql
 * helper looks into the database.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { asRecord } from '../http/json.js'
import type { Backend } from '../server.js'
import { startTestBackend } from '../testing/test_backend.js'
import { TEST_STORE, TEST_VENDOR_PIN, TestClient } from '../testing/test_client.js'

const { id: STORE, pin: PIN, phone: PHONE, email: EMAIL } = TEST_STORE
/**
 * Rows of three owners: MASTER, the store under test and a foreign store. The comma and quotes in
 * the name of P1 are there to test the splitting of quoted values, and the missing barcodes to
 * test how null is filtered and sorted.
 */
const PRODUCTS = [
  { id: 'FMCG-1', store_id: 'MASTER', name: 'Sabun', price: 4500, stock: 0, barcode: null },
  { id: 'P1', store_id: STORE, name: 'Kopi, "hitam"', price: 2000, stock: 5, barcode: '899' },
  { id: 'P2', store_id: STORE, name: 'Teh', price: 3000, stock: 7, barcode: '898' },
  { id: 'P3', store_id: STORE, name: 'Gula', price: 19000, stock: 2, barcode: null },
  { id: 'Q1', store_id: 'STR-LAIN', name: 'Rahasia', price: 1, stock: 1, barcode: null },
]

let backend: Backend
let anon: TestClient
let store: TestClient
let mirrorAnon: TestClient

beforeAll(async () => {
  backend = await startTestBackend()
  const { primaryUrl, primaryAnonKey, mirrorUrl, mirrorAnonKey } = backend.settings
  anon = new TestClient(primaryUrl, primaryAnonKey)
  mirrorAnon = new TestClient(mirrorUrl, mirrorAnonKey)
  // The reset comes before the sign-in and the products, so that both build on the state it
  // leaves.
  await anon.send('POST /__test/reset')
  store = await anon.signIn(STORE, PIN)
  // The columns are listed because json_populate_recordset fills absent fields with null. Without
  // the list, is_active would be inserted as null, which its not-null constraint refuses, instead
  // of taking its default. These rows cannot come through the store client, which may not write
  // for STR-LAIN.
  await sql(
    `insert into products(id, store_id, name, price, stock, barcode)
     select id, store_id, name, price, stock, barcode from json_populate_recordset(null::products, $1)`,
    [PRODUCTS],
  )
})

afterAll(() => backend.close())

/**
 * Runs a statement through the test route, on the primary endpoint unless another is named, and
 * returns the rows. It also reaches rows that the store client cannot see, such as Q1.
 */
async function sql(statement: string, params: unknown[] = [], endpoint = 'primary') {
  const { body } = await anon.send('POST /__test/sql', { endpoint, sql: statement, params })
  return body
}

// Q1 is missing from these results because it belongs to another store. In the second case the
// prices fall from P3 (19000) over FMCG-1 (4500) and P2 (3000) to P1 (2000); offset 1 skips P3 and
// limit 2 keeps the next two. barcode=neq.899 returns P2 alone, since comparing null with a value
// is not true in SQL.
test.each([
  ['select=id&order=id', ['FMCG-1', 'P1', 'P2', 'P3']],
  ['select= id , name &order=price.desc&limit=2&offset=1', ['FMCG-1', 'P2']],
  ['order=barcode.desc.nullslast,id&id=like.P*', ['P1', 'P2', 'P3']],
  ['order=id&limit=0', []],
  ['order=id&barcode=neq.899', ['P2']],
  ['order=id&barcode=is.null&is_active=is.true', ['FMCG-1', 'P3']],
  ['order=id&is_active=neq.false&price=gte.3000&price=lt.19000', ['FMCG-1', 'P2']],
  ['order=id&name=in.(Teh,"Kopi, \\"hitam\\"")', ['P1', 'P2']],
  ['id=in.()', []],
  ['order=id&or=(name.eq."Kopi, \\"hitam\\"",name.ilike.*GUL*)', ['P1', 'P3']],
])('a store reads products by %s', async (query, ids) => {
  // encodeURI escapes spaces, quotes and backslashes but leaves & and = alone, so the query keeps
  // its parameters.
  const answer = await store.send(`GET /rest/v1/products?${encodeURI(query)}`)
  // Comparing whole arrays checks the order and the number of rows too, not just that the ids
  // occur.
  expect(answer).toEqual({ status: 200, body: ids.map((id) => expect.objectContaining({ id })) })
})

test('everybody else reads what is theirs', async () => {
  const { body } = await anon.call('vendor_login', { p_pin: TEST_VENDOR_PIN })
  const vendor = anon.withToken(asRecord(body).jwt)
  const read = async (client: TestClient, path: string) => (await client.send(`GET /rest/v1/${path}`)).body
  expect(await read(anon, 'products?select=id')).toEqual([{ id: 'FMCG-1' }])
  expect(await read(anon, 'employees')).toEqual([])
  // The store names no columns here, so the answer holds what * stands for, and the digest of the
  // PIN must not be among it.
  expect(await read(store, 'store_licenses')).toEqual([expect.not.objectContaining({ pin_hash: expect.anything() })])
  expect(await read(vendor, 'products?select=id&store_id=eq.STR-LAIN')).toEqual([{ id: 'Q1' }])
  // The columns are named because an anonymous select=* on this table is refused, as the last case
  // of the next table shows.
  expect(await read(anon, `store_licenses?select=store_id,whatsapp&or=(whatsapp.eq."${PHONE}")`)).toEqual([
    { store_id: STORE, whatsapp: PHONE },
  ])
})

/**
 * P9 is not among PRODUCTS, so a refused write leaves no trace and the upsert test can create it.
 */
const product = (columns: object) => ({ id: 'P9', store_id: STORE, ...columns })

// Each case gives the caller, request, body, status, code and message. The code 42501 appears with
// both statuses: 403 for a store, which is known but not allowed, and 401 for an anonymous caller,
// who could still sign in. The body { b: 1, a: 2 } yields gone(a, b), as the names are sorted for
// the message.
test.each<[string, string, unknown, number, string, string]>([
  [
    'store',
    'GET /rest/v1/gone',
    undefined,
    404,
    'PGRST205',
    "Could not find the table 'public.gone' in the schema cache",
  ],
  [
    'store',
    'POST /rest/v1/rpc/gone',
    { b: 1, a: 2 },
    404,
    'PGRST202',
    'Could not find the function public.gone(a, b) in the schema cache',
  ],
  [
    'store',
    'POST /rest/v1/rpc/store_login',
    { p_pin: '1' },
    404,
    'PGRST202',
    'Could not find the function public.store_login(p_pin) in the schema cache',
  ],
  [
    'store',
    'POST /rest/v1/products',
    product({ tax: 1 }),
    400,
    'PGRST204',
    "Could not find the 'tax' column of 'products' in the schema cache",
  ],
  ['store', 'GET /rest/v1/products?select=tax', undefined, 400, '42703', 'column products.tax does not exist'],
  ['store', 'GET /rest/v1/products?tax=eq.1', undefined, 400, '42703', 'column products.tax does not exist'],
  ['store', 'GET /rest/v1/products?order=tax.asc', undefined, 400, '42703', 'column products.tax does not exist'],
  [
    'store',
    'POST /rest/v1/products',
    product({ is_active: null }),
    400,
    '23502',
    'null value in column "is_active" of relation "products" violates not-null constraint',
  ],
  [
    'store',
    'POST /rest/v1/products',
    [product({}), product({ name: 'x' })],
    400,
    'PGRST102',
    'All object keys must match',
  ],
  ['store', 'POST /rest/v1/products', 'no object', 400, 'PGRST102', 'Empty or invalid json'],
  [
    'store',
    'POST /rest/v1/products',
    product({ price: 'dua' }),
    400,
    '22P02',
    'invalid input syntax for type numeric: "dua"',
  ],
  [
    'store',
    'POST /rest/v1/products',
    { id: 'P9', store_id: 'STR-LAIN' },
    403,
    '42501',
    'new row violates row-level security policy for table "products"',
  ],
  [
    'store',
    'POST /rest/v1/products',
    { id: 'Q1', store_id: STORE },
    403,
    '42501',
    expect.stringContaining('row-level security policy'),
  ],
  ['store', 'POST /rest/v1/app_config', { key: 'x' }, 403, '42501', 'permission denied for table app_config'],
  [
    'store',
    'POST /rest/v1/rpc/set_store_pin',
    { p_store_id: 'STR-LAIN', p_pin: '1111', p_phone: null },
    403,
    '42501',
    'permission denied for function set_store_pin',
  ],
  ['anon', 'POST /rest/v1/products', product({}), 401, '42501', 'permission denied for table products'],
  [
    'anon',
    'GET /rest/v1/store_licenses?select=pin_hash',
    undefined,
    401,
    '42501',
    'permission denied for table store_licenses',
  ],
  [
    'anon',
    'GET /rest/v1/store_licenses?select=*',
    undefined,
    401,
    '42501',
    'permission denied for table store_licenses',
  ],
])('%s is refused: %s %j', async (who, request, body, status, code, message) => {
  const answer = await (who === 'store' ? store : anon).send(request, body)
  // The whole body is compared, so details and hint must be there as null.
  expect(answer).toEqual({ status, body: { code, message, details: null, hint: null } })
})

test('an upsert writes the columns it brings and leaves the others', async () => {
  const path = 'POST /rest/v1/products?on_conflict=id'
  const created = await store.send(path, product({ name: 'Roti', stock: 4 }))
  expect(created).toEqual({ status: 201, body: [expect.objectContaining({ name: 'Roti', stock: 4, is_active: true })] })
  // Only the price is sent, so name and stock must keep the values of the first call.
  const changed = await store.send(path, [product({ price: 9000 })])
  expect(changed.body).toEqual([expect.objectContaining({ name: 'Roti', stock: 4, price: 9000 })])

  // The preferences are tested apart. Merging without asking for the row answers 201 with no body;
  // asking for the row without merging makes it a plain insert, which meets the existing P9 and
  // ends in 409.
  expect(await store.send(path, product({ price: 1 }), 'resolution=merge-duplicates')).toEqual({ status: 201 })
  expect(await store.send(path, product({ price: 1 }), 'return=representation')).toMatchObject({ status: 409 })
  expect(await store.send('PATCH /rest/v1/products?id=eq.P9', { price: 2 }, 'return=minimal')).toEqual({ status: 204 })
  // The removed row comes back with price 2, which proves that the PATCH before it took effect
  // although it answered without a body.
  expect((await store.send('DELETE /rest/v1/products?id=in.(P9)')).body).toEqual([
    expect.objectContaining({ price: 2 }),
  ])
})

test('the rows of another store cannot be changed or removed', async () => {
  // A row that the caller may not see matches no filter, so the answer is an empty list and not an
  // error. The query below checks that Q1 really is unchanged; it gives the numeric price as the
  // text 1.
  expect((await store.send('PATCH /rest/v1/products?id=eq.Q1', { price: 5 })).body).toEqual([])
  expect((await store.send('DELETE /rest/v1/products?id=eq.Q1')).body).toEqual([])
  expect(await sql("select name, price from products where id = 'Q1'")).toEqual([{ name: 'Rahasia', price: '1' }])
})

// P3 is first stamped 2099 and then sent again with 2020. The second write is accepted, but the
// later time stays.
test('a product never looks older than it was', async () => {
  const row = (updated_at: string) => ({ id: 'P3', store_id: STORE, updated_at })
  await store.send('POST /rest/v1/products', row('2099-01-02T03:04:05.678Z'))
  const { body } = await store.send('POST /rest/v1/products?select=updated_at', row('2020-01-01T00:00:00.000Z'))
  expect(body).toEqual([{ updated_at: '2099-01-02T03:04:05.678+00:00' }])
})

/**
 * Holds both kinds of quotes, a closing bracket, a second statement and a comment start, so it
 * would change a statement if it were pasted into an identifier or a string.
 */
const ATTACK = `P1"); drop table expenses; --'`

// The status tells which way the text went. As a filter value it is bound and finds nothing (200),
// as a column, order word or limit it is refused (400), as a table it is not found (404), and as a
// product name it is stored (201). The word constructor checks that operators are looked up in a
// way that does not find inherited object properties.
test.each([
  [`GET /rest/v1/products?id=eq.${encodeURIComponent(ATTACK)}`, undefined, 200],
  [`GET /rest/v1/products?or=(id.eq.${encodeURIComponent(ATTACK)})`, undefined, 200],
  [`GET /rest/v1/products?${encodeURIComponent(ATTACK)}=eq.1`, undefined, 400],
  [`GET /rest/v1/products?select=${encodeURIComponent(ATTACK)}`, undefined, 400],
  [`GET /rest/v1/products?order=id.${encodeURIComponent(ATTACK)}`, undefined, 400],
  [`GET /rest/v1/products?limit=${encodeURIComponent(ATTACK)}`, undefined, 400],
  ['GET /rest/v1/products?id=constructor.1', undefined, 400],
  ['GET /rest/v1/products?id=is.true;drop table expenses', undefined, 400],
  [`GET /rest/v1/${encodeURIComponent(ATTACK)}`, undefined, 404],
  ['GET /rest/v1/internal.refresh_tokens', undefined, 404],
  [`POST /rest/v1/products?on_conflict=${encodeURIComponent(ATTACK)}`, product({}), 400],
  ['POST /rest/v1/products', product({ [ATTACK]: 1 }), 400],
  ['POST /rest/v1/products', product({ name: ATTACK }), 201],
])('hostile input stays input: %s %j', async (request, body, status) => {
  expect((await store.send(request, body)).status).toBe(status)
  // Tables named expenses exist in two schemas, and both must still be there after each request.
  expect(await sql("select count(*)::int from pg_tables where tablename = 'expenses'")).toEqual([{ count: 2 }])
})

// P1 starts at 5, and -8 and 1 add up to -7, so -2 is expected: the sum is applied once and not
// cut off at 0. The id gone and the foreign Q1 are left out of the answer without an error.
test('stock changes add up, and unknown or foreign products are left out', async () => {
  const p_deltas = [
    { id: 'P1', delta: -8 },
    { id: 'P1', delta: 1 },
    { id: 'gone', delta: 1 },
    { id: 'Q1', delta: 1 },
  ]
  const { body } = await store.call('apply_stock_delta', { p_store_id: STORE, p_deltas })
  expect(body).toEqual([{ id: 'P1', stock: -2 }])
  expect((await anon.call('apply_stock_delta', { p_store_id: STORE, p_deltas })).status).toBe(401)
})

// The id in lower case, a phone number with dashes, the email in upper case and a name all lead to
// the same store. An unknown store and a wrong PIN have different messages.
test.each([
  [STORE.toLowerCase(), PIN, { success: true, store_id: STORE }],
  ['0812-1111-2222', PIN, { success: true, store_id: STORE }],
  [EMAIL.toUpperCase(), PIN, { success: true, store_id: STORE }],
  ['toko uji', PIN, { success: true, store_id: STORE }],
  [STORE, '000000', { success: false, message: 'PIN Toko salah.' }],
  ['STR-NONE', PIN, { success: false, message: 'Toko tidak ditemukan.' }],
])('store_login of %s with %s', async (p_store_id, p_pin, expected) => {
  const { body } = await mirrorAnon.call('store_login', { p_store_id, p_pin })
  expect(body).toMatchObject(expected)
})

test('store_login tells a fresh device what it would otherwise blank, and not the digest of the PIN', async () => {
  const { body } = await anon.call('store_login', { p_store_id: STORE, p_pin: PIN })
  expect(body).toMatchObject({ whatsapp: PHONE, owner_email: EMAIL, created_at: expect.stringMatching(/^\d{4}-.*Z$/) })
  expect(body).not.toHaveProperty('pin_hash')
})

// The order of the calls carries the proof. The attempts from another device and on the other
// endpoint fail but must not use the token up, since the third call still succeeds; the fourth
// repeats it and fails because the token is spent.
test('a refresh token works once, on its endpoint and device', async () => {
  const login = await anon.call('store_login', { p_store_id: STORE, p_pin: PIN, p_device_id: 'DEV-1' })
  const p_refresh_token = asRecord(login.body).refresh_token
  const refresh = (client: TestClient, p_device_id: string) =>
    client.call('store_refresh', { p_refresh_token, p_device_id }).then(({ body }) => asRecord(body))
  expect(await refresh(anon, 'DEV-2')).toEqual({ success: false })
  expect(await refresh(mirrorAnon, 'DEV-1')).toEqual({ success: false })
  const renewed = await refresh(anon, 'DEV-1')
  expect(renewed.success).toBe(true)
  // An anonymous caller would get no row for P1, so one row shows that the renewed token stands
  // for the store.
  expect((await anon.withToken(renewed.token).send('GET /rest/v1/products?id=eq.P1')).body).toHaveLength(1)
  expect(await refresh(anon, 'DEV-1')).toEqual({ success: false })
})

test('tokens that are foreign, forged or too old are refused', async () => {
  const refusal = (message: string) => ({ status: 401, body: expect.objectContaining({ code: 'PGRST301', message }) })
  const read = 'GET /rest/v1/products'
  // The store signed in on the primary endpoint, so its token is foreign to the mirror.
  expect(await mirrorAnon.withToken(store.token).send(read)).toEqual(refusal('JWT invalid'))
  expect(await anon.withToken(`${store.token}x`).send(read)).toEqual(refusal('JWT invalid'))
  // Moves the clock 31 days ahead, past the life of the token. Only Date is faked, because faked
  // timers could stall the requests themselves.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 86_400_000 })
  expect(await store.send(read)).toEqual(refusal('JWT expired'))
  // The tests below use the same store token, which is valid again once the real clock is back.
  vi.useRealTimers()
})

// From here on PIN no longer opens the store, so tests that log in with it have to come earlier.
// The store client goes on working with the token it already has.
test('a new store PIN holds on both endpoints, and staff PINs count in their store only', async () => {
  const verify = async (client: TestClient, p_pin: string) =>
    (await client.call('verify_store_pin', { p_store_id: STORE, p_pin })).body
  await store.call('set_store_pin', { p_store_id: STORE, p_pin: '112233', p_phone: null })
  // The PIN is set on the primary endpoint and checked on the mirror, while the old one is tried
  // on the primary, so both the copying and the replacing are covered.
  expect([await verify(mirrorAnon, '112233'), await verify(anon, PIN)]).toEqual([{ success: true }, { success: false }])

  // The encoded comma names a conflict key of two columns, store_id and nik.
  await store.send('POST /rest/v1/employees?on_conflict=store_id%2Cnik', [
    { store_id: STORE, nik: '1002', pin: '4321' },
  ])
  const clerk = { p_nik: '1002', p_pin: '4321' }
  expect((await store.call('verify_employee_pin', clerk)).body).toEqual({ success: true })
  // The same number and PIN fail without a token, as an anonymous caller has no store to look in.
  expect((await anon.call('verify_employee_pin', clerk)).body).toEqual({ success: false })
})

test('the store account is the same on both endpoints', async () => {
  await store.send(`PATCH /rest/v1/store_licenses?store_id=eq.${STORE}`, {
    store_name: 'Toko Baru',
    edc_settings: { bankName: 'BRI' },
  })
  // The digest and updated_at are compared too, so the mirror must hold the same values and not
  // just a similar row.
  const accounts = 'select store_name, edc_settings, pin_hash, updated_at from store_licenses'
  expect(await sql(accounts, [], 'mirror')).toEqual(await sql(accounts))
  // Two rows that both missed the change would also be equal, so the new values are checked as
  // well.
  expect(await sql(accounts)).toMatchObject([{ store_name: 'Toko Baru', edc_settings: { bankName: 'BRI' } }])
})

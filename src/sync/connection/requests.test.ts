/*
 * Checks the helpers that shape a request before it is sent: addresses and keys, the match of
 * token and endpoint, headers, column lists, upsert rows and list filters. The helpers are called
 * directly, and no test sends a request.
 */
import { expect, test } from 'vitest'
import { cleanSupabaseKey, cleanSupabaseUrl, MIRROR_ENDPOINT, PRIMARY_ENDPOINT } from './backend_url.js'
import { isJwtMatchingHost } from './jwt.js'
import { dedupeRowsByConflictKeys, inFilter } from './rest_request.js'
import { buildAuthFetchArgs, stripPin } from './signed_request.js'

const [primary, mirror] = [PRIMARY_ENDPOINT.url, MIRROR_ENDPOINT.url]

// Each pair is an address as given and as cleaned. A dashboard link turns into its project's own
// address, while a lookalike host or an empty text gives the primary.
test.for([
  [`${primary}/rest/v1/products`, primary],
  ['backend.velmoran.example//', 'https://backend.velmoran.example'],
  ['https://console.example/dashboard/project/abc_1/settings', 'https://abc_1.mirror-host.example'],
  ['http://abc.MIRROR-HOST.example/x', 'https://abc.mirror-host.example'],
  ['http://backend.velmoran.example', primary],
  ['https://notvelmoran.example', primary],
  ['https://localhost.velmoran.example', primary],
  ['', primary],
] as const)('the address %j is read as %s', ([given, cleaned]) => {
  expect(cleanSupabaseUrl(given)).toBe(cleaned)
})

test('a pasted key loses its quotes, and a missing one is the primary key', () => {
  expect([cleanSupabaseKey(` "'a b'" `), cleanSupabaseKey()]).toEqual(['a b', PRIMARY_ENDPOINT.key])
})

test('a token fits only the endpoint that issued it', () => {
  // The question marks put a "/" into the base64, which becomes "_" here, so the decoder has to
  // turn the URL alphabet back.
  const issuedBy = (iss: string) => `h.${btoa(JSON.stringify({ iss, name: '???' })).replaceAll('/', '_')}.s`
  // The last two must fit neither endpoint: one has four parts, the other has claims that are not
  // base64.
  const tokens = [issuedBy('drovipos'), issuedBy('supabase'), `${issuedBy('drovipos')}.x`, 'h.%%%.s']
  expect(tokens.map((token) => isJwtMatchingHost(token, `${primary}/rest/v1/a`))).toEqual([true, false, false, false])
  expect(tokens.map((token) => isJwtMatchingHost(token, `${mirror}/rest/v1/a`))).toEqual([false, true, false, false])
})

test("a token never travels with the other endpoint's key", () => {
  const url = `${mirror}/rest/v1/products`
  // The request brings the primary's key to the mirror's address, so the key has to be exchanged,
  // not just kept.
  const [, { headers }] = buildAuthFetchArgs(url, { headers: { apikey: PRIMARY_ENDPOINT.key } }, url, 'T')
  expect(Object.fromEntries(new Headers(headers))).toEqual({
    apikey: MIRROR_ENDPOINT.key,
    authorization: 'Bearer T',
    'x-store-token': 'T',
  })
})

test('an anonymous read of all account columns asks for those without a PIN', () => {
  // The star comes encoded as %2A and must be recognised all the same.
  expect(stripPin('/rest/v1/store_licenses?select=%2A&limit=1')).toMatch(/select=id,store_id,.*,edc_settings&limit=1$/)
  expect(stripPin('/rest/v1/products?select=*')).toBe('/rest/v1/products?select=*')
})

test('an upsert sends the last row of each key, where that row stood', () => {
  const [a, b, c] = [
    { s: 'S', nik: 1, v: 'a' },
    { s: 'S', nik: 2 },
    { s: 'S', nik: '1', v: 'c' },
  ]
  // The number 1 and the text '1' make the same key, so c replaces a. It stays behind b, and the
  // null row is dropped.
  expect(dedupeRowsByConflictKeys([a, b, null, c], 's, nik')).toEqual([b, c])
  // Without conflict columns there is no key to compare, so both rows stay.
  expect(dedupeRowsByConflictKeys([a, c])).toEqual([a, c])
})

test('a value of a list is quoted only where it would be read as syntax', () => {
  expect(inFilter([3, 'a,b', 'c")\\'])).toBe('in.(3,"a,b","c\\")\\\\")')
})

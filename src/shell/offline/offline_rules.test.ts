/*
 * Checks two decisions about the offline copy with tables of cases: which requests may be kept,
 * and whether an answer is the file that was asked for. Both functions get real `Request` and
 * `Response` objects, so no network or worker is needed.
 */
import { expect, test } from 'vitest'
import { isFileItself, isKeptOffline } from './offline_rules.js'

const SITE = 'https://kasir.example'

// The built file passes although its name contains "order", while "/Order" is refused after
// lower-casing. A query such as "?from=owner" plays no part, as only the path is tested.
test.each<[string, RequestInit, boolean]>([
  ['/', {}, true],
  ['/?from=owner', {}, true],
  ['/privacy.html', {}, true],
  ['/assets/hold_order-B1x.js', {}, true],
  ['/owner.html', {}, false],
  ['/Order', {}, false],
  ['/api/send-otp', {}, false],
  ['/mirror/rest/v1/products', {}, false],
  ['/data.json', { headers: { apikey: 'anon' } }, false],
  ['/data.json', { headers: { Authorization: 'Bearer x' } }, false],
  ['/', { method: 'POST' }, false],
  ['/download/version-play.json?t=1', { cache: 'no-store' }, false],
  ['https://backend.example/logo.png', {}, false],
])('%s %o is kept offline: %s', (path, options, isKept) => {
  expect(isKeptOffline(new Request(new URL(path, SITE), options), SITE)).toBe(isKept)
})

// The responses have status 200, without which the content type wouldn't be looked at. A font
// passes with whatever type isn't HTML, whereas a script without a type is refused.
test.each([
  ['/assets/till-B1x.js', 'text/javascript; charset=utf-8', true],
  ['/assets/till-B1x.js', 'text/html', false],
  ['/deployment.js?v=2', '', false],
  ['/assets/index-B1x.css', 'text/css', true],
  ['/assets/index-B1x.css', 'text/html; charset=utf-8', false],
  ['/assets/inter-B1x.woff2', 'application/octet-stream', true],
  ['/icon.svg', 'text/html', false],
  ['/', 'text/html', true],
  ['/privacy.html', 'text/html', true],
])('%s answered as "%s" is that file: %s', (path, type, isFile) => {
  const response = new Response('', { headers: { 'content-type': type } })
  expect(isFileItself(`${SITE}${path}`, response)).toBe(isFile)
})

import { expect, test } from 'vitest'
import { isKeptOffline } from './offline_rules.js'

const SITE = 'https://kasir.example'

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

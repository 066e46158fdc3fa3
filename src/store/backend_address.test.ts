/*
 * Checks which backend a page address leads to, and that API paths join it with a single slash.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { deployment } from '../domain/index.js'
import { getOfficialApiUrl, resolveOfficialSupabaseUrl } from './backend_address.js'

afterEach(() => vi.unstubAllGlobals())

// Hosts are compared whole, so notvelmoran.example does not pass for a product host, and a shop
// that serves its own pages keeps its port, as with 8443.
test.each([
  ['http://localhost:4173/', deployment.primaryUrl],
  ['https://localhost/index.html', deployment.primaryUrl],
  ['file:///android_asset/index.html', deployment.primaryUrl],
  ['https://www.velmoran.example/', deployment.primaryUrl],
  ['https://build-7.preview-host.example/', deployment.primaryUrl],
  ['https://kasir.tokosari.example:8443/index.html', 'https://kasir.tokosari.example:8443'],
  ['https://notvelmoran.example/', 'https://notvelmoran.example'],
])('a page at %s talks to %s', (page, backend) => {
  vi.stubGlobal('location', new URL(page))

  expect(resolveOfficialSupabaseUrl()).toBe(backend)
  expect(getOfficialApiUrl('api/send-otp')).toBe(`${backend}/api/send-otp`)
  expect(getOfficialApiUrl('/api/send-otp')).toBe(`${backend}/api/send-otp`)
})

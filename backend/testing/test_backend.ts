import { fileURLToPath } from 'node:url'
import { type Backend, startBackend } from '../server.js'
import { TEST_VENDOR_PIN } from './test_client.js'

/** Starts a backend in memory; the settings script of the pages needs no build. */
export function startTestBackend(): Promise<Backend> {
  return startBackend({ pages: fileURLToPath(new URL('../../public', import.meta.url)), vendorPin: TEST_VENDOR_PIN })
}

import { asRecord } from '../../../backend/http/json.js'
import { type Backend, startBackend } from '../../../backend/server.js'
import { TEST_STORE, TEST_VENDOR_PIN, TestClient } from '../../../backend/testing/test_client.js'
import { TestEndpoint } from '../../../backend/testing/test_endpoint.js'
import { STORAGE_KEYS } from '../../../src/domain/index.js'
import type { Device } from '../../support/device.js'
import { knownRows } from './known_rows.js'

/** The browser's own lines about a request that got no answer. */
export const LOST_REQUEST = /Failed to load resource|CORS/

/** The local backend, which serves the built pages too. After a reset it has one store, that of the samples. */
export class JourneyBackend {
  readonly address: string
  readonly primary: TestEndpoint
  readonly mirror: TestEndpoint
  readonly #server: Backend
  #devices = 0

  private constructor(server: Backend) {
    const { primaryUrl, primaryAnonKey, mirrorUrl, mirrorAnonKey } = server.settings
    this.#server = server
    this.address = primaryUrl
    this.primary = new TestEndpoint('primary', new TestClient(primaryUrl, primaryAnonKey))
    this.mirror = new TestEndpoint('mirror', new TestClient(mirrorUrl, mirrorAnonKey))
  }

  static async start(pages: string): Promise<JourneyBackend> {
    return new JourneyBackend(await startBackend({ pages, vendorPin: TEST_VENDOR_PIN }))
  }

  async reset(): Promise<void> {
    this.#devices = 0
    await this.primary.handle('POST /__test/reset')
  }

  /** Both endpoints are out of reach; the pages are still served. */
  async loseAllRequests(): Promise<void> {
    await Promise.all([this.primary, this.mirror].map((endpoint) => endpoint.loseRequests({ path: '/rest/' })))
  }

  fillDemo(): ReturnType<Backend['fillDemo']> {
    return this.#server.fillDemo()
  }

  /** Gives a device its own id and token. What the first one has of staff, members and goods, the backend has too. */
  async signIn(device: Device): Promise<Device> {
    const id = `DEV-TEST-${++this.#devices}`
    for (const [table, rows] of this.#devices === 1 ? knownRows(device) : []) {
      if (rows.length > 0) await this.primary.insert(table, rows)
    }
    const login = { p_store_id: TEST_STORE.id, p_pin: TEST_STORE.pin, p_device_id: id }
    const session = asRecord((await this.primary.anon.call('store_login', login)).body)
    if (!session.token) throw new Error(`The store can't sign in: ${JSON.stringify(session)}`)
    const auth = JSON.stringify({
      origin: this.address,
      token: session.token,
      exp: session.token_expires_at,
      refresh: session.refresh_token,
      storeId: TEST_STORE.id,
      device: id,
    })
    const keyValues: Device['keyValues'] = [
      [STORAGE_KEYS.DEVICE_ID, id],
      [STORAGE_KEYS.STORE_AUTH, auth],
      [STORAGE_KEYS.STORE_AUTH_PREFIX + TEST_STORE.id, auth],
    ]
    return { ...device, keyValues: [...keyValues, ...device.keyValues] }
  }

  close(): Promise<void> {
    return this.#server.close()
  }
}

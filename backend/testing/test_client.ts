import { asRecord, parseJson } from '../http/json.js'

export const TEST_VENDOR_PIN = '998877'

/** The store that a reset leaves. */
export const TEST_STORE = {
  id: 'STR-UJI1',
  name: 'Toko Uji',
  phone: '6281211112222',
  email: 'pemilik@toko-uji.example',
  pin: '246810',
}

export interface Answer {
  status: number
  body: unknown
}

/** Talks to one endpoint as the app does: with its anonymous key, and with a token once it has one. */
export class TestClient {
  constructor(
    readonly url: string,
    readonly key: string,
    readonly token = key,
  ) {}

  async send(request: string, body?: unknown, prefer = 'resolution=merge-duplicates,return=representation') {
    const [, method = '', path = ''] = /^(\w+) (.*)$/s.exec(request) ?? []
    const response = await fetch(this.url + path, {
      method,
      headers: { apikey: this.key, authorization: `Bearer ${this.token}`, prefer },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    })
    const answer: Answer = { status: response.status, body: parseJson(await response.text()) }
    return answer
  }

  call(name: string, args: object): Promise<Answer> {
    return this.send(`POST /rest/v1/rpc/${name}`, args)
  }

  withToken(token: unknown): TestClient {
    return new TestClient(this.url, this.key, String(token))
  }

  async signIn(store: string, pin: string): Promise<TestClient> {
    const { body } = await this.call('store_login', { p_store_id: store, p_pin: pin, p_device_id: 'DEV-TEST' })
    return this.withToken(asRecord(body).token)
  }
}

import { asList, asRecord } from '../http/json.js'
import { TEST_STORE, type TestClient } from './test_client.js'

type Row = Record<string, unknown>

/** Which requests are meant: all, unless something is named. */
export interface Requests {
  method?: 'GET' | 'POST' | 'PATCH' | 'DELETE'
  /** Fits every path that begins with it. */
  path?: string
  /** Fits when the query, in readable form, contains it. */
  query?: string
  /** Only so many of them. */
  times?: number
}

/** Prepares, reads and breaks one endpoint. Of its own calls only `signIn` is logged and meets staged failures. */
export class TestEndpoint {
  constructor(
    private readonly endpoint: 'primary' | 'mirror',
    readonly anon: TestClient,
  ) {}

  /** Another device of the store, with a token of its own. */
  signIn(): Promise<TestClient> {
    return this.anon.signIn(TEST_STORE.id, TEST_STORE.pin)
  }

  /** The rows of all stores, as a request would bring them, by their ids. */
  async rows(table: string): Promise<Row[]> {
    const rows = await this.sql(`select to_jsonb(stored) as row from ${table} stored order by to_jsonb(stored) -> 'id'`)
    return rows.map(({ row }) => asRecord(row))
  }

  /** Adds rows of the test store, unless they name another. The channels tell of them. */
  async insert(table: string, rows: Row[]): Promise<void> {
    const stored = rows.map((row) => ({ store_id: TEST_STORE.id, ...row }))
    const columns = [...new Set(stored.flatMap(Object.keys))].join(', ')
    await this.sql(
      `insert into ${table} (${columns}) select ${columns} from json_populate_recordset(null::${table}, $1)`,
      [stored],
    )
  }

  async sql(sql: string, params: unknown[] = []): Promise<Row[]> {
    return asList(await this.handle('POST /__test/sql', { sql, params })).map(asRecord)
  }

  /** What was asked, oldest first: `method`, `path`, `query`, `headers`, `body` and the answer's `status`. */
  async requests(): Promise<Row[]> {
    const log = asList(await this.handle('GET /__test/log')).map(asRecord)
    return log.filter(({ endpoint }) => endpoint === this.endpoint)
  }

  /** The topics of the channels that are joined. Whoever joins later doesn't hear of what is changed now. */
  async channels(): Promise<unknown[]> {
    return asList(await this.handle(`GET /__test/channels?endpoint=${this.endpoint}`))
  }

  refuse(requests: Requests, status: number, body: object = {}): Promise<void> {
    return this.stage({ ...requests, status, body })
  }

  delay(requests: Requests, delayMs: number): Promise<void> {
    return this.stage({ ...requests, delayMs })
  }

  /** The line is down: nothing is carried out. Sockets stay open. */
  loseRequests(requests: Requests = {}): Promise<void> {
    return this.stage({ ...requests, drop: true })
  }

  /** Carried out, but never acknowledged. */
  loseAnswers(requests: Requests = {}): Promise<void> {
    return this.stage({ ...requests, dropAnswer: true })
  }

  /** Ends the failures that were staged for this endpoint. */
  async recover(): Promise<void> {
    await this.handle(`DELETE /__test/fault?endpoint=${this.endpoint}`)
  }

  async cutSockets(): Promise<void> {
    await this.handle('POST /__test/cut-sockets', {})
  }

  /** Calls any of the handles in `test_handles.ts`. */
  async handle(request: string, given?: object): Promise<unknown> {
    const { status, body } = await this.anon.send(request, given && { endpoint: this.endpoint, ...given })
    if (status !== 200) throw new Error(`${request} answered ${status}: ${JSON.stringify(body)}`)
    return body
  }

  private async stage(fault: object): Promise<void> {
    await this.handle('POST /__test/fault', fault)
  }
}

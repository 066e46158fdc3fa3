import { setImmediate as nextTurn, setTimeout as wait } from 'node:timers/promises'
import type { GoogleSignIn } from '../accounts/google_sign_in.js'
import type { StoreAccounts } from '../accounts/store_accounts.js'
import type { Database } from '../database/database.js'
import type { Endpoint, EndpointName } from '../database/endpoint.js'
import { fillDemo } from '../demo/fill_demo.js'
import { type Handler, json, type Reply, type Request } from '../http/http.js'
import { asList, asRecord, asText, parseJson } from '../http/json.js'
import type { Realtime } from '../realtime.js'
import { refusal } from '../rest/api_error.js'
import { TEST_STORE } from './test_client.js'

/** What happens to the requests it fits: an answer of its own, a cut connection or a delay. */
interface Fault {
  endpoint: EndpointName
  method: string
  /** Fits every path that begins with it. */
  path: string
  /** Fits when the query, in readable form, contains it. */
  query: string
  status: number
  body: unknown
  /** Cuts the connection before the request is handled. */
  drop: boolean
  /** Cuts it afterwards: written, but never acknowledged. */
  dropAnswer: boolean
  delayMs: number
  timesLeft: number
}

interface LogEntry extends Pick<Request, 'method' | 'path' | 'headers'> {
  time: string
  endpoint: EndpointName
  query: string
  body: unknown
  /** 0 while there is no answer, and for a cut connection. */
  status: number
}

/** Lets a test look into the server, prepare it and break it. */
export class TestHandles {
  private faults: Fault[] = []
  private log: LogEntry[] = []
  private untilReset = new AbortController()
  private readonly underWay = new Set<Promise<unknown>>()

  constructor(
    private readonly database: Database,
    private readonly endpoints: Record<EndpointName, Endpoint>,
    private readonly realtime: Record<EndpointName, Realtime>,
    private readonly accounts: StoreAccounts,
    private readonly google: GoogleSignIn,
    private readonly sentCodes: Map<string, string>,
  ) {}

  /** Notes every request of an endpoint and plays the faults. */
  watch(endpoint: EndpointName, handler: Handler): Handler {
    return async (request) => {
      const { method, path, headers } = request
      if (path.startsWith('/__test/')) return this.answer(request)
      const query = [...request.query].map((parameter) => parameter.join('=')).join('&')
      const time = new Date().toISOString()
      const entry = { time, endpoint, method, path, query, headers, body: parseJson(request.body), status: 0 }
      this.log.push(entry)
      const playing = play(this.takeFault(entry), () => handler(request), this.untilReset.signal)
      this.underWay.add(playing)
      const reply = await playing.finally(() => this.underWay.delete(playing))
      entry.status = reply?.status ?? 0
      return reply
    }
  }

  private async answer({ method, path, query, body }: Request): Promise<Reply> {
    const given = asRecord(parseJson(body))
    switch (`${method} ${path}`) {
      case 'POST /__test/sql':
        return this.runSql(given)
      case 'POST /__test/fault':
        this.faults.push(readFault(given))
        return json(200, {})
      case 'DELETE /__test/fault':
        this.faults = this.faults.filter(({ endpoint }) => query.has('endpoint') && endpoint !== query.get('endpoint'))
        return json(200, {})
      case 'POST /__test/cut-sockets':
        this.realtime[readEndpoint(given.endpoint)].cutSockets()
        return json(200, {})
      case 'GET /__test/channels':
        return json(200, this.realtime[readEndpoint(query.get('endpoint'))].topics)
      case 'GET /__test/log':
        return json(200, this.log)
      case 'DELETE /__test/log':
        this.log = []
        return json(200, {})
      case 'GET /__test/otp':
        return json(200, { code: this.sentCodes.get(query.get('to') ?? '') ?? null })
      case 'POST /__test/google':
        this.google.account = { email: asText(given.email), name: asText(given.name), storeId: asText(given.storeId) }
        return json(200, {})
      case 'POST /__test/reset':
        return json(200, await this.reset(given.demo === true))
      default:
        return json(404, {})
    }
  }

  private async runSql({ endpoint, sql, params }: Record<string, unknown>): Promise<Reply> {
    try {
      const { rows } = await this.endpoints[readEndpoint(endpoint)].run((tx) => tx.query(asText(sql), asList(params)))
      return json(200, rows)
    } catch (error) {
      return refusal(error, 'vendor')
    }
  }

  /** Empties everything and leaves one store: a bare one, or the demo shop. */
  private async reset(withDemo: boolean): Promise<object> {
    this.untilReset.abort()
    await this.finishRequests()
    // What a closed page has sent may still lie unread in the socket.
    for (const { tokens } of Object.values(this.endpoints)) tokens.revokeIssued()
    this.untilReset = new AbortController()
    this.faults = []
    this.log = []
    this.sentCodes.clear()
    this.google.account = undefined
    await this.database.rebuild()
    if (withDemo) return fillDemo(this.endpoints.primary, this.accounts)
    await this.accounts.create(TEST_STORE)
    return TEST_STORE
  }

  /** The last requests of a page that has just closed must not write into the next test. */
  private async finishRequests(): Promise<void> {
    do {
      await Promise.allSettled(this.underWay)
      // One turn of the event loop accepts a waiting connection, the next reads its request.
      await nextTurn()
      await nextTurn()
    } while (this.underWay.size > 0)
  }

  private takeFault({ endpoint, method, path, query }: LogEntry): Fault | undefined {
    const fault = this.faults.find(
      (each) =>
        each.endpoint === endpoint &&
        [method, ''].includes(each.method) &&
        path.startsWith(each.path) &&
        query.includes(each.query) &&
        each.timesLeft > 0,
    )
    if (fault) fault.timesLeft -= 1
    return fault
  }
}

async function play(
  fault: Fault | undefined,
  handle: () => Promise<Reply | undefined>,
  signal: AbortSignal,
): Promise<Reply | undefined> {
  // A reset cuts what is being held up, or it would write into the next test.
  const isCut = fault?.delayMs ? await wait(fault.delayMs, false, { signal }).catch(() => true) : false
  if (isCut || fault?.drop) return undefined
  const reply = fault?.status ? json(fault.status, fault.body) : await handle()
  return fault?.dropAnswer ? undefined : reply
}

function readEndpoint(given: unknown): EndpointName {
  return given === 'mirror' ? 'mirror' : 'primary'
}

function readFault(given: Record<string, unknown>): Fault {
  return {
    endpoint: readEndpoint(given.endpoint),
    method: asText(given.method),
    path: asText(given.path),
    query: asText(given.query),
    status: Number(given.status ?? 0),
    body: given.body ?? {},
    drop: given.drop === true,
    dropAnswer: given.dropAnswer === true,
    delayMs: Number(given.delayMs ?? 0),
    timesLeft: Number(given.times ?? Number.POSITIVE_INFINITY),
  }
}

/*
 * Starts and stops the whole backend: one database behind two endpoints, each with an HTTP server
 * and realtime channels of its own. A request goes from the listener, through the test handles
 * when the data is in memory, to a handler that chooses by path between REST, demo, web API and
 * pages. startBackend wires the parts in a fixed order, from the data lock to the request
 * listeners, and the close it returns takes them down roughly in reverse.
 */
import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { GoogleSignIn } from './accounts/google_sign_in.js'
import { OneTimeCodes } from './accounts/one_time_codes.js'
import { StoreAccounts } from './accounts/store_accounts.js'
import { TokenIssuer } from './accounts/tokens.js'
import { WebApi } from './accounts/web_api.js'
import { lockData } from './database/data_lock.js'
import { Database } from './database/database.js'
import { Endpoint } from './database/endpoint.js'
import { DEMO_PATH, demoEntrance } from './demo/entrance.js'
import { type DemoShop, fillDemo } from './demo/fill_demo.js'
import { type Handler, json, listener } from './http/http.js'
import { servePages } from './http/pages.js'
import { takePorts } from './http/take_ports.js'
import { Realtime } from './realtime.js'
import { REST_PATH, restApi } from './rest/rest_api.js'
import type { BackendSettings } from './settings.js'
import { TestHandles } from './testing/test_handles.js'

export interface BackendOptions {
  /** Without one the data lives in memory, and the test handles are open. */
  dataFolder?: string
  /** The mirror takes the next one. Without a port both take any that is free. */
  port?: number
  /** Goes on to the next ports when these are taken. */
  orNextPort?: boolean
  /** The folder of the built app. */
  pages?: string
  vendorPin?: string
  /**
   * Takes effect only with a data folder: in memory the codes go to the test handles and this is
   * not called.
   */
  onCodeSent?: (recipient: string, code: string) => void
}

export interface Backend {
  settings: BackendSettings
  /** Also opens the demo's entrance, which tells everybody its PINs. */
  fillDemo(): Promise<DemoShop>
  close(): Promise<void>
}

const BUILT_APP = fileURLToPath(new URL('../dist', import.meta.url))

/** Starts both endpoints; the app's pages and the web API share the address of the primary. */
export async function startBackend(options: BackendOptions = {}): Promise<Backend> {
  const { dataFolder, port = 0, orNextPort = false, pages = BUILT_APP, vendorPin = '', onCodeSent = () => {} } = options
  const lock = dataFolder ? await lockData(dataFolder) : undefined
  const secret = dataFolder ? keptSecret(dataFolder) : randomBytes(32)
  const database = await Database.open(dataFolder && join(dataFolder, 'database'))
  const primary = new Endpoint('primary', new TokenIssuer('drovipos', secret), database)
  // Both endpoints share the database and the secret, and differ in the issuer of their tokens.
  const mirror = new Endpoint('mirror', new TokenIssuer('supabase', secret), database)
  const accounts = new StoreAccounts(primary)

  const primaryServer = createServer()
  const mirrorServer = createServer()
  // Once the ports are taken, nothing below awaits until the request listeners are attached, so no
  // early request can be emitted with nobody listening. Keep it so when adding steps.
  const settings = {
    primaryAnonKey: await primary.tokens.anonKey(),
    mirrorAnonKey: await mirror.tokens.anonKey(),
    ...(await takePorts(primaryServer, mirrorServer, port, orNextPort)),
  }

  // Holds the last code for each recipient, and is filled only when the data lives in memory.
  const sentCodes = new Map<string, string>()
  const codes = dataFolder
    ? new OneTimeCodes(onCodeSent)
    : new OneTimeCodes(
        (recipient, code) => sentCodes.set(recipient, code),
        () => '123456',
      )
  const google = new GoogleSignIn(primary, accounts, codes, secret)
  const webApi = new WebApi(accounts, codes, google)
  const primaryRest = restApi(primary, accounts, vendorPin)
  const mirrorRest = restApi(mirror, accounts, vendorPin)
  const servePage = servePages(pages, settings)
  let serveDemo: Handler | undefined

  const answerPrimary: Handler = async (request) => {
    if (request.path.startsWith(REST_PATH)) return primaryRest(request)
    // serveDemo is read on each request, so the entrance opens once fillDemo has set it; until
    // then its paths fall through to the line below.
    if (serveDemo && request.path.startsWith(DEMO_PATH)) return serveDemo(request)
    return request.path.startsWith('/api/') ? webApi.answer(request) : servePage(request)
  }
  const answerMirror: Handler = async (request) =>
    request.path.startsWith(REST_PATH) ? mirrorRest(request) : json(404, { message: 'Not found' })

  const realtime = { primary: new Realtime(primaryServer, primary), mirror: new Realtime(mirrorServer, mirror) }
  // Sessions end on both endpoints, whichever of them the change came through.
  accounts.onSessionsEnded = (storeId, keptDevice) => {
    for (const channels of Object.values(realtime)) channels.endSessions(storeId, keptDevice)
  }
  const handles = dataFolder
    ? undefined
    : new TestHandles(database, { primary, mirror }, realtime, accounts, google, sentCodes)
  // With a data folder handles is undefined, and the plain handler is used.
  primaryServer.on('request', listener(handles?.watch('primary', answerPrimary) ?? answerPrimary))
  mirrorServer.on('request', listener(handles?.watch('mirror', answerMirror) ?? answerMirror))

  return {
    settings,
    async fillDemo() {
      const shop = await fillDemo(primary, accounts)
      serveDemo = demoEntrance(primary)
      return shop
    },
    async close() {
      // closeAllConnections does not reach sockets that were upgraded to WebSocket, so these are
      // cut separately.
      for (const channels of Object.values(realtime)) channels.cutSockets()
      for (const server of [primaryServer, mirrorServer]) {
        server.close()
        server.closeAllConnections()
      }
      // The servers go first so that new requests do not meet a closed database. The lock goes
      // last, so that the folder is given up only after the database is closed.
      await database.close()
      lock?.close()
    },
  }
}

/** Tokens outlive a restart, so the secret that signs them is made once. */
function keptSecret(folder: string): Uint8Array {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const file = join(folder, 'secret')
  // The first start writes 32 random bytes and later ones read them back. Replacing the file would
  // void the tokens signed with it. The mode lets only the owner read it.
  if (!existsSync(file)) writeFileSync(file, randomBytes(32), { mode: 0o600 })
  return readFileSync(file)
}

/*
 * Checks that a till opened once starts from what its service worker keeps, and that the kept
 * files give way when they should. The tests take the server away, let it hang or answer wrongly,
 * damage a kept file, reset the cache, install further workers and change the settings. They first
 * wait until the worker is ready or in control, since until then it can't answer for the server.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { expect, inject, onTestFinished } from 'vitest'
import { listener } from '../../backend/http/http.js'
import { servePages } from '../../backend/http/pages.js'
import type { TestEndpoint } from '../../backend/testing/test_endpoint.js'
import { act, chooseFromMenu } from './support/counter.js'
import { kopi, openTill, owner, sell, TILL, test, untilLoaded } from './support/fixture.js'

const BACKEND_REQUEST = /\/rest\/v1\//
const LOADED_ON_FIRST_USE = ['barcode_decoder', 'xlsx', 'fmcg_catalog', 'realtime']

test('the till opened once starts, sells and has all its parts without its server', async ({
  openShop,
  backend,
  errors,
}) => {
  // The sync goes on asking; only the page's own files must not be missing.
  errors.allow(BACKEND_REQUEST)
  const page = await openShop()
  // This resolves once a worker is active, hence after its installation, which a lost server could
  // otherwise cut short.
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))
  await backend.primary.loseRequests()

  const missing: string[] = []
  page.on('requestfailed', (request) => missing.push(request.url()))
  for (const path of ['/', TILL]) {
    await page.goto(path)
    const header = page.locator('#main-header-bar')
    await header.waitFor()
    // The computed style shows that the style sheet was applied, and the font list below would be
    // empty if no face matched.
    expect(await header.evaluate((element) => getComputedStyle(element).position)).toBe('sticky')
    expect(await page.evaluate(() => document.fonts.load('16px "Inter Variable"'))).not.toHaveLength(0)
  }
  await untilLoaded(page)
  expect(await sell(page, 'TRX-1', [kopi, 1])).toMatchObject({ success: true })

  const built = readdirSync(`${inject('builtPages')}/assets`)
  for (const part of LOADED_ON_FIRST_USE) {
    const file = built.find((name) => name.startsWith(`${part}-`))
    // Importing each part by hand asks for it while the server is gone. A module without exports
    // would fail here too.
    expect(await page.evaluate(`import('/assets/${file}').then(Object.keys)`), part).not.toEqual([])
  }
  expect(missing.filter((url) => !BACKEND_REQUEST.test(url))).toEqual([])
})

// Neither case looks like a broken connection: one stays silent for ten minutes, the other answers
// with status 200, so the status alone does not give it away.
test.for([
  ['never answers', (server: TestEndpoint) => server.delay({}, 600_000)],
  ['answers everything with its own page', (server: TestEndpoint) => server.refuse({ path: '/' }, 200)],
] as const)('the till opened once starts on a network that %s', async ([, breakDown], { openShop, backend }) => {
  const page = await openShop()
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))
  await breakDown(backend.primary)
  await openTill(page)
  expect(await sell(page, 'TRX-1', [kopi, 1])).toMatchObject({ success: true })
})

test.for([
  ['a script', /till-.*\.js$/],
  ['the style sheet', /index-.*\.css$/],
] as const)(
  '%s that the server once got wrong covers the till no longer than that',
  async ([, name], { openShop, backend, errors }) => {
    errors.allow(/502/, /BootPOS/)
    const page = await openShop()
    await page.waitForFunction(() => navigator.serviceWorker.controller !== null)
    const file = `/assets/${readdirSync(`${inject('builtPages')}/assets`).find((each) => name.test(each))}`
    // Without an argument the kept file is only removed, so the next request has to go to the
    // server. With one, that text takes its place.
    const replaceCopy = (copy?: string) =>
      page.evaluate(
        async ([file, copy]) => {
          const [name = ''] = await caches.keys()
          const cache = await caches.open(name)
          await cache.delete(file, { ignoreVary: true })
          // Browsers turn down a module or style sheet of the wrong type, so the type has to fit
          // for the damaged text itself to be what fails.
          const type = file.endsWith('.css') ? 'text/css' : 'text/javascript'
          if (copy) await cache.put(file, new Response(copy, { headers: { 'content-type': type } }))
        },
        [file, copy] as const,
      )
    const failure = page.getByRole('button', { name: 'Coba lagi' })

    // First the cache is empty and the server wrong. Once the server recovers, a plain start must
    // work, so the wrong answer may not have been kept.
    await replaceCopy()
    await backend.primary.refuse({ path: file }, 200)
    await page.goto(TILL)
    await failure.waitFor()
    await backend.primary.recover()
    await openTill(page)
    expect(await failure.count()).toBe(0)
    expect(await sell(page, 'TRX-1', [kopi, 1])).toMatchObject({ success: true })

    // Now the server is right and the kept copy is damaged, so the button has to get past the
    // cache.
    await replaceCopy('<broken')
    await page.goto(TILL)
    // The wait for the load starts before the click, else a quick reload could be missed.
    await Promise.all([page.waitForEvent('load'), failure.click()])
    await untilLoaded(page)
    expect(await sell(page, 'TRX-2', [kopi, 1])).toMatchObject({ success: true })
  },
)

test('the cache is reset only while the till can be fetched again', async ({ openShop, errors }) => {
  errors.allow(/ERR_INTERNET_DISCONNECTED/)
  const page = await openShop({ user: owner })
  // A worker that takes over deletes the caches that aren't its own.
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null)
  // This cache exists only to show whether the reset deleted anything.
  await page.evaluate(async () => void (await caches.open('marker')))
  const isKept = () => page.evaluate(() => caches.has('marker'))
  await chooseFromMenu(page, 'Backup & Restore Data')

  await page.context().setOffline(true)
  await act(page, 'force-app-cache-reset')
  await page.getByText('Cache tidak dihapus').waitFor()
  expect(await isKept()).toBe(true)

  await page.context().setOffline(false)
  await Promise.all([page.waitForEvent('load'), act(page, 'force-app-cache-reset')])
  await untilLoaded(page)
  expect(await isKept()).toBe(false)
})

test('an open till keeps the parts that it has not loaded yet through one update', async ({ openShop }) => {
  const page = await openShop()
  await page.waitForFunction(() => navigator.serviceWorker.controller?.state === 'activated')
  // A request of the sync that wakes the former worker during the handover puts the update off by up to five minutes.
  const session = await page.context().newCDPSession(page)
  await session.send('Network.enable')
  await session.send('Network.setBypassServiceWorker', { bypass: true })
  const folder = inject('builtPages')
  const spreadsheets = `/assets/${readdirSync(`${folder}/assets`).find((name) => name.startsWith('xlsx-'))}`
  const updateTo = async (worker: string) => {
    // The new worker is a copy that names the icon in place of the spreadsheet part, so it has no
    // need of that file itself. Registering another script for the same scope replaces the worker.
    writeFileSync(`${folder}/${worker}`, readFileSync(`${folder}/sw.js`, 'utf8').replace(spreadsheets, '/icon.svg'))
    await page.evaluate(async (worker) => void (await navigator.serviceWorker.register(worker)), worker)
    await page.waitForFunction((worker) => {
      const { controller } = navigator.serviceWorker
      // A worker counts as activated only after the work of its activate event is done, so any
      // cleanup there is over.
      return controller?.scriptURL.endsWith(worker) && controller.state === 'activated'
    }, worker)
  }
  const isKept = () => page.evaluate((file) => caches.match(file, { ignoreVary: true }).then(Boolean), spreadsheets)

  // The page is not reloaded in between and may still ask for its old part after one update. After
  // the second the file has to go, or old parts would pile up.
  await updateTo('next_sw.js')
  expect(await isKept()).toBe(true)
  await updateTo('last_sw.js')
  expect(await isKept()).toBe(false)
})

test('changed settings reach a till with its next reload, however long their server lets scripts be cached', async ({
  newDevice,
  errors,
}) => {
  // The settings name no backend that is there.
  errors.allow(/Failed to load resource|CORS/)
  // This object is handed to the server and changed in place below, without a restart.
  const settings = { developerName: 'Lama' }
  const serve = servePages(inject('builtPages'), settings)
  const server = createServer(
    listener(async (request) => {
      const { headers, ...reply } = (await serve(request)) ?? { status: 404 }
      // Every answer may be cached for a day, so a reload that trusted the browser's cache would
      // still show the old name.
      return { ...reply, headers: { ...headers, 'cache-control': 'max-age=86400' } }
    }),
  )
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  const address = server.address()
  const page = await newDevice()
  await page.goto(`http://127.0.0.1:${typeof address === 'object' && address?.port}${TILL}`)
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null)

  settings.developerName = 'Baru'
  await page.reload()
  expect(await page.evaluate(() => globalThis.VELMORAN_DEPLOYMENT)).toMatchObject(settings)
})

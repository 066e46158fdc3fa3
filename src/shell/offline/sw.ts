import { isBuiltFile, isFileItself, isKeptOffline, isTill } from './offline_rules.js'

/*
 * The offline worker. Except for built files, the server is asked first; when it doesn't answer, the copy here does.
 */

declare const self: ServiceWorkerGlobalScope

/** The addresses of the built files that the till consists of, written in by the build. */
declare const TILL_FILES: readonly string[]

const CACHE_NAME = 'drovipos-cache-v433'
const TILL_PAGE = './'
/** Where a version leaves its `TILL_FILES` for the next one. */
const FILE_LIST = './till_files.json'
const PAGE_SCRIPTS = ['./deployment.js', './content_policy.js']
const APP_FILES = [
  './manifest.json',
  './icon.svg',
  './icons/icon-192.png',
  './icons/icon-512.png',
  './icons/icon-maskable.png',
  './icons/favicon.png',
]

/** Wi-Fi without an uplink accepts a request and never answers it. */
const PATIENCE_MS = 3_000

/** Until the server answers again, nothing waits for it a second time. */
let isServerSilent = false

self.addEventListener('install', (event) => event.waitUntil(install()))
self.addEventListener('activate', (event) => event.waitUntil(activate()))
self.addEventListener('fetch', (event) => {
  if (isKeptOffline(event.request, self.location.origin)) event.respondWith(answer(event))
})

/** A version is installed whole or not at all: until it is complete, the former one opens without a network. */
async function install(): Promise<void> {
  await Promise.all(TILL_FILES.map(async (file) => (await findCopy(new Request(file))) ?? download(file)))
  await Promise.all([TILL_PAGE, ...PAGE_SCRIPTS].map((file) => download(file, 'reload')))
  await Promise.allSettled(APP_FILES.map((file) => download(file)))
  await self.skipWaiting()
}

async function download(file: string, cache: RequestCache = 'default'): Promise<void> {
  const request = new Request(file, { cache })
  const response = await fetchLatest(request)
  const isWanted = response.status === 200 && (file !== TILL_PAGE || (await isTill(response)))
  if (!isWanted) throw new Error(`${file} answered ${response.status}`)
  await keep(request.url, response)
}

async function activate(): Promise<void> {
  const outdatedCaches = (await caches.keys()).filter((name) => name !== CACHE_NAME)
  await Promise.all(outdatedCaches.map((name) => caches.delete(name)))
  const cache = await caches.open(CACHE_NAME)
  // A till that is open goes on running the former version, and may not have needed its camera or spreadsheets yet.
  const formerFiles: string[] = (await (await cache.match(FILE_LIST))?.json()) ?? []
  const outdatedFiles = (await cache.keys()).filter((request) => isOutdated(request, [...TILL_FILES, ...formerFiles]))
  await Promise.all(outdatedFiles.map((request) => cache.delete(request)))
  await cache.put(FILE_LIST, new Response(JSON.stringify(TILL_FILES)))
  await self.clients.claim()
}

function isOutdated(request: Request, filesInUse: readonly string[]): boolean {
  const { pathname } = new URL(request.url)
  return !isKeptOffline(request, self.location.origin) || (isBuiltFile(pathname) && !filesInUse.includes(pathname))
}

async function answer(event: FetchEvent): Promise<Response> {
  const copy = await findCopy(event.request)
  if (!copy) return askServer(event)
  // The name of a built file changes with its content. A page that couldn't start asks for a reload all the same.
  if (isBuiltFile(new URL(event.request.url).pathname) && event.request.cache !== 'reload') return copy
  const asked = askServer(event, copy)
  // A late answer still renews the copy.
  event.waitUntil(asked)
  if (isServerSilent) return copy
  const answered = await Promise.race([asked, new Promise<void>((resolve) => setTimeout(resolve, PATIENCE_MS))])
  isServerSilent = !answered
  return answered ?? copy
}

async function askServer(event: FetchEvent, copy?: Response): Promise<Response> {
  const { request } = event
  const standIn = async () => copy ?? (isPage(request) ? findTillPage() : undefined)
  try {
    const response = await fetchLatest(request)
    isServerSilent = false
    if (response.status === 200 && !isTillPage(request)) event.waitUntil(keep(request.url, response.clone()))
    const isFailure = isTillPage(request)
      ? !(await isTill(response))
      : response.status === 404 || response.status >= 500
    return (isFailure && (await standIn())) || response
  } catch (error) {
    const kept = await standIn()
    if (kept) return kept
    throw error
  }
}

/** New settings reach a till with its next reload, however long their server lets browsers keep a script. */
async function fetchLatest(request: Request): Promise<Response> {
  const isPageScript = PAGE_SCRIPTS.some((script) => request.url === new URL(script, self.location.href).href)
  if (!isPageScript) return fetchFile(request)
  const { body, status, headers } = await fetchFile(new Request(request, { cache: 'no-cache' }))
  return new Response(body, { status, headers: { ...Object.fromEntries(headers), 'cache-control': 'no-cache' } })
}

/** A wrong answer may come from the browser's own cache, so the server is asked once more before it counts as a failure. */
async function fetchFile(request: Request): Promise<Response> {
  const response = await fetch(request)
  if (isFileItself(request.url, response)) return response
  const anew = await fetch(new Request(request, { cache: 'reload' }))
  return isFileItself(request.url, anew) ? anew : new Response(null, { status: 502 })
}

async function keep(url: string, response: Response): Promise<void> {
  const cache = await caches.open(CACHE_NAME)
  await cache.put(url, response)
}

async function findCopy(request: Request): Promise<Response | undefined> {
  const cache = await caches.open(CACHE_NAME)
  const address = isTillPage(request) ? TILL_PAGE : request
  // Servers say that a file varies with who asks for it, though it doesn't.
  const copy =
    (await cache.match(address, { ignoreVary: true })) ??
    (await cache.match(address, { ignoreVary: true, ignoreSearch: true }))
  // Former versions kept whatever the server had answered.
  return copy && isFileItself(request.url, copy) ? copy : undefined
}

function findTillPage(): Promise<Response | undefined> {
  return caches.match(TILL_PAGE, { cacheName: CACHE_NAME })
}

function isPage({ headers }: Request): boolean {
  return headers.get('accept')?.includes('text/html') === true
}

/** The till's page belongs to its built files, so only an installation, which brings them all, stores it. */
function isTillPage({ url }: Request): boolean {
  return ['/', '/index.html'].includes(new URL(url).pathname)
}

import { readFile } from 'node:fs/promises'
import { extname, join, normalize } from 'node:path'
import { runInNewContext } from 'node:vm'
import type { Handler, Reply } from './http.js'

const CONTENT_TYPES: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}
const NOT_FOUND: Reply = { status: 404, headers: { 'content-type': 'text/plain' }, body: 'Not found' }

/** Serves the built app, with the settings that lead it to this server. */
export function servePages(folder: string, settings: object): Handler {
  return async ({ method, path }) => {
    if (method !== 'GET' && method !== 'HEAD') return NOT_FOUND
    if (path === '/deployment.js') return deploymentScript(folder, settings)
    const name = path === '/' ? '/index.html' : path
    const page = await readPage(folder, name)
    return page ?? (await readPage(folder, `${name}.html`)) ?? NOT_FOUND
  }
}

async function readPage(folder: string, path: string): Promise<Reply | undefined> {
  try {
    // An absolute path cannot climb above its root, so the joined one stays in the folder.
    const file = join(folder, normalize(decodeURIComponent(path)))
    const type = CONTENT_TYPES[extname(file)] ?? 'application/octet-stream'
    return { status: 200, headers: { 'content-type': type, 'cache-control': 'no-cache' }, body: await readFile(file) }
  } catch {
    return undefined
  }
}

/** The settings of the built app, with the addresses and keys of this server in place of the hosted ones. */
async function deploymentScript(folder: string, settings: object): Promise<Reply> {
  const page: { VELMORAN_DEPLOYMENT?: object } = {}
  runInNewContext(await readFile(join(folder, 'deployment.js'), 'utf8'), page)
  const script = `globalThis.VELMORAN_DEPLOYMENT = ${JSON.stringify({ ...page.VELMORAN_DEPLOYMENT, ...settings }, null, 2)}`
  return { status: 200, headers: { 'content-type': CONTENT_TYPES['.js'] ?? '' }, body: script }
}

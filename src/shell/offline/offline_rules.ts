const PRIVATE_FOLDERS = /^\/(rest|api|auth|rpc)\//
const PRIVATE_PAGES = /\/rest\/v1\/|order|owner|mockup|v-portal/

/** Whether an answer may be kept on the device: the site's own files, but no records, no sign-in, no owner page. */
export function isKeptOffline({ method, url, headers, cache }: Request, siteOrigin: string): boolean {
  const { origin, pathname } = new URL(url)
  if (method !== 'GET' || origin !== siteOrigin || headers.has('authorization') || headers.has('apikey')) return false
  // An old version file would tell that there is no update.
  if (cache === 'no-store') return false
  const path = pathname.toLowerCase()
  // A built file is named after its modules, which says nothing about what an address may hold.
  return isBuiltFile(path) || !(PRIVATE_FOLDERS.test(path) || PRIVATE_PAGES.test(path))
}

/** Not so for the page with which a hot spot or a misled server answers every address, saying 200. */
export function isFileItself(url: string, { status, headers }: Response): boolean {
  if (status !== 200) return true
  const type = headers.get('content-type') ?? ''
  const [extension = '.html'] = /\.\w+$/.exec(new URL(url).pathname) ?? []
  if (extension === '.js') return type.includes('javascript')
  if (extension === '.css') return type.startsWith('text/css')
  return extension === '.html' || !type.startsWith('text/html')
}

/** Whether a page is the till, and not what a hot spot or a maintenance shows in its place. */
export async function isTill(page: Response): Promise<boolean> {
  return (await page.clone().text()).includes('id="app-splash-screen"')
}

export function isBuiltFile(path: string): boolean {
  return path.startsWith('/assets/')
}

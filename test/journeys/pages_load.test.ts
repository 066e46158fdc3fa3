import { afterAll, beforeAll, expect, test } from 'vitest'
import { type BuiltPages, servePages } from './pages.js'

let pages: BuiltPages

beforeAll(async () => {
  pages = await servePages()
})

afterAll(() => pages.close())

test.each(['/?from=owner', '/owner.html', '/privacy.html', '/terms.html', '/delete-account.html'])(
  '%s opens without a complaint',
  async (path) => {
    const page = await pages.browser.newPage({ baseURL: pages.address })
    const complaints: string[] = []
    page.on('console', (message) => {
      if (['error', 'warning'].includes(message.type())) complaints.push(`${message.text()} ${message.location().url}`)
    })
    page.on('pageerror', (error) => complaints.push(error.message))

    await page.goto(path, { waitUntil: 'networkidle' })

    expect(complaints).toEqual([])
    await page.close()
  },
)

import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type BuiltPages, servePages } from './pages.js'

let pages: BuiltPages
let page: Page

beforeAll(async () => {
  pages = await servePages()
})

afterAll(() => pages.close())

beforeEach(async () => {
  page = await pages.browser.newPage({ baseURL: pages.address })
})

const splash = () => page.locator('#app-splash-screen')
const till = () => page.locator('#tab-pos')

test('the splash makes room for the till', async () => {
  await page.goto('/', { waitUntil: 'commit' })
  await splash().waitFor()
  await till().waitFor()
  await splash().waitFor({ state: 'hidden' })
})

test('whoever comes from the owner page sees no splash', async () => {
  await page.goto('/?from=OWNER')
  await till().waitFor()
  expect(await splash().isVisible()).toBe(false)
  expect(await splash().getAttribute('data-splash-start')).toBeNull()
})

test('a tab that began with an owner link is led to the owner page', async () => {
  await page.goto('/privacy.html')
  await page.evaluate(() => sessionStorage.setItem('drovi_pos_access_source', 'link'))
  await page.goto('/')
  await page.waitForURL('**/owner.html')
})

test.each(['main-*.js', 'engine-*.js', 'index-*.js', '*.css'])(
  'a till that lacks %s says so, and can be tried again',
  async (file) => {
    await page.route(`**/assets/${file}`, (route) => route.abort())
    await page.goto('/?from=owner')
    const retry = page.getByRole('button', { name: 'Coba lagi' })
    await retry.waitFor()
    await page.unrouteAll()
    await retry.click()
    await till().waitFor()
    expect(await retry.count()).toBe(0)
  },
)

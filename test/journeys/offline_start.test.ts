import { afterAll, beforeAll, expect, test } from 'vitest'
import { type BuiltPages, servePages } from './pages.js'
import { KOPI, openShop, sell, untilLoaded } from './shop.js'

let pages: BuiltPages

beforeAll(async () => {
  pages = await servePages()
})

afterAll(() => pages.browser.close())

test('the till opened once starts and sells without its server', async () => {
  const page = await openShop(pages)
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))
  await pages.server.close()

  const missing: string[] = []
  page.on('requestfailed', (request) => missing.push(request.url()))
  for (const path of ['/', '/?from=owner']) {
    await page.goto(path)
    const header = page.locator('#main-header-bar')
    await header.waitFor()
    expect(await header.evaluate((element) => getComputedStyle(element).position)).toBe('sticky')
    expect(await page.evaluate(() => document.fonts.load('16px "Inter Variable"'))).not.toHaveLength(0)
  }
  await untilLoaded(page)
  expect(await sell(page, 'TRX-1', [KOPI, 1])).toMatchObject({ success: true })
  expect(missing).toEqual([])
})

import { type Browser, chromium } from 'playwright-core'
import { type PreviewServer, preview } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findChromium } from '../../scripts/setup.mjs'

let browser: Browser
let server: PreviewServer

beforeAll(async () => {
  const executablePath = findChromium()
  server = await preview({ preview: { host: '127.0.0.1', port: 0 }, logLevel: 'warn' })
  browser = await chromium.launch({ ...(executablePath && { executablePath }) })
})

afterAll(() => browser.close())

test('the till opened once starts without its server', async () => {
  const page = await browser.newPage()
  const address = server.resolvedUrls?.local[0] ?? ''
  await page.goto(address)
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))
  await server.close()

  const missing: string[] = []
  page.on('requestfailed', (request) => missing.push(request.url()))
  for (const path of ['/', '/?from=owner']) {
    await page.goto(new URL(path, address).href)
    const header = page.locator('#main-header-bar')
    await header.waitFor()
    expect(await header.evaluate((element) => getComputedStyle(element).position)).toBe('sticky')
    expect(await page.evaluate(() => document.fonts.load('16px "Inter Variable"'))).not.toHaveLength(0)
  }
  expect(missing).toEqual([])
})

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

afterAll(async () => {
  await browser.close()
  await server.close()
})

test.each(['/', '/owner.html'])('%s opens without a complaint', async (path) => {
  const page = await browser.newPage()
  const complaints: string[] = []
  page.on('console', (message) => {
    if (message.type() === 'error') complaints.push(`${message.text()} ${message.location().url}`)
  })
  page.on('pageerror', (error) => complaints.push(error.message))

  await page.goto(new URL(path, server.resolvedUrls?.local[0]).href, { waitUntil: 'load' })
  await page.waitForTimeout(300)

  expect(complaints).toEqual([])
  await page.close()
})

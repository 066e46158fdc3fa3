import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { createServer } from 'vite'
import { ensureChromium, root } from './setup.mjs'

/*
 * Takes pictures of the tabs, the menu and every dialog for a critical look: `npm run screens`, or only of some:
 * `npm run screens -- tab-pos modal-checkout`.
 * They land in .data/screens, a folder a size.
 */

const SIZES = [
  [1366, 768],
  [1024, 600],
  [768, 1024],
  [390, 844],
]

const FRAME = ['tab-pos', 'tab-inventory', 'tab-reports', 'tab-settings', 'vel-drawer']

const wanted = process.argv.slice(2)
const server = await createServer({ root, server: { port: 0, hmr: false, watch: null }, logLevel: 'warn' })
await server.listen()
const browser = await chromium.launch({ executablePath: ensureChromium() })

for (const [width, height] of SIZES) {
  const folder = join(root, '.data/screens', `${width}x${height}`)
  mkdirSync(folder, { recursive: true })
  const page = await browser.newPage({ viewport: { width, height }, locale: 'id-ID', timezoneId: 'Asia/Jakarta' })
  await page.goto(new URL('/?from=owner', server.resolvedUrls.local[0]).href, { waitUntil: 'networkidle' })
  const overlays = await page.$$eval('.velmoran-modals-root > .fixed.inset-0', (list) => list.map(({ id }) => id))
  for (const id of wanted.length > 0 ? wanted : [...FRAME, ...overlays]) {
    await page.evaluate((shown) => {
      for (const overlay of document.querySelectorAll('.velmoran-modals-root > .fixed.inset-0')) {
        overlay.classList.toggle('hidden', overlay.id !== shown)
      }
      globalThis.switchTab(shown.startsWith('tab-') ? shown : 'tab-pos')
      document.getElementById('vel-drawer').classList.toggle('translate-x-full', shown !== 'vel-drawer')
    }, id)
    await page.waitForTimeout(250)
    await page.screenshot({ path: join(folder, `${id}.png`) })
  }
  await page.close()
}

await browser.close()
await server.close()
console.log(`Pictures: ${join(root, '.data/screens')}`)

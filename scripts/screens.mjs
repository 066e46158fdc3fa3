import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { ensureChromium, installPackages, root } from './setup.mjs'

/*
 * Walks the demo shop and takes pictures of the till, of every entry of its menu with each of its tabs, and of the
 * owner page, for a critical look: `npm run screens`. `npm run screens -- 390 kasbon owner-` takes only that width and
 * the pictures with these words in their names. They land in .data/screens, a folder a size.
 */

const SIZES = [
  [1366, 768],
  [1024, 600],
  [768, 1024],
  [390, 844],
]
const BASKET = ['Indomie Goreng', 'Indomie Goreng', 'Aqua 600', 'Telur', 'MinyaKita', 'Kapal Api', 'Sari Roti']
const OWNER_SHEETS = ['open-filter-sheet', 'open-owner-expenses-modal', 'open-owner-kasbon-modal']
/** Four browsers at once are slow on a small machine. */
const PATIENCE_MS = 180_000
const PAY = '[id^="btn-main-pay"]:visible'
const OVERLAY = '.fixed.inset-0:visible'

installPackages()
process.env.TZ = 'Asia/Jakarta'
const { chromium } = await import('playwright-core')
const { register } = await import('tsx/esm/api')
register()
const { buildPages } = await import('../test/journeys/support/build_pages.ts')
const { startBackend } = await import('../backend/server.ts')

const pages = await buildPages()
const given = process.argv.slice(2)
const widths = given.map(Number).filter(Boolean)
const words = given.filter((word) => !Number(word))
const browser = await chromium.launch({ executablePath: ensureChromium() })
try {
  const sizes = SIZES.filter(([width]) => widths.length === 0 || widths.includes(width))
  await Promise.all(sizes.map(([width, height]) => walkShop(width, height)))
} finally {
  await browser.close()
  await pages.remove()
}
console.log(`Pictures: ${join(root, '.data/screens')}`)

/** Each size has a shop of its own, so that its pictures show the same figures. */
async function walkShop(width, height) {
  const folder = join(root, '.data/screens', `${width}x${height}`)
  mkdirSync(folder, { recursive: true })
  const backend = await startBackend({ pages: pages.folder })
  const shop = await backend.fillDemo()
  const openDevice = async (path) => {
    const baseURL = backend.settings.primaryUrl
    const page = await browser.newPage({
      baseURL,
      viewport: { width, height },
      locale: 'id-ID',
      reducedMotion: 'reduce',
    })
    page.setDefaultTimeout(PATIENCE_MS)
    page.on('pageerror', (error) => console.error(error))
    await page.goto(path)
    const picture = async (name) => {
      if (words.length > 0 && !words.some((word) => name.includes(word))) return
      await page.locator('#app-splash-screen').waitFor({ state: 'hidden' })
      await page.mouse.move(0, 0)
      await page.waitForTimeout(300)
      await page.screenshot({ path: join(folder, `${name}.png`), style: '[id$=toast-container] { display: none }' })
    }
    return { page, picture }
  }
  try {
    const till = await openDevice('/?from=owner')
    await openShop(till, shop)
    await sell(till)
    await walkMenu(till)
    await till.page.close()
    const owner = await openDevice('/owner')
    await walkOwnerPage(owner, shop)
    await owner.page.close()
  } finally {
    await backend.close()
  }
}

async function openShop({ page, picture }, { id, staff: [owner] }) {
  await page.fill('#act-store-id-input', id)
  await picture('store-login')
  await page.goto('/demo')
  await page.waitForURL('/')
  await page.waitForFunction(() => 'Velmoran' in globalThis)
  await picture('first-sight')
  await page.evaluate(() => globalThis.openModal('modal-employee-login'))
  await page.fill('#login-employee-pin', owner.pin)
  await picture('employee-login')
  await closeDialogs(page)
  await page.click(PAY)
  await page.fill('#step2-initial-cash', '200000')
  await picture('shift-opening')
  await page.click('[data-pos-action="confirm-open-shift"]')
  await page.locator('#modal-employee-login').waitFor({ state: 'hidden' })

  await page.evaluate(async () => {
    const { backup } = await (await fetch('/demo/shop.json')).json()
    globalThis.openSmartRestoreModal(backup)
  })
  await picture('restore')
  await closeDialogs(page)
}

async function sell({ page, picture }) {
  const codes = await page.evaluate(
    (names) => names.map((start) => globalThis.pos.products.find(({ name }) => name.startsWith(start)).barcode),
    BASKET,
  )
  for (const code of codes) {
    await page.fill('#pos-barcode-search', code)
    await page.keyboard.press('Enter')
  }
  await picture('till')
  await page.keyboard.press('End')
  await page.locator('#modal-checkout').waitFor()
  await page.fill('#cash-received-input', '100000')
  await picture('checkout')
  await page.click('#btn-process-payment')
  await page.locator('#modal-receipt').waitFor()
  await picture('receipt')
  await closeDialogs(page)
}

async function walkMenu({ page, picture }) {
  await page.evaluate(() => globalThis.toggleVelDrawer())
  await picture('menu')
  for (const entry of await page.locator('.menu-entry:not([data-action-id="export-excel"])').all()) {
    const name = (await entry.getAttribute('data-open-modal')) ?? (await entry.getAttribute('data-action-id'))
    await entry.dispatchEvent('click')
    await page.locator(OVERLAY).first().waitFor()
    await picture(name)
    const tabs = await page.locator(`${OVERLAY} [role="tab"][aria-selected="false"]:visible`).elementHandles()
    for (const [index, tab] of tabs.entries()) {
      await tab.dispatchEvent('click')
      await picture(`${name}-${index + 2}`)
    }
    await closeDialogs(page)
  }
  await page.click('#btn-close-vel-drawer')
  for (const tab of ['tab-inventory', 'tab-reports', 'tab-settings']) {
    await page.evaluate((id) => globalThis.switchTab(id), tab)
    await picture(tab)
  }
}

async function walkOwnerPage({ page, picture }, { id, pin }) {
  await page.fill('#owner-store-id-input', id)
  await picture('owner-gate')
  await page.fill('#owner-pin-input', pin)
  await page.keyboard.press('Enter')
  await page.locator('[data-figures="known"]').waitFor()
  for (const entry of await page.locator('#owner-desktop-sidebar [data-section-id]').all()) {
    await entry.dispatchEvent('click')
    await picture(`owner-${await entry.getAttribute('data-section-id')}`)
  }
  for (const action of OWNER_SHEETS) {
    await page.locator(`[data-owner-action="${action}"]`).first().dispatchEvent('click')
    await picture(`owner-${action}`)
    await closeDialogs(page)
  }
}

function closeDialogs(page) {
  return page.locator(OVERLAY).evaluateAll((overlays) => {
    for (const { id } of overlays) globalThis.closeModal(id)
  })
}

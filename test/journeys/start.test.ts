/*
 * Opens the till while its scripts are late, missing or held back, and checks what can be done in
 * the meantime. Playwright routes stand between page and server: they abort a file, or hold the
 * back office's script until the test lets it go on. Devices are filled before the first visit,
 * because the till reads its records as it starts. Sales must go through without the back office,
 * and whatever needs it has to wait or offer a reload.
 */
import { gzipSync } from 'node:zlib'
import type { Page, Route } from 'playwright-core'
import { expect } from 'vitest'
import { deviceOf } from '../support/device.js'
import { fillDevice } from './support/browser.js'
import { chooseFromMenu, scan } from './support/counter.js'
import { inPage, kopi, mie, owner, sell, storedStock, TILL, test, untilLoaded } from './support/fixture.js'
import { plugInPrinter } from './support/printer.js'

const splash = (page: Page) => page.locator('#app-splash-screen')
const till = (page: Page) => page.locator('#tab-pos')

/** Opens the till, and answers the request for its back office, which waits to be continued. */
async function openWithoutBackOffice(page: Page): Promise<Route> {
  // The promise's own resolver serves as the route handler, so the first request is handed to the
  // caller unanswered. A later call adds a newer route, which Playwright asks first.
  const backOffice = new Promise<Route>((hold) => void page.route('**/assets/main-*.js', hold))
  await page.goto(TILL)
  return backOffice
}

test('the splash makes room for the till', async ({ newDevice }) => {
  const page = await newDevice()
  // `commit` returns as soon as the page begins to arrive. Waiting for the full load could miss
  // the splash.
  await page.goto('/', { waitUntil: 'commit' })
  await splash(page).waitFor()
  await till(page).waitFor()
  await splash(page).waitFor({ state: 'hidden' })
})

test('whoever comes from the owner page sees no splash', async ({ newDevice }) => {
  const page = await newDevice()
  await page.goto('/?from=OWNER')
  await till(page).waitFor()
  expect(await splash(page).isVisible()).toBe(false)
  // A splash that had already come and gone would be invisible too; the missing attribute tells
  // the two apart.
  expect(await splash(page).getAttribute('data-splash-start')).toBeNull()
})

test('a tab that began with an owner link is led to the owner page', async ({ newDevice }) => {
  const page = await newDevice()
  // Session storage belongs to one tab and one origin, so the mark is set from a plain page of the
  // same site before the till first runs in this tab.
  await page.goto('/privacy.html')
  await page.evaluate(() => sessionStorage.setItem('drovi_pos_access_source', 'link'))
  await page.goto('/')
  await page.waitForURL('**/owner.html')
})

test.for(['till-*.js', 'engine-*.js', 'index-*.js', '*.css'])(
  'a till that lacks %s says so, and can be tried again',
  async (file, { newDevice, errors }) => {
    errors.allow(/ERR_FAILED/, /BootPOS/)
    const page = await newDevice()
    await page.route(`**/assets/${file}`, (route) => route.abort())
    await page.goto(TILL)
    const retry = page.getByRole('button', { name: 'Coba lagi' })
    await retry.waitFor()
    // The file has to be obtainable again before the retry, which loads the whole page anew.
    await page.unrouteAll()
    await Promise.all([page.waitForEvent('load'), retry.click()])
    await untilLoaded(page)
    expect(await retry.count()).toBe(0)
  },
)

test('a till that lacks its back office sells, and offers to load it where it is wanted', async ({
  newDevice,
  backend,
  errors,
}) => {
  errors.allow(/ERR_FAILED/, /BootPOS/)
  const page = await newDevice()
  await fillDevice(page, await backend.signIn(deviceOf({ user: owner })))
  await page.route('**/assets/main-*.js', (route) => route.abort())
  await page.goto(TILL)
  await scan(page, kopi.barcode)
  const line = page.locator('#tab-pos').getByText(kopi.name)
  await line.first().waitFor()

  const retry = page.getByRole('button', { name: 'Muat ulang' })
  // This key needs the back office, so it brings up the offer to reload. Escape then has to give
  // the till back for selling.
  await page.keyboard.press('F7')
  await retry.waitFor()
  await page.keyboard.press('Escape')
  await page.keyboard.press('F12')
  await page.locator('#cash-received-input:focus').fill('5000')
  await page.keyboard.press('Enter')
  await page.locator('#modal-receipt').waitFor()
  await page.keyboard.press('Escape')
  // Left in the cart unpaid, to see whether it outlives the reload that the retry causes.
  await scan(page, mie.barcode)

  await page.keyboard.press('F7')
  await page.unrouteAll()
  await Promise.all([page.waitForEvent('load'), retry.click()])
  await untilLoaded(page)
  // The unpaid mie is still there, and the kopi already paid for has not returned.
  expect(await inPage(page, ({ posStore }) => posStore.items.map(({ name }) => name))).toEqual([mie.name])
  await page.keyboard.press('F7')
  await page.locator('#vel-modal-lpb').waitFor()
})

test('the till sells with under 305 KB of scripts, and what needs the back office waits for it', async ({
  newDevice,
  backend,
}) => {
  const page = await newDevice({ serviceWorkers: 'block' })
  await fillDevice(page, await backend.signIn(deviceOf({ user: owner })))
  // Holds promises, since a body may still be arriving when its response is announced. All are
  // awaited before the sizes are added up.
  const scripts: Promise<Buffer>[] = []
  page.on('response', (response) => {
    // The realtime client follows the first sync, and what only the back office shares with the owner page comes with it.
    if (/\/assets\/(?!realtime-|engine_globals-).*\.js$/.test(response.url())) scripts.push(response.body())
  })
  const heldBack = await openWithoutBackOffice(page)

  await page.keyboard.press('F6')
  await page.getByText('Menu sedang dimuat...').waitFor()
  await page.fill('#pos-barcode-search', kopi.barcode)
  await page.keyboard.press('Enter')
  await page.keyboard.press('F12')
  await page.locator('#cash-received-input:focus').fill('5000')
  await page.keyboard.press('Enter')
  await page.locator('#modal-receipt').waitFor()
  await page.keyboard.press('Escape')
  expect(await storedStock(page, kopi)).toBe(11)
  // Each script is compressed by itself, as it would travel, and the sum is taken while the back
  // office's script is still held back.
  const fetched = (await Promise.all(scripts)).reduce((bytes, script) => bytes + gzipSync(script).length, 0)
  // Guards the upper limit: if the pattern above matched no script, the sum would be 0 and pass
  // it.
  expect(fetched).toBeGreaterThan(200_000)
  expect(fetched).toBeLessThan(305_000)

  // F6 was pressed earlier and is still waiting. Only the latest wish may be carried out, so the
  // product search opens and the F6 window does not.
  await page.keyboard.press('F1')
  await heldBack.continue()
  await page.locator('#modal-find-product').getByText(kopi.name).waitFor()
  expect(await page.locator('#vel-modal-so').isVisible()).toBe(false)
})

test('what is asked for before the back office has come is done when it is there', async ({ newDevice, backend }) => {
  const page = await newDevice({ serviceWorkers: 'block' })
  await fillDevice(page, await backend.signIn(deviceOf({ user: owner })))
  // Pairs a way of asking with what must appear in the end: two menu entries, a key and a direct
  // call from outside.
  const roads: [ask: () => Promise<unknown>, answer: string][] = [
    [() => chooseFromMenu(page, 'Katalog & Stok Fisik'), `#vel-modal-products >> text=${kopi.name}`],
    [() => chooseFromMenu(page, 'Tentang Aplikasi & Panduan'), '#mockup-about-modal'],
    [() => page.keyboard.press('F7'), '#vel-modal-lpb'],
    [() => inPage(page, (app) => app.switchTab('tab-inventory')), `#inventory-table-body >> text=${kopi.name}`],
  ]
  for (const [ask, answer] of roads) {
    // Every road starts from a fresh load with the script held again, since once it has arrived
    // nothing would have to wait.
    const heldBack = await openWithoutBackOffice(page)
    await ask()
    await page.getByText('Menu sedang dimuat...').waitFor()
    await heldBack.continue()
    await page.locator(answer).first().waitFor()
  }
})

test.for(['printDailyRecapReceipt', 'printDailyRecapUniversal', 'printSalesReportUniversal'] as const)(
  "an embedder's early %s waits for the day's figures instead of printing zeros",
  async (print, { newDevice, backend }) => {
    const page = await newDevice({ serviceWorkers: 'block' })
    await fillDevice(page, await backend.signIn(deviceOf({ user: owner })))
    const heldBack = await openWithoutBackOffice(page)
    // The sale needs the loaded products for its name and price, so it waits for the records,
    // which do not depend on the script held back.
    await inPage(page, ({ pos }) => pos.loaded.all)
    await sell(page, 'TRX-1', [kopi, 2])
    const takeSlip = await plugInPrinter(page)
    // `void` keeps the page from handing back the print's promise. Awaiting it here would never
    // end, because the script it waits for is released only in the next line.
    await inPage(page, (app, print) => void app[print](), print)
    await heldBack.continue()
    // Two kopi at 5.000 must appear as 10.000, with the dot that Indonesian number format uses.
    expect(await takeSlip()).toContain((2 * kopi.priceA).toLocaleString('id'))
  },
)

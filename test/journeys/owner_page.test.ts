/*
 * Drives the owner page in a browser against a primary and a mirror server and checks what it
 * shows by its elements and its dashboardData. The tests put rows into a backend, open the page
 * and sign in, then change the rows or disturb a server and poll until the figures settle. A sale
 * from addSales counts Rp 15.000; the numbers passed are sales per day, then the nearest and the
 * farthest day back. Where a live change is tested, untilOwnerListens comes before it, or the page
 * could miss the message.
 */
import type { Page, Route, WebSocketRoute } from 'playwright-core'
import { expect } from 'vitest'
import { TEST_STORE, TEST_VENDOR_PIN } from '../../backend/testing/test_client.js'
import { daysAgo } from '../support/owner_records.js'
import { LOST_REQUEST } from './support/backend.js'
import { inPage, kopi, openTab, owner, STORE_ID, sell, test, untilLoaded } from './support/fixture.js'
import {
  API,
  addSales,
  enterPin,
  GATE,
  LINK,
  lock,
  openOwnerPage,
  send,
  signInAsOwner,
  turnover,
  untilOwnerListens,
  untilSynced,
} from './support/owner.js'
import { addStore } from './support/store_accounts.js'

const OTHER_PIN = '975310'

/** All that the page has of any store, shown or not. */
function everythingIn(page: Page): Promise<string> {
  // The markup includes hidden elements, and the JSON adds rows that are held in memory without
  // being drawn.
  return inPage(page, ({ dashboardData }) => document.body.outerHTML + JSON.stringify(dashboardData))
}

test('an owner at home sees a sale as it happens, and the same turnover as at the shop', async ({
  openShop,
  newDevice,
  backend,
}) => {
  const till = await openShop({ user: owner })
  await sell(till, 'TRX-1', [kopi, 2])
  await send(till, backend, 1)

  const home = await newDevice()
  await home.goto('/owner')
  await enterPin(home, '111111', TEST_STORE.email.toUpperCase())
  await home.getByText('PIN COS / Owner salah! Akses ditolak.').waitFor()
  await signInAsOwner(home)
  expect(await home.textContent('#owner-sidebar-store-name')).toBe(TEST_STORE.name)
  await turnover(home).toBe('Rp 10.000')

  // The observer starts before the second sale and notes the card's text whenever its children
  // change. Exactly one entry is expected later, so a card that shows some other sum on its way to
  // Rp 15.000 fails the test.
  const seen = await home.evaluateHandle(() => {
    const texts: unknown[] = []
    const card = document.getElementById('kpi-omzet') ?? document.body
    new MutationObserver(() => texts.push(card.textContent)).observe(card, { childList: true })
    return texts
  })
  await untilOwnerListens(backend.primary)
  await sell(till, 'TRX-2', [kopi, 1])
  await send(till, backend, 2)
  await turnover(home).toBe('Rp 15.000')
  expect(await seen.jsonValue()).toEqual(['Rp 15.000'])
  await home.reload()
  await turnover(home).toBe('Rp 15.000')

  // With reads refused by both servers, the till has to show what it has stored itself: 2 + 1
  // pieces of kopi at Rp 5.000.
  await Promise.all([backend.primary.refuse({ method: 'GET', ...API }, 200), backend.mirror.refuse(API, 200)])
  await inPage(till, (app) => app.openOwnerDashboardWithAuth())
  await signInAsOwner(till)
  await turnover(till).toBe('Rp 15.000')
  expect(await till.textContent('#refresh-timer')).toBe('Data Offline (Tersimpan)')
  await till.click('#sidebar-btn-back-kasir')
  await untilLoaded(till)
})

test('thirty days of a busy shop are whole; a change is read only as far back as it lies', async ({
  newDevice,
  backend: { primary },
}) => {
  // 200 sales a day for the days 0 to 35. The filter spans 31 dates, today included, so 31 × 200 =
  // 6.200 receipts; the older days must stay out of the count.
  await addSales(primary, 200, 0, 35)
  const home = await signInAsOwner(await openOwnerPage(await newDevice(), LINK))
  await inPage(home, (app) => app.setDateFilter('30days'))
  const receipts = () => expect.poll(() => home.textContent('#kpi-transactions'))
  await receipts().toBe('6.200 Struk')

  await untilOwnerListens(primary)
  // Emptying the log after the first load leaves only the requests that the new sale causes. The
  // count below waits for untilSynced, since reads still to come would be missing from it.
  await primary.handle('DELETE /__test/log')
  await addSales(primary, 1, 0, 0)
  await receipts().toBe('6.201 Struk')
  await untilSynced(home)
  expect((await primary.requests()).filter(({ path }) => path === '/rest/v1/transactions').length).toBeLessThan(3)

  // From a till that was offline for ten days.
  await addSales(primary, 1, 10, 10)
  await receipts().toBe('6.202 Struk')
})

test('a void of today is in the stock ledger of a busy day, however old its delivery is', async ({
  newDevice,
  backend: { primary },
}) => {
  const made = { date: daysAgo(0), created_at: new Date() }
  const sold = Array.from({ length: 300 }, (_, index) => ({ id: `M${index}`, type: 'OUT_SALE', ...made }))
  // The void bears today's date but was created 40 days ago, behind 300 sales created now. A read
  // that goes by created_at, or stops after the newest rows, would lose it.
  const delivered = new Date(Date.now() - 40 * 86_400_000)
  await primary.insert('stock_mutations', [...sold, { ...made, id: 'VOID', type: 'ADJUST', created_at: delivered }])
  const home = await signInAsOwner(await openOwnerPage(await newDevice(), LINK))
  expect(await inPage(home, (app) => app.dashboardData.mutations.some(({ id }) => id === 'VOID'))).toBe(true)
})

test('a period before the last month is fetched when it is chosen, and missed aloud until it is there', async ({
  newDevice,
  backend: { primary, mirror },
  errors,
}) => {
  errors.allow(LOST_REQUEST)
  await addSales(primary, 10, 0, 59)
  const home = await signInAsOwner(await openOwnerPage(await newDevice(), LINK))
  const choose = (...days: [string, string]) => inPage(home, (app, days) => app.applyCustomDateFilter(...days), days)
  // Ten dates with 10 sales of Rp 15.000 each give Rp 1.500.000.
  await choose(daysAgo(49), daysAgo(40))
  await turnover(home).toBe('Rp 1.500.000')
  expect(await home.isVisible('#owner-load-notice')).toBe(false)

  await Promise.all([primary.loseRequests(API), mirror.loseRequests(API)])
  // This period reaches ten days further back than the one already loaded, so half of it is
  // missing while both servers are silent. When the primary answers again, 20 days × 10 × 15.000
  // make Rp 3.000.000.
  await choose(daysAgo(59), daysAgo(40))
  await home.locator('#owner-load-notice', { hasText: /tidak merespons.*belum lengkap/ }).waitFor()
  await primary.recover()
  await home.click('#owner-btn-sync')
  await turnover(home).toBe('Rp 3.000.000')
})

test('a channel that drops is opened again and catches up; one that stays away is not kept quiet', async ({
  newDevice,
  backend: { primary, mirror },
  errors,
}) => {
  errors.allow(LOST_REQUEST)
  const home = await newDevice()
  const sockets: WebSocketRoute[] = []
  let isDown = false
  // Set before the page opens, because Playwright routes only sockets made after this call. A
  // socket is passed on to the server and kept for drop to close; once isDown is true, each new
  // one is closed at once.
  await home.routeWebSocket(/realtime/, (socket) => {
    if (isDown) return socket.close()
    socket.connectToServer()
    return sockets.push(socket)
  })
  await signInAsOwner(await openOwnerPage(home, LINK))
  await untilOwnerListens(primary)
  await addSales(primary, 1, 0, 0)
  await turnover(home).toBe('Rp 15.000')
  const drop = async () => {
    // The wait for the console line starts before the socket closes, otherwise the line could come
    // before anyone listens.
    await Promise.all([home.waitForEvent('console', (line) => /dropped/.test(line.text())), sockets.pop()?.close()])
  }

  await drop()
  // Added after the drop, so the page may get no message of this sale and has to catch up by
  // reading. It lies three days back, hence the wider filter: 15.000 + 15.000 = Rp 30.000.
  await addSales(primary, 1, 3, 3)
  await inPage(home, (app) => app.setDateFilter('7days'))
  await home.locator('#kpi-omzet', { hasText: 'Rp 30.000' }).waitFor()

  // This has to be set before the drop, or the page would simply get a new channel.
  isDown = true
  await Promise.all([primary.loseRequests(API), mirror.loseRequests(API)])
  await drop()
  await home.locator('#owner-load-notice', { hasText: 'Server tidak merespons' }).waitFor()
})

test('nothing of a store stays behind the lock, or arrives late in the next one', async ({ newDevice, backend }) => {
  const other = await addStore(backend, '6285700002222', OTHER_PIN)
  await backend.primary.insert('products', [{ id: 'P1', name: 'Rahasia', stock: 1, price: 7000 }])
  await addSales(backend.primary, 1, 0, 0)
  const page = await signInAsOwner(await openOwnerPage(await newDevice()), TEST_STORE.pin, STORE_ID)
  await page.click('#sidebar-tab-btn-stok')
  await page.click('#sidebar-tab-btn-beranda')
  // Shows that the search does find the store's goods while it is open; without this, the checks
  // for absence below could pass on a page that never had them.
  expect(await everythingIn(page)).toMatch(/Rahasia/)

  const held: Route[] = []
  // The first request for members is caught and left unanswered, so a load of the old store is
  // still under way when the lock falls. It is released only after the next store has signed in,
  // and awaiting the load then makes sure that its late answer has been dealt with before the page
  // is searched.
  await page.route(/members/, (route) => held.push(route), { times: 1 })
  const load = inPage(page, (app) => app.fetchDashboardData())
  await expect.poll(() => held).toHaveLength(1)
  await lock(page)
  expect(await everythingIn(page)).not.toMatch(/Rahasia|15\.?000/)
  expect(await page.evaluate(() => Object.keys(localStorage).join())).not.toMatch(/store_auth|pin_hash/)

  await signInAsOwner(page, OTHER_PIN, other)
  await held[0]?.continue()
  await load
  expect(await everythingIn(page)).not.toMatch(/Rahasia|15\.?000|Toko Uji/)
})

test('looking at another shop from the till’s browser neither disturbs the till nor opens it', async ({
  openShop,
  backend,
}) => {
  const other = await addStore(backend, '6285700002222', OTHER_PIN)
  const tab = await openShop({ user: null })
  // Tabs of one context share localStorage, while each has its own sessionStorage. The first till
  // is closed before another is opened, so the owner page is the only other tab, and it must not
  // count as a second till.
  const device = tab.context()
  const page = await signInAsOwner(await openOwnerPage(await device.newPage(), `?store=${other}`), OTHER_PIN)
  await tab.close()
  await page.reload()
  await page.locator('[data-figures="known"]').waitFor()
  expect(await page.evaluate(() => sessionStorage.getItem('drovi_pos_owner_session_role'))).toBeNull()
  expect(await everythingIn(page)).not.toContain(kopi.name)

  const till = await openTab(device)
  expect(await inPage(till, ({ pos }) => pos.currentUser)).toBeNull()
  await sell(till, 'TRX-1', [kopi, 1])
  await send(till, backend, 1)
  expect(await till.isVisible('#modal-duplicate-instance')).toBe(false)
})

test('with the primary down the mirror adds to the figures; with both down they stay, and the page says so', async ({
  newDevice,
  backend: { primary, mirror },
  errors,
}) => {
  errors.allow(LOST_REQUEST)
  await addSales(primary, 1, 0, 0)
  // Only the mirror has this sale, so the sum tells the source: 15.000 is the primary, 7.000 the
  // mirror and 22.000 both.
  await mirror.insert('transactions', [{ id: 'TRX-M', date: daysAgo(0), total: 7000 }])
  const page = await signInAsOwner(await openOwnerPage(await newDevice(), LINK))
  const notice = (hasText: RegExp) => page.locator('#owner-load-notice', { hasText }).waitFor()
  await turnover(page).toBe('Rp 15.000')

  await primary.loseRequests(API)
  await page.click('#owner-btn-sync')
  await notice(/data terakhir, ditambah yang ada di Cloud Mirror/)
  await turnover(page).toBe('Rp 22.000')
  expect(await page.textContent('#owner-sidebar-sync-text')).toBe('Cloud Mirror')

  await mirror.loseRequests(API)
  await page.click('#owner-btn-sync')
  await notice(/Server tidak merespons/)
  await turnover(page).toBe('Rp 22.000')

  // After a reload with both servers down there are no earlier figures to keep, so they are marked
  // unknown. The mirror then gives its 7.000 alone, until the primary adds its 15.000.
  await page.reload()
  await page.locator('[data-figures="unknown"] #owner-load-notice').waitFor()
  await mirror.recover()
  await page.getByText('Coba lagi', { exact: true }).click()
  await notice(/hanya dari Cloud Mirror dan mungkin belum lengkap/)
  await turnover(page).toBe('Rp 7.000')

  await primary.recover()
  await page.click('#owner-btn-sync')
  await page.locator('#owner-load-notice').waitFor({ state: 'hidden' })
  await turnover(page).toBe('Rp 22.000')
  expect(await page.textContent('#owner-sidebar-sync-text')).toBe('Tersinkron')
})

test('a slow primary and an empty mirror take nothing from a healthy shop', async ({
  newDevice,
  backend: { primary },
  errors,
}) => {
  errors.allow(/503|400/)
  await addSales(primary, 2, 0, 0)
  await primary.insert('products', [{ id: 'P1', name: 'Beras', stock: 4, price: 7000, cost_price: 5000 }])
  await primary.insert('kasbon_records', [{ id: 'K1', date: daysAgo(0), principal_amount: 60_000, status: 'OPEN' }])
  const home = await signInAsOwner(await openOwnerPage(await newDevice(), LINK))
  const cards = ['#kpi-omzet', '#owner-ring-asset-cost', '#owner-ring-kasbon-total']
  const figures = () => Promise.all(cards.map((card) => home.textContent(card)))
  // Two sales of 15.000, then 4 pieces at their cost of 5.000 and not their price of 7.000, then
  // the open 60.000.
  const atFirst = ['Rp 30.000', 'Rp 20.000', 'Rp 60.000']
  await expect.poll(figures).toEqual(atFirst)

  // An answer that takes 4 seconds and an immediate 503 must look the same to the owner. None of
  // these rows is in the mirror, and its empty answer must not replace the figures. Each round
  // ends with a recovery, so the next failure meets a healthy page.
  for (const fail of [() => primary.delay(API, 4_000), () => primary.refuse(API, 503)]) {
    await fail()
    await home.click('#owner-btn-sync')
    await home.locator('#owner-load-notice', { hasText: 'Server utama tidak merespons' }).waitFor()
    expect(await figures()).toEqual(atFirst)
    await primary.recover()
    await home.click('#owner-btn-sync')
    await home.locator('#owner-load-notice').waitFor({ state: 'hidden' })
    expect([await figures(), await home.textContent('#refresh-timer')]).toEqual([atFirst, 'Live'])
  }
})

test('a primary that is always slow fills the page in the end', async ({ newDevice, backend: { primary }, errors }) => {
  errors.allow(/400/)
  await addSales(primary, 2, 0, 0)
  // Only reads are slowed, and they stay slow. The page first has to say that it has no figures,
  // and then fill itself without a click.
  await primary.delay({ method: 'GET', ...API }, 4_000)
  const home = await openOwnerPage(await newDevice(), LINK)
  await enterPin(home)
  await home.locator('[data-figures="unknown"] #owner-load-notice', { hasText: 'tidak memiliki data' }).waitFor()
  await turnover(home).toBe('Rp 30.000')
})

test('an instalment shows at home as it is taken, and a sale of ten lines costs a few rows', async ({
  newDevice,
  backend: { primary },
}) => {
  await primary.insert('kasbon_records', [{ id: 'K1', date: daysAgo(0), principal_amount: 60_000, status: 'OPEN' }])
  const products = Array.from({ length: 300 }, (_, index) => ({ id: `P${index}`, name: `Barang ${index}`, stock: 9 }))
  await primary.insert('products', products)
  const home = await signInAsOwner(await openOwnerPage(await newDevice(), LINK))
  await untilOwnerListens(primary)
  await primary.handle('DELETE /__test/log')
  await primary.insert('kasbon_payments', [{ id: 'B1', kasbon_id: 'K1', amount: 20_000, date: daysAgo(0) }])
  await expect.poll(() => home.textContent('#owner-ring-kasbon-total')).toBe('Rp 40.000')

  await primary.sql(
    `update products set stock = 8 where id in ('P0', 'P1', 'P2', 'P3', 'P4', 'P5', 'P6', 'P7', 'P8', 'P9')`,
  )
  await addSales(primary, 1, 0, 0)
  await turnover(home).toBe('Rp 15.000')
  await expect
    .poll(() => inPage(home, (app) => app.dashboardData.products.filter(({ stock }) => stock === 8).length))
    .toBe(10)
  const reads = (await primary.requests()).filter(({ method }) => method === 'GET')
  expect(reads.length).toBeLessThan(8)
  // Every read has to ask for rows by their ids; a fresh read of all 300 products would lack that
  // filter. The expected list is as long as the reads, so the matcher is applied to each of them.
  expect(reads.map(({ query }) => query)).toEqual(Array(reads.length).fill(expect.stringContaining('id=in.(')))
})

test('Google signs in another store than the remembered one, and lets a newcomer sign up', async ({
  newDevice,
  backend: { primary },
}) => {
  const page = await openOwnerPage(await newDevice())
  // A store id as an earlier visit would leave it. The store of the Google account has to win over
  // it.
  await page.evaluate(() => localStorage.setItem('drovi_pos_owner_store_id', 'STR-LAMA'))
  await primary.handle('POST /__test/google', { email: TEST_STORE.email })
  await page.click('#btn-owner-google-login')
  await page.locator('[data-figures="known"]').waitFor()
  expect([await page.textContent('#owner-sidebar-store-id'), new URL(page.url()).search]).toEqual([STORE_ID, ''])

  await lock(page)
  await primary.handle('POST /__test/google', { email: 'baru@warung.example' })
  await page.click('#btn-owner-google-login')
  await page.locator('#google-signup-email-display', { hasText: 'baru@warung.example' }).waitFor({ state: 'attached' })
})

test('the vendor’s master PIN opens a store and leaves no digest', async ({ newDevice, backend }) => {
  await addSales(backend.primary, 1, 0, 0)
  const page = await signInAsOwner(await openOwnerPage(await newDevice(), LINK), TEST_VENDOR_PIN)
  await turnover(page).toBe('Rp 15.000')
  expect(await page.evaluate(() => Object.keys(localStorage).join())).not.toMatch(/pin_hash/)
  await lock(page)
  await page.reload()
  await page.locator(GATE).waitFor()
})

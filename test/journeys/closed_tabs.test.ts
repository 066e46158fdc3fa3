/*
 * Closes tabs and brings them back with their sessionStorage, to see who is still signed in at the
 * till and when the owner page asks for its PIN again. closeTab and bringBack play the browser's
 * own restoring of a tab, and the ClosedTab between them carries the context, the address and the
 * stored entries. Tabs of one context share their other storage, so a lock or a sign-in in one of
 * them can matter to a tab that comes back later.
 */
import type { BrowserContext, Page } from 'playwright-core'
import { expect } from 'vitest'
import { cashier, inPage, kopi, openTab, openTill, owner, PHONE, sell, test, untilLoaded } from './support/fixture.js'
import { GATE, LINK, openOwnerPage, signInAsOwner, turnover } from './support/owner.js'

interface ClosedTab {
  device: BrowserContext
  url: string
  stored: Record<string, string>
}

/** With what the browser keeps of it, and what the page has written while it was being left. */
async function closeTab(page: Page): Promise<ClosedTab> {
  // It has to be read before the page goes elsewhere, or it would be the address of /privacy.html.
  const url = page.url()
  // This page has the same origin in the same tab, so it sees the same sessionStorage, with
  // whatever the page before it wrote on leaving.
  await page.goto('/privacy.html')
  const stored = await page.evaluate(() => ({ ...sessionStorage }))
  await page.close()
  return { device: page.context(), url, stored }
}

/** As the browser's own key for it does. */
async function bringBack({ device, url, stored }: ClosedTab): Promise<Page> {
  const page = await device.newPage()
  // A new tab starts with an empty sessionStorage, which can be filled only from a page of the
  // origin. The entries have to be there before the real address loads, since its scripts may read
  // them as they start.
  await page.goto('/privacy.html')
  await page.evaluate((stored) => Object.assign(sessionStorage, stored), stored)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.goto(url)
  return page
}

const signedIn = (till: Page) => inPage(till, ({ pos }) => pos.currentUser?.nik)
const lockTill = (till: Page) => inPage(till, ({ lockCashierScreen }) => lockCashierScreen())
const untilFigures = (page: Page) => page.locator('[data-figures="known"]').waitFor()

/** The owner page beside the till, as the till opens it. */
async function ownerPageBeside(till: Page): Promise<Page> {
  const page = await till.context().newPage()
  await page.goto('/privacy.html')
  // The entry is set from a neutral page first, so that the owner page finds it on its first load,
  // together with the from=vel in its address.
  await page.evaluate(() => sessionStorage.setItem('drovi_pos_access_source', 'vel'))
  return signInAsOwner(await openOwnerPage(page, `${LINK}&from=vel`))
}

test('the till that an owner has closed is nobody’s after the lock, and the cashier’s after her sign-in', async ({
  openShop,
}) => {
  const till = await openShop({ user: owner })
  const secondTab = await openTab(till.context())
  const closed = await closeTab(till)
  // The lock falls while the first tab is closed, so its kept entries still date from before the
  // lock and must not sign the owner in again.
  await lockTill(secondTab)
  const first = await bringBack(closed)
  await untilLoaded(first)
  expect(await signedIn(first)).toBeUndefined()

  // This time the sign-in is made in the other tab, which is then closed. The first tab has to
  // take the cashier from what they share.
  await inPage(secondTab, ({ pos }, cashier) => pos.saveCurrentUser(cashier), cashier)
  await secondTab.close()
  await openTill(first)
  expect(await signedIn(first)).toBe(cashier.nik)
})

test('a closed owner page asks for its PIN, and opens nothing at the till; a reload asks nobody', async ({
  openShop,
}) => {
  const till = await openShop({ user: null })
  await sell(till, 'TRX-1', [kopi, 1])
  const page = await ownerPageBeside(till)
  // Slower than anybody closes a tab and brings it back.
  await page.route('**/owner.html*', async (route) => {
    // The reload is held for 1.5 seconds and must still show its figures without the PIN. Time
    // alone may not make a reload look like a closed tab.
    await new Promise((resolve) => setTimeout(resolve, 1500))
    await route.continue()
  })
  await page.reload()
  await untilFigures(page)
  await turnover(page).toBe('Rp 5.000')

  const closed = await closeTab(page)
  const again = await bringBack(closed)
  await again.locator(GATE).waitFor()
  // The same kept entries are tried under the address of the till, where they must not sign
  // anybody in.
  const asTill = await bringBack({ ...closed, url: till.url() })
  await untilLoaded(asTill)
  expect(await signedIn(asTill)).toBeUndefined()
})

test('the owner page next door closes with the lock of the till', async ({ openShop }) => {
  const till = await openShop()
  const page = await ownerPageBeside(till)
  await openTill(till)
  // With the till open, a reload keeps the figures. That makes the gate after the lock below the
  // work of the lock, and not of the reload.
  await page.reload()
  await untilFigures(page)
  await lockTill(till)
  await page.locator(GATE).waitFor()
  // The second look shows that the gate holds in a fresh load too, and not just in the page that
  // saw the lock.
  await page.reload()
  await page.locator(GATE).waitFor()
})

test('a phone that puts the owner page away and loads it again asks for no PIN', async ({ newDevice }) => {
  const phone = await signInAsOwner(await openOwnerPage(await newDevice(PHONE), LINK))
  // This page was opened by the plain link and not from a till, so the same closing and bringing
  // back has to lead straight to the figures.
  await untilFigures(await bringBack(await closeTab(phone)))
})

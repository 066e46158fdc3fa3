/*
 * Follows one browser tab, or two tabs side by side, between the till and the owner page and
 * checks who is signed in on each side afterwards. The visit helper makes a sale, signs in on the
 * owner page and waits for its turnover; backToTill returns by the page's own button. From there
 * the tests go back in history or hand the till to someone else, and expect either the gate or the
 * figures.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { TEST_VENDOR_PIN } from '../../backend/testing/test_client.js'
import { cashier, inPage, kopi, owner, sell, test, untilLoaded } from './support/fixture.js'
import { GATE, LINK, openOwnerPage, signInAsOwner, turnover } from './support/owner.js'

/** The owner page in the till's own tab. */
async function visit(till: Page, pin?: string): Promise<void> {
  await sell(till, 'TRX-1', [kopi, 1])
  await signInAsOwner(await openOwnerPage(till, `${LINK}&from=vel`), pin)
  await turnover(till).toBe('Rp 5.000')
}

const backToTill = async (page: Page) => {
  await page.click('#sidebar-btn-back-kasir')
  await untilLoaded(page)
}

const signedIn = (till: Page) => inPage(till, ({ pos }) => pos.currentUser?.nik)

test('after the owner has gone back to the till, no road leads a cashier to the figures', async ({ openShop }) => {
  const till = await openShop()
  const cashier = await signedIn(till)
  await visit(till)
  // As the browser's memory would bring the page back after the till has been there.
  await till.evaluate(() => {
    // Object.keys gives a finished list, so removing entries inside the loop skips none of them.
    for (const key of Object.keys(sessionStorage)) if (/owner_session/.test(key)) sessionStorage.removeItem(key)
    window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
  })
  await till.locator(GATE).waitFor()
  // The figures themselves have to be emptied, not merely covered by the gate.
  await turnover(till).toBe('Rp 0')

  await signInAsOwner(till)
  await backToTill(till)
  // The owner's visit must not replace the cashier who was signed in before it.
  expect(await signedIn(till)).toBe(cashier)
  await till.goBack()
  await till.locator(GATE).waitFor()
  await turnover(till).toBe('Rp 0')
})

test('the owner who goes back finds the till open, and the page as well', async ({ openShop }) => {
  const till = await openShop({ user: null })
  await visit(till)
  await backToTill(till)
  expect(await signedIn(till)).toBe(owner.nik)
  await till.goBack()
  await turnover(till).toBe('Rp 5.000')
})

test('whoever takes over the till finds the gate in the tab that the owner has left open', async ({ openShop }) => {
  const till = await openShop({ user: owner, employees: [owner, cashier] })
  const page = await signInAsOwner(await openOwnerPage(await till.context().newPage(), LINK))
  // The change is made in the till's tab, but sessionStorage belongs to one tab, so the owner's
  // tab has to notice it and clear its own keys.
  await inPage(till, ({ pos }, cashier) => pos.saveCurrentUser(cashier), cashier)
  await page.locator(GATE).waitFor()
  expect(await page.evaluate(() => Object.keys(sessionStorage).join())).not.toMatch(/owner_session/)
})

test('the vendor’s support is nobody at the till, and leaves nothing there', async ({ openShop }) => {
  const till = await openShop({ user: null })
  await visit(till, TEST_VENDOR_PIN)
  await backToTill(till)
  expect(await signedIn(till)).toBeUndefined()
  expect(await till.evaluate(() => Object.keys(sessionStorage).join())).not.toMatch(/vendor|owner_session/)
})

test('the owner page’s typed address doesn’t keep the tab from the till', async ({ openShop }) => {
  const till = await openShop()
  await openOwnerPage(till)
  await till.goto('/')
  await untilLoaded(till)
  expect(new URL(till.url()).pathname).toBe('/')
})

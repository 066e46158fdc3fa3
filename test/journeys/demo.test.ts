/*
 * Enters the demo by its address and checks that the till is filled with a past, that a second
 * entrance doesn't change it, and that the backend's stock stays as it was. A browser that already
 * holds another shop must be told so instead.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { inPage, STORE_ID, test, untilLoaded } from './support/fixture.js'

async function enterDemo(page: Page): Promise<void> {
  await page.goto('/demo')
  // The entrance forwards to the till by itself, so the till is awaited only after the address has
  // changed.
  await page.waitForURL('/')
  await untilLoaded(page)
}

/** Of the lists that no sync brings. */
function lengths(till: Page): Promise<number[]> {
  return inPage(till, ({ pos }) =>
    [
      pos.klerkHistory,
      pos.returns,
      pos.expenses,
      pos.wasteRecords,
      pos.mutations.filter(({ type }) => type === 'SO_MINUS'),
      pos.products.filter(({ promoDiscountValue }) => promoDiscountValue),
    ].map(({ length }) => length),
  )
}

test('the demo’s entrance leads to a till with its past, and leaves the backend’s stock alone', async ({
  newDevice,
  backend,
}) => {
  const till = await newDevice()
  // Before the backend is filled there is no demo to fetch.
  expect((await till.request.get('/demo/shop.json')).status()).toBe(404)
  await backend.fillDemo()
  const stock = () => backend.primary.sql("select id, stock from products where name <> '' order by id")
  const before = await stock()

  await enterDemo(till)
  const filled = await lengths(till)
  // Not one of the six lists may be empty.
  expect(filled).not.toContain(0)
  expect(await inPage(till, ({ pos }) => [pos.currentUser?.role, pos.settings.storeAddress])).toEqual([
    'OWNER',
    expect.stringContaining('Melati'),
  ])
  // The sync has its chance to send the demo's past before the stock is compared. The second
  // entrance must give the same lengths again and not add to them.
  await inPage(till, ({ offlineSyncEngine }) => offlineSyncEngine.triggerBackgroundSync())
  await enterDemo(till)
  expect([await lengths(till), await stock()]).toEqual([filled, before])
})

test('the demo’s entrance doesn’t empty a browser that has another shop', async ({ openShop, backend }) => {
  await backend.fillDemo()
  const till = await openShop()
  await till.goto('/demo')
  await till.getByText(`toko lain (${STORE_ID})`).waitFor()
})

import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { TEST_STORE } from '../../../backend/testing/test_client.js'
import type { TestEndpoint } from '../../../backend/testing/test_endpoint.js'
import type { JourneyBackend } from './backend.js'
import { inPage } from './till.js'

export const LINK = `?store=${TEST_STORE.id}`
export const API = { path: '/rest/' }
export const GATE = '#modal-owner-pin-gate'

/** Opens the owner's page at its gate. With less motion there is no splash to wait for. */
export async function openOwnerPage(page: Page, query = ''): Promise<Page> {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.goto(`/owner.html${query}`)
  await page.locator(GATE).waitFor({ state: 'attached' })
  return page
}

export async function enterPin(page: Page, pin = TEST_STORE.pin, identifier?: string): Promise<void> {
  if (identifier) await page.fill('#owner-store-id-input', identifier)
  await page.fill('#owner-pin-input', pin)
  await page.press('#owner-pin-input', 'Enter')
}

/** Signs in and waits for the end of the first load. */
export async function signInAsOwner(page: Page, pin?: string, identifier?: string): Promise<Page> {
  await enterPin(page, pin, identifier)
  await page.locator('[data-figures="known"]').waitFor()
  await untilSynced(page)
  return page
}

export async function untilSynced(page: Page): Promise<void> {
  await page.locator('#refresh-spinner:not([aria-busy])').waitFor()
}

export const turnover = (page: Page) => expect.poll(() => page.textContent('#kpi-omzet'))
export const lock = (page: Page) => page.click('#owner-desktop-sidebar [data-owner-action="lock-dashboard"]')

/** The channels are opened beside the first load, and may come after it. */
export function untilOwnerListens(primary: TestEndpoint): Promise<void> {
  const topics = ['changes', 'records'].map((name) => `realtime:owner_live_${name}_${TEST_STORE.id}`)
  return expect.poll(() => primary.channels()).toEqual(expect.arrayContaining(topics))
}

/** Lets the till sync until the primary has so many sales. */
export async function send(till: Page, { primary }: JourneyBackend, count: number): Promise<void> {
  await expect
    .poll(async () => {
      await inPage(till, ({ offlineSyncEngine }) => offlineSyncEngine.triggerBackgroundSync())
      return primary.rows('transactions')
    })
    .toHaveLength(count)
}

/** Gives the primary so many sales of three lines and Rp 15.000 on each of these days, today being 0. */
export async function addSales(primary: TestEndpoint, perDay: number, firstDay: number, lastDay: number) {
  const items = ['A', 'B', 'C'].map((name) => ({ id: name, name, price: 5000, costPrice: 3500, qty: 1 }))
  await primary.sql(
    `insert into transactions (id, store_id, date, time, items, grand_total, payment_method, created_at)
     select 'TRX-' || gen_random_uuid(), $1, to_char(at at time zone 'Asia/Jakarta', 'YYYY-MM-DD'), '10.00.00', $2, 15000, 'CASH', at
     from generate_series(1, $3::int), generate_series($4::int, $5::int) day, lateral (select now() - day * interval '1 day' as at) moment`,
    [TEST_STORE.id, items, perDay, firstDay, lastDay],
  )
}

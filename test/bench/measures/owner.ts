/*
 * Times the owner's page in a tab of its own, once with figures from the device and once with
 * sales that the backend alone has. Both measures open the page, let it finish loading, enter the
 * PIN and wait for the page's `data-figures` attribute to reach the wanted value. The first then
 * also clicks through periods and tabs.
 */
import type { Page } from 'playwright-core'
import { addSales, enterPin, openOwnerPage, untilSynced } from '../../journeys/support/owner.js'
import { inPage } from '../../journeys/support/till.js'
import { STORE_ID } from '../../support/samples.js'
import { measure } from '../measure.js'

/** The slowest of these presses. */
async function press(tab: Page, ...ids: string[]): Promise<number> {
  const times: number[] = []
  for (const id of ids) {
    // The clicks are awaited in turn, so one is painted before the next begins. Paints of 40 and
    // 90 ms give 90.
    times.push((await inPage(tab, (_, id) => timeWork(() => document.getElementById(id)?.click()), id)).painted)
  }
  return Math.max(...times)
}

export const onTheDevice = measure(
  {
    'owner: the device’s first figures': { under: 1_000 },
    'owner: the device’s whole history': {},
    'owner: a change of period': { under: 150 },
    'owner: a change of tab': { under: 150 },
  },
  async ({ newTab }) => {
    const tab = await openOwnerPage(await newTab())
    // Session storage belongs to the tab and its origin, so the page is opened once to have a
    // place for this entry and again to start with it.
    await tab.evaluate(() => sessionStorage.setItem('drovi_pos_access_source', 'vel'))
    await openOwnerPage(tab, `?from=vel&store=${STORE_ID}`)
    await inPage(tab, ({ pos }) => pos.loaded.all.then(endStartWatch))
    // The clock runs in the bench's process and includes entering the PIN.
    const start = performance.now()
    await enterPin(tab)
    // The page may reach "known" before "today" is noticed, so either value ends the wait for the
    // first figures.
    await tab.locator('[data-figures="today"], [data-figures="known"]').waitFor()
    const firstFigures = performance.now() - start
    await tab.locator('[data-figures="known"]').waitFor()
    const wholeHistory = performance.now() - start
    await untilSynced(tab)
    const tabs = ['transaksi', 'stok', 'member', 'beranda'].map((name) => `sidebar-tab-btn-${name}`)
    const figures = {
      'owner: the device’s first figures': firstFigures,
      'owner: the device’s whole history': wholeHistory,
      'owner: a change of period': await press(tab, 'filter-btn-7days', 'filter-btn-30days'),
      'owner: a change of tab': await press(tab, ...tabs),
    }
    await tab.close()
    return figures
  },
)

/** The sales are the backend's alone and are taken out again; the till is kept from pulling them. */
export const fromTheBackend = measure(
  { 'owner: 30 days from the backend': { under: 2_000 } },
  async ({ till, newTab, shop, backend: { primary } }) => {
    if (!shop.isOnline) return { 'owner: 30 days from the backend': Number.NaN }
    // The route holds for this one page, so the owner's new tab still reaches the backend.
    await till.route('**/rest/**', (route) => route.abort())
    await addSales(primary, 200, 0, 29)
    const tab = await openOwnerPage(await newTab(), `?store=${STORE_ID}`)
    await inPage(tab, ({ pos }) => pos.loaded.all.then(endStartWatch))
    await enterPin(tab)
    await tab.locator('[data-figures]').waitFor()
    // Starts when the attribute first appears with whatever value, so entering the PIN isn't
    // counted here.
    const start = performance.now()
    await tab.locator('[data-figures="known"]').waitFor()
    const took = performance.now() - start
    await untilSynced(tab)
    await tab.close()
    // The rows go before the route is lifted. The other way round, the till could pull them in
    // between.
    await primary.sql('delete from transactions where cashier is null')
    await till.unroute('**/rest/**')
    return { 'owner: 30 days from the backend': took }
  },
)

import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { TILL, test } from './support/fixture.js'

const splash = (page: Page) => page.locator('#app-splash-screen')
const till = (page: Page) => page.locator('#tab-pos')

test('the splash makes room for the till', async ({ newDevice }) => {
  const page = await newDevice()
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
  expect(await splash(page).getAttribute('data-splash-start')).toBeNull()
})

test('a tab that began with an owner link is led to the owner page', async ({ newDevice }) => {
  const page = await newDevice()
  await page.goto('/privacy.html')
  await page.evaluate(() => sessionStorage.setItem('drovi_pos_access_source', 'link'))
  await page.goto('/')
  await page.waitForURL('**/owner.html')
})

test.for(['main-*.js', 'engine-*.js', 'index-*.js', '*.css'])(
  'a till that lacks %s says so, and can be tried again',
  async (file, { newDevice, errors }) => {
    errors.allow(/ERR_FAILED/, /BootPOS/)
    const page = await newDevice()
    await page.route(`**/assets/${file}`, (route) => route.abort())
    await page.goto(TILL)
    const retry = page.getByRole('button', { name: 'Coba lagi' })
    await retry.waitFor()
    await page.unrouteAll()
    await retry.click()
    await till(page).waitFor()
    expect(await retry.count()).toBe(0)
  },
)

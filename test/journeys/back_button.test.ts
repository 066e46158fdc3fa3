/*
 * Walks the browser's history on the till and on the owner page, and checks which layers are left
 * after a step back. The tests open layers by menu, key or button, go back, and compare the
 * visible ids through expectLayers, which asks the page anew until the list fits. The page keeps
 * its number of open layers in history.state.layers, which some tests read to see that no step is
 * left over. Where a test goes back from the bare till, it has to land on /privacy.html, the
 * address before it.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { chooseFromMenu } from './support/counter.js'
import { inPage, kopi, owner, PHONE, test, untilLoaded } from './support/fixture.js'
import { LINK, openOwnerPage, signInAsOwner } from './support/owner.js'

/** What lies over the page, in the order of its markup; the address instead once the page has been left. */
function layers(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    // Neither root element is there once another document has loaded, so one list can say both
    // which layers are open and where the way back has led.
    if (!document.querySelector('#app, #owner-app-root')) return [location.pathname]
    const open = '#pos-live-search-dropdown, #vel-drawer-backdrop, #owner-menu-pop, .overlay, dialog'
    // The ids come in document order and not in the order of opening: F7, F6 and F8 below open
    // lpb, so and klerk, but the list reads klerk, lpb, so.
    return [...document.querySelectorAll(open)].filter((each) => each.checkVisibility()).map(({ id }) => id)
  })
}

/**
 * Without ids it expects an empty list, which means that the page is still there and nothing lies
 * over it.
 */
const expectLayers = (page: Page, ...ids: string[]) => expect.poll(() => layers(page)).toEqual(ids)

test('going back closes what is on top, and leaves the till only from the bare one', async ({ openShop }) => {
  const till = await openShop({ user: owner, products: [kopi] }, PHONE)
  await chooseFromMenu(till, 'Penerimaan Barang (LPB)')
  await till.fill('#lpb-supplier-name', 'CV Sumber')
  // The dialog's promise is dropped with void, since waiting for it would hold the test until
  // somebody had answered.
  await inPage(till, ({ showAppConfirmDialog }) => void showAppConfirmDialog({ message: 'Hapus?' }))
  await expectLayers(till, 'vel-drawer-backdrop', 'vel-modal-lpb', 'velmoran-confirm-modal')
  await till.goBack()
  await expectLayers(till, 'vel-drawer-backdrop', 'vel-modal-lpb')
  await till.goBack()
  await expectLayers(till, 'vel-drawer-backdrop')
  await till.goBack()
  await expectLayers(till)

  await till.tap('#btn-pos-show-all-products')
  await expectLayers(till, 'pos-live-search-dropdown')
  await till.goBack()
  await expectLayers(till)
  await till.goBack()
  await expectLayers(till, '/privacy.html')
})

test('a layer that was closed otherwise is no step on the way back', async ({ openShop }) => {
  const till = await openShop({ user: owner, products: [kopi] })
  const isBare = async () => {
    await expectLayers(till)
    // An entry without a state counts as zero layers, like one that says 0.
    await expect.poll(() => till.evaluate(() => history.state?.layers ?? 0)).toBe(0)
  }

  await till.keyboard.press('F7')
  await till.keyboard.press('F6')
  await expectLayers(till, 'vel-modal-lpb', 'vel-modal-so')
  await till.keyboard.press('Escape')
  await till.keyboard.press('Escape')
  await isBare()

  // One dialog takes the place of the other, also while the step back for the first is under way.
  await inPage(till, async ({ openModal, closeModal }) => {
    openModal('vel-modal-lpb')
    // The frame gives the first opening time to settle. The single microtask after closeModal then
    // lets the second dialog open before the browser can finish a step through its history, which
    // comes in a later task.
    await new Promise((painted) => requestAnimationFrame(painted))
    closeModal('vel-modal-lpb')
    await Promise.resolve()
    openModal('vel-modal-so')
  })
  await expectLayers(till, 'vel-modal-so')
  await till.goBack()
  await isBare()
  // Going forward must not open again what the step back has closed.
  await till.goForward()
  await isBare()

  for (const key of ['F7', 'F6', 'F8']) await till.keyboard.press(key)
  await expectLayers(till, 'vel-modal-klerk', 'vel-modal-lpb', 'vel-modal-so')
  await till.evaluate(() => {
    // Both steps are asked for in one task, before the page can answer the first. They take away
    // klerk and so, the last two opened, and leave lpb.
    history.back()
    history.back()
  })
  await expectLayers(till, 'vel-modal-lpb')

  // The reload happens with lpb open. Afterwards the till has to be bare with a count of 0, and a
  // single step has to leave it, so the entry of the lost dialog may not remain in the way.
  await till.reload()
  await untilLoaded(till)
  await isBare()
  await till.goBack()
  await expectLayers(till, '/privacy.html')
})

test('what is being written stays open, and is still closed by the way back once it can be', async ({ openShop }) => {
  const till = await openShop({ user: owner })
  const lock = (isLocked: boolean) =>
    till
      .locator('#vel-modal-lpb')
      .evaluate((dialog, isLocked) => dialog.setAttribute('data-locked', `${isLocked}`), isLocked)
  await till.keyboard.press('F7')
  await expectLayers(till, 'vel-modal-lpb')
  await lock(true)
  await till.evaluate(() => {
    // The mark proves that the step has really happened. Without it, the check for 1 below could
    // pass on the state from before the step.
    addEventListener('popstate', () => document.body.toggleAttribute('data-went-back', true), { once: true })
    history.back()
  })
  await till.locator('[data-went-back]').waitFor()
  // The locked dialog has stayed, so its entry has to be back too, or the next step would leave
  // the till instead of closing it.
  await expect.poll(() => till.evaluate(() => history.state?.layers)).toBe(1)
  await expectLayers(till, 'vel-modal-lpb')
  await lock(false)
  await till.goBack()
  await expectLayers(till)
})

test('the menu leads to the owner page, whatever is pressed on the way, and back to the till is one step', async ({
  openShop,
}) => {
  // Requests that a service worker answers don't reach the route below, so there must be none.
  const till = await openShop({ user: owner }, { serviceWorkers: 'block' })
  await till.route(/owner\.html/, async (route) => {
    // The key is pressed while the request for the owner page is held, that is, between the click
    // and the new page.
    await till.keyboard.press('Shift')
    await route.continue()
  })
  await till.click('#btn-open-vel-drawer')
  await till.click('#btn-drawer-portal-owner')
  await till.waitForURL(/owner/)
  await till.goBack()
  await untilLoaded(till)
  await expectLayers(till)
  await till.goBack()
  await expectLayers(till, '/privacy.html')
})

test('the owner goes back from a sheet or a menu, and stays where a closed menu has led', async ({ newDevice }) => {
  const home = await openOwnerPage(await newDevice({ ...PHONE, viewport: { width: 800, height: 500 } }), LINK)
  await signInAsOwner(home)
  for (const [button, layer] of [
    ['#owner-btn-filter', 'modal-owner-filter'],
    ['#owner-btn-menu', 'owner-menu-pop'],
  ] as const) {
    await home.click(button)
    await expectLayers(home, layer)
    await home.goBack()
    await expectLayers(home)
  }

  // The page is scrolled down first, so that a return to the old position after the menu has
  // closed would show as 300 instead of 0.
  await home.evaluate(() => scrollTo(0, 300))
  await home.click('#owner-btn-tablet-drawer')
  await expectLayers(home, 'owner-tablet-drawer-ovl')
  await home.click('#owner-tablet-drawer-panel [data-tab="beranda"]')
  await expect.poll(() => home.evaluate(() => [history.state?.layers ?? 0, scrollY])).toEqual([0, 0])
})

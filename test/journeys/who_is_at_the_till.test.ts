/*
 * Two browser journeys check who may work at a till: without an employee it stays locked, and a
 * store head's PIN approves and unlocks. The first leaves the till by logout, reopening, history
 * and exit, with `expectLocked` after each; the single cart entry made at the start has to last
 * through them all. The second activates a new device, signs the cashier in, and tries an approval
 * online before repeating it offline. `breakLock` comes last because it changes who is signed in.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { CASHIER, SHOP, STORE_HEAD } from '../../backend/demo/shop.js'
import { act, approve, openShift, signIn, stopSyncingUnasked } from './support/counter.js'
import { cashier, inPage, kopi, member, openTill, sell, test, untilLoaded } from './support/fixture.js'

const SIGN_IN = '#modal-employee-login'

/** The sign-in is there, and neither a key nor the menu gets past it. */
async function expectLocked(till: Page): Promise<void> {
  await till.locator(SIGN_IN).waitFor()
  for (const key of ['F3', 'F4', 'F5', 'F8', 'F10', 'F12', 'Escape']) await till.keyboard.press(key)
  // Calling `openVelModal` inside the page skips the menu, whose buttons could be blocked while
  // the dialogs behind them still opened.
  const seen = await inPage(till, (app) => {
    for (const dialog of ['vel-modal-member', 'vel-modal-receipts', 'vel-modal-kasbon']) app.openVelModal(dialog)
    // `inert` on an ancestor disables a button too, hence `closest`.
    const reachable = [...document.querySelectorAll('#app button')].filter((button) => !button.closest('[inert]'))
    const dialogs = [...document.querySelectorAll('.fixed.inset-0')].filter((each) => each.checkVisibility())
    return { reachable: reachable.length, dialogs: dialogs.map(({ id }) => id), cart: app.posStore.items.length }
  })
  // Callers must have left exactly one entry in the cart: the lock may cover it but not empty it.
  expect(seen).toEqual({ reachable: 0, dialogs: ['modal-employee-login'], cart: 1 })
}

test('without a signed-in employee the till shows its sign-in, after every way back', async ({ openShop }) => {
  const till = await openShop({ members: [member] })
  await sell(till, 'TRX-1', [kopi, 1])
  await inPage(till, (app, id) => app.addToCart(id), kopi.id)
  await till.click('#btn-open-vel-drawer')
  await till.click('#btn-drawer-logout-kasir')
  await expectLocked(till)
  await openTill(till)
  await expectLocked(till)

  await till.goto('/owner.html')
  await till.goBack()
  await untilLoaded(till)
  await expectLocked(till)

  await till.fill('#login-employee-pin', cashier.pin)
  await till.keyboard.press('Enter')
  await till.locator(SIGN_IN).waitFor({ state: 'hidden' })
  await inPage(till, (app) => app.handleExitApp())
  await act(till, 'reopen-cashier-session')
  await expectLocked(till)
})

test("on a new device the store head's own PIN approves and breaks a lock, and then also offline", async ({
  newDevice,
  backend,
  errors,
}) => {
  errors.allow(/ERR_INTERNET_DISCONNECTED/)
  await backend.fillDemo()
  const till = await openTill(await newDevice())
  await till.fill('#act-store-id-input', SHOP.id)
  await till.fill('#act-store-pin-input', SHOP.pin)
  await till.press('#act-store-pin-input', 'Enter')
  // Playwright counts the options of a closed select as hidden, so waiting for visibility would
  // time out.
  await till.locator(`#login-employee-nik [value="${CASHIER.nik}"]`).waitFor({ state: 'attached' })
  await signIn(till, CASHIER)
  await openShift(till, 100_000)
  await stopSyncingUnasked(till)
  const [goods] = await inPage(till, ({ pos }) => pos.products)
  if (goods) await sell(till, 'TRX-1', [goods, 1])

  // The amount field appearing is the proof of approval; Escape then closes the dialog, so the
  // same steps can run again offline.
  const approveDrop = async () => {
    await inPage(till, (app) => app.openVelModal('vel-modal-cashdrop'))
    await approve(till, STORE_HEAD)
    await till.locator('#vel-cashdrop-amount').waitFor()
    await till.keyboard.press('Escape')
  }
  const breakLock = async () => {
    await inPage(till, (app) => app.lockCashierScreen())
    await till.locator('#login-locked-cashier-alert').waitFor()
    await till.fill('#login-employee-pin', STORE_HEAD.pin)
    await till.keyboard.press('Enter')
    await till.locator(SIGN_IN).waitFor({ state: 'hidden' })
  }
  await approveDrop()
  await till.context().setOffline(true)
  await approveDrop()
  // Approving leaves the cashier signed in, whereas breaking the lock hands the till to the store
  // head.
  expect(await inPage(till, ({ pos }) => pos.currentUser?.nik)).toBe(CASHIER.nik)
  await breakLock()
  expect(await inPage(till, ({ pos }) => pos.currentUser?.nik)).toBe(STORE_HEAD.nik)
})

/*
 * Locks a cashier's till with a sale in its open shift, lets the store head unlock it by PIN after
 * a reopening, and then tries the owner's page with both PINs. The shift must go on under the new
 * user, with its float and its sale.
 */
import { expect } from 'vitest'
import { inPage, kopi, openTill, owner, STORE_ID, sell, storeHead, test } from './support/fixture.js'

test("a store head takes over a lost cashier's drawer after a restart, and only the owner's PIN opens the owner's page", async ({
  openShop,
}) => {
  const till = await openShop({ shift: { initialCash: 75_000 } })
  await sell(till, 'TRX-1', [kopi, 2])
  await inPage(till, (app) => app.lockCashierScreen())
  await openTill(till)

  await till.click('[data-pos-action="unlock-cashier-override"]')
  await till.keyboard.type(`${storeHead.pin}\n`, { delay: 60 })
  await till.locator('#login-locked-cashier-alert').waitFor({ state: 'hidden' })
  // A moment later, which another key stands for: the second half of a double Enter presses nothing.
  for (const key of ['Shift', 'Enter']) await till.keyboard.press(key)
  await till.locator('#modal-employee-login').waitFor({ state: 'hidden' })
  await openTill(till)
  // Only the user has changed: the float and the one sale still belong to the same shift.
  expect(await inPage(till, (app) => new app.KlerkRepository().getReconciliationState())).toMatchObject({
    activeUser: { nik: storeHead.nik },
    initialCash: 75_000,
    trxCount: 1,
  })

  await inPage(till, (app) => app.openOwnerDashboardWithAuth())
  await till.keyboard.type(`${storeHead.pin}\n`, { delay: 60 })
  await till.getByText('PIN OWNER salah!').waitFor()
  // The owner's PIN goes into the same prompt, which must still take keys after the refusal.
  await till.keyboard.type(`${owner.pin}\n`, { delay: 60 })
  await till.waitForURL(`**/owner.html?from=vel&store=${STORE_ID}`)
})

/*
 * Runs the exit on a mounted page with a test shop: an open cart stops it with a toast, an empty
 * one lets it sign everybody out and show the closing screen, from which the till reopens at the
 * sign-in.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { click, isVisible, mountPage, toastText } from '../../../test/support/page.js'
import { kopi, testShop } from '../../../test/support/shop.js'
import { STORAGE_KEYS } from '../../domain/index.js'
import { openExitModal } from './exit.js'

afterEach(() => {
  vi.unstubAllGlobals()
})

test('an open cart keeps the till open', async () => {
  const { posStore } = await testShop()
  mountPage()
  posStore.addItem(kopi)
  openExitModal()
  expect(isVisible('modal-confirm-exit')).toBe(false)
  expect(toastText()).toBe('⚠️ Selesaikan atau batalkan transaksi di keranjang sebelum keluar aplikasi!')
})

test('leaving signs out the employee and the owner, and the reopened till asks who is there', async () => {
  const { pos } = await testShop()
  mountPage()
  // Replaced, so that the test can't close the window it runs in.
  const close = vi.spyOn(window, 'close').mockImplementation(() => {})
  const drawnFor: unknown[] = []
  for (const name of ['renderEmployeeHeader', 'updateCashierShiftButtonState']) {
    // Each stub notes who is signed in at the moment of drawing. Two nulls prove that the user was
    // gone before the screens were drawn, not just after the saving had ended.
    vi.stubGlobal(name, () => drawnFor.push(pos.currentUser))
  }
  const ownerKeys = [STORAGE_KEYS.OWNER_SESSION, `${STORAGE_KEYS.OWNER_SESSION_PREFIX}TOKO1`]
  for (const key of ownerKeys) sessionStorage.setItem(key, 'x')

  openExitModal()
  click('[data-pos-action="handle-exit-app"]')
  await expect.poll(() => isVisible('screen-app-exited')).toBe(true)
  expect(drawnFor).toEqual([null, null])
  expect(ownerKeys.filter((key) => key in sessionStorage)).toEqual([])
  expect(close).toHaveBeenCalled()

  click('[data-pos-action="reopen-cashier-session"]')
  expect([isVisible('screen-app-exited'), isVisible('modal-employee-login')]).toEqual([false, true])
})

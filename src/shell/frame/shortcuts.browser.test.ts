/*
 * Presses keys on a mounted page where the owner is signed in, and checks what runs and whether
 * the browser's own action was held back. For shortcuts that call a global entry point, a spy
 * takes its place, so the arguments can be read and no real work is done. The tests of the sign-in
 * and of Escape use the page's real dialogs instead and look at which ones remain visible.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { element, isVisible, mountPage, press } from '../../../test/support/page.js'
import { kopi, owner, type TestShop, testShop } from '../../../test/support/shop.js'
import { callGlobal } from '../../globals.js'
import { showAppConfirmDialog } from '../dialogs/confirm_dialog.js'
import { openModal } from '../dialogs/overlays.js'

let shop: TestShop

function spyOnEntry(name: string) {
  const spy = vi.fn()
  vi.stubGlobal(name, spy)
  return spy
}

beforeEach(async () => {
  shop = await testShop({ user: owner })
  mountPage()
})

afterEach(() => {
  vi.unstubAllGlobals()
})

// Each row gives the key, its modifiers, the entry point and its arguments. The second has no
// usable key name, so F5 must be recognised by its code.
test.each<[string, KeyboardEventInit, string, unknown[]]>([
  ['F4', {}, 'togglePendingCart', []],
  ['Unidentified', { code: 'F5' }, 'voidSelectedItem', []],
  ['F8', {}, 'openVelModal', ['vel-modal-klerk']],
  ['F9', {}, 'syncToSupabase', [true]],
  ['C', { altKey: true }, 'openPosCameraScanner', []],
  ['End', {}, 'handleMainPayClick', []],
  ['Enter', { ctrlKey: true }, 'handleMainPayClick', []],
])('%s %o runs %s', (key, modifiers, name, args) => {
  // Needed by the payment rows: with an empty cart, End isn't a shortcut.
  shop.posStore.addItem(kopi)
  const entry = spyOnEntry(name)
  expect(press(key, modifiers).defaultPrevented).toBe(true)
  expect(entry.mock.calls).toEqual([args])
})

test.each([
  ['F4', 'togglePendingCart'],
  ['F5', 'voidSelectedItem'],
  ['End', 'handleMainPayClick'],
])('%s leaves a cart alone that the checkout covers', (key, name) => {
  shop.posStore.addItem(kopi)
  const entry = spyOnEntry(name)
  // The cart is filled, so only the dialog over it can be why nothing runs.
  openModal('modal-checkout')
  press(key)
  expect(entry).not.toHaveBeenCalled()
})

test('a key that is held down acts once', () => {
  const voidItem = spyOnEntry('voidSelectedItem')
  press('F5')
  // The repeated key is still held back, or the browser would reload the page on F5.
  expect(press('F5', { repeat: true }).defaultPrevented).toBe(true)
  expect(voidItem).toHaveBeenCalledOnce()
})

test('a suggestion that is picked, of which browsers tell by a key without a name, fails nowhere', () => {
  // An error thrown in a listener doesn't come out of dispatchEvent; the browser reports it to the
  // window, so it has to be caught there.
  const failed = vi.fn((event: Event) => event.preventDefault())
  window.addEventListener('error', failed)
  // A plain Event has no key property, so code that treats the key as a string would throw.
  element('lpb-supplier-name').dispatchEvent(new Event('keydown', { bubbles: true }))
  window.removeEventListener('error', failed)
  expect(failed).not.toHaveBeenCalled()
})

test('End is an ordinary key while nothing is in the cart', () => {
  expect(press('End').defaultPrevented).toBe(false)
})

// The rows hold functions because the table is built before beforeEach has made a shop.
test.each([
  ['before somebody has signed in', () => shop.pos.saveCurrentUser(null)],
  ['over the store sign-in', () => openModal('modal-activation-lock')],
  ['in a second tab', () => openModal('modal-duplicate-instance')],
  ['over the first setup', () => openModal('modal-first-time-setup')],
])('no key works %s', (_when, arrange) => {
  arrange()
  expect(press('F7').defaultPrevented).toBe(false)
  expect(isVisible('vel-modal-lpb')).toBe(false)
})

test('F12 opens the sign-in, as the pay button says while nobody is signed in', async () => {
  await shop.pos.saveCurrentUser(null)
  press('F12')
  expect(isVisible('modal-employee-login')).toBe(true)
  // With the sign-in open already, F12 is left to the browser.
  expect(press('F12').defaultPrevented).toBe(false)
})

describe('Escape', () => {
  // Each pair is opened in this order, and one Escape may close only the second, even where the
  // two belong to different parts of the page.
  test.each([
    ['vel-modal-lpb', 'modal-supervisor-auth'],
    ['vel-modal-products', 'modal-barcode-camera-scanner'],
    ['vel-modal-products', 'modal-import-products'],
    ['vel-modal-receipts', 'modal-receipt'],
    ['vel-modal-profile', 'vel-profile-receipt-preview'],
    ['modal-checkout', 'modal-supervisor-auth'],
    ['vel-modal-lpb', 'modal-store-sync-guard'],
    ['vel-drawer-backdrop', 'modal-store-account-info'],
    ['vel-drawer-backdrop', 'quick-update-modal'],
  ])('leaves %s and closes %s over it', async (beneath, top) => {
    openModal(beneath)
    openModal(top)
    await userEvent.keyboard('{Escape}')
    expect([isVisible(beneath), isVisible(top)]).toEqual([true, false])
  })

  test('closes the topmost dialog, then the next, then the drawer', async () => {
    callGlobal('toggleVelDrawer')
    const layers = ['vel-drawer-backdrop', 'vel-modal-expense', 'mockup-about-modal', 'modal-checkout']
    // The drawer is left out, as the toggle has opened it.
    for (const id of layers.slice(1)) openModal(id)
    for (const left of [3, 2, 1, 0]) {
      await userEvent.keyboard('{Escape}')
      // The list runs from the bottom up: after the first Escape the first three remain, after the
      // fourth none.
      expect(layers.filter((id) => isVisible(id))).toEqual(layers.slice(0, left))
    }
  })

  test('answers an open question and nothing beneath it, where no key reloads the page', async () => {
    const voidItem = spyOnEntry('voidSelectedItem')
    openModal('vel-modal-klerk')
    // Not awaited yet: the promise settles only when Escape answers the question, so waiting here
    // would never end.
    const answer = showAppConfirmDialog({ message: 'Hapus?' })
    expect(press('F5').defaultPrevented).toBe(true)
    await userEvent.keyboard('{Escape}')
    // Escape counts as a no, and the dialog beneath stays open.
    expect([await answer, isVisible('vel-modal-klerk')]).toEqual([false, true])
    expect(voidItem).not.toHaveBeenCalled()
  })
})

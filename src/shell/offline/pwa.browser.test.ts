/*
 * Runs the install and worker service on a mounted page, with the browser's part played by mocks.
 * Registration is made to fail in both tests, so no real worker takes hold of the test page. The
 * browser's install offer is a hand-made event.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, isVisible, mountPage } from '../../../test/support/page.js'
import { testShop } from '../../../test/support/shop.js'
import { PwaService } from './pwa.js'

/**
 * Closes the drawer again, so that polling can repeat the look.
 */
const isOffered = () => {
  click('btn-open-vel-drawer')
  const isShown = isVisible('btn-drawer-install')
  click('btn-close-vel-drawer')
  return isShown
}

beforeEach(async () => {
  await testShop()
  mountPage()
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('a page registers its worker also when it has long been loaded; in the app it removes what there is', async () => {
  const register = vi.spyOn(navigator.serviceWorker, 'register').mockRejectedValue(new Error('tidak tersedia'))
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  PwaService.init()
  // The warning shows that the refused registration has been dealt with, before the page is turned
  // into the app.
  await expect.poll(() => warn).toHaveBeenCalled()

  await caches.open('drovipos-cache-v1')
  vi.stubGlobal('VelmoranShell', { isNative: () => true })
  PwaService.init()
  await expect.poll(() => caches.keys()).toEqual([])
  // Still the one call from the first `init`: inside the app no worker is registered.
  expect(register).toHaveBeenCalledTimes(1)
})

test("the browser's offer is kept for the button and taken once", async () => {
  const originalAlert = vi.fn()
  vi.stubGlobal('originalAlert', originalAlert)
  vi.spyOn(navigator.serviceWorker, 'register').mockRejectedValue(new Error('tidak tersedia'))
  PwaService.init()
  const prompt = vi.fn()
  const offer = new Event('beforeinstallprompt', { cancelable: true })
  window.dispatchEvent(Object.assign(offer, { prompt, userChoice: Promise.resolve({ outcome: 'accepted' }) }))
  expect([offer.defaultPrevented, isOffered()]).toEqual([true, true])

  click('btn-open-vel-drawer')
  click('btn-drawer-install')
  await expect.poll(isOffered).toBe(false)
  expect(prompt).toHaveBeenCalledTimes(1)
  // The offer is used up, so this call doesn't prompt again but shows a text that names 'Instal
  // Aplikasi'.
  await PwaService.triggerInstall()
  expect(prompt).toHaveBeenCalledTimes(1)
  expect(originalAlert).toHaveBeenCalledWith(expect.stringContaining("'Instal Aplikasi'"))
})

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { mountPage } from '../../../test/support/page.js'
import { testShop } from '../../../test/support/shop.js'
import { PwaService } from './pwa.js'

const isOffered = () => document.getElementById('btn-pwa-install')?.classList.contains('hidden') === false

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
  await expect.poll(() => warn).toHaveBeenCalled()

  await caches.open('drovipos-cache-v1')
  vi.stubGlobal('VelmoranShell', { isNative: () => true })
  PwaService.init()
  await expect.poll(() => caches.keys()).toEqual([])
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

  await PwaService.triggerInstall()
  expect(prompt).toHaveBeenCalledTimes(1)
  expect(isOffered()).toBe(false)
  await PwaService.triggerInstall()
  expect(prompt).toHaveBeenCalledTimes(1)
  expect(originalAlert).toHaveBeenCalledWith(expect.stringContaining("'Instal Aplikasi'"))
})

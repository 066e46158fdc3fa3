import type { BrowserContext, BrowserContextOptions, Page } from 'playwright-core'
import { test as base, expect, inject } from 'vitest'
import { deviceOf, type ShopOptions } from '../../support/device.js'
import { JourneyBackend } from './backend.js'
import { closeOrLeave, contextOptions, fillDevice, launchBrowser } from './browser.js'
import { openTill } from './till.js'

export * from '../../support/samples.js'
export * from './till.js'

type Screen = Pick<
  BrowserContextOptions,
  'viewport' | 'hasTouch' | 'permissions' | 'deviceScaleFactor' | 'serviceWorkers' | 'timezoneId' | 'storageState'
>

export const PHONE: Screen = { viewport: { width: 390, height: 844 }, hasTouch: true }

/** A slow machine is no fault of the page. */
const PATIENCE_MS = 60_000

export const test = base
  // biome-ignore lint/correctness/noEmptyPattern: the runner reads from the pattern what a fixture needs
  .extend('browser', async ({}, { onCleanup }) => {
    const browser = await launchBrowser()
    onCleanup(() => closeOrLeave(browser))
    return browser
  })
  // biome-ignore lint/correctness/noEmptyPattern: the runner reads from the pattern what a fixture needs
  .extend('server', { scope: 'file' }, async ({}, { onCleanup }) => {
    const server = await JourneyBackend.start(inject('builtPages'))
    onCleanup(() => closeOrLeave(server))
    return server
  })
  /** Emptied for each test, but for the store's account. */
  .extend('backend', async ({ server }) => {
    await server.reset()
    return server
  })
  /** Errors in the console of any page fail the test, unless it has called `errors.allow(/…/)`. */
  .extend('errors', ({ onTestFinished }) => {
    const seen: string[] = []
    const allowed: RegExp[] = []
    // A cleanup that throws would also fail the test's second try.
    onTestFinished(() => {
      const unexpected = seen.filter((error) => !allowed.some((pattern) => pattern.test(error)))
      expect(unexpected, 'errors in the console').toEqual([])
    })
    return {
      allow: (...patterns: RegExp[]) => void allowed.push(...patterns),
      watch(device: BrowserContext): void {
        device.on('weberror', (event) => seen.push(`Uncaught ${event.error().stack}`))
        device.on('console', (message) => {
          if (message.type() === 'error') seen.push(`${message.text()} (${message.location().url})`)
        })
      },
    }
  })
  /** A blank tab on a device that has never seen the app. */
  .extend('newDevice', ({ browser, backend, errors }, { onCleanup }) => {
    const devices: BrowserContext[] = []
    onCleanup(async () => {
      await Promise.all(devices.map(closeOrLeave))
    })
    return async (screen: Screen = {}): Promise<Page> => {
      const device = await browser.newContext({ ...contextOptions(backend.address), ...screen })
      device.setDefaultTimeout(PATIENCE_MS)
      devices.push(device)
      errors.watch(device)
      return device.newPage()
    }
  })
  /** The loaded till of a device that is signed in to the store. Each call gives one more device of that store. */
  .extend('openShop', ({ newDevice, backend }) => async (shop?: ShopOptions, screen?: Screen): Promise<Page> => {
    const [page, device] = await Promise.all([newDevice(screen), backend.signIn(deviceOf(shop))])
    await fillDevice(page, device)
    return openTill(page)
  })

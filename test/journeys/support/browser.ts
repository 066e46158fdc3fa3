import { setTimeout as wait } from 'node:timers/promises'
import { type Browser, type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { findChromium } from '../../../scripts/setup.mjs'
import { POS_DB_NAME, POS_DB_STORES, POS_DB_VERSION } from '../../../src/store/disk/schema.js'
import type { Device } from '../../support/device.js'
import { inPage } from './till.js'

const executablePath = findChromium()
const LAUNCH = { ...(executablePath && { executablePath }) }

export function launchBrowser(args: string[] = []): Promise<Browser> {
  return chromium.launch({ ...LAUNCH, args })
}

/** Nothing limits a clean-up. What no longer answers ends with its worker, instead of holding up the whole run. */
export async function closeOrLeave(open: { close(): Promise<void> }): Promise<void> {
  await Promise.race([open.close(), wait(30_000, undefined, { ref: false })])
}

export function contextOptions(baseURL: string): BrowserContextOptions {
  return { baseURL, timezoneId: 'Asia/Jakarta', locale: 'id-ID', viewport: { width: 1366, height: 768 } }
}

/** A browser that keeps its records in this folder. Any other keeps them in memory, and has no disk to wait for. */
export function launchOnDisk(profile: string, baseURL: string): Promise<BrowserContext> {
  return chromium.launchPersistentContext(profile, { ...LAUNCH, ...contextOptions(baseURL) })
}

/** Answers a function that ends every process of the browser at once, with no chance to write anything. */
export async function killSwitchOf(context: BrowserContext): Promise<() => Promise<void>> {
  const session = await context.browser()?.newBrowserCDPSession()
  const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {}
  const main = processInfo.find(({ type }) => type === 'browser')
  if (!main) throw new Error('The browser does not tell its process.')
  return async () => {
    const closed = context.waitForEvent('close')
    // The browser leads a process group of its own.
    process.kill(-main.id, 'SIGKILL')
    await closed
  }
}

/** Stores what the device has before its till is first opened. */
export async function fillDevice(page: Page, device: Device): Promise<void> {
  await page.goto('/privacy.html')
  const database = { name: POS_DB_NAME, version: POS_DB_VERSION, stores: Object.entries(POS_DB_STORES) }
  await inPage(
    page,
    async (_, { keyValues, records, name, version, stores }) => {
      for (const [key, text] of keyValues) localStorage.setItem(key, text)
      const opening = indexedDB.open(name, version)
      opening.onupgradeneeded = () => {
        for (const [name, { keyPath, indexes }] of stores) {
          const store = opening.result.createObjectStore(name, { keyPath })
          for (const index of indexes) store.createIndex(index, index)
        }
        for (const [store, rows] of records) for (const row of rows) opening.transaction?.objectStore(store).put(row)
      }
      await new Promise((onsuccess, onerror) => Object.assign(opening, { onsuccess, onerror }))
      opening.result.close()
    },
    { ...device, ...database },
  )
}

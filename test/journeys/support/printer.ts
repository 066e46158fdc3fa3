/*
 * Puts a fake USB device into the page and collects the bytes that the till sends to it, to be
 * read back as the text of a slip.
 */
import type { Page } from 'playwright-core'
import { flat, slipsOf } from '../../support/paper.js'
import { inPage } from './till.js'

/** A USB printer until the next reload. Answers a function that waits for a slip and tears it off. */
export async function plugInPrinter(till: Page): Promise<() => Promise<string>> {
  // The handle points to the array inside the page, so later calls see what `transferOut` has
  // added since. A copy would stay empty.
  const received = await till.evaluateHandle(() => {
    const bytes: number[] = []
    const nothing = async () => {}
    const endpoints = [{ direction: 'out', type: 'bulk', endpointNumber: 2 }]
    const device = {
      ...{ opened: true, open: nothing, close: nothing, selectConfiguration: nothing, claimInterface: nothing },
      configuration: { interfaces: [{ interfaceNumber: 0, alternates: [{ endpoints }] }] },
      async transferOut(_endpoint: number, chunk: Uint8Array) {
        bytes.push(...chunk)
        return { status: 'ok' }
      },
    }
    Object.defineProperty(navigator, 'usb', { value: { requestDevice: async () => device } })
    return bytes
  })
  await inPage(till, ({ connectUsbPrinter }) => connectUsbPrinter())
  return async () => {
    await till.waitForFunction((bytes) => bytes.length > 0, received)
    // The first bytes may be only a part of the slip. An empty job, queued behind the sending, is
    // awaited before reading.
    await inPage(till, ({ printerService }) => printerService.sendQueue.add(async () => true))
    // `splice(0)` empties the same array in place, so the next call waits for new bytes.
    return flat(slipsOf(await received.evaluate((bytes) => bytes.splice(0))).join(' '))
  }
}

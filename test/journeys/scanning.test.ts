/*
 * Feeds the till with codes from a filmed barcode, from simulated scanner keys and from keys with
 * real pauses, and checks that each lands as one whole code in the right place. The browser
 * fixture is replaced by one whose camera plays a film drawn by filmOf. fireScanner gives all keys
 * of a code the same time, while RealKeys spaces them out, so that scanner and fingers differ only
 * by their pace. Results are read from the cart, the input fields and the drafts.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { EAN_13, EAN_13_BARS } from '../support/barcodes.js'
import { closeOrLeave, launchBrowser } from './support/browser.js'
import { inPage, kopi, mie, owner, PHONE, product, test } from './support/fixture.js'
import { RealKeys } from './support/real_keys.js'

// biome-ignore lint/correctness/noEmptyPattern: the runner reads from the pattern what a fixture needs
test.override('browser', async ({}, { onCleanup }) => {
  const folder = await mkdtemp(join(tmpdir(), 'velmoran-camera-'))
  const film = join(folder, 'barcode.y4m')
  await writeFile(film, filmOf(EAN_13_BARS))
  const browser = await launchBrowser([
    '--use-fake-ui-for-media-stream',
    '--use-fake-device-for-media-stream',
    `--use-file-for-fake-video-capture=${film}`,
  ])
  // The browser is closed before the folder goes, since its camera plays the film from there.
  onCleanup(async () => {
    await closeOrLeave(browser)
    await rm(folder, { recursive: true })
  })
  return browser
})

/** One grey frame of 640 × 480 with the bars in its middle, four pixels to a module. */
function filmOf(bars: string): Buffer {
  // With 95 modules the bars are 380 pixels wide and start at 130. Shifting by two divides by
  // four: pixels 130 to 133 belong to module 0, pixel 134 to module 1. Outside the bars the index
  // finds no character, which gives the light value.
  const left = (640 - bars.length * 4) / 2
  const light = Uint8Array.from({ length: 640 * 480 }, (_, at) => (bars[((at % 640) - left) >> 2] === '1' ? 30 : 220))
  // Two colour planes of a quarter of the frame each; 128 is neutral, so the picture is grey.
  const colour = new Uint8Array((640 * 480) / 2).fill(128)
  return Buffer.concat([Buffer.from('YUV4MPEG2 W640 H480 F10:1 Ip A1:1 C420jpeg\nFRAME\n'), light, colour])
}

function cartOf(till: Page): Promise<string[]> {
  return inPage(till, ({ posStore }) => posStore.items.map(({ qty, name }) => `${qty} ${name}`))
}

/** Real keys that bear the times of a scanner, however busy the machine is. */
async function fireScanner(till: Page, code: string): Promise<void> {
  const keyboard = await till.context().newCDPSession(till)
  const timestamp = Date.now() / 1_000
  const keys = [
    ...[...code].map((key) => ({ key, text: key })),
    { key: 'Enter', text: '\r', windowsVirtualKeyCode: 13 },
  ]
  // The keys are sent without waiting for one another and all bear one timestamp, so a slow
  // machine can't stretch the gaps between them.
  await Promise.all(keys.map((key) => keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', timestamp, ...key })))
}

test('the camera sells what it sees, and is off when its sheet is gone', async ({ openShop }) => {
  const till = await openShop({ products: [{ ...kopi, barcode: EAN_13, stock: 1 }] }, PHONE)
  await till.tap('#btn-pos-camera-scan')
  await till.locator('#pos-last-scanned-name', { hasText: 'Kopi A' }).waitFor()
  // The handle keeps hold of the stream itself, so it can still be asked whether it is active
  // after the video element has gone.
  const camera = await till.evaluateHandle(
    () => document.querySelector<HTMLVideoElement>('#pos-camera-scanner-reader video')?.srcObject,
  )
  const isOn = () => camera.evaluate((stream) => stream instanceof MediaStream && stream.active)
  expect(await isOn()).toBe(true)
  await till.keyboard.press('Escape')
  await till.locator('#modal-pos-camera-scanner').waitFor({ state: 'hidden' })
  expect([await isOn(), await cartOf(till)]).toEqual([false, ['1 Kopi A']])
})

test('one scan adds one piece, wherever the focus is', async ({ openShop }) => {
  const till = await openShop({ products: [kopi, mie], settings: { scannerAutoEnter: false } })
  await fireScanner(till, mie.barcode)
  const places = [
    '#pos-barcode-search',
    '#pos-member-search-input',
    '.item-qty',
    '.tier-selector',
    '[data-action="qty-plus"]',
    '[data-quick-product-id]',
    '#btn-main-pay-desktop',
  ]
  // One kopi more is expected after each place, and the single mie must stay: digits that ended up
  // in a focused quantity field, or an Enter that pressed a focused button, would show here.
  for (const [before, place] of places.entries()) {
    await till.locator(place).first().focus()
    await fireScanner(till, kopi.barcode)
    expect(await cartOf(till), place).toEqual(['1 Mie C', `${before + 1} Kopi A`])
  }
  expect(await till.locator('.overlay:visible').count()).toBe(0)
})

test('the letters of a code choose nothing from a list that has the focus', async ({ openShop }) => {
  const till = await openShop({ user: owner, products: [{ ...kopi, barcode: 'KOPI-99' }] })
  await till.keyboard.press('F7')
  // A focused list normally jumps to an entry whose first letters are typed, so the letters of
  // this code could change the payment type.
  await till.focus('#lpb-payment-type')
  await fireScanner(till, 'KOPI-99')
  expect(await till.inputValue('#lpb-product-search')).toContain(kopi.name)
  expect(await till.inputValue('#lpb-payment-type')).toBe('TUNAI')
})

test('a name that looks like markup is read as it stands', async ({ openShop }) => {
  const name = '"><img src=x onerror=document.title=1>'
  const trap = product('JEBAK', {
    name,
    category: name,
    unit: name,
    barcode: '123456',
    image: 'javascript:1',
    stock: 9,
  })
  const till = await openShop({ user: owner, products: [trap] })
  const shows = async (selector: string) => {
    // The text has to be on the page before images are counted, otherwise the count could be zero
    // only because nothing was drawn yet. Read as markup, the name would create an image with the
    // source x.
    await till.locator(selector).first().filter({ hasText: name }).waitFor()
    expect(await till.locator('img[src="x"], img[src^="javascript"]').count()).toBe(0)
  }
  await shows('#pos-quick-products-grid')
  await fireScanner(till, trap.barcode)
  await shows('.pos-cart-item-row')
  await till.fill('#pos-barcode-search', name)
  await shows('#pos-live-search-dropdown h2')
  await shows('#pos-live-scroll-container .item')
  await till.click('[data-view-mode="grid"]')
  await shows('.product-card')
  await till.click('#btn-toggle-quick-favs')
  await shows('#pos-quick-fav-list')
  await till.keyboard.press('Escape')
  await till.keyboard.press('F5')
  await shows('#void-confirmation-message')
})

test('a code stays whole whose scanner keeps no even pace, and what fingers type beside it stands', async ({
  openShop,
}) => {
  const rice = product('BERAS', { name: 'Beras', barcode: '204511', priceA: 75_000, stock: 20 })
  // This barcode is the tail of the rice's 204511. If a pause cut that code in two, the rest could
  // sell crackers.
  const crackers = product('KERUPUK', { name: 'Kerupuk', barcode: '511', priceA: 1500, stock: 20 })
  const sugar = product('GULA', { name: 'Gula', barcode: '8998866200318', priceA: 15_000, stock: 20 })
  const till = await openShop({ user: owner, products: [rice, crackers, sugar] })
  const keys = await RealKeys.of(till)
  let sent = 0
  // Every fourth key comes after 58 ms and the others after 20. The counter runs on from scan to
  // scan, so the long gap falls on different places of a code; fingers take 150 ms a key.
  const scan = (code: string) => keys.scan(code, { gapMs: () => (++sent % 4 === 0 ? 58 : 20) })
  const type = (text: string) => keys.press([...text], () => 150)

  for (const { barcode } of [rice, sugar, rice, sugar]) await scan(barcode)
  await till.focus('.item-qty')
  await scan(rice.barcode)
  await till.keyboard.press('F2')
  await scan(sugar.barcode)
  // Two rounds give 2 of each; the scan in the quantity field and the one after F2 add one more.
  expect(await cartOf(till)).toEqual(['3 Beras', '3 Gula'])

  await till.keyboard.press('F12')
  await till.locator('#cash-received-input:focus').waitFor()
  await type('10000')
  for (const { barcode } of [rice, sugar]) await scan(barcode)
  expect(await till.inputValue('#cash-received-input')).toBe('10.000')
  await till.keyboard.press('Escape')

  await till.keyboard.press('F6')
  await scan(rice.barcode)
  await type('18')
  for (const { barcode } of [sugar, rice, sugar]) await scan(barcode)
  // The 18 typed for the rice has to survive the scans that follow, and the sugar shows its stock
  // of 20. Two entries mean that repeated scans added no further lines.
  const counts = await till.locator('#so-items-list article').allInnerTexts()
  const figures = till.locator('#so-items-list input')
  expect([counts.length, await figures.first().inputValue(), await figures.last().inputValue()]).toEqual([
    2,
    '20',
    '18',
  ])
  await till.keyboard.press('Escape')

  await till.keyboard.press('F7')
  await scan(rice.barcode)
  await type('12')
  for (const { barcode } of [sugar, rice, sugar]) await scan(barcode)
  const draft = await inPage(till, ({ velLpbDraft }) => velLpbDraft?.map(({ name, qty }) => `${qty} ${name}`))
  // A scan enters the goods chosen before it: the sugar enters 12 of rice, the rice 1 of sugar,
  // the last sugar 1 more of rice. That makes 13, with the last sugar still waiting in the form.
  expect(draft).toEqual(['13 Beras', '1 Gula'])
  await till.keyboard.press('Escape')

  await inPage(till, ({ openVelModal }) => void openVelModal('vel-modal-products'))
  await till.click('#prod-tab-btn-form')
  for (const code of ['8991002105423', '8991234500010']) {
    await till.focus('#vel-prod-barcode')
    await scan(code)
    // The second code has to replace the first in the field, not be added to its end.
    expect(await till.inputValue('#vel-prod-barcode')).toBe(code)
  }
})

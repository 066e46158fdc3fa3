/*
 * Prepares labels and stickers of two products in four formats, takes a picture of each at the
 * density of a thermal head and reads the barcode back with the decoder from the built pages.
 * Where a format has a page count, the PDF must have that many pages.
 */
import { readdirSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { inPage, mie, owner, product, test } from './support/fixture.js'

/** A thermal head has 203 dots to the inch, a screen 96. */
const THERMAL_HEAD = { deviceScaleFactor: 203 / 96 }

const goods = [
  product('BERAS', {
    name: 'Beras Pandan Wangi Super Premium Karung Besar 25 kg',
    barcode: '8991002101234',
    priceA: 1_250_000,
  }),
  { ...mie, barcode: 'MIE-03' },
]

/** What the till's own scanner reads from a picture, once every dot of it is black or white. */
function scan(till: Page, picture: Buffer): Promise<string | undefined> {
  const files = readdirSync(inject('builtPages'), { recursive: true, encoding: 'utf8' })
  const decoder = files.find((file) => /barcode_decoder.*\.js$/.test(file))
  // As a string the code reaches the page untransformed, so its import is the browser's own.
  return till.evaluate(`(async () => {
    const image = await createImageBitmap(new Blob([Uint8Array.from(${JSON.stringify([...picture])})]))
    const canvas = Object.assign(document.createElement('canvas'), { width: image.width, height: image.height })
    Object.assign(canvas.getContext('2d'), { filter: 'grayscale(1) contrast(100)' }).drawImage(image, 0, 0)
    return (await import('/${decoder}')).decodeAnyCode(canvas)
  })()`)
}

// The number is the count of PDF pages, and 0 skips that check. Two products with 24 copies make
// 48 labels: one to a page for the sticker, two pages for the grid.
test.for([
  ['thermal-58', 0],
  ['thermal-80', 0],
  ['sticker-50x30', 48],
  ['a4-grid', 2],
] as const)('labels and stickers on %s can be scanned, and fill their pages', async ([format, pages], { openShop }) => {
  const till = await openShop({ user: owner, products: goods }, THERMAL_HEAD)
  await inPage(till, ({ openBatchPrintModal }) => openBatchPrintModal())

  for (const mode of ['shelf', 'sticker']) {
    // The round before left the page in print media, and the controls below are used as on a
    // screen.
    await till.emulateMedia({ media: null })
    await till.click(`#btn-mode-${mode}`)
    await till.selectOption('#label-print-format', format)
    await till.fill('#label-print-copies', '24')
    await inPage(till, ({ preparePrintableLabels }) => preparePrintableLabels())
    await till.emulateMedia({ media: 'print' })

    for (const { barcode } of goods) {
      const label = till.locator('.print-label-item', { hasText: barcode }).first()
      expect(await scan(till, await label.screenshot()), `${mode} label`).toBe(barcode)
    }
    if (pages === 0) continue
    const pdf = await till.pdf({ preferCSSPageSize: true })
    // The word boundary keeps the page tree, whose type is Pages, out of the count.
    expect(pdf.toString('latin1').match(/\/Type \/Page\b/g), `pages of ${mode} labels`).toHaveLength(pages)
  }
})

import type { Page } from 'playwright-core'

/** In the open import dialog. */
export async function importGoods(till: Page, csv: string): Promise<void> {
  await till.setInputFiles('#import-file-input', { name: 'barang.csv', mimeType: 'text/csv', buffer: Buffer.from(csv) })
  await till.click('#btn-process-local-import')
  await till.locator('#modal-import-products').waitFor({ state: 'hidden' })
}

/** The day's first slip, by keyboard at a till without a printer: the receipt is saved all the same. */
export async function receiveGoods(till: Page, ...lines: [barcode: string, qty: number][]): Promise<void> {
  await till.keyboard.press('F7')
  for (const [barcode, qty] of lines) {
    await till.locator('#lpb-product-search').fill(barcode)
    for (const key of ['Enter', ...String(qty), 'Enter']) await till.keyboard.press(key)
  }
  await till.keyboard.press('Control+Enter')
  await till.locator('.velmoran-confirm-dialog__cancel').click()
}

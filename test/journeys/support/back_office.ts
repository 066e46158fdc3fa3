/*
 * Carries out back-office work on a till page as a person would, through menus, keys and dialogs.
 * The helpers share no state beyond that page, and those that open a menu leave it again, so that
 * they can follow one another.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { act, chooseFromMenu, leaveMenu } from './counter.js'
import { inPage } from './till.js'

/** In the open import dialog. */
export async function importGoods(till: Page, csv: string): Promise<void> {
  await till.setInputFiles('#import-file-input', { name: 'barang.csv', mimeType: 'text/csv', buffer: Buffer.from(csv) })
  await till.click('#btn-process-local-import')
  // The dialog closes when the import is through; returning earlier would let the next step look
  // for goods that aren't there yet.
  await till.locator('#modal-import-products').waitFor({ state: 'hidden' })
}

/** The day's first slip, by keyboard at a till without a printer: the receipt is saved all the same. */
export async function receiveGoods(till: Page, ...lines: [barcode: string, qty: number][]): Promise<void> {
  await till.keyboard.press('F7')
  for (const [barcode, qty] of lines) {
    await till.locator('#lpb-product-search').fill(barcode)
    // Enter picks the product, the quantity is typed digit by digit, and Enter adds the line: 24
    // becomes Enter, 2, 4, Enter.
    for (const key of ['Enter', ...String(qty), 'Enter']) await till.keyboard.press(key)
  }
  await till.keyboard.press('Control+Enter')
  await till.locator('.velmoran-confirm-dialog__cancel').click()
}

/**
 * The count replaces the stock figure; it isn't added to it.
 */
export async function countStock(till: Page, barcode: string, counted: number): Promise<void> {
  await chooseFromMenu(till, 'Stock Opname')
  await till.fill('#so-product-search', barcode)
  await till.keyboard.press('Enter')
  await till.fill('[data-pos-input="set-vel-so-qty"]', String(counted))
  await act(till, 'save-vel-so')
  await till.locator('[data-pos-input="set-vel-so-qty"]').waitFor({ state: 'hidden' })
  await leaveMenu(till)
}

export async function writeOff(till: Page, barcode: string, qty: number): Promise<void> {
  await chooseFromMenu(till, 'Barang Rusak (BAP)')
  await till.fill('#waste-product-search', barcode)
  await till.keyboard.press('Enter')
  await till.fill('#waste-qty-input', String(qty))
  await act(till, 'save-vel-waste')
  // Expects exactly one record, so this works for a till's first write-off and would time out on a
  // second.
  await expect.poll(() => inPage(till, ({ pos }) => pos.wasteRecords.length)).toBe(1)
  await leaveMenu(till)
}

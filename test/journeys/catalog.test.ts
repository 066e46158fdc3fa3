/*
 * Replaces and then empties the catalogue on one till, and checks that neither its own sync nor
 * that of a second till brings the old products back. Both tills start with the same two products.
 * After each change shelfAfterSync syncs the changed till first and the other one after it, so
 * that the change can travel, and then the list is read once more on a newly opened till.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { kopi, mie, owner } from '../support/samples.js'
import { importGoods } from './support/back_office.js'
import { inPage, test } from './support/fixture.js'
import { openTill } from './support/till.js'

async function shelfAfterSync(till: Page): Promise<string[]> {
  await inPage(till, ({ syncToSupabase }) => syncToSupabase(true, true))
  return inPage(till, ({ pos }) => pos.products.flatMap(({ isActive, name }) => (isActive ? name : [])))
}

test('a catalogue that was replaced, and then emptied, is not brought back by the sync', async ({ openShop }) => {
  const till = await openShop({ user: owner, products: [kopi, mie] })
  const other = await openShop({ user: owner, products: [kopi, mie] })
  // Playwright dismisses a browser dialog that nobody listens for, which would answer no to a
  // confirmation.
  till.on('dialog', (question) => question.accept())

  await inPage(till, ({ openImportModal }) => openImportModal())
  await till.check('[name="import-conflict-mode"][value="replace_all"]')
  // The one row reuses the barcode of kopi under another name, and mie is missing from it, so both
  // an old name and a left-over product would show.
  await importGoods(till, `Barcode;Nama;Harga\n${kopi.barcode};Kopi Baru;6.000`)
  await expect.poll(() => shelfAfterSync(till).then(() => shelfAfterSync(other))).toEqual(['Kopi Baru'])
  expect(await shelfAfterSync(await openTill(till))).toEqual(['Kopi Baru'])

  await inPage(till, ({ clearAllStoreProducts }) => clearAllStoreProducts())
  await expect.poll(() => shelfAfterSync(till).then(() => shelfAfterSync(other))).toEqual([])
  expect(await shelfAfterSync(await openTill(till))).toEqual([])
})

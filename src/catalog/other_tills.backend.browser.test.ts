/*
 * Checks that opening the product form or the import brings in a price changed on the backend
 * after this till had synced.
 */
import { expect, test } from 'vitest'
import { mountPage } from '../../test/support/page.js'
import { kopi, owner } from '../../test/support/shop.js'
import { listedProduct, syncedShop } from '../../test/support/sync.js'
import { openProductModal } from './form/product_form_dialog.js'
import { openImportModal } from './import/import_dialog.js'

test.each([
  ['the product form', () => openProductModal(kopi.id)],
  ['the import', openImportModal],
])('%s hears of the prices that the other till has set when it opens', async (_, open) => {
  const { primary } = await syncedShop({ user: owner })
  mountPage()
  await primary.sql('update products set price = 6000, updated_at = now() where id = $1', [kopi.id])
  await open()
  // Polls, since the new price may reach the product list only after the opening call has
  // returned.
  await expect.poll(() => listedProduct(kopi)?.priceA).toBe(6000)
})

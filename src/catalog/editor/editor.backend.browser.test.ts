/*
 * Saves a corrected stock against a backend whose answer is held back, and meanwhile opens another
 * product in the same form. The late save has to finish for the first product without touching
 * what is typed for the second.
 */
import { expect, test } from 'vitest'
import { click, fieldValue, fill, mountPage, toastText } from '../../../test/support/page.js'
import { kopi, mie, owner, stored } from '../../../test/support/shop.js'
import { holdAnswer, syncedShop } from '../../../test/support/sync.js'
import { openModal } from '../../shell/dialogs/overlays.js'

test('what is typed for the next product stays, while a new stock waits for a slow line', async () => {
  await syncedShop({ user: owner, products: [kopi, mie] })
  mountPage()
  openModal('vel-modal-products')
  const edit = ({ id }: { id: string }) => click(`[data-pos-action="edit-vel-product"][data-product-id="${id}"]`)
  edit(kopi)
  fill('vel-prod-stock-edit', 9)
  fill('vel-prod-stock-reason', 'Koreksi hitung manual')
  const { held, release } = holdAnswer('GET', 'products')
  click('btn-vel-prod-save')
  // Goes on only when the save has sent its request and is waiting, so that the next edit falls
  // into that gap.
  await held
  click('prod-tab-btn-list')
  edit(mie)
  fill('vel-prod-price-a', 3600)
  release()
  await expect.poll(toastText).toContain('"Kopi A" & stok dikoreksi (12 → 9)')
  expect([fieldValue('vel-prod-id'), fieldValue('vel-prod-price-a')]).toEqual([mie.id, '3600'])
  // The correction is booked as the difference, 9 − 12 = −3, with the reason typed for the first
  // product.
  expect(await stored('mutations')).toMatchObject([{ qty: -3, reason: 'Koreksi hitung manual' }])
})

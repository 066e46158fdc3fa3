/*
 * Follows a delivery and its void from the back office to the backend's rows and into the till's
 * stored stock. The backend is polled after each step, because the rows arrive some time after the
 * click.
 */
import { expect } from 'vitest'
import { kopi, owner } from '../support/samples.js'
import { receiveGoods } from './support/back_office.js'
import { inPage, test } from './support/fixture.js'
import { openTill, storedStock } from './support/till.js'

test('goods received by keyboard reach the backend, and so does their void', async ({ openShop, backend }) => {
  const till = await openShop({ user: owner, products: [kopi] })
  const inBackend = async () => ({
    stock: Number((await backend.primary.rows('products')).find(({ id }) => id === kopi.id)?.stock),
    isVoid: (await backend.primary.rows('lpb_records')).map((row) => JSON.stringify(row).includes('[DIBATALKAN]')),
  })

  await receiveGoods(till, [kopi.barcode, 8])
  // The kopi starts with 12 pieces: 12 + 8 = 20, and the void takes it back to 12. It adds a
  // second mutation of -8, listed first, and leaves the 8 in place.
  await expect.poll(inBackend).toEqual({ stock: 20, isVoid: [false] })

  await till.getByRole('button', { name: 'Batalkan', exact: true }).click()
  await till.locator('.velmoran-confirm-dialog__confirm').click()
  await expect.poll(inBackend).toEqual({ stock: 12, isVoid: [true] })

  await openTill(till)
  expect(await storedStock(till, kopi)).toBe(12)
  expect(await inPage(till, ({ pos }) => pos.mutations.map(({ qty }) => qty))).toEqual([-8, 8])
})

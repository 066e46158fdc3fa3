import { expect, test } from 'vitest'
import { typeKeys } from '../../../test/support/keyboard.js'
import { fieldValue, mountPage, press } from '../../../test/support/page.js'
import { kopi, mie, owner } from '../../../test/support/shop.js'
import { holdAnswer, listedProduct, syncedShop, syncNow } from '../../../test/support/sync.js'
import { logisticsModalWidget as host } from '../host.js'

test('a count stands as it is typed while the latest stock is still on its way', async () => {
  const shop = await syncedShop({ user: owner, products: [kopi, mie] })
  mountPage()
  await shop.moveElsewhere(kopi, -2)
  const { held, release } = holdAnswer('GET', 'products')
  press('F6')
  host.selectLogisticsProduct(kopi.id, 'so')
  typeKeys('1')
  await held
  release()
  await expect.poll(() => listedProduct(kopi)?.stock).toBe(10)
  typeKeys('0')
  expect(fieldValue('#so-items-list input')).toBe('10')
  // Its card takes the place of the one that was typed into.
  host.selectLogisticsProduct(mie.id, 'so')
  await shop.moveElsewhere(mie, -3)
  await syncNow()
  expect(fieldValue('#so-items-list input')).toBe('97')
  await host.saveVelSo()
  await syncNow()
  expect([await shop.stocksOf(kopi), await shop.stocksOf(mie)]).toEqual([
    [10, 10],
    [97, 97],
  ])
})

import { expect, test } from 'vitest'
import { typeKeys } from '../../../test/support/keyboard.js'
import { fieldValue, fill, mountPage, press } from '../../../test/support/page.js'
import { kopi, mie, owner } from '../../../test/support/shop.js'
import { holdAnswer, listedProduct, syncedShop, syncNow } from '../../../test/support/sync.js'
import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { freshStock } from '../../sync/pull/other_tills.js'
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

test.each([
  [
    'the list',
    () => {
      press('F6')
      host.selectLogisticsProduct(kopi.id, 'so')
    },
    `#so-items-list input[data-product-id="${kopi.id}"]`,
    () => host.saveVelSo(),
  ],
  [
    'the sheet',
    () => callGlobal('openStockOpnameModal'),
    `#so-table-body input[data-product-id="${kopi.id}"]`,
    () => callGlobal('executeStockAdjustment'),
  ],
] as const)('%s takes nothing off for what the other till had sold before the count', async (_, open, field, save) => {
  const shop = await syncedShop({ user: owner, products: [kopi, mie] })
  mountPage()
  await open()
  await freshStock()
  await shop.moveElsewhere(kopi, -2)
  fill(field, 10)
  await save()
  await syncNow()
  expect([await shop.stocksOf(kopi), pos.mutations]).toEqual([[10, 10], []])
})

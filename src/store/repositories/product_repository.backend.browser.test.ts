/*
 * Runs the product repository on a page whose shop is synced with a backend database, and checks
 * that a change of stock or catalogue made on one side ends up right on the other.
 */
import { expect, test } from 'vitest'
import { mountPage } from '../../../test/support/page.js'
import { kopi, mie, STORE_ID } from '../../../test/support/shop.js'
import { sellPastScreens, syncedShop, syncNow } from '../../../test/support/sync.js'
import { pos } from '../state/pos.js'
import { productRepository as repository } from './product_repository.js'

test('a stock is adjusted once at the backend too', async () => {
  const { stocksOf } = await syncedShop()
  mountPage()
  expect(await repository.adjustStock(mie.id, -5, STORE_ID)).toBe(95)
  await syncNow()
  expect(await stocksOf(mie)).toEqual([95, 95])
  expect(await repository.adjustStock('P9', -5, STORE_ID)).toBeNull()
})

test('the products of the backend are taken over, and what was sold since stays sold', async () => {
  const { primary } = await syncedShop()
  mountPage()
  await sellPastScreens(mie, 4)
  // The later updated_at makes this row newer than the page's copy, so the new name wins, while
  // the 4 sold of Mie C stay sold.
  await primary.sql(`update products set name = 'Kopi B', updated_at = now() + interval '1 minute' where id = $1`, [
    kopi.id,
  ])
  expect(await repository.syncFromCloud(STORE_ID)).toBe(3)
  const figures = pos.products.map(({ name, stock }) => `${name} ${stock}`).sort()
  expect(figures).toEqual(['Gula B 1', 'Kopi B 12', 'Mie C 96'])
  // With no rows syncFromCloud answers 0 before it starts a pull, so the page keeps its three
  // products.
  await primary.sql('delete from products')
  expect([await repository.syncFromCloud(STORE_ID), pos.products.length]).toEqual([0, 3])
})

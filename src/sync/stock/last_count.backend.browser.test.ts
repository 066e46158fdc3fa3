import { expect, test } from 'vitest'
import { kopi, mie, product } from '../../../test/support/shop.js'
import { DELTAS, moveStock, sellPastScreens, syncedShop, syncNow } from '../../../test/support/sync.js'
import { pos } from '../../store/state/pos.js'
import { reconcileStockWithCloud } from './reconcile.js'

test('a counted article that is gone by now holds no other stock back', async () => {
  const { primary, moveElsewhere, stocksOf } = await syncedShop()
  await moveElsewhere(mie, -1)
  await syncNow()
  await primary.insert('stock_mutations', [{ id: 'K2', product_id: kopi.id, type: 'OUT_SALE', qty: -3 }])
  await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: 3 })
  await syncNow()
  await primary.sql('delete from products where id = $1', [kopi.id])
  pos.products = pos.products.filter(({ id }) => id !== kopi.id)
  await pos.saveProducts(false)

  await moveElsewhere(mie, -1)
  expect(await reconcileStockWithCloud()).toBe(true)
  expect(await stocksOf(mie)).toEqual([98, 98])
})

test('after a long day without a line, all movements are told before their stock', async () => {
  const { primary } = await syncedShop()
  const sale = { type: 'OUT_SALE', productId: mie.id, qty: 1, allowNegative: true }
  await moveStock(...Array.from({ length: 200 }, () => sale))
  await reconcileStockWithCloud()
  const posts = (await primary.requests()).filter(({ method }) => method === 'POST')
  const before = posts.slice(
    0,
    posts.findIndex(({ path }) => path === DELTAS.path),
  )
  expect(before.flatMap(({ path, body }) => (path === '/rest/v1/stock_mutations' ? body : []))).toHaveLength(200)
})

test('goods that two tills have entered are told under the id that both know, or a count there would miss their sales', async () => {
  const { primary } = await syncedShop()
  const tea = product('TEH', { barcode: '899100', stock: 5, synced: false })
  await pos.saveRecords({ products: [tea] })
  await primary.insert('products', [{ id: 'THEIRS', name: 'Teh', barcode: '899100', stock: 10 }])
  await syncNow()
  await sellPastScreens(tea, 1)
  await syncNow()
  expect(await primary.rows('stock_mutations')).toMatchObject([{ product_id: 'THEIRS', qty: -1 }])
})

test.each([
  ['all', 12, 0],
  ['most', 8, 4],
  ['some', 3, 9],
])(
  'a shelf is counted after a till without a line has sold %s of it, which sends no stock below 0',
  async (_, sold, left) => {
    const { primary, deliverElsewhere, moveElsewhere, stocksOf } = await syncedShop()
    await moveElsewhere(mie, -1)
    await syncNow()
    await primary.insert('stock_mutations', [{ id: 'K2', product_id: kopi.id, type: 'OUT_SALE', qty: -sold }])
    await moveStock({ type: 'SO_MINUS', productId: kopi.id, qty: sold, newPhysicalStock: left })
    await syncNow()
    await deliverElsewhere(kopi, -Math.min(left, sold))
    for (const _ of [1, 2]) await syncNow()
    expect(await stocksOf(kopi)).toEqual([left, left])
  },
)

/*
 * Calls the repository with spies in place of the methods of its DAO and datasource, so that no
 * object store or backend takes part, and looks at the answers and at what reaches the spies.
 */
import { expect, it, vi } from 'vitest'
import { ProductDao } from './product_dao.js'
import { ProductRepository } from './product_repository.js'
import { SupabaseDatasource } from './rest_datasource.js'

const dao = new ProductDao()
const datasource = new SupabaseDatasource()
const repository = new ProductRepository(dao, datasource)

// A stock of 0 is a real answer, and only null means that nothing was changed.
it.each([
  ['the whole difference', 0, 'TOKO1', 1],
  ['nothing without a store', 0, undefined, 0],
  ['nothing about an unknown product', null, 'TOKO1', 0],
])('tells the backend %s', async (_, stock, storeId, calls) => {
  vi.spyOn(dao, 'adjustStock').mockResolvedValue(stock)
  // The rows share one datasource, so the calls of an earlier row are cleared before these are
  // counted.
  const applyStockDelta = vi.spyOn(datasource, 'applyStockDelta').mockClear().mockRejectedValue(new Error('Putus'))
  vi.spyOn(console, 'warn').mockReturnValue()
  expect(await repository.adjustStock('P1', -5, storeId)).toBe(stock)
  expect(applyStockDelta.mock.calls).toEqual(Array(calls).fill(['TOKO1', 'P1', -5]))
})

it('takes over the products of the backend with their tiers, and leaves its own alone when there are none', async () => {
  const saveAll = vi.spyOn(dao, 'saveAll').mockResolvedValue(true)
  // An empty list is also what the datasource answers after a failed fetch, so the two can't be
  // told apart here.
  const fetchProducts = vi.spyOn(datasource, 'fetchProducts').mockResolvedValue([])
  expect(await repository.syncFromCloud('TOKO1')).toBe(0)
  expect(saveAll).not.toHaveBeenCalled()

  const description = 'Kopi bubuk __TIER_META__:{"priceB":4800,"minQtyB":10}'
  fetchProducts.mockResolvedValue([{ id: 'P1', store_id: 'TOKO1', price: 5000, description }])
  expect(await repository.syncFromCloud('TOKO1')).toBe(1)
  expect(saveAll).toHaveBeenCalledExactlyOnceWith([
    expect.objectContaining({ id: 'P1', description: 'Kopi bubuk', priceB: 4800, minQtyB: 10 }),
  ])
})

/*
 * Runs the product DAO against a test shop and follows each change into both the database and the
 * list of `pos`. The cases cover saving through a model, taking over a pulled catalogue, stock
 * changes, filling an empty store from the mirror, and search. Two products with different sync
 * marks are put back before each test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { STORE_ID, testShop } from '../../../test/support/shop.js'
import { normalizeProductRecord, ProductModel, STORAGE_KEYS } from '../../domain/index.js'
import { pos } from '../state/pos.js'
import { productDao as dao } from './product_dao.js'

const [P1, P2, P3] = [`PRD-${STORE_ID}-1`, `PRD-${STORE_ID}-2`, `PRD-${STORE_ID}-3`]
const KOPI = normalizeProductRecord({
  id: P1,
  storeId: STORE_ID,
  name: 'Kopi A',
  barcode: '899',
  category: 'Minuman',
  stock: 12,
  image: 'data:image/png;base64,AA==',
  description: 'Kopi bubuk',
  promoDiscountValue: 10,
  synced: true,
})
/**
 * Not yet synced, which protects it from a pull below.
 */
const GULA = normalizeProductRecord({ id: P2, storeId: STORE_ID, name: 'Gula', stock: 3, synced: false })

beforeEach(() => testShop({ products: [KOPI, GULA] }))
afterEach(() => vi.unstubAllGlobals())

it('changes a product without losing what its model lacks, or gaining what it fills in', async () => {
  const model = await dao.getById(P1)
  expect(await dao.save(new ProductModel({ ...model?.toJSON(), price: 6000 }))).toBe(true)
  // The image survives although the model lacks it, `priceA` follows the new price, and the record
  // counts as unsynced again.
  expect(await dao.idb.get('products', P1)).toMatchObject({
    ...KOPI,
    price: 6000,
    priceA: 6000,
    synced: false,
  })
  expect(pos.products[0]).toMatchObject({ price: 6000, image: KOPI.image })
})

it('takes over a pulled catalogue and keeps what the backend has not seen', async () => {
  // The pulled copy of P1 comes without its image, and the stored one is expected to stay.
  const { image, ...pulled } = { ...KOPI, stock: 8 }
  const teh = normalizeProductRecord({ id: P3, storeId: STORE_ID, name: 'Teh' })
  expect(await dao.saveAll([pulled, { ...GULA, name: 'Gula lama' }, teh])).toBe(true)
  expect(await dao.idb.getAll('products')).toEqual([{ ...KOPI, stock: 8 }, GULA, teh])
  expect(pos.products).toHaveLength(3)

  await dao.saveAll([teh])
  // P1 was synced and is missing from this pull, so it goes; the unsynced P2 stays.
  expect(pos.products.map(({ id }) => id).sort()).toEqual([P2, P3])

  // Emptying the page's list and saving it must also delete the records that the pull wrote.
  pos.products = []
  await pos.saveProducts()
  expect(await dao.idb.getAll('products')).toEqual([])
})

it('adjusts stock down to nothing, in the store and on the page', async () => {
  // Started together, yet the second builds on the first: 12 - 5 = 7, then 7 - 5 = 2. A lost
  // update would give 7 twice.
  expect(await Promise.all([dao.adjustStock(P1, -5), dao.adjustStock(P1, -5)])).toEqual([7, 2])
  // 2 - 5 stops at 0.
  expect(await dao.adjustStock(P1, -5)).toBe(0)
  expect(pos.products[0]?.stock).toBe(0)
  expect(await dao.adjustStock('P9', 1)).toBeNull()
})

it('fills an empty store from the mirror, which stays as it is', async () => {
  await dao.idb.clear('products')
  const mirror = JSON.stringify([{ id: P1, name: 'Kopi A', stock: 4 }])
  localStorage.setItem(STORAGE_KEYS.PRODUCTS, mirror)
  await dao.syncAllToLocalStorage()
  expect(await dao.idb.getAll('products')).toMatchObject([{ name: 'Kopi A', stock: 4 }])
  expect(pos.products).toMatchObject([{ stock: 4 }])
  expect(localStorage.getItem(STORAGE_KEYS.PRODUCTS)).toBe(mirror)
})

// "Semua", an empty text and undefined all leave the category open, and "89" matches part of the
// barcode 899.
it.each([
  ['kopi', 'Semua', [P1]],
  ['89', '', [P1]],
  [' ', 'Minuman', [P1]],
  ['', undefined, [P1, P2]],
])('finds by "%s" in "%s"', async (query, category, ids) => {
  expect((await dao.search(query, category)).map(({ id }) => id)).toEqual(ids)
})

it('reads nothing from a store that is about to be wiped', async () => {
  // A failed wipe must reach the caller as a rejection, not as an empty list.
  vi.stubGlobal('AppBootstrapService', { waitForCleanSlate: () => Promise.reject(new Error('Gagal')) })
  await expect(dao.getAll()).rejects.toThrow('Gagal')
})

/*
 * Runs the shared inventory store against a test shop and checks that it and `pos` hold one list.
 * The cases cover who supplies that list, what survives when models replace records, and how
 * lookups, search and stock levels treat deleted products. Before each test the same three
 * products are put back, since the store instance outlives a test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { testShop } from '../../../test/support/shop.js'
import { normalizeProductRecord, ProductModel, STORAGE_KEYS } from '../../domain/index.js'
import { pos } from '../state/pos.js'
import { inventoryStore as store } from './inventory_store.js'

const coffee = normalizeProductRecord({
  id: 'P1',
  name: 'Kopi A',
  barcode: '8991',
  category: 'Minuman',
  price: 5000,
  stock: 12,
  image: 'kopi.png',
})
const sugar = normalizeProductRecord({ id: 'P2', name: 'Gula B', barcode: '8992', price: 15_000, stock: 5 })
/**
 * Shares name and barcode with `coffee` and stands before it in the list, so a lookup that ignored
 * `isActive` would find this one first.
 */
const oldCoffee = normalizeProductRecord({ ...coffee, id: 'P0', isActive: false, stock: 0 })

beforeEach(async () => {
  await testShop({ products: [] })
  store.setProducts([oldCoffee, coffee, sugar])
})
afterEach(() => vi.unstubAllGlobals())

const idsOf = (products: { id: string }[]) => products.map(({ id }) => id)

describe('one list with pos', () => {
  it('takes over the list that pos was given', () => {
    pos.products = [sugar]
    expect(idsOf(store.getProducts())).toEqual(['P2'])
    expect(pos.products).toBe(store.products)
  })

  it('reads the mirror only where there is no pos', () => {
    localStorage.setItem(STORAGE_KEYS.PRODUCTS, JSON.stringify([coffee]))
    pos.products = []
    // Stays empty although the mirror holds coffee, because `pos` is there.
    expect([store.getProducts(), store.getProducts()]).toEqual([[], []])
    vi.stubGlobal('pos', undefined)
    expect(store.getProducts()).toEqual([coffee])
  })

  it('keeps what a product model does not know', () => {
    store.setProducts([new ProductModel({ ...coffee, stock: 3 }), new ProductModel({ id: 'P9', name: 'Teh C' })])
    // The model said stock 3, yet the record that `pos` already had wins, with its 12.
    expect(pos.products[0]).toEqual(coffee)
    expect(idsOf(pos.products)).toEqual(['P1', 'P9'])
  })

  it('saves a corrected stock, and a deletion only with pos', () => {
    expect(store.updateStock('P1', -2)?.stock).toBe(10)
    expect(store.updateStock('P1', 7, true)?.stock).toBe(7)
    expect([pos.products[1]?.stock, pos._productsDirty]).toEqual([7, true])
    expect(store.updateStock('P9', 1)).toBeUndefined()

    // The order counts: `getProductById` looks in the shortened list of the store, while
    // `getProducts` then sees that `pos` has a different array and takes P1 back.
    expect([store.deleteProduct('P1'), store.deleteProduct('P1')]).toEqual([true, false])
    expect(store.getProductById('P1')).toBeUndefined()
    expect(idsOf(store.getProducts())).toEqual(['P0', 'P1', 'P2'])
  })
})

it('finds deleted products by id only', () => {
  expect(store.getProductById('P0')?.id).toBe('P0')
  expect(store.getProductByBarcode(' 8991 ')?.id).toBe('P1')
  expect([store.getProductByBarcode(' '), store.getProductByBarcode()]).toEqual([undefined, undefined])
})

// "p" occurs in the id of both active products, so the category alone decides there. An empty
// query matches any text.
it.each([
  ['KOPI', undefined, ['P1']],
  ['8992', undefined, ['P2']],
  ['p', 'Minuman', ['P1']],
  ['', 'Umum', ['P2']],
  ['', undefined, ['P1', 'P2']],
])('searches for "%s" in %s', (query, category, ids) => {
  expect(idsOf(store.search(query, category))).toEqual(ids)
  expect(idsOf(store.getFilteredProducts())).toEqual(ids)
})

it('lists categories and low stock of active products', () => {
  expect(store.getCategories()).toEqual(['Minuman', 'Umum'])
  // A threshold of 0 falls back to 5, which sugar's stock of 5 just meets.
  expect(idsOf(store.getLowStockProducts(0))).toEqual(['P2'])
  expect(idsOf(store.getLowStockProducts(12))).toEqual(['P1', 'P2'])
})

/*
 * Checks the sort orders and the category filter against one small shelf, comparing only the names
 * in the order they come out.
 */
import { expect, test } from 'vitest'
import { product } from '../../../test/support/samples.js'
import type { ProductRecord } from '../../domain/index.js'
import { productsOfCategory, type SortKey, sortProducts } from './product_order.js'

/**
 * Stocks and prices are tied on purpose: two products have 9 in stock and two cost 3.000. Capitals
 * and an accent in the names show that neither pushes a name out of its place in the alphabet.
 */
const shelf = [
  product('MIE-1', { name: 'Bakmie Ayam', barcode: '100', stock: 9, priceA: 4_000, category: 'Makanan' }),
  product('B', { name: 'mie Soto', barcode: '8991', stock: 0, priceA: 3_000, category: 'makanan' }),
  product('MIE-2', { name: 'Éclair', barcode: '2899', stock: 9, priceA: 9_000, category: 'Mie' }),
  product('D', { name: 'Mie Ayam', barcode: '300', stock: 2, priceA: 3_000 }),
]
const names = (products: readonly ProductRecord[]) => products.map(({ name }) => name).join(', ')

// Tied products stay in shelf order in both directions: mie Soto comes before Mie Ayam by rising
// and by falling price.
test.each<[SortKey, string]>([
  ['az', 'Bakmie Ayam, Éclair, Mie Ayam, mie Soto'],
  ['za', 'mie Soto, Mie Ayam, Éclair, Bakmie Ayam'],
  ['stockDesc', 'Bakmie Ayam, Éclair, Mie Ayam, mie Soto'],
  ['stockAsc', 'mie Soto, Mie Ayam, Bakmie Ayam, Éclair'],
  ['priceAsc', 'mie Soto, Mie Ayam, Bakmie Ayam, Éclair'],
  ['priceDesc', 'Éclair, Bakmie Ayam, mie Soto, Mie Ayam'],
])('sorted by %s', (key, order) => {
  expect(names(sortProducts(shelf, key))).toBe(order)
})

test('a category is the same in any letter case', () => {
  expect(names(productsOfCategory(shelf, 'MAKANAN'))).toBe('Bakmie Ayam, mie Soto')
})

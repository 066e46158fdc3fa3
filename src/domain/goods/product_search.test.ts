/*
 * Checks which fields a search looks at and in what order the hits come, whatever the case or
 * accents of the names. The tests share one shelf and leave it unchanged.
 */
import { expect, test } from 'vitest'
import { product } from '../../../test/support/samples.js'
import type { ProductRecord } from './product_record.js'
import { searchProducts } from './product_search.js'

/**
 * The ids MIE-1 and MIE-2 and the category Mie are bait: a search for "mie" must not find Éclair
 * through them.
 */
const shelf = [
  product('MIE-1', { name: 'Bakmie Ayam', barcode: '100', stock: 9, priceA: 4_000, category: 'Makanan' }),
  product('B', { name: 'mie Soto', barcode: '8991', stock: 0, priceA: 3_000, category: 'makanan' }),
  product('MIE-2', { name: 'Éclair', barcode: '2899', barcodeDus: '1777', stock: 9, priceA: 9_000, category: 'Mie' }),
  product('D', { name: 'Mie Ayam', barcode: '300', stock: 2, priceA: 3_000 }),
]
const names = (products: readonly ProductRecord[]) => products.map(({ name }) => name).join(', ')

// Only names get the lead for beginning with the text. For 899, Éclair with 2899 comes before mie
// Soto with 8991, in plain order of name.
test.each([
  [' MIE ', 'Mie Ayam, mie Soto, Bakmie Ayam'],
  ['899', 'Éclair, mie Soto'],
  ['1777', 'Éclair'],
  ['makanan', ''],
])('"%s" finds names and barcodes, those that begin with it first', (text, found) => {
  expect(names(searchProducts(shelf, text))).toBe(found)
})

test('a product that was renamed is found in its new place', () => {
  // This search puts the old names in order, which the next one must not reuse.
  searchProducts(shelf, 'a')
  const renamed = shelf.map((each) => (each.name === 'Mie Ayam' ? { ...each, name: 'Mie Telur' } : each))
  expect(names(searchProducts(renamed, 'mie'))).toBe('mie Soto, Mie Telur, Bakmie Ayam')
})

test('the category counts where it is asked for', () => {
  expect(names(searchProducts(shelf, 'makanan', 'category'))).toBe('Bakmie Ayam, mie Soto')
})

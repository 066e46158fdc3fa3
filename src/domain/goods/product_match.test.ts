/*
 * Checks in which order a product is found by id, barcode and name, and that a finder notices a
 * list that was changed in place. The cases share one list, in which a deleted and an active
 * product have the same barcode and one product's barcode is another's id.
 */
import { expect, it } from 'vitest'
import { findProduct, productFinder } from './product_match.js'
import { normalizeProductRecord } from './product_record.js'

const product = (id: string, barcode: string, name: string, isActive = true) =>
  normalizeProductRecord({ id, barcode, name, isActive })

const products = [
  product('OLD', '899', 'Kopi', false),
  product('NEW', '899', 'Kopi'),
  product('GONE', '777', 'Teh', false),
  product('ODD', 'NEW', 'Gula'),
]

it.each([
  ['a deleted product by its own id', ['OLD', '899'], 'OLD'],
  ['the id before the barcode of a later product', ['GONE', '899'], 'GONE'],
  ['the successor when nobody has the id', ['PRD-9', '899'], 'NEW'],
  ['a deleted product when no active one has the barcode', ['', ' 777 '], 'GONE'],
  ['the name last of all, in any case', ['', '', ' kopi '], 'NEW'],
  ['nothing for blanks', ['', ' ', ''], undefined],
])('finds %s', (_, [id, barcode, name], found) => {
  expect(findProduct(products, id, barcode, name)?.id).toBe(found)
})

// The splice turns OLD, NEW, GONE, ODD into ADDED, GONE, ODD. ODD moves from place 3 to 2, so a
// finder that trusted the places remembered from the first search would miss it.
it('finds by id what the list holds now, however it was changed in place since the last search', () => {
  const list = [...products]
  expect(productFinder(list)('NEW')).toBe(products[1])
  const added = product('ADDED', '', 'Roti')
  list.splice(0, 2, added)
  expect(['ODD', 'NEW', 'ADDED'].map(productFinder(list))).toEqual([products[3], undefined, added])
})

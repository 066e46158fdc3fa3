/*
 * Checks the finished catalog as data, and then the rules that recognise its products in a shop
 * and install them. The catalog tests pin the mix, prices, codes and ids, so a changed line in the
 * shelves shows up here. The installation tests set a few entries against a made-up stock of
 * products and compare what is added with what counts as present.
 */
import { expect, test } from 'vitest'
import { product } from '../../../test/support/samples.js'
import catalog from './fmcg_catalog.js'
import { planInstallation } from './install_rules.js'
import { isMasterCatalogProduct } from './master_catalog.js'

/**
 * A Set keeps the order of first appearance, so the columns of counts below follow the order in
 * which the catalog first reaches each category.
 */
const categories = [...new Set(catalog.map(({ category }) => category))]

test.each([
  [1, 60, [10, 18, 10, 10, 6, 6, 0, 0]],
  [1, 100, [10, 25, 10, 10, 7, 12, 24, 2]],
  [1, 592, [11, 44, 42, 37, 40, 94, 60, 264]],
  [744, 1060, [0, 13, 3, 9, 132, 93, 0, 67]],
])('the mix of categories from %i to %i', (from, to, counts) => {
  // Both bounds count from 1 and are included: 744 to 1060 gives 317 entries, which is the whole
  // last run.
  const stretch = catalog.slice(from - 1, to)
  expect(categories.map((name) => stretch.filter(({ category }) => category === name).length)).toEqual(counts)
})

test('every entry can be sold: a name, a code of its own, and a price in hundreds above its cost', () => {
  const unsound = catalog.filter(({ name, category, costPrice, price }) => {
    const markup = price / costPrice - 1
    // The prices are whole numbers, so the exact third is compared by multiplication, without
    // rounding: 16,800 * 3 equals 12,600 * 4. Other shelves round their cost down, which needs a
    // range.
    const isPriced = category === 'Lain-lain / ATK' ? price * 3 === costPrice * 4 : markup >= 0.16 && markup <= 0.67
    return !isPriced || price % 100 !== 0 || costPrice % 100 !== 0 || name.length < 8 || name.length > 49
  })
  expect(unsound).toEqual([])
  expect(new Set(catalog.map(({ barcode }) => barcode)).size).toBe(1060)
  expect(new Set(catalog.map(({ unit }) => unit)).size).toBe(22)
})

test('no code can be a real pack’s: each has a wrong check digit', () => {
  // A valid code of 13 digits weighs a multiple of 10, with weights 1 and 3 in turn. The first
  // entry, 8991073687878, weighs 155 and so fails, as it must.
  const weighed = (code: string) => [...code].reduce((sum, digit, at) => sum + Number(digit) * (at % 2 ? 3 : 1), 0)
  expect(catalog.filter(({ barcode }) => !/^899\d{10}$/.test(barcode) || weighed(barcode) % 10 === 0)).toEqual([])
})

test('ids and codes, which shops hold, stay with their goods', () => {
  const named = [catalog[0], catalog[1059]].map((entry) => `${entry?.id} ${entry?.barcode} ${entry?.name}`)
  expect(named).toMatchInlineSnapshot(`
    [
      "FMCG-0001 8991073687878 Mie Lezato Goreng Original 85g",
      "FMCG-1060 8997109142205 Pelembut Konsentrat Halusa Sakura 680ml",
    ]
  `)
})

test.each([
  [{ id: 'PRD-STORE1-FMCG-0007' }, true],
  [{ id: 'fmcg-0007' }, true],
  [{ id: 'XFMCG-0007' }, false],
  [{ source: 'master_fmcg' }, true],
  [{ isMasterCatalog: true, isActive: false }, false],
  [{ barcode: '899', name: ' KOPI   Susu' }, true],
  [{ barcode: '899', name: 'Kopi Hitam' }, false],
])('%o is a catalog product: %s', (fields, is) => {
  expect(isMasterCatalogProduct(fields, new Map([['899', 'kopi susu']]))).toBe(is)
})

test("an installation adds no piece under a carton's barcode", () => {
  const entries = catalog.slice(0, 1)
  const products = [product('KOPI', { barcodeDus: entries[0]?.barcode ?? '' })]
  // The barcode is known only as a carton's, and that is enough to count the entry as present.
  expect(planInstallation(entries, { products, storeId: 'S', scopedId: String })).toEqual({ added: [], present: 1 })
})

test('an installation keeps what the shop sells, revives what it deleted, and avoids an id in its scoped form', () => {
  const entries = catalog.slice(0, 4)
  const [sold = '', deleted = ''] = entries.map(({ barcode }) => barcode)
  // The four entries meet four cases: the first is on sale, the second is inactive, the third
  // finds its id taken by a product with another barcode, and the fourth is new. So one is present
  // and three are added, the third under an id with a suffix.
  const products = [
    product('SOLD', { barcode: sold }),
    product('OLD', { barcode: deleted, priceA: 77, isActive: false }),
    product('FMCG-0003', { barcode: 'corrected' }),
  ]
  const scopedId = (id: string) => product(id).id
  const { added, present } = planInstallation(entries, { products, storeId: 'S', scopedId })
  expect(present).toBe(1)
  expect(added).toMatchObject([
    { name: 'OLD', priceA: 77, isActive: true, isMasterCatalog: true, synced: false },
    { id: expect.stringMatching(/^FMCG-\w+-\w{4}$/) },
    { id: 'FMCG-0004', storeId: 'S', stock: 0, minStock: 5, hasWholesale: false, source: 'master_fmcg' },
  ])
})

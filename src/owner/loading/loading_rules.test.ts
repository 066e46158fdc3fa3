/*
 * Pins down the rules by which rows from different sources become the dashboard's lists: which
 * products are one, which records belong to a store, what is hidden or left out, and how changed
 * rows are put back. The rules are called directly on small made-up records, without a backend or
 * a disk.
 */
import { expect, test } from 'vitest'
import { kopi, product, STORE_ID, saleOf } from '../../../test/support/owner_records.js'
import type { ProductRecord } from '../../domain/index.js'
import { emptyLists } from '../data/state.js'
import { HeldStore } from './held_store.js'
import { readRecords } from './lists.js'
import { belongsToActiveStore, hiddenProductsOf } from './local_rules.js'
import { deduplicateOwnerProducts } from './product_list.js'
import { resolveMaxTerminals } from './remote_bundle.js'

/**
 * The barcode is blank unless a case sets one, so rows are not joined by a barcode that the case
 * doesn't mention.
 */
const row = (id: string, fields: Partial<ProductRecord> = {}) => ({ ...product(id), id, barcode: '', ...fields })

// Each case has the rows in order and the ids that must remain; of joined copies the first keeps
// its id. In "a barcode taken over" the first A gains barcode 1 from its second copy, and only
// then does B match it.
test.for<[string, ProductRecord[], string[]]>([
  ['two forms of an id', [row('PRD-A1-77'), row('PRD-77')], ['PRD-A1-77']],
  ['one barcode', [row('A', { barcode: '1' }), row('B', { barcode: '1' })], ['A']],
  ['no real barcode', [row('A', { barcode: '0' }), row('B', { barcode: '0' })], ['A', 'B']],
  ['one name', [row('A', { name: 'Teh (Botol)' }), row('B', { name: 'teh-botol', barcode: '1' })], ['A']],
  ['two units', [row('A', { name: 'Teh' }), row('B', { name: 'Teh', unit: 'dus' })], ['A', 'B']],
  ['two barcodes', [row('A', { name: 'Teh', barcode: '1' }), row('B', { name: 'Teh', barcode: '2' })], ['A', 'B']],
  ['a barcode taken over', [row('A'), row('A', { barcode: '1' }), row('B', { barcode: '1' })], ['A']],
  ['an inactive copy', [row('A', { isActive: false }), row('B')], ['B']],
])('products with %s', ([, rows, kept]) => {
  expect(deduplicateOwnerProducts(rows).map(({ id }) => id)).toEqual(kept)
})

// A stock of 0 counts as a gap, so the later 12 fills it, while the cost price of 3 stands against
// the later 9.
test('a later copy of a product fills gaps and overwrites nothing', () => {
  const copies = [row('A', { stock: 0, costPrice: 3 }), row('A', { stock: 12, costPrice: 9, price: 7, priceA: 7 })]
  expect(deduplicateOwnerProducts(copies)).toMatchObject([{ stock: 12, costPrice: 3, price: 7, priceA: 7 }])
})

// A store id on the record, in either spelling, or a store named within its id outweighs the
// sign-in. A bare id like X has neither, so it belongs only when the device is signed in to STR-A.
test.for([
  [{ id: 'X', store_id: 'str-a' }, 'STR-B', true],
  [{ id: 'X', storeId: 'STR-B' }, 'STR-A', false],
  [{ id: 'X' }, 'STR-A', true],
  [{ id: 'X' }, '', false],
  [{ id: 'PRD-DEMO-1' }, 'STR-A', false],
  [{ id: 'TRX-STR-A-1' }, 'STR-A', true],
  [{ id: 'TRX-STR-B-1' }, 'STR-A', false],
  [{ id: 'PRD-STR-B-1' }, 'STR-A', false],
] as const)('%o on a device of "%s" is of STR-A: %s', ([record, signedIn, belongs]) => {
  expect(belongsToActiveStore(record, 'STR-A', signedIn)).toBe(belongs)
})

test('a deleted product is hidden by its id in both forms, and by a barcode that no active one has', () => {
  const deleted = [
    { id: 'PRD-7', barcode: '1', isActive: false },
    { id: 'PRD-8', barcode: '2', is_active: false },
  ]
  const isHidden = hiddenProductsOf([...deleted, { id: 'PRD-9', barcode: '2' }], 'STR-A')
  // The first is the longer form of the deleted PRD-7, and X has its barcode. Y has the barcode of
  // the deleted PRD-8, but the active PRD-9 has it too, so Y stays.
  const listed = [row('PRD-STR-A-7'), row('X', { barcode: '1' }), row('Y', { barcode: '2' }), row('Z')]
  expect(listed.map(isHidden)).toEqual([true, true, false, false])
})

test('rows are read in either dialect, and those that are no business of a list are left out', () => {
  const types = ['OPEX_EXPENSE', 'CASH_DROP', 'KASBON_RECORD', 'KASBON_PAYMENT', 'SO_PLUS'].map((type) => ({ type }))
  expect(readRecords('mutations', types, STORE_ID)).toMatchObject([{ type: 'SO_PLUS' }])
  // MBR-001 is dropped as a demo id and GONE as inactive, which leaves RINA.
  const members = [{ id: 'MBR-001' }, { id: 'GONE', is_active: false }, { id: 'RINA' }]
  expect(readRecords('members', members, STORE_ID)).toMatchObject([{ id: 'RINA' }])
  // An older backend can't say that a till's tally isn't on sale.
  const products = [{}, { id: '0-TALLY-K1', name: '', stock: 7 }, { name: 'Teh' }]
  // The empty row has neither id nor name and is dropped; Teh has no id, so its name serves as
  // one.
  expect(readRecords('products', products, STORE_ID)).toMatchObject([{ id: 'Teh' }])
  const sale = { id: 'T', total: 9, items: '[{"name":"Teh"},null]' }
  // Items stored as text are parsed first, the null among them is dropped, and the total is read
  // as the grand total.
  expect(readRecords('transactions', [sale], STORE_ID)).toMatchObject([{ grandTotal: 9, items: [{ name: 'Teh' }] }])
})

test('the number of tills is the stated one, else that of the active ones', () => {
  const rows = [undefined, {}, { max_terminals: '2.7' }, { active_terminals: ['K1', 'K2', 'K3'] }]
  // No row at all gives null rather than 1, a fraction is cut down, and three active tills count
  // as 3 when no maximum is stated.
  expect(rows.map(resolveMaxTerminals)).toEqual([null, 1, 2, 3])
})

test('sales that a closing has changed stay in their order, whichever way their rows come', () => {
  const sales = [9, 10, 11, 12].map((hour) => saleOf(kopi, 1, { createdAt: `2026-03-01T${hour}:00:00.000Z` }))
  // This store is never held, which doesn't matter here: taking changes works on its own lists
  // alone.
  const store = new HeldStore(STORE_ID)
  store.primary = { ...emptyLists(), transactions: sales.toReversed() }
  const changed = sales.slice(0, 3)
  // The rows come as 9, 10, 11 and are joined ahead of the untouched 12, so without the sorting by
  // creation time the list would end with its newest sale.
  store.takeChanges(new Map([['transactions', new Set(changed.map(({ id }) => id))]]), {
    ...emptyLists(),
    transactions: changed,
  })
  expect(store.primary.transactions).toEqual(sales.toReversed())
})

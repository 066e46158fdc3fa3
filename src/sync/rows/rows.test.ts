/*
 * Checks the row builders and readers against each other and against fixed expectations, with no
 * backend involved. Two contexts, one per dialect, share a single instant, so expected dates and
 * stamps are constant. The sale and product tests send a record through its row and read it back;
 * the others pin down how movements, claims, closing times, tier columns and refusals are
 * interpreted.
 */
import { describe, expect, test } from 'vitest'
import { kopi, mie, STORE_ID } from '../../../test/support/samples.js'
import {
  normalizeDetailedSale,
  normalizeStockMutationRecord,
  normalizeSupplierReturnRecord,
} from '../../domain/index.js'
import { getMissingColumnName, isMissingTableError, isRowRefusal } from './backend_errors.js'
import { closingTime } from './closing_time.js'
import { mutationRow, supplierReturnRow } from './goods_rows.js'
import { applyCloudProductMetadataToLocal, mapCloudProductToLocal, productRow } from './product_rows.js'
import {
  buildCloudProductTierFields,
  decodeProductTierFromCloud,
  encodeProductTierDescription,
} from './product_tiers.js'
import { rowContext } from './row_context.js'
import { transactionRow } from './sale_rows.js'

// Half past one at night in Jakarta.
const AT = new Date('2026-03-04T18:30:00.000Z')
const [primary, mirror] = [rowContext(STORE_ID, false, AT), rowContext(STORE_ID, true, AT)]

test.each([primary, mirror])('a sale keeps every amount on its way there and back (mirror: $isMirror)', (context) => {
  // These amounts don't follow from one another: 20,000 less 1,000 isn't 21,090, and 50,000 less
  // 21,000 would leave 29,000 in change, not 28,000. A value that is recomputed on the way instead
  // of carried therefore fails the test.
  const amounts = {
    subtotal: 20_000,
    discountAmount: 1_000,
    grandTotal: 21_090,
    pointDiscount: 90,
    payableAmount: 21_000,
  }
  const payment = { cashTendered: 50_000, changeAmount: 28_000, profit: 4_321, memberPoints: 7, pointsRedeemed: 9 }
  // The foreign store and the marker of another terminal must not survive: the row takes its store
  // from the context and sends the marker as null.
  const sale = normalizeDetailedSale({
    id: 'T',
    storeId: 'STR-OTHER',
    klerkId: 'OTHER-TERMINAL',
    ...amounts,
    ...payment,
  })
  const row = transactionRow(sale, context)
  expect(normalizeDetailedSale(row)).toMatchObject({ storeId: STORE_ID, klerkId: null, ...amounts, ...payment })
  // Null passes here, undefined doesn't: JSON leaves out an undefined key, and the rows of a batch
  // would then differ in their columns.
  expect(Object.values(row)).not.toContain(undefined)
})

// The word "repack" counts in either case, and in the reason as well as in the note. Without it,
// IN and OUT fall back to supplier and sale.
test.each([
  [{ type: 'IN', reason: 'Hasil REPACK' }, 'IN_REPACK'],
  [{ type: 'IN' }, 'IN_SUPPLIER'],
  [{ type: 'OUT', note: 'repack' }, 'OUT_REPACK'],
  [{ type: 'OUT' }, 'OUT_SALE'],
  [{ type: 'SO_MINUS', note: 'Pembatalan LPB 7' }, 'ADJUST'],
])('the movement %o goes as %s', (fields, type) => {
  // The quantity is rounded to -2 and keeps its sign whatever the type, and the stock before and
  // after must differ by just that: 14 - 2 = 12.
  const mutation = normalizeStockMutationRecord({ ...fields, qty: -2.4 })
  expect(mutationRow(mutation, mirror, kopi)).toMatchObject({
    type,
    qty: -2,
    before_stock: 14,
    after_stock: 12,
    product_id: kopi.id,
  })
})

test('a count goes with what its goods cost then, not today', () => {
  // The movement's cost lies 500 below the product's present one, so a row that took the cost from
  // the product would be noticed.
  const mutation = normalizeStockMutationRecord({ type: 'SO_MINUS', qty: -1, costPrice: kopi.costPrice - 500 })
  expect(mutationRow(mutation, primary, kopi)).toMatchObject({ cost_price: mutation.costPrice })
})

test('a claim is flat on the primary and a document of one line on the mirror', () => {
  const claim = normalizeSupplierReturnRecord({ id: 'S', productId: 'P', totalClaim: 900 })
  expect(supplierReturnRow(claim, primary)).toMatchObject({
    product_id: 'P',
    product_name: null,
    returned_at: primary.now,
  })
  // 18:30 UTC on 4 March is already 5 March in Jakarta, so the date must be the local day and not
  // the first ten characters of `now`. The claim has no quantity, and its line goes with 1.
  expect(supplierReturnRow(claim, mirror)).toMatchObject({
    date: '2026-03-05',
    time: '',
    items: [{ productId: 'P', qty: 1, subtotal: 900 }],
  })
})

const [lastYear, yesterday, today, nextYear] = [
  Date.parse('2025-03-04'),
  Date.parse('2026-03-03'),
  Date.parse('2026-03-04'),
  Date.parse('2027-03-04'),
] as const

// Each case gives the closing's own time, the times of its sales, the two clocks at sending, and
// the expected time. With the device a year behind the server, the closing moves forward by that
// year. With clocks that agree, a closing from last year moves up to yesterday's sale, one from
// next year is held at today, and a sale from next year is ignored.
test.each([
  ['a clock that is right', today, [yesterday], { device: today, server: today }, today],
  ['a clock that is a year behind', lastYear, [lastYear], { device: lastYear, server: today }, today],
  ['a clock that is a year ahead', nextYear, [nextYear], { device: nextYear, server: today }, today],
  ['a clock that was put back offline', lastYear, [yesterday, lastYear], { device: today, server: today }, yesterday],
  ['a clock that was put ahead offline', nextYear, [yesterday], { device: today, server: today }, today],
  ['a clock that was ahead in the morning', yesterday, [nextYear], { device: today, server: today }, yesterday],
  ['another clock than the one that sends it', yesterday, [], { device: lastYear, server: today }, yesterday],
])('a closing by %s has its true day', (_, madeAt, sales, clocks, time) => {
  expect(closingTime(madeAt, sales, clocks)).toBe(time)
})

describe('products', () => {
  test.each([primary, mirror])('tiers and description survive the backend (mirror: $isMirror)', (context) => {
    // The mirror's row has no columns for a carton, so only the primary, which carries it in the
    // metadata, can give it back.
    const carton = context.isMirror ? {} : { barcodeDus: '18992775210112', dusQty: 40 }
    const product = { ...mie, description: 'Pedas', wholesaleBarcode: 'DUS-1', ...carton }
    // `productRow` leaves the stock out, so it is added here as the backend would hold it; 99.6 is
    // read as 100.
    const row = { ...productRow(product, context), stock: 99.6 }
    expect(mapCloudProductToLocal(row, STORE_ID, mie.id)).toMatchObject({ ...product, stock: 100 })
  })

  test('metadata is written once, in its order', () => {
    // The outer object has nothing but a description. The metadata of the inner call is stripped
    // from it before new metadata is added, so the marker stands there once and all amounts are 0.
    // The text is compared exactly, so the order of keys in `tierMetadataOf` matters too.
    const text = encodeProductTierDescription({ description: encodeProductTierDescription(mie) })
    expect(text).toBe(
      '__TIER_META__:{"priceB":0,"minQtyB":0,"priceC":0,"minQtyC":0,"priceA":0,"unit":"pcs","autoSwitchTier":false,"hasWholesale":false,"wholesaleBarcode":""}',
    )
    expect(buildCloudProductTierFields({ wholesalePrice: 9 })).toMatchObject({
      price_b: 9,
      tier_b_price: 9,
      price_a: null,
    })
  })

  const description = encodeProductTierDescription(mie)
  // A price_b of 0 yields to the 3200 in the metadata, while a has_wholesale of false and a price
  // of null stand against it. Broken JSON costs the tiers but not the text before the marker.
  // Quantities are cut, not rounded: 12.9 becomes 12.
  test.each([
    [
      { description, price_b: 0 },
      { priceB: 3200, priceA: 3500, wholesalePrice: 3200 },
    ],
    [
      { description, has_wholesale: false, price: null },
      { hasWholesale: false, wholesalePrice: 0, priceA: 0 },
    ],
    [
      { description: 'Enak __TIER_META__:{rusak', price_c: 7 },
      { description: 'Enak', priceB: 0, priceC: 7 },
    ],
    [
      { wholesale_price: 5, auto_switch_tier: true },
      { priceB: 5, hasWholesale: true },
    ],
    [{ tier_prices: { minQtyC: 12.9 } }, { minQtyC: 12 }],
    [null, { description: '', priceA: 0, autoSwitchTier: false }],
  ])('the row %o is read', (row, fields) => {
    expect(decodeProductTierFromCloud(row)).toMatchObject(fields)
  })

  // The stamp of `kopi` lies between these two.
  const [older, newer] = [{ updated_at: '2024-01-01T07:00:00+07:00' }, { updated_at: '2026-01-01T07:00:00+07:00' }]
  // Tier repair is on in all cases, yet the plain older row changes nothing, because it brings no
  // tiers. When an older row does repair them, the product keeps its own stamp. The last two cases
  // differ in whether the metadata names the pack's code: named and empty clears it, unnamed
  // leaves it.
  test.each([
    [
      'a newer row, without its cost of 0',
      {},
      { ...newer, price: 6000, cost_price: 0 },
      { priceA: 6000, costPrice: 3500 },
    ],
    ['no older row', {}, { ...older, price: 6000 }, undefined],
    ['no row while it is unsent', { synced: false }, { ...newer, price: 6000 }, undefined],
    ['a withdrawal of any age', {}, { ...older, is_active: false, name: 'Lama' }, { isActive: false, name: 'Lama' }],
    ['tiers that it lacks', {}, { ...older, description }, { priceB: 3200, updatedAt: kopi.updatedAt }],
    ["that a pack's code is gone", { wholesaleBarcode: '1' }, { ...newer, description }, { wholesaleBarcode: '' }],
    ["no word of a pack's code", { wholesaleBarcode: '1' }, { ...newer, price_b: 7 }, { wholesaleBarcode: '1' }],
  ])('a product takes %s', (_, fields, row, taken) => {
    // The function changes its argument in place, so each case needs a copy, or `kopi` would carry
    // one case's changes into the next.
    const product = { ...kopi, ...fields }
    expect(applyCloudProductMetadataToLocal(product, row, true)).toBe(taken !== undefined)
    expect(product).toMatchObject(taken ?? { priceA: 5000 })
  })

  test.each([
    ['FMCG-1', true],
    ['PRD-S-fmcg-1', true],
    ['XFMCG-1', undefined],
  ])('%s is of the built-in catalogue: %s', (id, is) => {
    // The prefix counts at the start of the id or after a hyphen, in either case. Elsewhere the
    // mark is absent, not false.
    expect(mapCloudProductToLocal({}, STORE_ID, id).isMasterCatalog).toBe(is)
  })
})

// After code and message come the column that is named, whether a table is missing, and whether
// the row itself was refused. A null that breaks a constraint names its column as well, which lets
// `upsertWithSchemaFallback` drop that column and try again.
test.each([
  ['PGRST204', "Could not find the 'tax' column of 'transactions'", 'tax', false, false],
  ['23502', 'null value in column "note" of relation "returns" violates not-null constraint', 'note', false, true],
  ['42703', 'column "x" of relation "returns" does not exist', 'x', true, false],
  ['PGRST205', 'no such thing', undefined, true, false],
  ['22P02', 'invalid input syntax for type integer', undefined, false, true],
])('the refusal %s is understood', (code, message, ...meaning) => {
  // Code and message are packed as JSON inside the error's text, so the three functions have to
  // find them there.
  const error = new Error(`Upsert on t failed [400]: ${JSON.stringify({ code, message })}`)
  expect([getMissingColumnName(error), isMissingTableError(error), isRowRefusal(error)]).toEqual(meaning)
})

/*
 * Checks the arithmetic and the choices of repacking without a page or a store: how each dialog
 * costs the packs, what the preview foretells or warns of, and which product a typed filter
 * selects. The tables vary one shared batch, so each row shows only what differs.
 */
import { expect, test } from 'vitest'
import { product } from '../../../test/support/samples.js'
import { newerRepack, workbenchRepack } from './repack_rules.js'
import { filteredChoice, prospectOf, warningOf } from './workbench_rules.js'

const bale = product('BAL', { name: 'Makaroni Bal', unit: 'Bal', costPrice: 100_000, stock: 3 })
const pack = product('ECER', { name: 'Makaroni', unit: 'Bks', costPrice: 4000, priceA: 7000, stock: 10 })
/**
 * Two bales at 100,000 make 40 packs, so a pack costs 5,000 by itself.
 */
const batch = { source: bale, target: pack, sourceQty: 2, targetQty: 40, packagingCost: 0 }
const head = { id: 'RPK-1', now: new Date(), date: '2026-09-16', time: '10.00.00', storeId: 'S', operator: 'Budi' }

// Only a shelf with both stock and cost is averaged: (40,000 + 200,000) / 50 = 4,800.
test.each([
  [{}, 'weighted', 4800],
  [{ stock: 0 }, 'new', 5000],
  [{ stock: -20 }, 'new', 5000],
  [{ costPrice: 0 }, 'new', 5000],
])('the menu costs packs with %o as %s', (shelf, hppMode, appliedCostPrice) => {
  const { record } = newerRepack({ ...batch, target: { ...pack, ...shelf } }, head)
  expect(record).toMatchObject({ hppMode, appliedCostPrice, totalCost: 200_000, conversionRatio: 20 })
})

// Packaging adds 10 × 500, so 105,000 / 10 = 10,500. The average is (40,000 + 105,000) / 20 =
// 7,250, and a stock of -5 counts as none.
test.each([
  ['new', 10, 10_500, true],
  ['weighted', 10, 7250, true],
  ['weighted', -5, 10_500, true],
  ['keep', 10, 4000, false],
])('the workbench costs by "%s" with %i on the shelf', (hppMode, stock, costPrice, updateProductCost) => {
  const packed = { source: bale, target: { ...pack, stock }, sourceQty: 1, targetQty: 10, packagingCost: 500 }
  const { record, requests } = workbenchRepack(packed, head, { hppMode, notes: 'pagi' })
  expect(record).toMatchObject({ totalPackagingCost: 5000, totalCost: 105_000, unitHpp: 10_500 })
  expect(requests).toMatchObject([
    { id: 'MUT-RPK-1-OUT', qty: -1, note: 'Repack ke: Makaroni (+10 Bks) [RPK-1] - pagi' },
    { id: 'MUT-RPK-1-IN', qty: 10, costPrice, updateProductCost },
  ])
})

// At 7,000 the profit is 80,000 of 280,000. A price of 0 must give 0, not a division by zero.
test.each([
  [7000, 29],
  [4000, -25],
  [0, 0],
])('packs at %i leave a margin of %i per cent', (price, margin) => {
  expect(prospectOf({ ...batch, target: { ...pack, price } }).margin).toBe(margin)
})

// Several faults at once show which is named first. Using up exactly the whole stock is no fault.
test.each([
  [{ target: bale, sourceQty: 9 }, /tidak boleh sama/],
  [{ sourceQty: 3.5 }, /Tersedia: 3 Bal, Diminta: 3.5 Bal/],
  [{ sourceQty: 0, targetQty: 0 }, /Jumlah asal/],
  [{ source: undefined, sourceQty: 0, targetQty: 0 }, /Jumlah hasil/],
  [{ sourceQty: 3 }, /^$/],
])('the preview warns of the first fault (%#)', (draft, warning) => {
  expect(warningOf({ ...batch, ...draft })).toMatch(warning)
})

const longer = product('LONG', { name: 'Zebra', barcode: '89912' })
const dead = product('DEAD', { barcode: '8991', isActive: false })
const live = product('LIVE', { barcode: '8991' })

// An exact barcode replaces the earlier choice; a partial match keeps it if it still fits.
test.each([
  [' 8991 ', longer.id, live.id],
  ['899', longer.id, longer.id],
  ['', longer.id, longer.id],
  ['ZE', live.id, longer.id],
  ['z', live.id, ''],
])('the filter "%s" chooses', (query, before, after) => {
  expect(filteredChoice([longer, dead, live], query, before).chosenId).toBe(after)
})

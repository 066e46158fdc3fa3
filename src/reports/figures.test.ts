/*
 * Checks the figures behind the reports: which records a period takes in, the profit on the report
 * tab and in the shift report, the value of the stock and the search for receipts. Most cases are
 * rows of input and expected result. The two profits are computed from the same records side by
 * side, because they differ in some cases.
 */
import { expect, test } from 'vitest'
import { gula, kopi, mie } from '../../test/support/samples.js'
import {
  normalizeReturnRecord,
  normalizeStockMutationRecord,
  normalizeTransactionRecord,
  normalizeWasteRecord,
} from '../domain/index.js'
import { type PeriodRecords, selectByPeriod } from './period.js'
import { computeReportFigures, computeValuation } from './tab/report_figures.js'
import { findReceipts, toReceiptMethod } from './today/receipts_rules.js'
import { computeTodayFigures, profitOf } from './today/today_figures.js'

const NOTHING: PeriodRecords = {
  transactions: [],
  returns: [],
  lpbRecords: [],
  mutations: [],
  wasteRecords: [],
  expenses: [],
}

// The rows hold in a zone seven hours ahead of UTC. There 17:10Z is already 00:10 of the next day,
// and a bare date, read as midnight UTC, falls on 07:00: seven days back from 06:59 still takes in
// 3 November, from 07:01 no longer.
test.each([
  ['today', '00:30', { date: '2026-11-09', createdAt: '2026-11-09T16:00:00Z' }, false],
  ['today', '00:30', { date: 'kemarin', createdAt: '2026-11-09T17:10:00Z' }, true],
  ['today', '12:00', {}, false],
  ['7days', '06:59', { date: '2026-11-03' }, true],
  ['7days', '07:01', { date: '2026-11-03' }, false],
  ['7days', '12:00', {}, true],
  ['7days', '12:00', { date: 'kemarin', createdAt: '2026-11-10T01:00:00Z' }, false],
  ['30days', '12:00', { createdAt: '2026-10-11T06:00:00Z' }, true],
  ['30days', '12:00', { date: '2026-10-11' }, false],
  ['bulan', '12:00', { date: '2001-01-01' }, true],
])('the period %s at %s on 10 November and %j: %s', (period, time, record, isIn) => {
  const selected = selectByPeriod([{ date: '', createdAt: '', ...record }], period, new Date(`2026-11-10T${time}`))
  expect(selected.length > 0).toBe(isIn)
})

const returned = (line: object, restocked = true) => ({
  returns: [normalizeReturnRecord({ restocked, items: [{ price: 10_000, qty: 1, ...line }] })],
})
const counted = (...counts: object[]) => ({ mutations: counts.map((count) => normalizeStockMutationRecord(count)) })

// The first number is for the tab, the second for the shift report. A restocked return of 10000
// with a cost of 6000 loses the margin of 4000, one thrown away the whole price. With no cost
// known the tab counts the full 10000, the shift report a fifth of it. A net surplus in the stock
// count adds nothing.
test.each([
  ['a restocked return', returned({ costPrice: 6000 }), -4000, -4000],
  ['a return with tax on top of its price', returned({ costPrice: 6000, subtotal: 11_100, tax: 1100 }), -4000, -4000],
  ['a return that is thrown away', returned({ costPrice: 6000 }, false), -10_000, -10_000],
  ['a return valued by the catalogue', returned({ barcode: kopi.barcode }), -6500, -6500],
  ['a return of unknown cost', returned({}), -10_000, -2000],
  [
    'a write-off without a total',
    { wasteRecords: [{ ...normalizeWasteRecord({ costPrice: 1500, qty: 2 }), totalLoss: 0 }] },
    -3000,
    0,
  ],
  [
    'a surplus',
    counted({ type: 'SO_PLUS', productId: gula.id, qty: 1 }, { type: 'SO_MINUS', productId: kopi.id, qty: 1 }),
    0,
    0,
  ],
  [
    'a shortage',
    counted({ type: 'SO_MINUS', productId: gula.id, qty: 1 }, { type: 'SO_PLUS', productId: kopi.id, qty: 1 }),
    -9500,
    -9500,
  ],
])('%s in the profit of the tab and of the shift report', (_, given, onTab, inReport) => {
  const records = { ...NOTHING, ...given }
  expect(computeReportFigures(records, [kopi, gula]).netProfit).toBe(onTab)
  expect(computeTodayFigures(records, [kopi, gula], []).netProfit).toBe(inReport)
})

test('the shift report guesses the profit of a sale that has none', () => {
  const { items } = normalizeTransactionRecord({ items: [{ price: 38_000 }, { price: 6000, costPrice: 4000, qty: 2 }] })
  // The second line earns (6000 - 4000) × 2 = 4000 and the one without a cost adds nothing. With
  // no cost at all a fifth of 50000 is assumed, and a recorded 0 is kept.
  expect(profitOf({ payableAmount: 50_000, items })).toBe(4000)
  expect(profitOf({ payableAmount: 50_000, items: items.slice(0, 1) })).toBe(10_000)
  expect(profitOf({ payableAmount: 50_000, items, profit: 0 })).toBe(0)
})

test('the valuation leaves out what is deleted and counts a negative stock as none', () => {
  // Kopi alone gives the amounts: 60000 - 42000 = 18000, or 30 percent of the retail value. Gula
  // still counts as an item.
  expect(computeValuation([kopi, { ...gula, stock: -4 }, { ...mie, isActive: false }])).toEqual({
    skuCount: 2,
    quantity: 12,
    cost: 42_000,
    retail: 60_000,
    profit: 18_000,
    margin: '30.0',
  })
})

// A name that every object inherits must not pass for a payment method; it works like "all". The
// digits 15000 are also found inside 115000, while a dotted 15.000 finds nothing.
test.each([
  [' Cash ', '', ['A']],
  ['qris', '', ['B']],
  ['transfer', '', ['C']],
  ['kasbon', '', ['D']],
  ['constructor', '15000', ['A', 'B']],
  ['all', '15.000', []],
  ['all', ' rina', ['D']],
])('the receipts of the pill "%s" and the search "%s"', (pill, search, ids) => {
  const sales = [
    { id: 'A', paymentMethod: 'cash+poin', grandTotal: 15_000 },
    { id: 'B', paymentMethod: 'qris+poin', grandTotal: 115_000 },
    { id: 'C', paymentMethod: 'debit' },
    { id: 'D', paymentMethod: 'kasbon+poin', memberName: 'Rina' },
  ].map((sale) => normalizeTransactionRecord(sale))
  expect(findReceipts(sales, toReceiptMethod(pill), search).map(({ id }) => id)).toEqual(ids)
})

/*
 * Tests the owner's figures: sale money, till names, profit, busy hours, payment shares, trend,
 * stock cover and stock value. The inputs are small records built on two sample products, kopi and
 * mie, and are passed straight to the functions, so no test depends on loaded dashboard data. The
 * expected sums imply that kopi sells at 5,000 and costs 3,500, and that mie sells at 3,500 and
 * costs 2,400. Changing those samples breaks many numbers here at once.
 */
import { describe, expect, test } from 'vitest'
import { kopi, mie, saleOf } from '../../../test/support/owner_records.js'
import {
  normalizeExpenseRecord,
  normalizeReturnRecord,
  normalizeStockMutationRecord,
  normalizeWasteRecord,
} from '../../domain/index.js'
import { extractTerminalSlot } from '../data/terminal_slot.js'
import { aggregateHourlyRevenue, busiestHour, extractTransactionHour } from './hourly_revenue.js'
import { calculateFinancialMetrics } from './metrics.js'
import { splitPayments } from './payment_mix.js'
import { buildProductCostMap, getTrxNetProfit, getTrxPayable, getTrxPointDiscount } from './sale_money.js'
import { calculateProductDSI, describeStoreCover } from './stock_cover.js'
import { buildHeroTrend } from './trend.js'
import { calculateInventoryValuation } from './valuation.js'

// Points never exceed the total: 70,000 against a sale of 50,000 counts as 50,000. Without a
// usable discount they are derived, as 100,000 - 80,000 = 20,000, or from the cash kept, 70,000 -
// 5,000 = 65,000, which leaves 35,000. Cash handed over on a KASBON sale is a down payment, so it
// implies no points.
test.each([
  [{ paymentMethod: 'POIN', grandTotal: 50_000 }, 50_000, 0],
  [{ paymentMethod: 'QRIS+POIN', grandTotal: 50_000, pointDiscount: 70_000 }, 50_000, 0],
  [{ paymentMethod: 'CASH', grandTotal: 100_000, pointDiscount: 0, payableAmount: 80_000 }, 20_000, 80_000],
  [{ paymentMethod: 'cash+poin', grandTotal: 100_000, cashTendered: 70_000, changeAmount: 5_000 }, 35_000, 65_000],
  [{ paymentMethod: 'KASBON', grandTotal: 100_000, cashTendered: 70_000 }, 0, 100_000],
  [undefined, 0, 0],
])('of %j, points paid %d and the customer %d', (sale, points, payable) => {
  expect([getTrxPointDiscount(sale), getTrxPayable(sale)]).toEqual([points, payable])
})

// The line's own cost goes before today's: (5,000 - 4,000) × 2 - 500 = 1,500. Items may also
// arrive as JSON text. The name 'constructor' guards against a lookup that finds an inherited
// object property instead of a product.
test.each([
  ['its own cost', { items: [{ id: kopi.id, price: 5000, costPrice: 4000, qty: 2 }], discountAmount: 500 }, 1500],
  ["today's cost, by barcode", { items: JSON.stringify([{ barcode: kopi.barcode, price: 5000, qty: 2 }]) }, 3000],
  ['no cost for an unknown name', { items: [{ name: 'constructor', price: 5000, qty: 1 }] }, 5000],
  ['the stored profit without prices', { items: [{ name: 'X', qty: 1 }], profit: 700 }, 700],
])('the profit of a sale takes %s', (_, sale, profit) => {
  expect(getTrxNetProfit(sale, buildProductCostMap([kopi]))).toBe(profit)
})

// A terminal field wins only if it names a till. posNumber 3 doesn't, so the invoice number
// decides. 'A-B-K4' has a second dash before its ending, which the number pattern refuses, and
// falls back to K1.
test.each([
  [{ terminalId: 'pos-02' }, 'K2'],
  [{ terminalSlot: '', terminal: 'KASIR K3' }, 'K3'],
  [{ posNumber: 3, invoiceNumber: 'TRX-K2-20261226-001' }, 'K2'],
  [{ id: 'inv-k4' }, 'K4'],
  [{ id: 'A-B-K4' }, 'K1'],
  [null, 'K1'],
])('%j is of till %s', (record, slot) => {
  expect(extractTerminalSlot(record)).toBe(slot)
})

// Of the 5,550 refunded, 550 is tax. The remaining 5,000 less the cost of 3,500 gives the 1,500 of
// profit that is lost.
test('the tax in a refund is no loss', () => {
  const items = [{ productId: kopi.id, price: 5000, qty: 1, tax: 550 }]
  const returned = normalizeReturnRecord({ totalRefund: 5550, items })
  expect(calculateFinancialMetrics([], [returned], [kopi], [], [], []).totalProfitNet).toBe(-1500)
})

// The restocked return loses only its margin of 1,500, the other one the full 5,000. Missing stock
// costs 2 × 2,400 and waste 3,500. The 500,000 paid by the OWNER is reported apart and doesn't
// lower the profit.
test('the net profit loses returns, missing stock, waste and what left the drawer', () => {
  const line = { productId: kopi.id, price: 5000, qty: 1 }
  const metrics = calculateFinancialMetrics(
    [saleOf(kopi, 10), saleOf(mie, 10, { pointDiscount: 5000, payableAmount: 30_000 })],
    [true, false].map((restocked) => normalizeReturnRecord({ totalRefund: 5000, items: [line], restocked })),
    [kopi, { ...mie, stock: 5 }],
    [normalizeStockMutationRecord({ type: 'SO_MINUS', productId: mie.id, qty: 2 })],
    [normalizeWasteRecord({ productId: kopi.id, qty: 1 })],
    [normalizeExpenseRecord({ amount: 1000 }), normalizeExpenseRecord({ amount: 500_000, source: 'OWNER' })],
  )
  // The profit comes to 5,200, which is 7.4% of 70,000 and rounds to 7. The basket is 70,000 over
  // two sales.
  expect(metrics).toMatchObject({
    totalOmzetGross: 85_000,
    totalOmzetNet: 70_000,
    totalProfitNet: 15_000 + (11_000 - 5000) - (1500 + 5000) - 4800 - 3500 - 1000,
    marginPct: 7,
    basketSize: 35_000,
    totalItems: 20,
    lowStockCount: 1,
    soNetPcs: -2,
    ownerExpenses: 500_000,
  })
})

// '24:10' and the empty time fall back to createdAt. 18:30 UTC is hour 1 only at UTC+7, so these
// two cases need the tests to run in such a time zone.
test.each([
  ['7.05 PM', 19],
  ['12:30 AM', 0],
  ['23.59.59', 23],
  ['24:10', 1],
  ['', 1],
])('a sale at "%s" falls in hour %d', (time, hour) => {
  expect(extractTransactionHour({ time, createdAt: '2026-12-25T18:30:00Z' })).toBe(hour)
})

// Hour 19 takes 10,000 in one sale and hour 8 takes it in two of 5,000. The later hour comes first
// in the input, so input order can't decide the tie.
test('of two hours that took alike, the earlier is the busy one', () => {
  const sales = ['19.10', '08.00', '08.59'].map((time, index) => saleOf(kopi, index === 0 ? 2 : 1, { time }))
  expect(busiestHour(aggregateHourlyRevenue(sales))).toEqual({ hour: 8, label: '08:00', omzet: 10_000, trxCount: 2 })
})

test('a down payment is cash, a card a transfer, and the shares come to 100', () => {
  const mix = splitPayments(
    [
      saleOf(kopi, 3, { paymentMethod: 'KASBON', cashTendered: 10_000 }),
      saleOf(kopi, 2, { paymentMethod: 'QRIS' }),
      saleOf(kopi, 2, { paymentMethod: 'DEBIT' }),
      saleOf(kopi, 9, { paymentMethod: 'POIN' }),
    ],
    [],
  )
  // Of 35,000 in all, three parts of 10,000 are 28.6% each and 5,000 is 14.3%. Plain rounding
  // would give 29 + 29 + 29 + 14 = 101, so kasbon gets 13. The 45,000 paid in points stays outside
  // the shares.
  expect(mix).toMatchObject({
    amounts: { cash: 10_000, qris: 10_000, transfer: 10_000, kasbon: 5000 },
    shares: { cash: 29, qris: 29, transfer: 29, kasbon: 13 },
    kasbonNotes: 15_000,
    points: 45_000,
  })
})

// January to March is 90 days, but the chart keeps the last 62, from 29 January. A range whose
// start is after its end falls back to 30 days.
test.each([
  ['today', '', '', 30, 'Tren 30 hari'],
  ['7days', '', '', 7, 'Tren 7 hari'],
  ['custom', '2026-01-01', '2026-03-31', 62, '29 Jan – 31 Mar'],
  ['custom', '2026-03-31', '2026-01-01', 30, 'Tren 30 hari'],
] as const)('the trend of %s %s %s has %d bars', (dateFilter, customStart, customEnd, days, title) => {
  const chosen = { dateFilter, customStart, customEnd, terminalFilter: 'all' }
  // Half past midnight in local time; east of Greenwich the UTC date may still be 30 March, so the
  // last bar must come from the local day.
  const trend = buildHeroTrend([saleOf(kopi, 1, { date: '2026-03-31' })], chosen, new Date('2026-03-31T00:30'))
  expect([trend.bars.length, trend.title]).toEqual([days, title])
  expect(trend.bars.at(-1)).toMatchObject({ labelFull: 'Sel, 31 Mar', omzet: 5000, trxCount: 1 })
})

describe('stock', () => {
  // Six pieces over the two days that had sales make three a day; the calendar days between them
  // don't count.
  const sixOnTwoDays = [saleOf(kopi, 2, { date: '2026-12-01' }), saleOf(kopi, 4, { date: '2026-12-20' })]

  // The cases sit on both sides of the limits: 9 / 3 = 3.0 days is still critical and 10 is not,
  // 63 / 3 = 21.0 is still optimal and 64 is too much. Negative stock reads as zero days.
  test.each([
    [-2, 'Habis (0 Hari)', 'Stok Habis'],
    [9, 'Kritis (3.0 Hr)', 'Kritis'],
    [10, 'Menipis (3.3 Hr)', 'Menipis'],
    [63, 'Optimal (21.0 Hr)', 'Optimal'],
    [64, 'Overstock (21.3 Hr)', 'Overstock'],
  ])('%d pieces at three a day: %s', (stock, label, status) => {
    expect(calculateProductDSI([{ ...kopi, stock }], sixOnTwoDays)[0]?.statusLabel).toBe(label)
    expect(describeStoreCover([{ ...kopi, stock }], sixOnTwoDays).status).toBe(status)
  })

  test('counts what another till has sold of a product that it knows by an id of its own', () => {
    const elsewhere = saleOf({ ...kopi, id: 'PRD-K2' }, 3, { date: '2026-12-01' })
    expect(calculateProductDSI([kopi], [...sixOnTwoDays, elsewhere])[0]?.totalSold).toBe(9)
  })

  // Only the 12 pieces of kopi have value: 12 × 3,500 = 42,000 and 12 × 5,000 = 60,000, a margin
  // of 30%. The inactive product still counts in totalSku.
  test('is worth nothing below zero or when inactive', () => {
    expect(calculateInventoryValuation([kopi, { ...mie, stock: -4 }, { ...mie, isActive: false }])).toEqual({
      totalModalHpp: 42_000,
      totalPotensiOmzet: 60_000,
      totalPhysicalQty: 12,
      totalSku: 3,
      activeSkuWithStock: 1,
      proyeksiLabaKotor: 18_000,
      potensiMarginPct: 30,
    })
  })
})

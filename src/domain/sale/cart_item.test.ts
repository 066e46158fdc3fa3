/*
 * Pins down which tier and price a cart line takes as its quantity, a choice by hand or a
 * promotion changes. The cases build lines from one product with small changes, then read tier and
 * money together, because the two can differ: a line may be named C and still cost price B. The
 * promotion cases run on a fake clock, since a price is worked out when it is read.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { CartItemModel } from './cart_item.js'

const rice = { productId: 'P1', name: 'Beras', priceA: 5000, priceB: 4800, priceC: 4500, autoSwitchTier: true }

describe('tiers', () => {
  test('follow the quantity', () => {
    const line = new CartItemModel({ ...rice, qty: 9 })
    expect([line.tier, line.subtotal]).toEqual(['A', 45_000])
    // The array is filled from left to right, so the tier is read after updateQty has changed it.
    // Ten pieces reach B: 10 x 4800 = 48,000.
    expect([line.updateQty(10), line.tier]).toEqual([48_000, 'B'])
    expect([line.updateQty(50), line.tier]).toEqual([225_000, 'C'])
    expect([line.updateQty(3), line.tier]).toEqual([15_000, 'A'])
  })

  // The name of the tier follows the quantity, the price follows what was priced. With priceC 0,
  // fifty pieces are called C but cost price B: 50 x 4800 = 240,000.
  test.each([
    ['C was never priced', { priceC: 0 }, 50, 240_000],
    ['neither was B', { priceB: undefined, priceC: undefined }, 50, 250_000],
    ['every quantity reaches an unpriced C', { priceC: 5000, minQtyC: 1 }, 9, 45_000],
  ])('the highest tier with a price of its own counts when %s', (_, prices, qty, subtotal) => {
    const line = new CartItemModel({ ...rice, ...prices, qty })
    expect([line.tier, line.subtotal]).toEqual(['C', subtotal])
    // A rebuilt line works its price out again, so the round trip must lead to the same choice.
    expect(CartItemModel.fromJSON(line.toJSON()).subtotal).toBe(subtotal)
  })

  test('a tier chosen by hand stays until it is handed back', () => {
    const line = new CartItemModel({ ...rice, qty: 10 })
    expect(line.setTier('C')).toBe(4500)
    expect([line.updateQty(3), line.tier]).toEqual([13_500, 'C'])
    // "D" is no tier, so the call changes nothing and returns the price of C, which is still
    // chosen.
    expect(line.setTier('D')).toBe(4500)
    // Handing back keeps B for the moment; the next updateQty lets the quantity choose again.
    expect(line.setTier('B', false)).toBe(4800)
    expect([line.updateQty(3), line.tier]).toEqual([15_000, 'A'])
  })

  test('stay as given without automatic tiers', () => {
    expect(new CartItemModel({ ...rice, autoSwitchTier: false, qty: 100 }).appliedPrice).toBe(5000)
    expect(new CartItemModel({ ...rice, autoSwitchTier: false, tier: 'B' }).appliedPrice).toBe(4800)
  })
})

// Zero and unreadable text fall back to 1, a negative number is raised to 1, and a fraction loses
// its decimals.
test.each([
  [undefined, 1],
  [0, 1],
  [-4, 1],
  ['banyak', 1],
  [3.7, 3],
  ['12', 12],
])('a quantity of %o counts as %i', (qty, expected) => {
  expect(new CartItemModel({ qty }).qty).toBe(expected)
})

test('a line without ids gets one of its own', () => {
  const line = new CartItemModel()
  expect(line.id).toMatch(/^item-[0-9a-z]{9}$/)
  expect(line).toMatchObject({ productId: '', name: 'Produk Tanpa Nama', unit: 'pcs', minQtyB: 10, minQtyC: 50 })
})

describe('a promotion', () => {
  const promoted = { ...rice, priceA: 10_000, priceB: 9500, promoDiscountValue: 10, promoEndDate: '2026-07-05' }

  beforeEach(() => {
    vi.useFakeTimers()
    // Two moments on either side of midnight in UTC+7 are used here; in UTC both fall on 5 July,
    // at 13:00 and 17:05.
    vi.setSystemTime('2026-07-05T20:00:00+07:00')
  })

  afterEach(() => {
    vi.useRealTimers()
  })

  test('lowers price A alone', () => {
    const line = new CartItemModel({ ...promoted, qty: 3 })
    expect([line.appliedPrice, line.promoSavings]).toEqual([9000, 3000])
    line.setTier('B')
    expect([line.appliedPrice, line.promoSavings]).toEqual([9500, 0])
  })

  test('counts for any quantity of a product without other prices', () => {
    // B and C without a price take over 10,000 from A, so the promoted 9000 stays the best price:
    // 50 x 9000 = 450,000.
    const line = new CartItemModel({ ...promoted, priceB: 0, priceC: 0, qty: 50 })
    expect([line.subtotal, line.promoSavings]).toEqual([450_000, 50_000])
  })

  test.each([
    ['percent', 20],
    ['fixed', 3000],
  ])('(%s) keeps its price where more pieces earn a dearer one', (promoDiscountType, promoDiscountValue) => {
    // Both kinds of discount bring A down to 12,000. That beats B at 14,000 but not C at 11,500,
    // so the promotion holds at ten pieces and gives way at fifty.
    const coffee = { ...rice, priceA: 15_000, priceB: 14_000, priceC: 11_500, promoDiscountType, promoDiscountValue }
    const line = new CartItemModel({ ...coffee, qty: 9 })
    expect([line.subtotal, line.updateQty(10), line.promoSavings, line.tier]).toEqual([108_000, 120_000, 30_000, 'A'])
    expect([line.updateQty(50), line.promoSavings, line.tier]).toEqual([575_000, 0, 'C'])
    expect(line.setTier('B')).toBe(14_000)
  })

  test('ends at midnight, also for a line already in the cart', () => {
    const lines = [1, 10].map((qty) => new CartItemModel({ ...promoted, qty }))
    expect(lines.map(({ appliedPrice }) => appliedPrice)).toEqual([9000, 9000])
    vi.setSystemTime('2026-07-06T00:05:00+07:00')
    // The same objects are read again without a rebuild. One piece returns to 10,000, while ten
    // now earn price B.
    expect(lines.map(({ appliedPrice }) => appliedPrice)).toEqual([10_000, 9500])
  })

  test('survives storage', () => {
    const stored = JSON.parse(JSON.stringify(new CartItemModel({ ...promoted, qty: 3 })))
    // No discount type was given, and JSON.stringify drops undefined fields, so the stored line
    // has no such key.
    expect(stored).toEqual({
      id: 'P1',
      productId: 'P1',
      barcode: '',
      name: 'Beras',
      unit: 'pcs',
      priceA: 10_000,
      priceB: 9500,
      priceC: 4500,
      minQtyB: 10,
      minQtyC: 50,
      tier: 'A',
      manualTier: false,
      autoSwitchTier: true,
      qty: 3,
      appliedPrice: 9000,
      price: 9000,
      subtotal: 27_000,
      promoDiscountValue: 10,
      promoEndDate: '2026-07-05',
    })
    expect(CartItemModel.fromJSON(stored).toJSON()).toEqual(stored)
  })
})

/*
 * Covers the two ways to read a product. The normalizer repairs a stored row and adds only the
 * fields every record needs, while the model fills in the defaults of a new product and offers
 * calculations on it. Tests of key order compare lists of entries, since comparing the objects
 * themselves would ignore the order.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import { ProductModel } from './product_model.js'
import { normalizeProductRecord } from './product_record.js'

// Some tests replace `crypto` or the clock; without this, the later ones would inherit the change.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

describe('normalizeProductRecord', () => {
  test('keeps every field of a stored product, in its order', () => {
    const stored = {
      id: 'P1',
      storeId: 'STR-AB12',
      barcode: '8991002101104',
      name: 'Kopi A',
      description: 'Kopi bubuk',
      synced: true,
      image: null,
      category: 'Minuman',
      costPrice: 4000,
      price: 5000,
      priceA: 5000,
      priceB: 4800,
      priceC: 0,
      minQtyB: 10,
      minQtyC: 0,
      stock: -2,
      minStock: 3,
      unit: 'sachet',
      secondaryUnit: 'renteng',
      conversionRatio: 10,
      isActive: false,
      wholesalePrice: 4800,
      wholesaleMinQty: 10,
      autoSwitchTier: false,
      hasWholesale: true,
      wholesaleBarcode: '899100',
      promoDiscountType: 'percent',
      promoDiscountValue: 10,
      promoEndDate: null,
      hasMultiUnit: true,
      lusinPrice: 57000,
      dusPrice: 0,
      dusQty: 40,
      barcodeDus: '1',
      barcodeLusin: '2',
      weight: '20 g',
      sku: 'KOP-1',
      emoji: '☕',
      badge: 'Baru',
      isMasterCatalog: false,
      source: 'master_fmcg',
      updatedAt: '2026-07-05T01:15:30.000Z',
      cloudSynced: true,
    }
    // The store id in the record wins over the one passed along.
    expect(Object.entries(normalizeProductRecord(stored, 'STR-OTHER'))).toEqual(Object.entries(stored))
  })

  // A blank name is replaced by the trimmed id, the minimum stock 3.7 is cut to 3 and a conversion
  // ratio of 0 becomes 1. The empty `updatedAt` shows that no current time is made up here.
  test('fills and repairs what is missing or wrong, and adds nothing else', () => {
    expect(
      normalizeProductRecord({ id: ' P1 ', name: ' ', price: '5000', minStock: 3.7, conversionRatio: 0 }, 'str-ab12'),
    ).toEqual({
      id: 'P1',
      storeId: 'STR-AB12',
      barcode: '',
      name: 'P1',
      category: 'Umum',
      costPrice: 0,
      price: 5000,
      priceA: 5000,
      priceB: 0,
      priceC: 0,
      minQtyB: 0,
      minQtyC: 0,
      stock: 0,
      minStock: 3,
      unit: 'pcs',
      conversionRatio: 1,
      isActive: true,
      autoSwitchTier: false,
      hasWholesale: false,
      wholesaleBarcode: '',
      updatedAt: '',
    })
  })

  // A field of the row beats the same value in the description, one by one: `price_b` 4700 still
  // gets its minimum of 10 from there. A 0 counts as given too, so it turns wholesale off instead
  // of letting 4800 through.
  test.each([
    [{}, { priceB: 4800, minQtyB: 10, hasWholesale: true, autoSwitchTier: true, wholesalePrice: 4800 }],
    [{ price_b: 4700 }, { priceB: 4700, minQtyB: 10, wholesalePrice: 4700 }],
    [{ price_b: 0 }, { priceB: 0, hasWholesale: false, autoSwitchTier: false }],
  ])('reads the tiers behind the description, after the fields %o', (fields, expected) => {
    const description = 'Kopi bubuk __TIER_META__:{"priceB":4800,"minQtyB":10}'
    expect(normalizeProductRecord({ ...fields, description })).toMatchObject({ description: 'Kopi bubuk', ...expected })
  })

  // The text behind the marker is cut-off JSON; it must neither throw nor show up in the
  // description.
  test('cuts the description even where the tiers are unreadable', () => {
    expect(normalizeProductRecord({ description: 'Kopi __TIER_META__:{"priceB":' })).toMatchObject({
      description: 'Kopi',
      priceB: 0,
    })
  })

  // A value of 0 means no promotion, so type and end date go as well. An unknown type is read as a
  // percentage, and a date with slashes becomes null.
  test.each([
    [{ promoDiscountValue: 0, promoDiscountType: 'fixed', promoEndDate: '2026-07-05' }, undefined, undefined],
    [{ promoDiscountValue: 10, promoDiscountType: 'FIXED ', promoEndDate: '2026-07-05' }, 'fixed', '2026-07-05'],
    [{ promo_discount_value: '10', promo_discount_type: 'x', promo_end_date: '2026/07/05' }, 'percent', null],
  ])('the fields of a promotion come and go together: %o', (fields, type, endDate) => {
    const record = normalizeProductRecord(fields)
    expect([record.promoDiscountType, record.promoEndDate]).toEqual([type, endDate])
    // Tells a missing key from one that holds undefined, which the comparison above can't do.
    expect('promoEndDate' in record).toBe(type !== undefined)
  })
})

describe('ProductModel', () => {
  // Here B and C start at price A with minimums of 10 and 50, where the normalizer leaves all four
  // at 0.
  test('fills in everything, with its keys in their fixed order', () => {
    // `updatedAt` takes the current time, so the clock has to stand still.
    vi.useFakeTimers({ now: new Date('2026-07-05T01:15:30.000Z') })
    expect(Object.entries(new ProductModel({ id: 'P1', storeId: 'STR-AB12', price: 5000 }).toJSON())).toEqual(
      Object.entries({
        id: 'P1',
        storeId: 'STR-AB12',
        barcode: '',
        name: 'Produk Baru',
        category: 'Umum',
        costPrice: 0,
        price: 5000,
        priceA: 5000,
        priceB: 5000,
        priceC: 5000,
        minQtyB: 10,
        minQtyC: 50,
        stock: 0,
        minStock: 5,
        unit: 'pcs',
        secondaryUnit: 'dus',
        conversionRatio: 10,
        isActive: true,
        autoSwitchTier: false,
        hasWholesale: true,
        wholesaleBarcode: '',
        updatedAt: '2026-07-05T01:15:30.000Z',
      }),
    )
  })

  test('every new product gets its own id, also where the page has no randomUUID', () => {
    expect(new ProductModel().id).toMatch(/^[0-9a-f-]{36}$/)
    // Without `randomUUID` the ids are a prefix and digits. Fifty in a row can fall within one
    // millisecond, so the time alone wouldn't keep them apart.
    vi.stubGlobal('crypto', {})
    const ids = Array.from({ length: 50 }, () => new ProductModel().id)
    expect(new Set(ids).size).toBe(50)
    expect(ids[0]).toMatch(/^PROD-\d+$/)
  })

  const TIERS = { autoSwitchTier: true, priceA: 5000, priceB: 4800 }
  // The minimums are the defaults, 10 and 50. Where C has no price of its own, 50 pieces stay at
  // B's 4800, and with the automatic switch off every quantity costs price A.
  test.each([
    [{ ...TIERS, priceC: 4500 }, [5000, 5000, 5000, 4800, 4800, 4500]],
    [{ ...TIERS, priceC: 0 }, [5000, 5000, 5000, 4800, 4800, 4800]],
    [TIERS, [5000, 5000, 5000, 4800, 4800, 4800]],
    [{ ...TIERS, autoSwitchTier: false }, [5000, 5000, 5000, 5000, 5000, 5000]],
  ])('%o sells 0, 1, 9, 10, 49 and 50 pieces at %o', (fields, prices) => {
    const product = new ProductModel(fields)
    expect([0, 1, 9, 10, 49, 50].map((quantity) => product.calculateTierPrice(quantity))).toEqual(prices)
  })

  // The weighted sum of the first twelve digits is 89, so the check digit must be 1; the second
  // code ends in 2. Blanks around a code don't matter, but its length and digits do.
  test.each([
    [' 4006381333931 ', true],
    ['4006381333932', false],
    ['400638133393', false],
    ['40063813339310', false],
    ['400638133393A', false],
  ])('%s is an EAN-13 code: %s', (barcode, expected) => {
    expect(new ProductModel({ barcode }).isEan13Barcode()).toBe(expected)
  })

  // 50 is 2 × 24 with 2 left over. A part that is zero is left out of the text unless both are, a
  // fraction is cut off and a negative quantity counts as 0.
  test.each([
    [50, { packs: 2, remainder: 2, formatted: '2 dus 2 pcs' }],
    [48, { packs: 2, remainder: 0, formatted: '2 dus' }],
    [5.9, { packs: 0, remainder: 5, formatted: '5 pcs' }],
    [-3, { packs: 0, remainder: 0, formatted: '0 pcs' }],
  ])('%d pieces in cartons of 24', (quantity, expected) => {
    expect(new ProductModel({ conversionRatio: 24 }).getUnitBreakdown(quantity)).toEqual(expected)
  })

  // The second argument reverses the direction, from base units to packs. With a ratio of 1 there
  // is nothing to convert, so the text names just the base unit.
  test('converts between packs and base units', () => {
    const product = new ProductModel({ conversionRatio: 24 })
    expect([product.convertQuantity(2), product.convertQuantity(48, true)]).toEqual([48, 2])
    expect(product.formatUnitConversion()).toBe('1 dus = 24 pcs')
    expect(new ProductModel({ conversionRatio: 1 }).formatUnitConversion()).toBe('1 pcs')
  })

  // The default minimum is 5, and reaching it already counts as low. An inactive product isn't
  // reported.
  test.each([
    [{ stock: 5 }, true],
    [{ stock: 6 }, false],
    [{ stock: 5, isActive: false }, false],
  ])('%o is low on stock: %s', (fields, expected) => {
    expect(new ProductModel(fields).isLowStock()).toBe(expected)
  })

  test('comes back from its backend row', () => {
    // With the clock stopped, a time that is filled in twice can't differ between the two models.
    vi.useFakeTimers()
    const product = new ProductModel({ id: 'P1', storeId: 'STR-AB12', ...TIERS, stock: 7, isActive: false })
    const row = product.toDatabaseRow()
    expect(row).toMatchObject({ store_id: 'STR-AB12', price: 5000, price_b: 4800, wholesale_barcode: null })
    // The null for the empty wholesale barcode must turn back into an empty text, and `isActive:
    // false` must not give way to its default.
    expect(ProductModel.fromDatabaseRow(row)).toEqual(product)
  })
})

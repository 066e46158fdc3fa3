/*
 * Checks how `upsertProduct` fills in, merges, stores and sends one product, against the shared
 * `pos` of a test shop. Each test starts from one product that is put into `pos.products` by hand.
 * The call changes `pos` before it returns, so the tests read its answer at once. Its write runs
 * on unawaited, and the last test looks for the product in the store.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { product as sample, stored, testShop } from '../../../test/support/shop.js'
import { pos } from '../state/pos.js'
import type { ProductFields } from './product_fields.js'
import { upsertProduct } from './product_upsert.js'

beforeEach(async () => {
  await testShop({ products: [] })
  pos.products = [
    {
      ...sample('1', {
        id: 'PRD-1',
        barcode: '899',
        name: 'Kopi',
        category: 'Minuman',
        unit: 'Pcs',
        costPrice: 1000,
        price: 1500,
        stock: 12,
        minStock: 3,
        image: 'data:image/png;base64,AA',
        wholesaleBarcode: '900',
      }),
    },
  ]
})
afterEach(() => vi.unstubAllGlobals())

// No product has the id `PRD-9`, so the call makes a new id and uses it as the barcode too. A
// stock of 50 becomes 0, a minimum of 0 becomes 5 and a cost of -5 becomes 0.
it('creates a product without stock, whatever the fields say', () => {
  const fields = { id: 'PRD-9', name: 'Teh', priceA: 4000, stock: 50, minStock: 0, costPrice: -5, image: ' ' }
  const product = upsertProduct(fields)
  expect(pos.products[0]).toBe(product)
  expect(product).toMatchObject({
    id: expect.stringMatching(/^PRD-STR-UJI1-K1-002-/),
    barcode: product.id,
    name: 'Teh',
    category: 'Makanan Ringan & Biskuit',
    price: 4000,
    priceA: 4000,
    costPrice: 0,
    stock: 0,
    minStock: 5,
    badge: 'Baru',
    isActive: true,
    synced: false,
  })
  expect(product).not.toHaveProperty('image')
})

describe('an update', () => {
  it('keeps what the fields leave out', () => {
    // The update writes into the listed record itself, so the old values need a copy to be
    // compared with.
    const before = { ...pos.products[0] }
    expect(upsertProduct({ id: 'PRD-1', name: ' ', price: 1600, stock: 0 })).toEqual({
      ...before,
      id: 'PRD-STR-UJI1-1',
      storeId: 'STR-UJI1',
      price: 1600,
      priceA: 1600,
      wholesalePrice: 0,
      wholesaleMinQty: 0,
      description: '',
      updatedAt: expect.any(String),
      synced: false,
    })
    expect(pos.products).toHaveLength(1)
  })

  it.each<[ProductFields, ProductFields]>([
    [{ image: '' }, { name: 'Kopi' }],
    [{ description: 'Bubuk __TIER_META__:{}' }, { description: 'Bubuk' }],
    [
      { isActive: false, source: 'impor' },
      { isActive: false, source: 'impor' },
    ],
    [
      { priceB: 1400, minQtyB: 6, autoSwitchTier: true },
      { hasWholesale: true, wholesalePrice: 1400, wholesaleMinQty: 6 },
    ],
    [
      { priceB: 1400, minQtyB: 6 },
      { hasWholesale: false, wholesalePrice: 0, wholesaleMinQty: 0, priceB: 1400 },
    ],
  ])('takes %o', (fields, result) => {
    const product = upsertProduct({ id: 'PRD-1', ...fields })
    expect(product).toMatchObject(result)
    // Only the first case names an image, and its empty text removes the key; the other four must
    // keep the picture.
    expect('image' in product).toBe(!('image' in fields))
  })
})

it('saves and sends a product', async () => {
  const push = vi.fn()
  vi.stubGlobal('syncProductsStockToCloud', push)
  const product = upsertProduct({ name: 'Teh' })
  expect(push).toHaveBeenCalledExactlyOnceWith([product])
  expect(await stored('products')).toContainEqual(product)
})

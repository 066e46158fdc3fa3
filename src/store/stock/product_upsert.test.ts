/*
 * Checks the creation and the update of products on a `POSStore` that is built anew for each test
 * and handed to each call, so no test sees the products of another. The settings name the store
 * `TOKO1`, which the expected ids carry. The last test takes three rows in one call and counts the
 * saves and pushes, which must stay at one each however many rows there are.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { normalizeProductRecord } from '../../domain/index.js'
import { POSStore } from '../state/pos_state.js'
import { type ProductFields, upsertProduct, upsertProducts } from './product_upsert.js'

let pos: POSStore

beforeEach(() => {
  pos = new POSStore()
  pos.settings = { storeId: 'TOKO1' }
  pos.products = [
    normalizeProductRecord({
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
      synced: true,
    }),
  ]
})
afterEach(() => vi.unstubAllGlobals())

it('creates a product without stock, whatever the fields say', () => {
  const fields = { id: 'PRD-9', name: 'Teh', priceA: 4000, stock: 50, minStock: 0, costPrice: -5, image: ' ' }
  const product = upsertProduct(pos, fields)
  expect(pos.products[0]).toBe(product)
  expect(product).toMatchObject({
    id: expect.stringMatching(/^PRD-TOKO1-K1-002-/),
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
  // `toMatchObject` says nothing of further keys, so the blank image needs a check of its own.
  expect(product).not.toHaveProperty('image')
})

describe('an update', () => {
  it('keeps what the fields leave out', () => {
    const before = { ...pos.products[0] }
    // A blank name leaves `Kopi`, and the stock stays 12 although the fields say 0. The price of
    // 1600 lands in `priceA` too. `toEqual` compares the whole record, so a change to some other
    // field fails here.
    expect(upsertProduct(pos, { id: 'PRD-1', name: ' ', price: 1600, stock: 0 })).toEqual({
      ...before,
      id: 'PRD-TOKO1-1',
      storeId: 'TOKO1',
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

  // `priceB` becomes the wholesale price of 1400 from a quantity of 6 only with `autoSwitchTier`;
  // without it `priceB` is kept and both wholesale fields are 0.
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
    const product = upsertProduct(pos, { id: 'PRD-1', ...fields })
    expect(product).toMatchObject(result)
    expect('image' in product).toBe(!('image' in fields))
  })
})

it('saves and sends an import once', () => {
  const saveProducts = vi.spyOn(pos, 'saveProducts')
  const syncProductsStockToCloud = vi.fn()
  vi.stubGlobal('syncProductsStockToCloud', syncProductsStockToCloud)
  const products = upsertProducts(pos, [{ id: 'PRD-1', price: 1600 }, { name: 'Teh' }, { name: 'Gula' }])
  // New products go in front one after the other, so the last row, `Gula`, leads, while `Kopi` is
  // updated in its place.
  expect(pos.products.map(({ name }) => name)).toEqual(['Gula', 'Teh', 'Kopi'])
  expect(saveProducts).toHaveBeenCalledOnce()
  expect(syncProductsStockToCloud).toHaveBeenCalledExactlyOnceWith(products)
})

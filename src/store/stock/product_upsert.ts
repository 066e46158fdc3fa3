import {
  currentRecords,
  findProduct,
  firstPresent,
  type PlainRecord,
  type ProductRecord,
  splitTierDescription,
  toPlainRecord,
  toPositiveAmount,
  toTrimmedText,
} from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import type { POSStore } from '../state/pos_state.js'
import { effectiveStoreId, generateProductId, moveProductToStore } from '../state/scoped_ids.js'

/** What an editor or an import says of a product. The rest stays as it is, and so does the stock in any case. */
export type ProductFields = Partial<ProductRecord>

/** Updates the product with that id, or creates one under a new id. */
export function upsertProduct(pos: POSStore, fields: ProductFields): ProductRecord {
  const written = writeProduct(pos, fields, effectiveStoreId(pos))
  return saveAndPush(pos, [written])[0] ?? written
}

/** The same for an import, with one save and one push. */
export function upsertProducts(pos: POSStore, rows: readonly ProductFields[]): ProductRecord[] {
  if (rows.length === 0) return []
  const storeId = effectiveStoreId(pos)
  return saveAndPush(
    pos,
    rows.map((fields) => writeProduct(pos, fields, storeId)),
  )
}

/** A product of which nothing is known but its id. */
export function blankProduct(id: string, storeId: string): ProductRecord {
  return {
    id,
    storeId,
    barcode: id,
    name: `Produk ${id}`,
    category: 'Makanan Ringan & Biskuit',
    costPrice: 0,
    stock: 0,
    minStock: 5,
    unit: 'Bks',
    price: 0,
    priceA: 0,
    priceB: 0,
    minQtyB: 0,
    priceC: 0,
    minQtyC: 0,
    autoSwitchTier: false,
    hasWholesale: false,
    wholesaleBarcode: '',
    emoji: '🍘',
    isActive: true,
    updatedAt: new Date().toISOString(),
    synced: false,
  }
}

function writeProduct(pos: POSStore, fields: ProductFields, storeId: string): ProductRecord {
  const input = toPlainRecord(fields)
  const existing = findProduct(pos.products, toTrimmedText(input.id))
  if (!existing) {
    const product = createProduct(input, generateProductId(pos, storeId), storeId)
    pos.products.unshift(product)
    return product
  }
  moveProductToStore(pos, existing, storeId)
  editProduct(existing, input)
  if (fields.isActive !== undefined) existing.isActive = fields.isActive
  if (fields.isMasterCatalog !== undefined) existing.isMasterCatalog = fields.isMasterCatalog
  if (fields.source !== undefined) existing.source = fields.source
  return existing
}

function createProduct(input: PlainRecord, id: string, storeId: string): ProductRecord {
  const product = blankProduct(id, storeId)
  editProduct(product, input)
  product.weight = toTrimmedText(input.weight) || '150g'
  if (input.emoji) product.emoji = toTrimmedText(input.emoji)
  product.badge = toTrimmedText(input.badge) || 'Baru'
  if (!product.hasWholesale) product.wholesaleBarcode = ''
  return product
}

function editProduct(product: ProductRecord, input: PlainRecord): void {
  const textOf = (field: 'barcode' | 'name' | 'category' | 'unit') => toTrimmedText(input[field]) || product[field]
  const price = toPositiveAmount(firstPresent(input, 'priceA', 'price') ?? product.price)
  const priceB = toPositiveAmount(firstPresent(input, 'priceB', 'wholesalePrice') ?? product.priceB)
  const minQtyB = toWholeNumber(firstPresent(input, 'minQtyB', 'wholesaleMinQty') ?? product.minQtyB)
  const autoSwitchTier = Boolean(firstPresent(input, 'autoSwitchTier', 'hasWholesale') ?? product.autoSwitchTier)
  const hasWholesale = Boolean(firstPresent(input, 'hasWholesale') ?? (autoSwitchTier && priceB > 0))
  const description = toTrimmedText(firstPresent(input, 'description') ?? product.description)
  Object.assign(product, {
    barcode: textOf('barcode'),
    name: textOf('name'),
    category: textOf('category'),
    unit: textOf('unit'),
    costPrice: toPositiveAmount(
      firstPresent(input, 'costPrice', 'cost_price', 'cost', 'buyPrice') ?? product.costPrice,
    ),
    price,
    priceA: price,
    priceB,
    minQtyB,
    priceC: toPositiveAmount(firstPresent(input, 'priceC') ?? product.priceC),
    minQtyC: toWholeNumber(firstPresent(input, 'minQtyC') ?? product.minQtyC),
    autoSwitchTier,
    hasWholesale,
    wholesalePrice: hasWholesale ? priceB : 0,
    wholesaleMinQty: hasWholesale ? minQtyB : 0,
    wholesaleBarcode: toTrimmedText(firstPresent(input, 'wholesaleBarcode') ?? product.wholesaleBarcode),
    minStock: toWholeNumber(firstPresent(input, 'minStock') ?? product.minStock, 5),
    description: splitTierDescription(description).description ?? '',
    updatedAt: new Date().toISOString(),
    synced: false,
  } satisfies ProductFields)
  if (!('image' in input)) return
  const image = toTrimmedText(input.image)
  if (image) product.image = image
  else delete product.image
}

/** The leading integer, at least 0; the fallback for 0 as well. */
function toWholeNumber(value: unknown, fallback = 0): number {
  return Math.max(0, Number.parseInt(toTrimmedText(value), 10) || fallback)
}

function saveAndPush(pos: POSStore, written: readonly ProductRecord[]): ProductRecord[] {
  try {
    pos.saveProducts()
  } catch (error) {
    console.error('[Logistics] Gagal simpan produk lokal:', error)
  }
  const products = currentRecords(pos.products, written)
  void pushProducts(products)
  return products
}

async function pushProducts(products: readonly ProductRecord[]): Promise<void> {
  try {
    const push = callGlobal('syncProductsStockToCloud', products)
    callGlobal('triggerBackgroundSync', 800)
    await push
  } catch (error) {
    console.error('[Logistics] Gagal sinkronisasi produk ke cloud:', error)
  }
}

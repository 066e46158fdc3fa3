/*
 * Builds new product records and applies edits to existing ones. Both ways lead through one edit
 * step, which takes each value from the input or else from the record itself; a new product
 * therefore starts as a blank record that supplies the defaults. Fields that only one of the two
 * ways handles are set after that step. Stock is not read from the input.
 */
import {
  DEFAULT_CATEGORY,
  firstPresent,
  type PlainRecord,
  type ProductRecord,
  splitTierDescription,
  toPlainRecord,
  toPositiveAmount,
  toTrimmedText,
} from '../../domain/index.js'

/** What an editor or an import says of a product. The rest stays as it is, and so does the stock in any case. */
export type ProductFields = Partial<ProductRecord>

/** A product of which nothing is known but its id. */
export function blankProduct(id: string, storeId: string): ProductRecord {
  // The id doubles as barcode and as part of the name, so the product can be told apart until real
  // values arrive.
  return {
    id,
    storeId,
    barcode: id,
    name: `Produk ${id}`,
    category: DEFAULT_CATEGORY,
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

export function createProduct(fields: ProductFields, id: string, storeId: string): ProductRecord {
  const input = toPlainRecord(fields)
  const product = blankProduct(id, storeId)
  editProduct(product, input)
  // Weight, emoji and badge are set at creation only; updateProduct leaves them alone.
  product.weight = toTrimmedText(input.weight) || '150g'
  if (input.emoji) product.emoji = toTrimmedText(input.emoji)
  product.badge = toTrimmedText(input.badge) || 'Baru'
  if (!product.hasWholesale) product.wholesaleBarcode = ''
  return product
}

/** Changes the given record in place. */
export function updateProduct(product: ProductRecord, fields: ProductFields, storeId: string): void {
  editProduct(product, toPlainRecord(fields))
  product.storeId = storeId
  // Compared with undefined so that an explicit false gets through and switches the product off.
  if (fields.isActive !== undefined) product.isActive = fields.isActive
  if (fields.isMasterCatalog !== undefined) product.isMasterCatalog = fields.isMasterCatalog
  if (fields.source !== undefined) product.source = fields.source
}

function editProduct(product: ProductRecord, input: PlainRecord): void {
  // Blank text counts as not given, so an edit can't clear these four fields.
  const textOf = (field: 'barcode' | 'name' | 'category' | 'unit') => toTrimmedText(input[field]) || product[field]
  const price = toPositiveAmount(firstPresent(input, 'priceA', 'price') ?? product.price)
  const priceB = toPositiveAmount(firstPresent(input, 'priceB', 'wholesalePrice') ?? product.priceB)
  const minQtyB = toWholeNumber(firstPresent(input, 'minQtyB', 'wholesaleMinQty') ?? product.minQtyB)
  const autoSwitchTier = Boolean(firstPresent(input, 'autoSwitchTier', 'hasWholesale') ?? product.autoSwitchTier)
  // Without an explicit flag this is derived anew, not kept from the record: automatic switching
  // with a priceB of 900 turns wholesale on and makes wholesalePrice 900. When it is off, both
  // wholesale copies become 0 while priceB and minQtyB keep their values.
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
  // A missing key keeps the image, whereas a key with an empty value removes it.
  if (!('image' in input)) return
  const image = toTrimmedText(input.image)
  if (image) product.image = image
  else delete product.image
}

/** The leading integer, at least 0; the fallback for 0 as well. */
function toWholeNumber(value: unknown, fallback = 0): number {
  // Text after the digits is dropped, so "12 pcs" gives 12. A minStock of "0" or "abc" becomes 5,
  // but "-3" becomes 0, as the fallback is chosen before the lower limit applies.
  return Math.max(0, Number.parseInt(toTrimmedText(value), 10) || fallback)
}

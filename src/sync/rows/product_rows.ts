import {
  DEFAULT_CATEGORY,
  normalizeProductRecord,
  type PlainRecord,
  type ProductRecord,
  toFiniteNumber,
  toTrimmedText,
} from '../../domain/index.js'
import { haveSameContent } from '../../store/disk/writing/record_change.js'
import {
  decodeProductTierFromCloud,
  encodeProductTierDescription,
  stripTierMetaFromDescription,
  tierMetadataIn,
  tierMetadataOf,
} from './product_tiers.js'
import { type RowContext, timeOf } from './row_context.js'

const TIER_COLUMNS = ['description', 'price_b', 'price_c', 'tier_prices']

/** Sorts before all articles, so that a pull which is cut has the tallies. */
export const TALLY_PREFIX = '0-TALLY-'

/** The row has no stock: that travels as a difference. */
export function productRow(product: ProductRecord, { storeId, isMirror, now }: RowContext): PlainRecord {
  const common = {
    id: product.id,
    store_id: storeId,
    barcode: product.barcode,
    name: product.name || 'Produk',
    category: product.category || DEFAULT_CATEGORY,
    cost_price: product.costPrice,
    price: product.price,
    min_stock: product.minStock,
    unit: product.unit || 'Bungkus',
    image: null,
    is_active: product.isActive,
    updated_at: product.updatedAt || now,
  }
  if (!isMirror) return { ...common, description: encodeProductTierDescription(product) }
  const tiers = tierMetadataOf(product)
  return {
    ...common,
    description: stripTierMetaFromDescription(product.description),
    price_b: tiers.priceB,
    min_qty_b: tiers.minQtyB,
    price_c: tiers.priceC,
    min_qty_c: tiers.minQtyC,
    auto_switch_tier: tiers.autoSwitchTier,
    has_wholesale: tiers.hasWholesale,
    wholesale_barcode: tiers.wholesaleBarcode || null,
  }
}

export function mapCloudProductToLocal(row: PlainRecord, storeId: string, id: string): ProductRecord {
  const price = toFiniteNumber(row.price)
  return normalizeProductRecord({
    ...decodeProductTierFromCloud(row),
    ...{ id, storeId, price },
    priceA: price,
    barcode: row.barcode || id,
    name: row.name || 'Produk',
    category: row.category || DEFAULT_CATEGORY,
    costPrice: toFiniteNumber(row.cost_price),
    stock: wholeStock(row),
    minStock: toFiniteNumber(row.min_stock) || 5,
    unit: row.unit || 'Bks',
    emoji: '🍘',
    ...(row.image ? { image: row.image } : {}),
    isActive: true,
    updatedAt: row.updated_at || new Date().toISOString(),
    synced: true,
    ...(/(^|-)FMCG-/i.test(id) && { isMasterCatalog: true, source: 'master_fmcg' }),
  })
}

/** A copy of the product with what the row says of it. What the row leaves empty stays as it is. */
export function withCloudMetadata(product: ProductRecord, row: PlainRecord): ProductRecord {
  const copy = { ...product }
  for (const field of ['name', 'barcode', 'category', 'unit'] as const)
    copy[field] = toTrimmedText(row[field]) || copy[field]
  const [cost, price] = [toFiniteNumber(row.cost_price), toFiniteNumber(row.price)]
  if (cost > 0) copy.costPrice = cost
  if (price > 0) Object.assign(copy, { price, priceA: price })
  if (TIER_COLUMNS.some((column) => column in row)) {
    const { priceA, wholesaleBarcode, ...tiers } = decodeProductTierFromCloud(row)
    // A pack's code that is named and empty was taken away.
    const isGone = copy.wholesaleBarcode !== '' && 'wholesaleBarcode' in tierMetadataIn(row)
    Object.assign(copy, tiers, (wholesaleBarcode || isGone) && { wholesaleBarcode })
  }
  if ('is_active' in row) copy.isActive = row.is_active !== false
  if (isRowNewer(row, product)) copy.updatedAt = String(row.updated_at)
  return copy
}

/** Changes the product in place when the row is newer, and answers whether it did. An unsent edit always wins. */
export function applyCloudProductMetadataToLocal(
  product: ProductRecord | null | undefined,
  row: PlainRecord | null | undefined,
  forceTierRepair = false,
): boolean {
  if (!product || !row || product.synced === false) return false
  const tiers = decodeProductTierFromCloud(row)
  const lacksTiers = (!product.priceB && tiers.priceB > 0) || (!product.priceC && tiers.priceC > 0)
  const isWithdrawn = row.is_active === false && product.isActive
  if (!isRowNewer(row, product) && !(forceTierRepair && lacksTiers) && !isWithdrawn) return false
  const taken = withCloudMetadata(product, row)
  const hasChanged = !haveSameContent(product, taken)
  Object.assign(product, taken, { synced: true })
  return hasChanged
}

export function isRowNewer(row: PlainRecord, product: ProductRecord): boolean {
  return timeOf(row.updated_at) > timeOf(product.updatedAt)
}

/** The stock of a product or a row as the backend counts it. */
export function wholeStock({ stock }: { stock?: unknown }): number {
  return Math.round(toFiniteNumber(stock)) || 0
}

/** A till counts its parcels in such a row (`stock/parcels.ts`). It is no article, has no name, and is never on sale. */
export function isTally({ id }: PlainRecord): boolean {
  return toTrimmedText(id).startsWith(TALLY_PREFIX)
}

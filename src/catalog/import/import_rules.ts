import { DEFAULT_CATEGORY, type ProductRecord, toTrimmedText } from '../../domain/index.js'
import type { ProductFields } from '../../store/stock/product_fields.js'
import { CATALOG_MARKS } from '../master/master_catalog.js'

/** A line of a file or an entry of a catalog. Only the first has tiers, only the second an id and the catalog's marks. */
export type ImportRow = ProductFields & { cost?: number }

export interface ImportResult {
  /** Created or revived. */
  addedCount: number
  importedCount: number
  updatedCount: number
  skippedCount: number
}

export interface ImportTarget {
  /** What the rows are matched against. */
  products: readonly ProductRecord[]
  upsert(fields: ProductFields): ProductRecord
}

export const NOTHING_IMPORTED: ImportResult = { addedCount: 0, importedCount: 0, updatedCount: 0, skippedCount: 0 }

/** Hands each row to `upsert`, as a new, a revived or an updated product. No stock changes. */
export function mergeRows(rows: readonly ImportRow[], mode: string, { products, upsert }: ImportTarget): ImportResult {
  const active = idsByBarcode(products.filter(({ isActive }) => isActive))
  const deleted = idsByBarcode(products.filter(({ isActive }) => !isActive).reverse())
  const ids = new Set(products.map(({ id }) => id))
  const result = { ...NOTHING_IMPORTED }
  for (const row of rows.filter(({ name }) => name)) {
    const barcode = toTrimmedText(row.barcode)
    const match = active.get(barcode)
    if (match && mode === 'skip') result.skippedCount++
    else if (match) {
      upsert({ ...updateFrom(row), id: match })
      result.updatedCount++
    } else {
      const id = deleted.get(barcode) ?? (row.id && ids.has(row.id) ? row.id : '')
      const product = upsert({ ...productFrom(row), id, barcode })
      if (row.isMasterCatalog) Object.assign(product, CATALOG_MARKS, row.source && { source: row.source })
      if (barcode) active.set(barcode, product.id)
      result.addedCount++
    }
  }
  return { ...result, importedCount: result.addedCount }
}

export function importReport({ addedCount, updatedCount, skippedCount }: ImportResult, source: string): string {
  const parts = [
    `${addedCount} SKU baru (Stok 0)`,
    updatedCount > 0 && `${updatedCount} SKU diperbarui (stok fisik toko tetap aman)`,
    skippedCount > 0 && `${skippedCount} duplikat dilewati`,
  ]
  return `✅ Berhasil Impor Master dari ${source}: ${parts.filter(Boolean).join(', ')}`
}

/** Of products that share a barcode, the last. */
function idsByBarcode(products: readonly ProductRecord[]): Map<string, string> {
  return new Map(products.filter(({ barcode }) => barcode.trim()).map(({ barcode, id }) => [barcode.trim(), id]))
}

/** What the row has no usable value for is left out, and so stays as the product has it. */
function updateFrom(row: ImportRow): ProductFields {
  const { name = '', category = '', unit = '', price = 0, costPrice = row.cost ?? 0 } = row
  const fields: ProductFields = { name, category, unit }
  if (costPrice > 0) fields.costPrice = costPrice
  if (price > 0) fields.priceA = price
  for (const field of ['priceB', 'minQtyB', 'priceC', 'minQtyC'] as const) {
    const value = row[field]
    if (value !== undefined && value >= 0) fields[field] = value
  }
  if (hasTierB(row)) fields.autoSwitchTier = true
  return fields
}

function productFrom(row: ImportRow): ProductFields {
  const { name = '', price = 0, costPrice = row.cost ?? 0, priceB = 0, minQtyB = 0, priceC = 0, minQtyC = 0 } = row
  return {
    name,
    category: row.category || DEFAULT_CATEGORY,
    unit: row.unit || 'Bks',
    costPrice,
    priceA: price,
    priceB,
    minQtyB,
    priceC,
    minQtyC,
    autoSwitchTier: hasTierB(row),
    minStock: row.minStock || 5,
    isActive: true,
  }
}

function hasTierB({ priceB = 0, minQtyB = 0 }: ImportRow): boolean {
  return priceB > 0 && minQtyB > 0
}

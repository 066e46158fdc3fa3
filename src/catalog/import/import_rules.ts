import { codesOf, DEFAULT_CATEGORY, type ProductRecord, toTrimmedText } from '../../domain/index.js'
import type { ProductFields } from '../../store/stock/product_fields.js'
import { CATALOG_MARKS } from '../master/master_catalog.js'
import { codeOf, ownCode } from './goods_codes.js'

/** A line of a file or an entry of a catalog. Only the first has tiers, only the second an id and the catalog's marks. */
export type ImportRow = ProductFields & { cost?: number }

export interface ImportResult {
  /** Created or revived. */
  addedCount: number
  importedCount: number
  updatedCount: number
  skippedCount: number
}

export interface ImportTarget<Product extends { id: string }> {
  /** What the rows are matched against. */
  products: readonly ProductRecord[]
  upsert(fields: ProductFields): Product
}

export const NOTHING_IMPORTED: ImportResult = { addedCount: 0, importedCount: 0, updatedCount: 0, skippedCount: 0 }

/** Hands each row to `upsert`, as a new, a revived or an updated product. No stock changes. */
export class RowMerge<Product extends { id: string }> {
  readonly result = { ...NOTHING_IMPORTED }
  readonly #mode: string
  readonly #upsert: (fields: ProductFields) => Product
  readonly #active: Map<string, string>
  /** A pack's or carton's code goes on meaning that, also to a catalog that knows it as a piece. */
  readonly #onSale: ReadonlySet<string>
  readonly #deleted: ReadonlyMap<string, string>
  readonly #known: ReadonlyMap<string, ProductRecord>

  constructor(mode: string, { products, upsert }: ImportTarget<Product>) {
    const active = products.filter(({ isActive }) => isActive)
    this.#mode = mode
    this.#upsert = upsert
    this.#active = idsByCode(active)
    this.#onSale = new Set(active.flatMap(codesOf))
    this.#deleted = idsByCode(products.filter(({ isActive }) => !isActive).reverse())
    this.#known = new Map(products.map((product) => [product.id, product]))
  }

  add(rows: readonly ImportRow[]): void {
    for (const row of rows) if (row.name) this.#addRow(row)
  }

  #holderOf(code: string): ProductRecord | undefined {
    return this.#known.get(this.#active.get(code) ?? this.#deleted.get(code) ?? '')
  }

  #addRow(row: ImportRow): void {
    const barcode = ownCode(row.barcode, row.name, this.#holderOf(toTrimmedText(row.barcode)))
    const match = this.#active.get(barcode)
    if (match ? this.#mode === 'skip' : this.#onSale.has(barcode)) this.result.skippedCount++
    else if (match) {
      const news = updateFrom(row, this.#known.get(match))
      if (Object.keys(news).length > 0) this.#upsert({ ...news, id: match })
      this.result.updatedCount++
    } else {
      const id = this.#deleted.get(barcode) ?? (row.id && this.#known.has(row.id) ? row.id : '')
      const product = this.#upsert({ ...productFrom(row, this.#known.get(id)), id, barcode })
      if (row.isMasterCatalog) Object.assign(product, CATALOG_MARKS, row.source && { source: row.source })
      if (barcode) this.#active.set(barcode, product.id)
      this.result.addedCount++
      this.result.importedCount++
    }
  }
}

/** What "Timpa Total" leaves in the shop: the products whose rows the user has left out of the import. */
export function keptProducts(
  products: readonly ProductRecord[],
  leftOut: readonly ImportRow[],
  rows: readonly ImportRow[],
): ProductRecord[] {
  const codes = new Set(leftOut.map(({ barcode }) => barcode))
  for (const { barcode } of rows) codes.delete(barcode)
  return products.filter((product) => product.isActive && codes.has(codeOf(product)))
}

/** What the rows would do, for the preview. */
export function importForecast(rows: readonly ImportRow[], mode: string, products: readonly ProductRecord[]): string {
  const active = new Set(products.filter(({ isActive }) => isActive).map(({ id }) => id))
  let losses = 0
  const merge = new RowMerge(mode, {
    products,
    upsert({ id = '', priceB, priceC }) {
      if (active.has(id) && (priceB === 0 || priceC === 0)) losses++
      return { id: id || 'new' }
    },
  })
  merge.add(rows)
  const warning = `. ${losses} SKU kehilangan harga grosir, karena file ini menulisnya 0.`
  return countsOf(merge.result) + (losses > 0 ? warning : '')
}

export function importReport(result: ImportResult, source: string): string {
  return `✅ Berhasil Impor Master dari ${source}: ${countsOf(result)}`
}

function countsOf({ addedCount, updatedCount, skippedCount }: ImportResult): string {
  const parts = [
    `${addedCount} SKU baru (Stok 0)`,
    updatedCount > 0 && `${updatedCount} SKU diperbarui (stok fisik toko tetap aman)`,
    skippedCount > 0 && `${skippedCount} duplikat dilewati`,
  ]
  return parts.filter(Boolean).join(', ')
}

/** Of products that share a code, the last. */
function idsByCode(products: readonly ProductRecord[]): Map<string, string> {
  return new Map(products.map((product) => [codeOf(product), product.id]))
}

/** What the row says otherwise than the product. Without a usable value it says nothing. */
function updateFrom(row: ImportRow, product?: ProductRecord): ProductFields {
  const { price = 0, costPrice = row.cost ?? 0 } = row
  const fields: ProductFields = {}
  // The unit stays: the shop has counted its stock and set its price by it.
  for (const field of ['name', 'category'] as const) {
    const text = row[field]
    if (text && text !== product?.[field]) fields[field] = text
  }
  // A file's whole Rupiah say nothing of a product's fraction.
  const isNews = (field: Figure, value: number) => Math.round(product?.[field] ?? Number.NaN) !== value
  if (costPrice > 0 && isNews('costPrice', costPrice)) fields.costPrice = costPrice
  if (price > 0 && isNews('priceA', price)) fields.priceA = price
  for (const [price, minimum] of TIERS) {
    // A price without its quantity leaves that as the shop has set it.
    for (const field of row[price] && !row[minimum] ? [price] : [price, minimum]) {
      const value = row[field]
      if (value !== undefined && value >= 0 && isNews(field, value)) fields[field] = value
    }
  }
  // A tier that the shop has already is chosen as the shop has set it, by hand or by quantity.
  const isNewTier = fields.priceB !== undefined || fields.minQtyB !== undefined
  if (hasTierB(row) && isNewTier) fields.autoSwitchTier = true
  return fields
}

const TIERS = [
  ['priceB', 'minQtyB'],
  ['priceC', 'minQtyC'],
] as const

type Figure = 'costPrice' | 'priceA' | 'priceB' | 'minQtyB' | 'priceC' | 'minQtyC'

/** What comes back keeps its cost where the row has none: no row of the backend could tell the other till of a cost of 0. */
function productFrom(row: ImportRow, former?: ProductRecord): ProductFields {
  const { name = '', price = 0, costPrice = row.cost ?? 0, priceB = 0, minQtyB = 0, priceC = 0, minQtyC = 0 } = row
  return {
    name,
    category: row.category || DEFAULT_CATEGORY,
    unit: row.unit || 'Bks',
    costPrice: costPrice || former?.costPrice || 0,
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

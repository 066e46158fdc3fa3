/*
 * Turns raw catalog entries into import rows and picks those of a named package, either by place
 * in the list or by words in the category.
 */
import { toFiniteNumber, toPlainRecord, toTrimmedText } from '../../domain/index.js'
import { CATALOG_MARKS } from '../master/master_catalog.js'
import type { ImportRow } from './import_rules.js'

interface Package {
  label: string
  /**
   * The position counts in the whole catalog, before any row is left out.
   */
  takes(row: ImportRow, position: number): boolean
}

const ofCategories = (label: string, words: RegExp): Package => ({
  label,
  // The patterns have no "g" flag, so test() keeps no position from one row to the next.
  takes: ({ category = '' }) => words.test(category),
})

/**
 * Packages may overlap: a row of "Minuman" is in both "warung" and "snack_minuman".
 */
const PACKAGES = new Map<string, Package>([
  ['fmcg_top', { label: 'Top 100 Produk Terlaris Minimarket', takes: (_, position) => position < 100 }],
  ['warung', ofCategories('Paket Sembako, Rokok & Warung Kelontong', /sembako|makanan|minuman|rokok/i)],
  ['sembako_mie', ofCategories('Paket Sembako & Mie Instan', /sembako|mie instan/i)],
  ['snack_minuman', ofCategories('Paket Snack & Minuman Segar', /makanan|minuman/i)],
  ['home_personal', ofCategories('Paket Home Care & Toiletries', /kebersihan|perawatan/i)],
  ['kesehatan', ofCategories('Paket Obat Bebas & Farmasi', /kesehatan/i)],
])

/** The rows of a package, from the built-in catalog or the backend's copy. An unknown name takes everything. */
export function packageOf(name: string, catalog: readonly unknown[]): { label: string; rows: ImportRow[] } {
  const [chosen, rows] = [PACKAGES.get(name), catalog.map(toCatalogRow)]
  if (!chosen) return { label: `Katalog Master Lengkap (${rows.length} SKU)`, rows }
  // filter() hands over row and index, which are the two arguments of takes; it is called without
  // its object, so it must not use "this".
  return { label: chosen.label, rows: rows.filter(chosen.takes) }
}

function toCatalogRow(entry: unknown): ImportRow {
  const row = toPlainRecord(entry)
  // Backend names such as cost_price come before costPrice, and a cost_price of 0 counts. A
  // minimum stock of 0 becomes 5, though.
  return {
    id: toTrimmedText(row.id),
    barcode: toTrimmedText(row.barcode),
    name: toTrimmedText(row.name),
    category: toTrimmedText(row.category) || 'Umum',
    costPrice: toFiniteNumber(row.cost_price ?? row.costPrice),
    price: toFiniteNumber(row.price),
    minStock: toFiniteNumber(row.min_stock ?? row.minStock) || 5,
    unit: toTrimmedText(row.unit) || 'Bks',
    ...CATALOG_MARKS,
  }
}

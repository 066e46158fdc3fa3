import { csvEscape, DEFAULT_CATEGORY, type ProductRecord } from '../../domain/index.js'
import type { Column } from './columns.js'

const CATALOGUE_HEADS = [
  'ID',
  'Barcode',
  'Nama Produk',
  'Kategori',
  'Satuan',
  'Harga A (Eceran)',
  'Harga B (Grosir)',
  'Stok',
]

/** The product export's columns. A hidden cost is written as 0, which the import takes for none and so leaves alone. */
export function masterColumns(showsCost: boolean): Column<ProductRecord>[] {
  return [
    ['Barcode', 'text', ({ barcode, id }) => barcode || id],
    ['Nama Produk', 'text', ({ name }) => name],
    ['Kategori', 'text', ({ category }) => category || DEFAULT_CATEGORY],
    ['Satuan', 'text', ({ unit }) => unit || 'Bks'],
    ['Harga Beli HPP', 'plain', ({ costPrice }) => (showsCost ? plainAmount(costPrice) : 0)],
    ['Harga Jual', 'plain', ({ price, priceA }) => plainAmount(price || priceA)],
    ['Harga Grosir B', 'plain', ({ priceB }) => plainAmount(priceB) || ''],
    ['Min Qty B', 'plain', ({ minQtyB }) => minQtyB || ''],
    ['Harga Grosir C', 'plain', ({ priceC }) => plainAmount(priceC) || ''],
    ['Min Qty C', 'plain', ({ minQtyC }) => minQtyC || ''],
  ]
}

/** A third decimal would read as thousands: 45.125 is what many lists write for 45 thousand. */
function plainAmount(amount: number): number {
  return Math.trunc(amount * 100) / 100
}

export function catalogueCsv(products: readonly ProductRecord[]): string {
  const rows = products
    .filter(({ isActive }) => isActive)
    .map(({ id, barcode, name, category, unit, priceA, priceB, stock }) => [
      id,
      barcode,
      name,
      category,
      unit,
      priceA,
      priceB,
      stock,
    ])
  return [CATALOGUE_HEADS, ...rows].map((cells) => cells.map(csvEscape).join(',')).join('\n')
}

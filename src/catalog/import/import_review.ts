import { type ProductRecord, randomBarcode } from '../../domain/index.js'
import { normalizeCatalogName } from '../master/master_catalog.js'
import type { ProductImportRow } from './import_row.js'
import { codeOf } from './import_rules.js'

/** Why a row stays out of the import until the user takes it in. */
export const DOUBTS = {
  total: 'Judul atau total',
  brokenCode: 'Barcode rusak (8,99E+12)',
  repeated: 'Barcode sama dengan baris lain',
  unpriced: 'Tanpa harga jual',
} as const

export type Doubt = keyof typeof DOUBTS

export interface ReviewedRow {
  row: ProductImportRow
  /** Where it stands in the file, from 1. */
  position: number
  doubt: Doubt | undefined
}

/** A row without a barcode means the product of its name, so that the same list can come in twice. */
export function reviewRows(rows: readonly ProductImportRow[], products: readonly ProductRecord[]): ReviewedRow[] {
  // Of products that share a name, one that is sold counts before a deleted one.
  const ranked = products.toSorted((a, b) => Number(a.isActive) - Number(b.isActive))
  const codes = new Map(ranked.map((product) => [normalizeCatalogName(product.name), codeOf(product)]))
  const taken = new Set<string>()
  return rows.map((row, index) => {
    const name = normalizeCatalogName(row.name)
    const isBroken = /^\d([.,]\d+)?E\+\d+$/i.test(row.barcode.trim())
    const barcode = (!isBroken && row.barcode.trim()) || codes.get(name) || randomBarcode()
    if (!codes.has(name)) codes.set(name, barcode)
    const doubt = isBroken ? 'brokenCode' : doubtOf(row, taken.has(barcode))
    if (!doubt) taken.add(barcode)
    return { row: { ...row, barcode }, position: index + 1, doubt }
  })
}

function doubtOf({ name, barcode, price, cost }: ProductImportRow, isRepeated: boolean): Doubt | undefined {
  const isTotal = /^(sub|grand)?[\s-]*(total|jumlah)\b/i.test(name) && !/\d/.test(barcode)
  const isHeading = !/\d/.test(barcode) && price === 0 && cost === 0
  if (isTotal || isHeading) return 'total'
  if (isRepeated) return 'repeated'
  return price > 0 ? undefined : 'unpriced'
}

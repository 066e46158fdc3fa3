import { type ProductRecord, randomBarcode } from '../../domain/index.js'
import { normalizeCatalogName } from '../master/master_catalog.js'
import type { ProductImportRow } from './import_row.js'
import { codeOf, packCodesOf } from './import_rules.js'

/** Why a row stays out of the import until the user takes it in. */
export const DOUBTS = {
  total: 'Judul atau total',
  brokenCode: 'Barcode rusak (8,99E+12)',
  packCode: 'Barcode pak/dus produk lain',
  repeated: 'Barcode sama dengan baris lain',
  namesake: 'Nama sama dengan baris lain',
  unpriced: 'Tanpa harga jual',
} as const

export type Doubt = keyof typeof DOUBTS

export interface ReviewedRow {
  row: ProductImportRow
  /** Where it stands in the file, from 1. */
  position: number
  doubt: Doubt | undefined
}

/** A row without a usable barcode means the product of its name, so that the same list can come in twice. */
export function reviewRows(rows: readonly ProductImportRow[], products: readonly ProductRecord[]): ReviewedRow[] {
  const pieces = new Set(products.filter(({ isActive }) => isActive).map(codeOf))
  const packCodes = packCodesOf(products)
  const findByName = nameFinder(rows, products)
  const codes = new Set<string>()
  const names = new Set<string>()
  return rows.map((row, index) => {
    const name = normalizeCatalogName(row.name)
    const typed = pieces.has(row.barcode.trim()) ? row.barcode.trim() : scannedForm(row.barcode)
    const fault = faultOf(typed, packCodes)
    const code = (!fault && typed) || findByName(row, codes)
    const repetition = codes.has(code) ? 'repeated' : !code && names.has(name) && 'namesake'
    const doubt = fault ?? doubtOf(row, repetition || undefined)
    const barcode = code || randomBarcode()
    if (!doubt) {
      codes.add(barcode)
      names.add(name)
    }
    return { row: { ...row, barcode }, position: index + 1, doubt }
  })
}

/**
 * Lists group the digits of a barcode, keep a leading zero by `'0899` or `="0899"`, or have made a number of it, `899.0`.
 * A scanner reads none of that.
 */
function scannedForm(barcode: string): string {
  const code = barcode
    .trim()
    .replace(/^="(.*)"$/, '$1')
    .replace(/^'(?=\d)/, '')
  return /^[\d\s]{8,}(\.0+)?$/.test(code) ? code.replace(/\s|\..*/g, '') : code
}

/** Several products may share a name. Each serves one row, that of its price first, else the older one. */
function nameFinder(rows: readonly ProductImportRow[], products: readonly ProductRecord[]) {
  const listed = new Set(rows.map(({ barcode }) => scannedForm(barcode)))
  const namesakes = new Map<string, ProductRecord[]>()
  for (const product of products.toReversed().sort((a, b) => Number(b.isActive) - Number(a.isActive))) {
    const name = normalizeCatalogName(product.name)
    if (!listed.has(codeOf(product))) namesakes.set(name, [...(namesakes.get(name) ?? []), product])
  }
  return ({ name, price }: ProductImportRow, taken: ReadonlySet<string>): string => {
    const free = (namesakes.get(normalizeCatalogName(name)) ?? []).filter((product) => !taken.has(codeOf(product)))
    const found = free.find(({ isActive, priceA }) => isActive && Math.round(priceA) === price) ?? free[0]
    return found ? codeOf(found) : ''
  }
}

function faultOf(code: string, packCodes: ReadonlySet<string>): Doubt | undefined {
  if (/^\d([.,]\d+)?E\+\d+$/i.test(code)) return 'brokenCode'
  return packCodes.has(code) ? 'packCode' : undefined
}

function doubtOf({ name, barcode, price, cost }: ProductImportRow, repetition?: Doubt): Doubt | undefined {
  const isTotal = /^(sub|grand)?[\s-]*(total|jumlah)\b/i.test(name) && !/\d/.test(barcode)
  const isHeading = !/\d/.test(barcode) && price === 0 && cost === 0
  if (isTotal || isHeading) return 'total'
  return repetition ?? (price > 0 ? undefined : 'unpriced')
}

import { type ProductRecord, randomBarcode } from '../../domain/index.js'
import { normalizeCatalogName } from '../master/master_catalog.js'
import { areSameGoods, codeOf, isBarcode, ownCode, packCodesOf } from './goods_codes.js'
import type { ProductImportRow } from './import_row.js'
import type { ImportRow } from './import_rules.js'

/** Why a row stays out of the import until the user takes it in. */
export const DOUBTS = {
  total: 'Judul atau total',
  brokenCode: 'Barcode rusak (8,99E+12)',
  packCode: 'Barcode pak/dus produk lain',
  repeated: 'Barcode sama dengan baris lain',
  namesake: 'Nama sama dengan baris lain',
  namesakes: 'Ada beberapa barang dengan nama ini',
  nameless: 'Tanpa nama barang',
  otherGoods: 'Kode milik barang lain',
  otherCode: 'Sudah ada dengan kode lain',
  unclear: 'Harga tidak jelas',
  rival: 'Ada kolom harga lain',
  unpriced: 'Tanpa harga jual',
  leap: 'Harga berubah lebih dari 3 kali lipat',
  loss: 'Harga jual tidak di atas harga beli',
  wholesale: 'Harga grosir di atas harga jual',
  tiny: 'Harga jual di bawah Rp 100',
} as const

export type Doubt = keyof typeof DOUBTS

/** A file's line or a catalog's entry. */
type Listed = ImportRow & Pick<ProductImportRow, 'doubt'>

export interface ReviewedRow<Row = ProductImportRow> {
  row: Row
  /** Where it stands in the file, from 1. */
  position: number
  /** The article on sale that the row would change. */
  product: ProductRecord | undefined
  doubt: Doubt | undefined
}

/** The article on sale or deleted that a row means, or its own new code. */
interface Meant {
  code: string
  doubt?: Doubt
}

/** A row without a usable barcode means the product of its name, so that the same list can come in twice. */
export function reviewRows<Row extends Listed>(
  rows: readonly Row[],
  products: readonly ProductRecord[],
): ReviewedRow<Row>[] {
  const onSale = new Map(products.filter(({ isActive }) => isActive).map((product) => [codeOf(product), product]))
  const packCodes = packCodesOf(products)
  const unpadded = new Map([...onSale.keys()].map((code) => [withoutZeros(code), code]))
  const listed = rows.map(({ barcode = '', name = '' }) => {
    const scanned = onSale.has(barcode.trim()) ? barcode.trim() : scannedForm(barcode)
    const code = ownCode(scanned, name, onSale.get(scanned))
    const padded = unpadded.get(withoutZeros(code)) ?? code
    return !onSale.has(code) && isArticle(onSale.get(padded), code, name) ? padded : code
  })
  const findByName = nameFinder(listed, products)
  // One in ten of a supplier's own long codes looks like a barcode by chance.
  const long = listed.filter((code) => /^\d{8,}$/.test(code))
  const hasBarcodes = long.filter(isBarcode).length * 2 > long.length
  const codes = new Set<string>()
  const names = new Set<string>()
  const meantBy = (read: Row, code: string): Meant => {
    if (code && (onSale.has(code) || (hasBarcodes && isBarcode(code)))) return { code }
    const named = findByName(read, codes)
    // A code that the shop doesn't know may be the supplier's own.
    if (code) return onSale.has(named.code) ? { code: named.code, doubt: 'otherCode' } : { code }
    return named
  }
  return rows.map((read, index) => {
    const name = normalizeCatalogName(read.name)
    const typed = listed[index] ?? ''
    const fault = faultOf(typed, packCodes)
    const found = meantBy(read, fault ? '' : typed)
    const { code } = found
    const product = onSale.get(code)
    const row = completedBy(read, product)
    const repetition = codes.has(code) ? 'repeated' : !code && names.has(name) ? 'namesake' : undefined
    const doubt =
      fault ??
      (product ? undefined : lineDoubt(row, typed)) ??
      repetition ??
      found.doubt ??
      goodsDoubt(row, code, product) ??
      priceDoubt(row, product)
    const barcode = code || randomBarcode()
    if (!doubt || doubt === 'otherCode') {
      codes.add(barcode)
      names.add(name)
    }
    return { row: { ...row, barcode }, position: index + 1, product, doubt }
  })
}

/** Many lists only have what the shop pays, or codes: the rest is as the shop has it. */
function completedBy<Row extends Listed>(row: Row, product?: ProductRecord): Row {
  if (!product) return row
  const price = row.price || Math.round(product.priceA)
  return { ...row, name: row.doubt === 'nameless' ? product.name : row.name, price, priceA: price }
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

/** Spreadsheets take the zeros off the front of a barcode. */
function withoutZeros(code: string): string {
  return code.replace(/^0+(?=\d)/, '')
}

/** Several products may share a name. Each serves one row, that of its price. Which of them another price means is a guess. */
function nameFinder(listedCodes: readonly string[], products: readonly ProductRecord[]) {
  const listed = new Set(listedCodes)
  const namesakes = new Map<string, ProductRecord[]>()
  for (const product of products.toReversed().sort((a, b) => Number(b.isActive) - Number(a.isActive))) {
    const name = normalizeCatalogName(product.name)
    if (!listed.has(codeOf(product))) namesakes.set(name, [...(namesakes.get(name) ?? []), product])
  }
  const guessed = new Set<ProductRecord>()
  return ({ name, price }: Listed, taken: ReadonlySet<string>): Meant => {
    const free = (namesakes.get(normalizeCatalogName(name)) ?? []).filter((product) => !taken.has(codeOf(product)))
    const priced = free.find(({ isActive, priceA }) => isActive && Math.round(priceA) === price)
    const found = priced ?? free.find((product) => !guessed.has(product)) ?? free[0]
    if (!found) return { code: '' }
    if (priced || !free[1]?.isActive) return { code: codeOf(found) }
    guessed.add(found)
    return { code: codeOf(found), doubt: 'namesakes' }
  }
}

function faultOf(code: string, packCodes: ReadonlySet<string>): Doubt | undefined {
  if (/^\d([.,]\d+)?E\+\d+$/i.test(code)) return 'brokenCode'
  return packCodes.has(code) ? 'packCode' : undefined
}

function lineDoubt({ name = '', price, cost, costPrice = cost }: Listed, code: string): Doubt | undefined {
  const isTotal = /^(sub|grand)?[\s-]*(total|jumlah)\b/i.test(name)
  const isHeading = !price && !costPrice
  return (isTotal || isHeading) && !/\d/.test(code) ? 'total' : undefined
}

function goodsDoubt({ name = '', doubt }: Listed, code: string, product?: ProductRecord): Doubt | undefined {
  if (doubt === 'nameless') return product ? undefined : doubt
  return !product || isArticle(product, code, name) ? undefined : 'otherGoods'
}

/** The short codes of two suppliers may be the same, while a barcode is that of one article. */
function isArticle(product: ProductRecord | undefined, code: string, name: string): boolean {
  return product !== undefined && (isBarcode(code) || areSameGoods(name, product.name))
}

/** What no shop does tells of a misread column, whatever the list's head says. */
function priceDoubt(row: Listed, product?: ProductRecord): Doubt | undefined {
  const { price = 0, cost = 0, costPrice = cost, priceB = 0, priceC = 0, doubt } = row
  if (doubt === 'unclear') return doubt
  if (price === 0) return 'unpriced'
  const [formerPrice, formerCost] = [Math.round(product?.priceA ?? 0), Math.round(product?.costPrice ?? 0)]
  if (isLeap(formerPrice, price) || isLeap(formerCost, costPrice)) return 'leap'
  const isNews = price !== formerPrice || (costPrice > 0 && costPrice !== formerCost)
  // Nobody sells at cost: a list under "Harga" alone may be what the shop pays.
  if (isNews && (costPrice || formerCost) >= price) return 'loss'
  const isAbove = (tier: number, former = 0) => tier > price && tier !== Math.round(former)
  if (isAbove(priceB, product?.priceB) || isAbove(priceC, product?.priceC)) return 'wholesale'
  if (isNews && formerPrice === 0 && price < 100) return 'tiny'
  // Whoever waves this one through has been told of nothing worse.
  return doubt === 'rival' ? doubt : undefined
}

/** A first price is none. */
function isLeap(former: number, price: number): boolean {
  return former > 0 && price > 0 && Math.max(former / price, price / former) > 3
}

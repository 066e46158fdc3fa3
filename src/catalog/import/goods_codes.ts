import { codesOf, type ProductRecord, toTrimmedText } from '../../domain/index.js'
import { normalizeCatalogName } from '../master/master_catalog.js'

/** What a file names a product by: our own export has the id where there is no barcode. */
export function codeOf({ barcode, id }: ProductRecord): string {
  return /[\p{L}\d]/u.test(barcode) ? barcode.trim() : id
}

/** A piece under the code of a pack or carton on sale would take it over. */
export function packCodesOf(products: readonly ProductRecord[]): Set<string> {
  const onSale = products.filter(({ isActive }) => isActive)
  const pieces = new Set(onSale.map(codeOf))
  return new Set(onSale.flatMap(codesOf).filter((code) => !pieces.has(code)))
}

/** What lists write where goods have no barcode: zeros and marks, or a word for none. */
const NO_CODE =
  /^([^\p{L}1-9]*|\W*((tidak|tdk|tak|belum|blm)( ada)?|(tanpa|non|no)( (barcode|kode))|tanpa|kosong|nihil|none|null|n\/?a)\W*)$/iu

/** A row's own code, if it has one. A shop may sell its "Kresek" under 0, but no other goods of a list are meant by that. */
export function ownCode(barcode: unknown, name?: string, holder?: ProductRecord): string {
  const code = toTrimmedText(barcode)
  const isHolder = holder && normalizeCatalogName(name) === normalizeCatalogName(holder.name)
  return NO_CODE.test(code) && !isHolder ? '' : code
}

/** Names for one article share a word, however each supplier shortens it. */
export function areSameGoods(name: string, other: string): boolean {
  const words = wordsOf(other)
  return (
    normalizeCatalogName(name) === normalizeCatalogName(other) || wordsOf(name).some((word) => words.includes(word))
  )
}

function wordsOf(name: string): string[] {
  return name.toLowerCase().match(/\p{L}{3,}/gu) ?? []
}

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

/** Whether a code is printed on packs: its last digit follows from the others. Those that tills make begin with 899. */
export function isBarcode(code: string): boolean {
  if (/^899\d{9,10}$/.test(code)) return true
  const digits = Array.from(code.padStart(14, '0'), Number)
  const sum = digits.reduce((total, digit, index) => total + digit * (index % 2 === 0 ? 3 : 1), 0)
  return /^\d{8,14}$/.test(code) && sum % 10 === 0
}

/** Two names for one article share most words of the shorter, however each supplier shortens them. */
export function areSameGoods(name: string, other: string): boolean {
  const [few = [], many = []] = [wordsOf(name), wordsOf(other)].sort((a, b) => a.length - b.length)
  const shared = few.filter((word) => many.some((each) => isShortFor(word, each) || isShortFor(each, word)))
  return normalizeCatalogName(name) === normalizeCatalogName(other) || shared.length * 2 > few.length
}

function wordsOf(name: string): string[] {
  return [...new Set(name.toLowerCase().match(/\p{L}{3,}/gu))]
}

/** As "grg" is for "goreng": the letters that are left keep their order, and the first one stays. */
function isShortFor(short: string, word: string): boolean {
  let at = 0
  for (const letter of word) if (letter === short[at]) at++
  return at === short.length && word[0] === short[0]
}

import { codesOf, findScannedProduct, looksLikeBarcode, type ProductRecord } from '../../domain/index.js'
import type { TypedRun } from './typed_run.js'

export const SHORTEST_CODE = 3
/** Shorter codes could be a quantity, a price or a PIN. */
const SHORTEST_IN_A_FIELD = 6
/** A longer barcode may end in the digits of a shorter one. */
const SHORTEST_BEHIND_TEXT = 8

/**
 * What a place that keys land in is for. 'nothing': no field has the focus. 'scans': a product search. 'barcode': the
 * field for it. 'codes': another search, or a field marked `data-keeps-code`, such as an invoice's number, where an
 * unknown code may be meant as it stands. 'amounts': rupiah. 'pieces': a quantity, or any field with one for the barcode
 * beside it. 'pin' and 'text': whatever else.
 */
export type Place = 'nothing' | 'scans' | 'barcode' | 'codes' | 'amounts' | 'pieces' | 'pin' | 'text'

/** The code that keys in one go end with, if a scanner has typed them. */
export function scannedCode(run: TypedRun, place: Place, products: readonly ProductRecord[]): string | undefined {
  const shortest = ['nothing', 'scans', 'barcode'].includes(place) ? SHORTEST_CODE : SHORTEST_IN_A_FIELD
  const known = run.text.length < shortest ? undefined : knownCodeAtEnd(run.text, products)
  if (known || place === 'codes') return known
  const code = unknownCodeAtEnd(run)
  const hasScannerPace = run.hasScannerPace(code)
  // An account number that is typed into a text has the pace of fingers.
  if (looksLikeBarcode(code) && (hasScannerPace || place !== 'text')) return code
  if (place === 'pin' || !hasScannerPace) return undefined
  if (place === 'nothing') return code.length >= SHORTEST_CODE ? code : undefined
  const isBeyondFingers = run.isBeyondFingers(code)
  // Quick fingers manage a price at a scanner's pace, but nobody counts so many pieces.
  if (place === 'amounts') return isNoAmount(code, isBeyondFingers) ? code : undefined
  // Also a short one must not join the barcode that stands there.
  if (place === 'barcode' && isBeyondFingers && code.length > SHORTEST_CODE) return code
  const isNumber = place !== 'text' && code.length >= SHORTEST_IN_A_FIELD && /^\d+$/.test(code)
  return isNumber || (isBeyondFingers && isNoWord(code)) ? code : undefined
}

/** The whole text, or the barcode that was scanned right behind a typed quantity. */
function unknownCodeAtEnd(run: TypedRun): string {
  const isScan = (ending: string) => isBarcodeOfGoods(ending) && run.hasScannerPace(ending)
  return (isBarcodeOfGoods(run.text) ? undefined : run.endings.find(isScan)) ?? run.text
}

/** Barcodes of goods end in a digit that is reckoned from the others. */
function isBarcodeOfGoods(text: string): boolean {
  const weighted = [...text].reverse().map((digit, at) => Number(digit) * (at % 2 === 0 ? 1 : 3))
  return /^\d{12,14}$/.test(text) && weighted.reduce((sum, each) => sum + each, 0) % 10 === 0
}

function isNoWord(text: string): boolean {
  return text.length >= SHORTEST_BEHIND_TEXT && /^(?=.*\d)\S+$/.test(text)
}

/** Amounts of so many digits are round. */
function isNoAmount(text: string, isBeyondFingers: boolean): boolean {
  const shortest = isBeyondFingers ? SHORTEST_IN_A_FIELD : SHORTEST_BEHIND_TEXT
  return text.length >= shortest && /\d$/.test(text) && !text.endsWith('00')
}

/** The whole text, or a barcode that was scanned right behind other keys. */
function knownCodeAtEnd(text: string, products: readonly ProductRecord[]): string | undefined {
  const typed = text.toLowerCase()
  let longest = 0
  for (const product of products) {
    for (const code of codesOf(product)) {
      const isWhole = code.length === text.length
      const fits = isWhole || (code.length >= SHORTEST_BEHIND_TEXT && code.length < text.length)
      if (fits && code.length > longest && typed.endsWith(code.toLowerCase())) longest = code.length
    }
  }
  return longest > 0 ? text.slice(-longest) : undefined
}

export function isProductCode(text: string, products: readonly ProductRecord[]): boolean {
  const code = text.trim()
  return code.length >= SHORTEST_CODE && findScannedProduct(code, products) !== undefined
}

/** So many digits are no name, even where a longer barcode has them: an unknown code must not pick its product. */
export function isCode(text: string, products: readonly ProductRecord[]): boolean {
  return /^\d{8,}$/.test(text) || isProductCode(text, products)
}

export function beginsLongerCode(text: string, products: readonly ProductRecord[]): boolean {
  const code = text.trim().toLowerCase()
  const goesOn = (other: string) => other.length > code.length && other.toLowerCase().startsWith(code)
  return products.some((product) => product.isActive && codesOf(product).some(goesOn))
}

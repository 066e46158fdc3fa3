import { codesOf, findScannedProduct, looksLikeBarcode, type ProductRecord } from '../../domain/index.js'

export const SHORTEST_CODE = 3
/** Shorter codes could be a quantity, a price or a PIN. */
const SHORTEST_IN_A_FIELD = 6
/** A longer barcode may end in the digits of a shorter one. */
const SHORTEST_BEHIND_TEXT = 8

/**
 * What a place that keys land in is for. 'nothing': no field has the focus. 'scans': a search or the barcode field.
 * 'remarks': a PIN, or a note whose Enter books, where no barcode is meant. 'amounts': rupiah. 'pieces': a quantity, or
 * any field with one for the barcode beside it. 'text': whatever else, where a code may be meant as it stands, such as a
 * supplier's invoice number.
 */
export type Place = 'nothing' | 'scans' | 'remarks' | 'amounts' | 'pieces' | 'text'

interface Typed {
  text: string
  hasScannerPace: boolean
  isBeyondFingers: boolean
}

/** The code that keys in one go end with, if a scanner has typed them. */
export function scannedCode(
  { text, hasScannerPace, isBeyondFingers }: Typed,
  place: Place,
  products: readonly ProductRecord[],
): string | undefined {
  const shortest = place === 'scans' || place === 'nothing' ? SHORTEST_CODE : SHORTEST_IN_A_FIELD
  const known = text.length < shortest ? undefined : knownCodeAtEnd(text, products)
  if (known || place === 'text') return known
  if (looksLikeBarcode(text)) return text
  if (place === 'remarks') return undefined
  if (place === 'nothing') return hasScannerPace && text.length >= SHORTEST_CODE ? text : undefined
  if (!hasScannerPace || !/^\d+$/.test(text) || text.length < SHORTEST_IN_A_FIELD) return undefined
  // Quick fingers manage a price at a scanner's pace, but nobody counts so many pieces.
  return place === 'pieces' || place === 'scans' || isNoAmount(text) || isBeyondFingers ? text : undefined
}

/** Tens of millions of rupiah are round. */
function isNoAmount(digits: string): boolean {
  return digits.length >= SHORTEST_BEHIND_TEXT && !digits.endsWith('00')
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

import { codesOf, looksLikeBarcode, type ProductRecord } from '../../domain/index.js'

export const SHORTEST_CODE = 3
/** Shorter codes could be a quantity, a price or a PIN. */
const SHORTEST_IN_A_FIELD = 6
/** A longer barcode may end in the digits of a shorter one. */
const SHORTEST_BEHIND_TEXT = 8

/**
 * What a place that keys land in is for. 'nothing': no field has the focus. 'scans': a search or the barcode field.
 * 'amounts': rupiah. 'pieces': a quantity. 'text': whatever else, where a code may be meant as it stands, such as a
 * supplier's invoice number.
 */
export type Place = 'nothing' | 'scans' | 'amounts' | 'pieces' | 'text'

interface Typed {
  text: string
  hasScannerPace: boolean
}

/** The code that keys in one go end with, if a scanner has typed them. */
export function scannedCode(
  { text, hasScannerPace }: Typed,
  place: Place,
  products: readonly ProductRecord[],
): string | undefined {
  const shortest = place === 'scans' || place === 'nothing' ? SHORTEST_CODE : SHORTEST_IN_A_FIELD
  const known = text.length < shortest ? undefined : knownCodeAtEnd(text, products)
  if (known || place === 'text') return known
  if (looksLikeBarcode(text)) return text
  if (place === 'nothing') return hasScannerPace && text.length >= SHORTEST_CODE ? text : undefined
  // Quick fingers manage a price at a scanner's pace, but nobody counts so many pieces.
  const isScan = hasScannerPace && place !== 'amounts' && /^\d+$/.test(text) && text.length >= SHORTEST_IN_A_FIELD
  return isScan ? text : undefined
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
  const code = text.trim().toLowerCase()
  return (
    code.length >= SHORTEST_CODE &&
    products.some((product) => codesOf(product).some((each) => each.toLowerCase() === code))
  )
}

export function beginsLongerCode(text: string, products: readonly ProductRecord[]): boolean {
  const code = text.trim().toLowerCase()
  const goesOn = (other: string) => other.length > code.length && other.toLowerCase().startsWith(code)
  return products.some((product) => product.isActive && codesOf(product).some(goesOn))
}

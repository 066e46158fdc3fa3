import { codesOf, findScannedProduct, type ProductRecord } from '../../domain/index.js'
import { SHORTEST_CODE } from './key_run.js'

export function isProductCode(text: string, products: readonly ProductRecord[]): boolean {
  const code = text.trim()
  return code.length >= SHORTEST_CODE && findScannedProduct(code, products) !== undefined
}

/** So many digits are no name, even where a longer barcode has them: an unknown code must not pick its product. */
export function isCode(text: string, products: readonly ProductRecord[]): boolean {
  return /^\d{8,}$/.test(text) || isProductCode(text, products)
}

/** Whether it is a product's code, and not the beginning of another's. */
export function isWholeCode(text: string, products: readonly ProductRecord[]): boolean {
  return isProductCode(text, products) && !beginsLongerCode(text.trim().toLowerCase(), products)
}

function beginsLongerCode(code: string, products: readonly ProductRecord[]): boolean {
  const goesOn = (other: string) => other.length > code.length && other.toLowerCase().startsWith(code)
  return products.some((product) => product.isActive && codesOf(product).some(goesOn))
}

import { readText } from '../../shell/page_elements.js'
import { leadingNumber } from './stock_text.js'

/** What a quantity field holds, 0 for an empty one. It may be a fraction: see `areWholePieces`. */
export function readQty(fieldId: string): number {
  return leadingNumber(readText(fieldId))
}

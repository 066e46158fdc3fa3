import { readText } from '../../shell/page_elements.js'
import { wholeNumber } from './stock_text.js'

/** The whole pieces that a quantity field holds; 0 for an empty one. */
export function readQty(fieldId: string): number {
  return wholeNumber(readText(fieldId))
}

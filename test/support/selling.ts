import type { ProductRecord } from '../../src/domain/index.js'
import { enterCode } from '../../src/shell/scanner_buffer.js'

/** Reads these codes, or the barcodes of these products, as the till's scanner does. */
export function scan(...goods: (ProductRecord | string)[]): void {
  for (const each of goods) enterCode(typeof each === 'string' ? each : each.barcode)
}

/** The lines of the cart as they are drawn: `['2 Kopi A', '1 Mie C']`. */
export function cartLines(): string[] {
  return [...document.querySelectorAll('#pos-items-table-body .pos-cart-item-row')].map(
    (row) => `${row.querySelector('input')?.value} ${row.querySelector('strong')?.textContent}`,
  )
}

import { formatRupiahSimple } from '../domain/index.js'
import { warn } from './page_elements.js'

export interface Quantity {
  name: string
  qty: number
}

/** Only the repack workbench knows half a piece. True means go on; a refusal has been told to the user. */
export function areWholePieces({ name, qty }: Quantity, ...fields: string[]): boolean {
  if (Number.isInteger(qty)) return true
  warn(`${name}: jumlah ${formatRupiahSimple(qty)} tidak bisa dicatat. Harap masukkan angka bulat!`, ...fields)
  return false
}

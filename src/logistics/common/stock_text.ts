import { formatRupiahSimple, plainQuantity } from '../../domain/index.js'

/** The number that a typed text begins with, with its fraction; 0 where there is none. */
export function leadingNumber(typed: string | number): number {
  return Number.parseFloat(String(typed).replace(',', '.')) || 0
}

/** "+3", "-2" or "0". */
export function signed(difference: number): string {
  const shown = plainQuantity(difference)
  return shown > 0 ? `+${shown}` : String(shown)
}

/** "Rp 1.333,333": a unit cost needn't be whole, and `formatRupiah` would round it. */
export function plainRupiah(amount: number): string {
  return `Rp ${formatRupiahSimple(amount)}`
}

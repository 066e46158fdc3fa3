import { formatRupiahSimple, plainQuantity } from '../../domain/index.js'

/** The leading digits of what was typed; 0 where there are none. */
export function wholeNumber(typed: string | number): number {
  return Number.parseInt(String(typed), 10) || 0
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

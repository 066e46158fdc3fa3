import { toast } from '../../shell/notices/toast.js'
import type { Quantity } from '../../shell/whole_pieces.js'

/** No shop receives, counts or breaks up more of anything; a barcode in the wrong field is always more. */
const MOST_PIECES = 99_999

/** Asks before so many pieces are booked. True means go on; a refusal has been told to the user. */
export function areQuantitiesMeant(quantities: readonly Quantity[]): boolean {
  const odd = quantities.filter(({ qty }) => qty > MOST_PIECES)
  if (odd.length === 0) return true
  const lines = odd.map(({ name, qty }) => `• ${name}: ${qty.toLocaleString('id-ID')}`).join('\n')
  const question = `Jumlah ini tidak wajar, mungkin barcode yang terbaca sebagai jumlah:\n\n${lines}\n\nTetap simpan?`
  if (globalThis.confirm?.(question)) return true
  toast('Periksa jumlahnya. Stok tidak diubah.', 'warning')
  return false
}

/*
 * Words the note on whose data a report rests and how much of its sales another till made. It sums
 * only the sales it is handed, so the caller decides on the period.
 */
import { formatRupiah, resolveActiveTerminalSlot, sumBy, type TransactionRecord } from '../../domain/index.js'
import { isOfOtherTerminal } from '../../store/closing/klerk_ownership.js'
import { pos } from '../../store/state/pos.js'

/** The sync brings the other till's sales and refunds, but not its expenses. */
export function tillNote(sales: readonly TransactionRecord[]): string {
  const slot = resolveActiveTerminalSlot(pos)
  const elsewhere = sumBy(
    sales.filter((sale) => isOfOtherTerminal(sale, slot)),
    ({ payableAmount }) => payableAmount,
  )
  const seenFrom = `Menurut data kasir ${slot}.`
  // When nothing was sold elsewhere, the remark on missing expenses is left out too.
  if (elsewhere === 0) return seenFrom
  return `${seenFrom} Termasuk penjualan kasir lain ${formatRupiah(elsewhere)}, tanpa pengeluarannya.`
}

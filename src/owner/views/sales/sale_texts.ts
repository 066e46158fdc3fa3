import { normalizeShiftLabel, type SafeHtml, safeHtml, type TransactionRecord } from '../../../domain/index.js'
import { badge } from '../../../markup/records.js'
import { formatRupiah } from '../../data/formats.js'
import { extractTerminalSlot } from '../../data/terminal_slot.js'

/* What the lists of the Transaksi tab and the receipt say alike. */

export function receiptNumberOf({ invoiceNumber, id }: TransactionRecord): string {
  return invoiceNumber || id || '-'
}

/** "Siti (Shift 1)" */
export function cashierOnShift(name: string, shift: string): string {
  return `${name || 'Kasir'} (${normalizeShiftLabel(shift)})`
}

/** "+Rp 1.500" or "-Rp 5.000" */
export function profitText(profit: number): string {
  return `${profit < 0 ? '-' : '+'}${formatRupiah(Math.abs(profit))}`
}

export function withTerminal(number: string, record: object): SafeHtml {
  return safeHtml`${number} ${badge(extractTerminalSlot(record))}`
}

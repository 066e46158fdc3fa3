/*
 * Makes sale ids from a slot, a local day and ten generated digits, and invoice numbers in the
 * same way.
 */
import { formatLocalIsoDate, generateNumericCode, resolveActiveTerminalSlot } from '../../domain/index.js'

/** "TRX-K1-20260115-0123456789"; without a slot, that of this device. */
export function generateTransactionId(slot = '', date?: unknown): string {
  // A slot of blanks becomes K1, while an empty one falls to the device's.
  const terminal = slot ? slot.trim().toUpperCase() || 'K1' : resolveActiveTerminalSlot()
  const day = formatLocalIsoDate(date instanceof Date ? date : new Date()).replaceAll('-', '')
  return `TRX-${terminal}-${day}-${generateNumericCode(10)}`
}

export function generateInvoiceNumber(slot = 'K1', date?: unknown): string {
  return generateTransactionId(slot, date)
}

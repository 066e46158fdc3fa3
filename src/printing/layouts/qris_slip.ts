/*
 * Prints a store's QRIS code for customers to scan, with the store name and NMID above it and the
 * time of printing below. The printer builds the symbol itself from a series of commands.
 */
import { formatDottedTimeWithSeconds, formatNumericDate } from '../../domain/index.js'
import { EscPosWriter } from '../escpos/escpos_writer.js'
import { charCodes, GS } from '../escpos/paper.js'

const QR_MODEL_2 = [65, 50, 0]
const QR_CORRECTION_M = [69, 49]
const QR_PRINT = [81, 48]

export function layoutQrisSlip(
  storeName: string,
  nmid: string,
  payload: string,
  paper = '58mm',
  feedLines = 3,
): Uint8Array {
  const slip = new EscPosWriter(paper).init().alignCenter().sizeNormal()
  slip.bold().line('QRIS PEMBAYARAN TOKO').paragraph(storeName.toUpperCase()).bold(false)
  slip.horizontalRule('=').line(`NMID: ${nmid}`).horizontalRule().newLine().alignCenter()
  // The order counts: model, dot size and error correction are set first, then the payload is
  // stored, and the last command prints what is stored.
  const steps = [QR_MODEL_2, [67, paper === '80mm' ? 7 : 5], QR_CORRECTION_M, [80, 48, ...charCodes(payload)], QR_PRINT]
  for (const step of steps) slip.raw(qrCommand(step))
  slip.newLine().alignCenter().horizontalRule().line('Scan QRIS di atas menggunakan').line('M-Banking / E-Wallet Anda')
  slip.line(`Dicetak: ${formatNumericDate()}, ${formatDottedTimeWithSeconds()}`)
  return slip.newLine(feedLines).cut().getBytes()
}

function qrCommand(step: readonly number[]): number[] {
  // Counts the step and the byte 49 before it, and is sent low byte first.
  const length = step.length + 1
  return [GS, 40, 107, length % 256, length >> 8, 49, ...step]
}

import { type PrintedLine, readSlips } from '../../src/printing/escpos/escpos_reader.js'
import { columnsOf } from '../../src/printing/escpos/paper.js'

/** The slips that these bytes print, each as the text on its paper. A barcode reads `|||code|||`, a QR code `[[text]]`. */
export function slipsOf(bytes: Iterable<number>, paper = '58mm'): string[] {
  return readSlips(Uint8Array.from(bytes), paper).map((lines) => lines.map((line) => placed(line, paper)).join('\n'))
}

/** A slip on one line with single spaces, so that "TOTAL: Rp 5.000" is found whether or not the row was broken. */
export function flat(slip: string): string {
  return slip.replace(/\s+/g, ' ').trim()
}

function placed({ kind, text, align }: PrintedLine, paper: string): string {
  const shown = { text, barcode: `|||${text}|||`, qr: `[[${text}]]` }[kind]
  const free = Math.max(0, columnsOf(paper) - shown.length)
  return `${' '.repeat({ left: 0, center: Math.floor(free / 2), right: free }[align])}${shown}`.trimEnd()
}

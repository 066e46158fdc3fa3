/*
 * Builds the bytes of a printer test slip in one writer: title, paper with its column count,
 * sample rows to judge alignment by, then the cut.
 */
import { EscPosWriter } from '../escpos/escpos_writer.js'

export function layoutTestPage(paper = '58mm'): Uint8Array {
  const page = new EscPosWriter(paper).alignCenter().bold().line('VELMORAN TEST PRINT').bold(false)
  page.line(`Lebar Kertas: ${paper} (${page.columnWidth} Kolom)`).paragraph('Driver: Clean Architecture ESC/POS')
  page.horizontalRule('=').twoColumnRow('Kolom Kiri', 'Kolom Kanan').twoColumnRow('Angka Test', 'Rp 123.456')
  return page.horizontalRule().line('Printer thermal siap digunakan.').feedAndCut().getBytes()
}

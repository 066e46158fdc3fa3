import { generateCode128SafeHtml, type SafeHtml, safeHtml } from '../../domain/index.js'
import { type PrintedLine, readSlips } from './escpos_reader.js'
import { toPaperWidth } from './paper.js'

/** The slips of a job as markup, for a preview or the system's print dialog: the same lines that the printer gets. */
export function escposToSheet(bytes: Uint8Array, paper = '58mm'): SafeHtml {
  return safeHtml`${readSlips(bytes, paper).map(
    (lines) => safeHtml`<div class="slip" data-paper="${toPaperWidth(paper)}">${lines.map(lineMarkup)}</div>`,
  )}`
}

function lineMarkup({ kind, text, align, bold, double }: PrintedLine): SafeHtml {
  const style = [align, bold && 'bold', double && 'double'].filter(Boolean).join(' ')
  const bars = kind === 'barcode' ? generateCode128SafeHtml(text) : ''
  return safeHtml`<div data-style="${style}">${bars}${text}</div>`
}

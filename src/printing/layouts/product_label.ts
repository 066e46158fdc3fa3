import { formatLocalIsoDate } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { EscPosWriter } from '../escpos/escpos_writer.js'
import { charCodes, ESC, GS } from '../escpos/paper.js'
import { Fields, firstFilled } from '../fields.js'
import { DEFAULT_STORE_NAME, money } from './slip_parts.js'

const TIGHT_LINES = [ESC, 51, 24]
const NORMAL_LINES = [ESC, 50]
/** Bars of two dots, and the code beneath them in the small font. */
const BARCODE_STYLE = [GS, 119, 2, GS, 72, 2, GS, 102, 1]

/** Whether the printer can draw the code: it has printable ASCII only, and its bars of two dots fit the paper. */
export function fitsAsBarcode(code: string, columnWidth: number): boolean {
  return code.length <= (columnWidth === 48 ? 23 : 14) && !/[^ -~]/.test(code)
}

export function labelCodeOf(product: Fields): string {
  return product.text('barcode', 'sku', 'id') || '00000000'
}

/** Today as labels carry it: "05/07/2026". */
export function labelDate(): string {
  return formatLocalIsoDate().split('-').reverse().join('/')
}

/** A shelf label with the price, or for any other kind a sticker without. */
export function layoutNativeLabel(record: object, paper = '58mm', kind = 'shelf'): Uint8Array {
  const product = new Fields(record)
  const label = new EscPosWriter(paper).init().raw(TIGHT_LINES)
  if (kind === 'shelf') {
    writeShelfHead(label, labelStoreName(product))
    writeProduct(label, product, 46)
    label.bold().textDouble().alignCenter()
    label
      .line(money(product.amount('price', 'priceA')))
      .textDouble(false)
      .bold(false)
  } else writeProduct(label, product, 42)
  return label.raw(NORMAL_LINES).feedAndCut().getBytes()
}

function labelStoreName(product: Fields): string {
  const names = [product.text('storeName'), pos.settings.storeName, pos.license?.storeName, pos.storeAuth?.storeName]
  return firstFilled(...names, DEFAULT_STORE_NAME).toUpperCase()
}

function writeShelfHead(label: EscPosWriter, storeName: string): void {
  const longestBesideDate = label.columnWidth === 48 ? 26 : 18
  label.alignLeft().bold()
  if (storeName.length <= longestBesideDate) label.twoColumnRow(storeName, labelDate())
  else label.line(storeName.slice(0, label.columnWidth)).alignRight().line(labelDate())
  label.horizontalRule()
}

function writeProduct(label: EscPosWriter, product: Fields, barHeight: number): void {
  const name = product.text('name') || 'Produk'
  label.alignCenter().bold().paragraph(name).bold(false).alignCenter()
  const code = labelCodeOf(product)
  if (!fitsAsBarcode(code, label.columnWidth)) return void label.paragraph(code)
  // "{" begins a command of the symbol, and "{B" chooses the code set of printable ASCII.
  const data = `{B${code.replaceAll('{', '{{')}`
  label.raw([GS, 104, barHeight, ...BARCODE_STYLE, GS, 107, 73, data.length, ...charCodes(data)]).newLine()
}

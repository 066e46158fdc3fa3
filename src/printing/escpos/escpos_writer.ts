import { formatLocalIsoDate, formatTimeIso, toTrimmedText } from '../../domain/index.js'
import { columnsOf, ESC, GS, LF } from './paper.js'

export interface SignatureOptions {
  leftHeader?: string
  rightHeader?: string
  leftRole?: string
  rightRole?: string
  printedAt?: string
}

const DOUBLE_WIDTH = 32
const DOUBLE_HEIGHT = 16

/** Collects the ESC/POS commands of one document. Widths count characters, not bytes. */
export class EscPosWriter {
  readonly buffer: number[] = []
  readonly columnWidth: number

  constructor(paper = '58mm') {
    this.columnWidth = columnsOf(paper)
    this.init()
  }

  init(): this {
    return this.raw([ESC, 64])
  }

  alignCenter(): this {
    return this.raw([ESC, 97, 1])
  }

  alignLeft(): this {
    return this.raw([ESC, 97, 0])
  }

  alignRight(): this {
    return this.raw([ESC, 97, 2])
  }

  bold(on = true): this {
    return this.raw([ESC, 69, on ? 1 : 0])
  }

  textDouble(on = true): this {
    return this.size(on, on)
  }

  text(value: unknown): this {
    return this.raw(new TextEncoder().encode(printable(value)))
  }

  newLine(count = 1): this {
    for (let line = 0; line < count; line++) this.buffer.push(LF)
    return this
  }

  line(value: unknown): this {
    return this.text(value).newLine()
  }

  /** Text of any length, broken between its words: the printer itself would break it in the middle of one. */
  paragraph(value: unknown): this {
    const lines = printable(value).split('\n')
    for (const line of lines.flatMap((text) => wrapWords(text, this.columnWidth))) this.line(line)
    return this
  }

  /** Leaves the alignment left. */
  horizontalRule(character = '-'): this {
    return this.alignLeft().line(character.repeat(this.columnWidth))
  }

  /** Cuts what is too long for the line; a figure belongs into a `fittingRow`. */
  twoColumnRow(left: unknown, right: unknown): this {
    const [start, end] = [printable(left), printable(right)]
    const gap = Math.max(1, this.columnWidth - start.length - end.length)
    return this.line(`${start}${' '.repeat(gap)}${end}`.slice(0, this.columnWidth))
  }

  /** A two-column row that loses nothing: where both texts don't fit, the right one gets a line of its own. */
  fittingRow(left: unknown, right: unknown = ''): this {
    const [start, end] = [printable(left), printable(right)]
    if (start.length + end.length < this.columnWidth) return this.twoColumnRow(start, end)
    this.paragraph(start)
    return end === '' ? this : this.line(end.padStart(this.columnWidth))
  }

  raw(bytes: Iterable<number>): this {
    for (const byte of bytes) this.buffer.push(byte)
    return this
  }

  sizeNormal(): this {
    return this.raw([GS, 33, 0]).size(false, false)
  }

  size(doubleWidth: boolean, doubleHeight: boolean): this {
    return this.raw([ESC, 33, (doubleWidth ? DOUBLE_WIDTH : 0) + (doubleHeight ? DOUBLE_HEIGHT : 0)])
  }

  newline(count = 1): this {
    return this.newLine(count)
  }

  feed(count = 1): this {
    return this.newLine(count)
  }

  lineDashed(character = '-'): this {
    return this.horizontalRule(character)
  }

  lineLeftRight(left: unknown, right: unknown): this {
    return this.twoColumnRow(left, right)
  }

  handoverSignatureFooter({ leftHeader, rightHeader, leftRole, rightRole, printedAt }: SignatureOptions = {}): this {
    const leftWidth = Math.floor(this.columnWidth / 2)
    const columns = (left?: string, right?: string) =>
      centred(left, leftWidth) + centred(right, this.columnWidth - leftWidth)
    const dots = `(${'.'.repeat(Math.max(8, leftWidth - 6))})`
    const time = toTrimmedText(printedAt) || `${formatLocalIsoDate()} ${formatTimeIso().slice(0, 5)}`
    this.horizontalRule('=').alignLeft().text(columns(leftHeader, rightHeader)).newLine(4)
    this.line(columns(dots, dots)).line(columns(leftRole, rightRole))
    return this.horizontalRule().alignCenter().line(`Cetak: ${time}`)
  }

  cut(): this {
    return this.raw([GS, 86, 65, 3])
  }

  feedAndCut(): this {
    return this.newLine(4).cut()
  }

  getBytes(): Uint8Array {
    return Uint8Array.from(this.buffer)
  }

  build(): Uint8Array {
    return this.getBytes()
  }
}

/** Names come from files and other tills: a control character in one could open the drawer or cut the paper. */
function printable(value: unknown): string {
  return String(value ?? '').replace(/(?!\n)\p{Cc}/gu, '')
}

function centred(value: string | undefined, width: number): string {
  const text = printable(value)
    .trim()
    .slice(0, Math.max(1, width - 2))
  return `${' '.repeat(Math.floor((width - text.length) / 2))}${text}`.padEnd(width)
}

/** Breaks between words, but never between "Rp" and its amount. An id longer than the line breaks behind a hyphen. */
function wrapWords(text: string, width: number): string[] {
  const lines: string[] = []
  let line = ''
  const words = text.match(/ *(?:Rp )?[^ ]+/g) ?? []
  for (const word of words.flatMap((word) => (word.trim().length > width ? word.split(/(?<=-)/) : word))) {
    if (line === '' || line.length + word.length <= width) line += word
    else {
      lines.push(line)
      line = word.trimStart()
    }
  }
  return [...lines, line]
}

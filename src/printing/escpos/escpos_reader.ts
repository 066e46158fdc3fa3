import { columnsOf, ESC, GS, LF } from './paper.js'

/** One line of paper. The text of a barcode or a QR code is what it encodes. */
export interface PrintedLine {
  kind: 'text' | 'barcode' | 'qr'
  text: string
  align: 'left' | 'center' | 'right'
  bold: boolean
  double: boolean
}

/** The lines up to a cut. */
export type Slip = PrintedLine[]

type Style = Pick<PrintedLine, 'align' | 'bold' | 'double'>

const PLAIN: Style = { align: 'left', bold: false, double: false }
const ALIGNMENTS = ['left', 'center', 'right'] as const
const QR_STORE = 80
const QR_PRINT = 81

/** What a printer makes of the commands that the writer sends, long lines broken as it breaks them. */
export function readSlips(bytes: Uint8Array, paper = '58mm'): Slip[] {
  const roll = new Roll(columnsOf(paper))
  for (let at = 0; at < bytes.length; ) at += roll.take(bytes.subarray(at))
  roll.cut()
  return roll.slips
}

class Roll {
  readonly slips: Slip[] = []
  readonly #columns: number
  #lines: PrintedLine[] = []
  #pending: number[] = []
  #style = PLAIN
  #qrData = ''

  constructor(columns: number) {
    this.#columns = columns
  }

  /** Takes the first character or command, and answers its length. */
  take(bytes: Uint8Array): number {
    const [first = 0] = bytes
    if (first === ESC) return this.#setStyle(bytes)
    if (first === GS) return this.#draw(bytes)
    if (first === LF) this.#endLine()
    else this.#pending.push(first)
    return 1
  }

  cut(): void {
    if (this.#pending.length > 0) this.#endLine()
    const length = this.#lines.findLastIndex(({ text }) => text !== '') + 1
    if (length > 0) this.slips.push(this.#lines.slice(0, length))
    this.#lines = []
  }

  #setStyle([, command = 0, value = 0]: Uint8Array): number {
    const name = String.fromCharCode(command)
    if (name === '@') this.#style = PLAIN
    if (name === 'a') this.#style = { ...this.#style, align: ALIGNMENTS[value] ?? 'left' }
    if (name === 'E') this.#style = { ...this.#style, bold: value === 1 }
    if (name === '!') this.#style = { ...this.#style, double: (value & 32) !== 0 }
    return name === '@' || name === '2' ? 2 : 3
  }

  #draw(bytes: Uint8Array): number {
    const [, command = 0, , low = 0, high = 0, , step] = bytes
    switch (String.fromCharCode(command)) {
      case 'V':
        this.cut()
        return 4
      case 'k':
        // The data begins with "{B", the code set.
        this.#add('barcode', decode(bytes.subarray(6, 4 + low)).replaceAll('{{', '{'))
        return 4 + low
      case '(': {
        const length = 5 + low + high * 256
        if (step === QR_STORE) this.#qrData = decode(bytes.subarray(8, length))
        if (step === QR_PRINT) this.#add('qr', this.#qrData)
        return length
      }
      default:
        return 3
    }
  }

  #endLine(): void {
    const text = decode(Uint8Array.from(this.#pending.splice(0)))
    const width = this.#style.double ? this.#columns / 2 : this.#columns
    for (let at = 0; at === 0 || at < text.length; at += width) this.#add('text', text.slice(at, at + width))
  }

  #add(kind: PrintedLine['kind'], text: string): void {
    this.#lines.push({ kind, text, ...this.#style })
  }
}

function decode(bytes: Uint8Array): string {
  return new TextDecoder().decode(bytes)
}

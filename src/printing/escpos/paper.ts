export type PaperWidth = '58mm' | '80mm'

export function toPaperWidth(value: unknown): PaperWidth {
  return value === '80mm' ? '80mm' : '58mm'
}

/** Characters in a printed line. */
export function columnsOf(paper: string): number {
  return paper === '80mm' ? 48 : 32
}

export const LF = 10
export const ESC = 27
export const GS = 29

/** The data of a barcode or a QR code, one byte a character. */
export function charCodes(text: string): number[] {
  return text.split('').map((character) => character.charCodeAt(0) % 256)
}

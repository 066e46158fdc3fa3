/** Reads "Rp 12.500,-" as well as "12,500.50"; the fallback where there is no number. */
export function parseSmartIndonesianNumber(value: unknown, fallback = 0): number {
  if (typeof value === 'number') return Number.isNaN(value) ? fallback : value
  const text = String(value ?? '')
    .trim()
    .replace(/^(rp\.?|idr)\s*/i, '')
    .replace(/[,-]+$/, '')
    .trim()
  const number = Number.parseFloat(withDecimalPoint(text).replace(/[^\d.-]/g, ''))
  return Number.isNaN(number) ? fallback : number
}

const NUMBERS = /((?:(?<!\d\s*)-)?\d+(?:[.,'’]\d+|\s\d{3}(?!\d))*)(?:\s*(?:(rb|ribu|k)|(jt|juta))\b)?/gi

/** The numbers of a cell: "@5.000/pcs" has one, "12x2.000" has two, and "15rb" are fifteen thousand. */
export function numbersIn(cell: unknown): number[] {
  // A workbook's own numbers need no reading: a carton's 4.491 by 24 pieces are 187.125, not thousands.
  if (typeof cell === 'number') return [cell]
  return [...String(cell ?? '').matchAll(NUMBERS)].map(
    ([, digits, thousands, millions]) =>
      parseSmartIndonesianNumber(digits) * (thousands ? 1000 : millions ? 1_000_000 : 1),
  )
}

function withDecimalPoint(text: string): string {
  const [point, comma] = [text.lastIndexOf('.'), text.lastIndexOf(',')]
  if (point >= 0 && comma >= 0) {
    return comma > point ? text.replaceAll('.', '').replace(',', '.') : text.replaceAll(',', '')
  }
  const groups = text.split(/[.,]/)
  if (groups.length === 1 || areThousands(groups)) return groups.join('')
  const decimals = groups.pop()
  return `${groups.join('')}.${decimals}`
}

/** Nobody groups 1234125 as "1234.125": that is a computed cell with three decimals. "12.500.00" has two. */
function areThousands(groups: readonly string[]): boolean {
  const [first = '', last = ''] = [groups[0], groups.at(-1)]
  if (groups.length > 2) return /^\d{3}(?!\d)/.test(last)
  return last.length === 3 && /^\d{1,3}$/.test(first) && Number(first) > 0
}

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

function withDecimalPoint(text: string): string {
  const [point, comma] = [text.lastIndexOf('.'), text.lastIndexOf(',')]
  if (point >= 0 && comma >= 0) {
    return comma > point ? text.replaceAll('.', '').replace(',', '.') : text.replaceAll(',', '')
  }
  const parts = text.split(/[.,]/)
  return parts.join(areThousands(parts) ? '' : '.')
}

/** Nobody groups 1234125 as "1234.125": that is a computed cell with three decimals. */
function areThousands([first = '', second = '', ...rest]: string[]): boolean {
  return rest.length > 0 || (second.length === 3 && /^\d{1,3}$/.test(first) && Number(first) > 0)
}

import { groupThousands, plainQuantity } from '../../domain/index.js'

export const NO_DATE = 'tgl/bln/th'

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'Mei', 'Jun', 'Jul', 'Agt', 'Sep', 'Okt', 'Nov', 'Des']

/** A whole number with dots; a text counts by the number that it begins with. */
export function formatAngka(value: unknown): string {
  const number = typeof value === 'number' ? value : Number.parseFloat(String(value))
  return groupThousands(Number.isFinite(number) ? number : 0)
}

/** "12 pcs", "0,25 kg" */
export function formatQuantity(qty: number, unit?: string): string {
  return `${String(plainQuantity(qty)).replace('.', ',')} ${unit || 'pcs'}`
}

export function formatRupiah(value: unknown): string {
  return `Rp ${formatAngka(value)}`
}

/** "-Rp 12.345", for a figure that may be a loss. */
export function formatSignedRupiah(amount: number): string {
  return `${amount < 0 ? '-' : ''}${formatRupiah(Math.abs(amount))}`
}

/** "05 Agt 2026" */
export function formatIndoDate(day: string | null | undefined): string {
  const parts = (day ?? '').split('-')
  const [year, month, date] = parts
  return parts.length === 3 ? `${date} ${MONTHS[Number(month) - 1] ?? month} ${year}` : (day ?? '')
}

/** "05/08/2026", or the placeholder of a date field. */
export function formatDmyDate(day: string | null | undefined): string {
  return dayMonthYear(day) ?? NO_DATE
}

/** "05/08/2026", or the text as it is. */
export function formatDmyDateLoose(day: string | null | undefined): string {
  return dayMonthYear(day) ?? (day || '-')
}

function dayMonthYear(text: string | null | undefined): string | undefined {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})/.exec(text ?? '') ?? []
  return day && `${day}/${month}/${year}`
}

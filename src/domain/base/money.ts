/** 2345678.6 becomes "2.345.679"; by hand, since locale data differs between devices. */
export function groupThousands(value: number): string {
  const rounded = Math.round(value)
  const digits = String(Math.abs(rounded)).replace(/\B(?=(\d{3})+$)/g, '.')
  return rounded < 0 ? `-${digits}` : digits
}

export function formatRupiah(value: unknown, withPrefix = true): string {
  const amount = groupThousands(toNumber(value))
  return withPrefix ? `Rp ${amount}` : amount
}

/** "+Rp 500" for a gain and for nothing, "Rp -500" for a loss. */
export function formatRupiahWithPlus(amount: number): string {
  return `${amount >= 0 ? '+' : ''}${formatRupiah(amount)}`
}

/** As browsers write the currency: a no-break space, and the minus in front. */
export function formatRupiahCurrency(value: unknown): string {
  const amount = Math.round(toNumber(value))
  return `${amount < 0 ? '-' : ''}Rp\u00a0${groupThousands(Math.abs(amount))}`
}

export function parseRupiah(value: unknown): number {
  if (typeof value === 'number') return value
  return Number.parseInt(String(value || '').replace(/[^\d-]/g, ''), 10) || 0
}

const COMPACT_UNITS = [
  [1e9, 'M'],
  [1e6, 'jt'],
  [1e3, 'rb'],
] as const

export function formatCompactRupiah(value: unknown): string {
  const amount = toNumber(value)
  const unit = COMPACT_UNITS.find(([size]) => Math.abs(amount) >= size)
  if (!unit) return formatRupiah(amount)
  const [size, name] = unit
  return `Rp ${(amount / size).toFixed(1).replace('.0', '').replace('.', ',')} ${name}`
}

/** Grouped, without prefix, with at most three decimals behind a comma. */
export function formatRupiahSimple(value: unknown): string {
  const amount = toNumber(value)
  const thousandths = Math.round(Math.abs(amount) * 1000)
  const whole = groupThousands(Math.floor(thousandths / 1000))
  const fraction = String(thousandths % 1000)
    .padStart(3, '0')
    .replace(/0+$/, '')
  const text = fraction ? `${whole},${fraction}` : whole
  return amount < 0 && thousandths > 0 ? `-${text}` : text
}

function toNumber(value: unknown): number {
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

import { toTrimmedText } from '../base/fields.js'

export type PaymentKind = 'cash' | 'kasbon' | 'points' | 'qris' | 'transfer'

/** The headings of every report of takings, and the methods that belong to each, in lower case. */
export const paymentKinds: Readonly<Record<PaymentKind, { label: string; methods: RegExp }>> = {
  // A record that names no method is of a time when there was only cash.
  cash: { label: 'Tunai', methods: /^($|(cash|tunai)(\+|$))/ },
  kasbon: { label: 'Kasbon', methods: /^kasbon(\+|$)/ },
  // Paid with points alone.
  points: { label: 'Poin', methods: /^point?$/ },
  qris: { label: 'QRIS', methods: /^qris/ },
  transfer: { label: 'EDC / Transfer', methods: /^(transfer(\+|$)|edc)/ },
}

/** What no heading knows, such as "DEBIT", went through a bank and not into the drawer. */
const UNKNOWN: PaymentKind = 'transfer'

export function kindOfPayment(method: string | null | undefined): PaymentKind {
  const name = toTrimmedText(method).toLowerCase()
  const known = Object.keys(paymentKinds).filter(isPaymentKind)
  return known.find((kind) => paymentKinds[kind].methods.test(name)) ?? UNKNOWN
}

export function isPaymentKind(name: string): name is PaymentKind {
  return Object.hasOwn(paymentKinds, name)
}

export function isKasbonPaymentMethod(method: string | null | undefined): boolean {
  return kindOfPayment(method) === 'kasbon'
}

/*
 * Turns the stored name of a payment method into a short label, a receipt text and a tone. The
 * name is trimmed and put in capitals, then tried against an ordered list of patterns.
 */
import type { Tone } from '../../shell/page_elements.js'

export interface PaymentBadgeMeta {
  label: string
  /** The longer text of the receipt. */
  detailLabel: string
  tone: Tone
}

/** The first that fits counts. */
const BADGES: readonly [method: RegExp, label: string, detailLabel: string, tone: Tone][] = [
  [/^(CASH|TUNAI)$/, 'TUNAI', 'TUNAI', 'ok'],
  [/^(CASH|TUNAI)\+POINT?$/, 'TUNAI+POIN', 'TUNAI + POIN', 'warn'],
  [/^QRIS$/, 'QRIS', 'QRIS', 'info'],
  [/^QRIS\+POINT?$/, 'QRIS+POIN', 'QRIS + POIN', 'warn'],
  [/^POINT?$/, 'POIN', '100% POIN MEMBER', 'warn'],
  [/^KASBON$/, 'KASBON', 'KASBON / PIUTANG', 'brand'],
  [/^KASBON\+POINT?$/, 'KASBON+POIN', 'KASBON + POIN', 'brand'],
  [/\+POIN/, 'TF+POIN', 'TRANSFER + POIN', 'warn'],
]

export function getPaymentBadgeMeta(method: string | null | undefined): PaymentBadgeMeta {
  const name = method?.trim().toUpperCase() || 'CASH'
  // When no pattern fits, the empty array lets the defaults step in: "debit" shows as DEBIT in
  // both texts, with the plain tone. A missing or blank method has become CASH before this.
  const [, label = name, detailLabel = name, tone = 'plain'] = BADGES.find(([form]) => form.test(name)) ?? []
  return { label, detailLabel, tone }
}

/*
 * Holds the pieces the slip layouts share, so that headings, amounts and signature footers look
 * alike. A layout usually starts with openSlip, adds rows to the writer it returns and ends with
 * closeSlip, which cuts the paper and gives the bytes.
 */
import { formatRupiahSimple } from '../../domain/index.js'
import { EscPosWriter, type SignatureOptions } from '../escpos/escpos_writer.js'
import type { Fields } from '../fields.js'

export const DEFAULT_STORE_NAME = 'VELMORAN DUZUD'
export const OFFICIAL = 'Pejabat/Owner'

/** A row that is printed only when its field isn't 0. */
export type AmountRow = readonly [label: string, key: string, sign?: '+' | '-']

export function money(amount: number): string {
  return `Rp ${formatRupiahSimple(amount)}`
}

export function storeNameOf(record: Fields): string {
  return record.text('storeName') || DEFAULT_STORE_NAME
}

export function momentOf(record: Fields): string {
  return `${record.text('date', 'dateStr')} ${record.text('time', 'timeStr')}`.trim()
}

/**
 * Hands the writer back left-aligned and no longer bold, which the rows that follow count on.
 */
export function openSlip(paper: string, storeName: string, title: string): EscPosWriter {
  return new EscPosWriter(paper)
    .alignCenter()
    .bold()
    .paragraph(storeName)
    .line(title)
    .bold(false)
    .horizontalRule('=')
    .alignLeft()
}

export function closeSlip(slip: EscPosWriter, signatures: SignatureOptions): Uint8Array {
  return slip.handoverSignatureFooter(signatures).feedAndCut().getBytes()
}

export function writeAmountRows(slip: EscPosWriter, record: Fields, rows: readonly AmountRow[]): void {
  for (const [label, key, sign = ''] of rows) {
    const amount = record.amount(key)
    if (amount !== 0) slip.fittingRow(label, signed(sign, amount))
  }
}

/** What a row takes off may be less than nothing, and then adds. */
function signed(sign: '' | '+' | '-', amount: number): string {
  // A negative amount flips the sign and loses its own: "-" with -2000 prints "+Rp 2.000", not a
  // double minus. Rows without a sign pass the amount to money unchanged.
  const turned = { '': '', '+': '-', '-': '+' }[sign]
  return amount < 0 && sign ? turned + money(-amount) : sign + money(amount)
}

export function writeItem(slip: EscPosWriter, name: string, reckoning: string, subtotal: number): void {
  slip.paragraph(name).fittingRow(`  ${reckoning}`, money(subtotal))
}

/**
 * Draws its rule above only; a caller that wants the total closed off adds one below.
 */
export function writeTotal(slip: EscPosWriter, label: string, amount: number): void {
  slip.horizontalRule().bold().fittingRow(label, money(amount)).bold(false)
}

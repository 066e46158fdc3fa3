/*
 * Turns the given sales into CSV text, a head line and a line per sale, with the two money columns
 * masked unless showsMoney is set.
 */
import type { TransactionModel } from '../../domain/index.js'
import { piecesOf } from '../tab/report_figures.js'
import { type Column, csvLines } from './columns.js'

const COLUMNS: readonly Column<TransactionModel>[] = [
  ['ID Transaksi', 'plain', ({ id }) => id],
  ['Waktu', 'plain', ({ timestamp }) => timestamp],
  ['Kasir', 'text', ({ cashier }) => cashier],
  ['Metode Bayar', 'plain', ({ paymentMethod }) => paymentMethod],
  ['Total Item', 'plain', piecesOf],
  ['Total Tagihan', 'money', ({ grandTotal }) => grandTotal],
  ['Margin Profit', 'money', ({ profit }) => profit],
]

/**
 * Without sales the head line still comes out; no line break follows the last line.
 */
export function daySalesCsv(sales: readonly TransactionModel[], showsMoney: boolean): string {
  return csvLines(COLUMNS, sales, showsMoney).join('\n')
}

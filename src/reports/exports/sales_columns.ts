/*
 * Defines which columns the sales exports have, in which order, and how each cell comes from its
 * row. The lists are data for csvLines and workbookRows, which walk them for every row and mask
 * the money columns when the viewer may not see them. A head doubles as the key of the cell in a
 * workbook row, so within one list no two heads may be equal. The row types join a record with
 * figures worked out beforehand, which spares the cells a search through other records.
 */
import {
  costOfLines,
  type ExpenseRecord,
  isCancelledRecord,
  isVoidedRecord,
  type KasbonBalance,
  type KasbonPaymentRecord,
  type KasbonRecord,
  kindOfPayment,
  type LpbRecord,
  paymentKinds,
  type ReturnRecord,
  type TransactionLine,
  type TransactionRecord,
} from '../../domain/index.js'
import { piecesOf } from '../tab/report_figures.js'
import type { Column } from './columns.js'

export interface SaleRow {
  sale: TransactionRecord
  /** Of a sale on credit; 0, 0 and empty for any other. */
  credit: { dp: number; remaining: number; dueDate: string }
}

export interface LineRow {
  sale: TransactionRecord
  line: TransactionLine
}

export interface DebtRow {
  debt: KasbonRecord
  balance: KasbonBalance
  /**
   * Payments without the down payment, which balance.dpAmount shows in a column of its own.
   */
  instalments: number
}

/**
 * Opens the CSV and the sheet alike, so a column added here shifts every later one in both.
 */
const SALE_HEAD: readonly Column<SaleRow>[] = [
  ['No Struk', 'text', ({ sale }) => sale.id],
  ['Tanggal', 'text', ({ sale }) => sale.date],
  ['Waktu', 'text', ({ sale }) => sale.time],
  ['Kasir', 'text', ({ sale }) => sale.cashier],
  ['Shift', 'text', ({ sale }) => sale.shift || 'Shift 1'],
]

const SALE_CREDIT: readonly Column<SaleRow>[] = [
  ['DP Kasbon', 'money', ({ credit }) => credit.dp],
  ['Piutang Kasbon', 'money', ({ credit }) => credit.remaining],
  ['Jatuh Tempo', 'text', ({ credit }) => credit.dueDate],
]

/**
 * Differs from the sheet's list in some heads, in the order and in the text for a missing payment
 * method, so a change to one does not reach the other. A subtotal of 0 or none is written as the
 * grand total.
 */
export const SALES_IN_CSV: readonly Column<SaleRow>[] = [
  ...SALE_HEAD,
  ['Jumlah Item', 'plain', ({ sale }) => piecesOf(sale)],
  ['Subtotal', 'money', ({ sale }) => sale.subtotal || sale.grandTotal],
  ['Diskon', 'money', ({ sale }) => sale.discountAmount],
  ['Potongan Poin', 'money', ({ sale }) => sale.pointDiscount],
  ['Grand Total', 'money', ({ sale }) => sale.grandTotal],
  ['Total Bayar', 'money', ({ sale }) => sale.payableAmount],
  ['Total Modal', 'money', ({ sale }) => totalCostOf(sale)],
  ['Laba Bersih', 'money', ({ sale }) => sale.profit],
  ['Metode', 'text', ({ sale }) => sale.paymentMethod || 'cash'],
  ...SALE_CREDIT,
]

/** Some read the sheet by position: what is new goes behind. */
export const SALES_IN_SHEET: readonly Column<SaleRow>[] = [
  ...SALE_HEAD,
  ['Total Item', 'plain', ({ sale }) => piecesOf(sale)],
  ['Subtotal', 'money', ({ sale }) => sale.subtotal || sale.grandTotal],
  ['Diskon', 'money', ({ sale }) => sale.discountAmount],
  ['Grand Total', 'money', ({ sale }) => sale.grandTotal],
  ['Total Modal HPP', 'money', ({ sale }) => totalCostOf(sale)],
  ['Laba Bersih', 'money', ({ sale }) => sale.profit],
  ['Metode Bayar', 'text', ({ sale }) => sale.paymentMethod || 'TUNAI'],
  ...SALE_CREDIT,
  ['Potongan Poin', 'money', ({ sale }) => sale.pointDiscount],
  ['Kelompok Bayar', 'text', ({ sale }) => paymentKinds[kindOfPayment(sale.paymentMethod)].label],
]

/**
 * The total is price times quantity, so 3 pieces at 5000 give 15000. A discount on the whole
 * receipt is not taken off, and the sum over a receipt can differ from its grand total.
 */
export const SOLD_LINES: readonly Column<LineRow>[] = [
  ['No Struk', 'text', ({ sale }) => sale.id],
  ['Tanggal', 'text', ({ sale }) => sale.date],
  ['Barcode', 'text', ({ line }) => line.barcode || line.id],
  ['Nama Produk', 'text', ({ line }) => line.name],
  ['Harga Satuan', 'money', ({ line }) => line.price],
  ['Kuantitas', 'plain', ({ line }) => line.qty],
  ['Total Harga', 'money', ({ line }) => line.price * line.qty],
]

/**
 * Principal, down payment, paid total and rest come from one computed balance and not from the
 * debt record; the instalments are summed apart from it in debtRows.
 */
export const DEBTS: readonly Column<DebtRow>[] = [
  ['ID Kasbon', 'text', ({ debt }) => debt.id],
  ['No Struk', 'text', ({ debt }) => debt.trxId],
  ['Tanggal Nota', 'text', ({ debt }) => debt.date],
  ['Nama Pelanggan', 'text', ({ debt }) => debt.memberName],
  ['No WA / HP', 'text', ({ debt }) => debt.memberPhone],
  ['Total Tagihan', 'money', ({ balance }) => balance.principal],
  ['DP Tunai', 'money', ({ balance }) => balance.dpAmount],
  ['Cicilan Masuk', 'money', ({ instalments }) => instalments],
  ['Total Terbayar', 'money', ({ balance }) => balance.paidTotal],
  ['Sisa Piutang', 'money', ({ balance }) => balance.remaining],
  ['Jatuh Tempo', 'text', ({ debt }) => debt.dueDate ?? ''],
  ['Status', 'text', ({ balance }) => statusText(balance)],
  ['Kasir', 'text', ({ debt }) => debt.cashier],
  ['Catatan', 'text', ({ debt }) => debt.note],
]

export const DEBT_PAYMENTS: readonly Column<KasbonPaymentRecord>[] = [
  ['ID Bayar', 'text', ({ id }) => id],
  ['ID Kasbon', 'text', ({ kasbonId }) => kasbonId],
  ['No Struk', 'text', ({ trxId }) => trxId],
  ['Tanggal', 'text', ({ date }) => date],
  ['Waktu', 'text', ({ time }) => time],
  ['Nama Pelanggan', 'text', ({ memberName }) => memberName],
  ['Tipe', 'text', ({ isDp }) => (isDp ? 'DP Awal' : 'Cicilan / Pelunasan')],
  ['Metode Bayar', 'text', ({ paymentMethod }) => (paymentMethod || 'cash').toUpperCase()],
  ['Nominal', 'money', ({ amount }) => amount],
  ['Kasir', 'text', ({ cashier }) => cashier],
  ['Catatan', 'text', ({ note }) => note],
]

/**
 * The restock column can go unquoted because it holds one of two fixed texts without a comma.
 */
export const RETURNS: readonly Column<ReturnRecord>[] = [
  ['No Retur', 'text', ({ id }) => id],
  ['No Struk Asal', 'text', ({ originalTrxId }) => originalTrxId],
  ['Tanggal', 'text', ({ date }) => date],
  ['Waktu', 'text', ({ time }) => time],
  ['Kasir', 'text', ({ cashier }) => cashier],
  ['Alasan Retur', 'text', ({ reason }) => reason],
  ['Total Refund', 'money', ({ totalRefund }) => totalRefund],
  ['Status Restok', 'plain', ({ restocked }) => (restocked ? 'Masuk Rak' : 'Tidak Restok')],
]

/**
 * A voided expense keeps its row and its amount and is told apart by the status, so a plain sum of
 * the amounts includes it. Any source other than DRAWER reads as Owner.
 */
export const EXPENSES: readonly Column<ExpenseRecord>[] = [
  ['No Pengeluaran', 'text', ({ id }) => id],
  ['Tanggal', 'text', ({ date }) => date],
  ['Waktu', 'text', ({ time }) => time],
  ['Kategori', 'text', ({ category }) => category],
  ['Sumber Dana', 'text', ({ source }) => (source === 'DRAWER' ? 'Laci Kasir' : 'Owner')],
  ['Nominal', 'money', ({ amount }) => amount],
  ['Status', 'text', (expense) => (isVoidedRecord(expense) ? 'BATAL' : 'AKTIF')],
  ['Kasir', 'text', ({ cashier }) => cashier],
  ['Catatan', 'text', ({ note }) => note],
]

/** From the profit of the receipts above to that of the reports. */
export const PROFIT: readonly Column<readonly [text: string, amount: number]>[] = [
  ['Keterangan', 'text', ([text]) => text],
  ['Jumlah', 'money', ([, amount]) => amount],
]

/**
 * A cancelled receipt has its payment type replaced by DIBATALKAN, while its quantity and value
 * stay. A totalItems of 0 or none gives way to the number of lines.
 */
export const GOODS_RECEIPTS: readonly Column<LpbRecord>[] = [
  ['No LPB', 'text', ({ id }) => id],
  ['Tanggal', 'text', ({ date }) => date],
  ['Waktu', 'text', ({ time }) => time],
  ['Supplier', 'text', ({ supplierName }) => supplierName],
  ['No Faktur', 'text', ({ invoiceNo }) => invoiceNo],
  ['Metode Bayar', 'text', (receipt) => (isCancelledRecord(receipt) ? 'DIBATALKAN' : receipt.paymentType || 'KREDIT')],
  ['Total SKU', 'plain', ({ totalItems, items }) => totalItems || items.length],
  ['Total Qty', 'plain', ({ totalQty }) => totalQty],
  ['Total Nilai', 'money', ({ totalValue }) => totalValue],
  ['Operator', 'text', ({ operator }) => operator || 'Kasir'],
]

/** A sale that came from the backend has no total cost, but its lines have theirs. */
function totalCostOf({ totalCost, items }: TransactionRecord): number {
  // A recorded total of 0 stands; only a missing one is worked out from the lines.
  return totalCost ?? costOfLines(items)
}

/**
 * The order decides: a paid debt is LUNAS even when flagged as overdue, and a partly paid one that
 * is overdue reads JATUH TEMPO, not CICIL.
 */
function statusText({ status, isOverdue }: KasbonBalance): string {
  if (status === 'PAID') return 'LUNAS'
  if (isOverdue) return 'JATUH TEMPO'
  return status === 'PARTIAL' ? 'CICIL' : 'BELUM LUNAS'
}

/*
 * Assembles the contents of the sales CSV and of the workbook from the records of a period.
 * saleRows and debtRows first join each sale and debt with its credit figures; the column lists
 * then turn these rows into lines or cells. The CSV stacks its tables in one text, the workbook
 * has a sheet for each, and both leave out tables without rows, apart from the CSV's sales table.
 */
import {
  calculateKasbonBalance,
  isKasbonPaymentMethod,
  type ProductRecord,
  resolveKasbonDownPayment,
  sumBy,
} from '../../domain/index.js'
import type { Sheets } from '../../shell/files/spreadsheet.js'
import type { PosLists } from '../../store/disk/collections.js'
import type { PeriodRecords } from '../period.js'
import { computeReportFigures } from '../tab/report_figures.js'
import { type Column, csvLines, workbookRows } from './columns.js'
import {
  DEBT_PAYMENTS,
  DEBTS,
  type DebtRow,
  EXPENSES,
  GOODS_RECEIPTS,
  PROFIT,
  RETURNS,
  SALES_IN_CSV,
  SALES_IN_SHEET,
  type SaleRow,
  SOLD_LINES,
} from './sales_columns.js'

/** The documents of a period, and all debts: one that is owed stays owed after its period. */
export type SalesRecords = PeriodRecords & Pick<PosLists, 'kasbonRecords' | 'kasbonPayments'>

const NO_CREDIT = { dp: 0, remaining: 0, dueDate: '' }

export function buildSalesCsv(records: SalesRecords, showsMoney: boolean): string {
  // An empty line and a title set a table apart from the one above; without rows neither these nor
  // the head line are written.
  const section = <Row>(title: string, columns: readonly Column<Row>[], rows: readonly Row[]) =>
    rows.length > 0 ? ['', `--- ${title} ---`, ...csvLines(columns, rows, showsMoney)] : []
  return [
    ...csvLines(SALES_IN_CSV, saleRows(records), showsMoney),
    ...section('RINCIAN PIUTANG KASBON PELANGGAN', DEBTS, debtRows(records)),
    ...section('RIWAYAT PEMBAYARAN / CICILAN KASBON', DEBT_PAYMENTS, records.kasbonPayments),
    ...section('RIWAYAT RETUR BARANG & REFUND', RETURNS, records.returns),
    ...section('RIWAYAT PENERIMAAN BARANG MASUK (LPB SUPPLIER)', GOODS_RECEIPTS, records.lpbRecords),
    '',
  ].join('\n')
}

export function buildTransactionsWorkbook(
  records: SalesRecords,
  products: readonly ProductRecord[],
  showsMoney: boolean,
): Sheets {
  const lines = records.transactions.flatMap((sale) => sale.items.map((line) => ({ sale, line })))
  const sheets = {
    'Rekap Penjualan': workbookRows(inRupiah(SALES_IN_SHEET), saleRows(records), showsMoney),
    'Detail Item Terjual': workbookRows(SOLD_LINES, lines, showsMoney),
    'Rincian Piutang Kasbon': workbookRows(inRupiah(DEBTS), debtRows(records), showsMoney),
    'Riwayat Bayar Kasbon': workbookRows(inRupiah(DEBT_PAYMENTS), records.kasbonPayments, showsMoney),
    'Retur dan Refund': workbookRows(inRupiah(RETURNS), records.returns, showsMoney),
    'Pengeluaran Toko': workbookRows(inRupiah(EXPENSES), records.expenses, showsMoney),
    'Laba Bersih': workbookRows(inRupiah(PROFIT), profitRows(records, products), showsMoney),
  }
  // The profit sheet has six fixed rows, so it remains even when the others are dropped.
  return Object.fromEntries(Object.entries(sheets).filter(([, rows]) => rows.length > 0))
}

/**
 * Losses and expenses are negated, so a return loss of 4000 appears as -4000. The effect of the
 * stock count carries its own sign and goes in as it is.
 */
function profitRows(records: SalesRecords, products: readonly ProductRecord[]): [string, number][] {
  const figures = computeReportFigures(records, products)
  return [
    ['Laba dari struk', figures.saleProfit],
    ['Retur pelanggan', -figures.returnLoss],
    ['Selisih stock opname', figures.opnameImpact],
    ['Barang rusak / dibuang', -figures.wasteLoss],
    ['Pengeluaran dari laci kasir', -figures.drawerExpenses],
    ['Laba bersih', figures.netProfit],
  ]
}

/**
 * Gives new tuples and leaves the shared lists as they are: the CSV takes the same DEBTS with the
 * heads bare.
 */
function inRupiah<Row>(columns: readonly Column<Row>[]): Column<Row>[] {
  return columns.map(([head, kind, cell]) => [kind === 'money' ? `${head} (Rp)` : head, kind, cell])
}

function saleRows({ transactions, kasbonRecords }: SalesRecords): SaleRow[] {
  return transactions.map((sale) => {
    if (!isKasbonPaymentMethod(sale.paymentMethod)) return { sale, credit: NO_CREDIT }
    // The sale's own due date wins, then that of the first debt with its receipt number, then
    // empty text.
    const dueDate = sale.kasbonDueDate || kasbonRecords.find(({ trxId }) => trxId === sale.id)?.dueDate || ''
    return { sale, credit: { ...resolveKasbonDownPayment(sale, kasbonRecords), dueDate } }
  })
}

function debtRows({ kasbonRecords, kasbonPayments }: SalesRecords): DebtRow[] {
  return kasbonRecords.map((debt) => {
    const payments = kasbonPayments.filter(({ kasbonId }) => kasbonId === debt.id)
    // Of a down payment of 50000 and an instalment of 20000 this yields 20000, while the balance
    // below is given both payments.
    const instalments = sumBy(payments, ({ isDp, amount }) => (isDp ? 0 : amount))
    return { debt, balance: calculateKasbonBalance(debt, payments), instalments }
  })
}

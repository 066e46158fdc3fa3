/*
 * Lays out two cash summaries, a sales report and a daily recap, as bytes for the receipt printer.
 * Both wrap the record in Fields, open a slip and pass that one writer through head, amount rows,
 * drawer and signatures, so the order of the calls is the order on paper. The row tables pair a
 * label with a field and a printed sign. Totals are read from the record as they stand and aren't
 * added up from the rows.
 */
import type { EscPosWriter } from '../escpos/escpos_writer.js'
import { Fields } from '../fields.js'
import {
  type AmountRow,
  closeSlip,
  momentOf,
  money,
  OFFICIAL,
  openSlip,
  storeNameOf,
  writeAmountRows,
  writeTotal,
} from './slip_parts.js'

/**
 * The first row details the cash line that the report prints just before this table, so it has to
 * stay first.
 */
const METHOD_ROWS: readonly AmountRow[] = [
  ['    (incl. DP Kasbon):', 'kasbonDpAmount'],
  ['  Pelunasan Kasbon:', 'kasbonCashIn', '+'],
  ['  Pelunasan Kasbon Bank:', 'kasbonBankIn', '+'],
  ['  QRIS:', 'qrisAmount'],
  ['  EDC / Kartu:', 'edcAmount'],
  ['  Transfer Bank:', 'transferAmount'],
  ['  Piutang Kasbon:', 'kasbonAmount'],
  ['  Retur Penjualan:', 'refundTotal', '-'],
]

/**
 * Signed rows are shown as moving the drawer's cash, unsigned ones are for information. The last
 * row corrects the refund row above it: with refunds of 3000, of which 1000 was credited, they
 * read "-Rp 3.000" and "+Rp 1.000", so 2000 left in cash.
 */
const CASH_FLOW_ROWS: readonly AmountRow[] = [
  ['  Pelunasan Kasbon:', 'kasbonCashIn', '+'],
  ['  Pelunasan Kasbon Bank:', 'kasbonBankIn'],
  ['  Retur Supplier Tunai:', 'supplierReturnCashIn', '+'],
  ['  Penjualan QRIS:', 'qrisSales'],
  ['  Penjualan EDC:', 'edcSales'],
  ['  Piutang Kasbon:', 'kasbonSales'],
  ['  Kas Sebelumnya:', 'earlierCash', '+'],
  ['  Setor Kas (Cash Drop):', 'cashDropAmount', '-'],
  ['  Pengeluaran (Laci):', 'drawerExpenseAmount', '-'],
  // Without a sign: the owner's money never was in the drawer.
  ['  Pengeluaran (Owner):', 'ownerExpenseAmount'],
  ['  Retur Penjualan:', 'refundTotal', '-'],
  // What of it was no cash.
  ['    (Potong Kasbon):', 'creditedRefunds', '+'],
]

/** Whose sales the report has besides those of the open shift. */
const OTHERS_ROWS: readonly AmountRow[] = [
  ['  Termasuk Shift Ditutup:', 'closedShiftSales'],
  ['  Termasuk Kasir Lain:', 'otherTillSales'],
]

/** The rest of the day's cash, which lies in no drawer of this shift. */
const ELSEWHERE_ROWS: readonly AmountRow[] = [
  ['Setoran Shift Ditutup:', 'closedShiftCash'],
  ['Kas di Kasir Lain:', 'otherTillCash'],
]

export function layoutSalesReport(data: object, paper = '58mm'): Uint8Array {
  const totals = new Fields(data)
  // The same field makes writeHead print the period in place of the date and time.
  const title = totals.text('period') ? '*** LAPORAN PENJUALAN ***' : '*** LAPORAN PENJUALAN SHIFT ***'
  const slip = openSlip(paper, storeNameOf(totals).toUpperCase(), title)
  writeHead(slip, totals, ['Tgl', 'Kasir', `Struk: ${totals.amount('trxCount')} Transaksi`])
  slip.alignLeft().bold().line('RINCIAN METODE BAYAR:').bold(false)
  // Written directly rather than through a row table, so that cash sales of 0 still show.
  slip.fittingRow('  Tunai (Cash):', money(totals.amount('cashAmount', 'cashSales')))
  writeAmountRows(slip, totals, METHOD_ROWS)
  writeAmountRows(slip, totals, OTHERS_ROWS)
  // A recorded 0 is still a drawer and prints "Rp 0"; a report without the field leaves out the
  // whole block, with the cash held elsewhere.
  if (totals.given('drawerCash') !== undefined) writeDrawer(slip, totals, 'KAS LACI INI:', 'drawerCash')
  return closeSummary(slip, totals, 'Kasir')
}

export function layoutDailyRecap(data: object, paper = '58mm'): Uint8Array {
  const totals = new Fields(data)
  const slip = openSlip(paper, storeNameOf(totals).toUpperCase(), '*** REKAP KAS HARIAN ***')
  writeHead(slip, totals, ['Tanggal', 'Petugas', `Total Trx: ${totals.amount('trxCount')} Nota Selesai`])
  slip.bold().line('RINCIAN ARUS KAS:').bold(false)
  slip.fittingRow('  Modal Awal (Kas Laci):', money(totals.amount('initialCash')))
  slip.fittingRow('  Penjualan Tunai:', money(totals.amount('cashSales')))
  writeAmountRows(slip, totals, CASH_FLOW_ROWS)
  writeDrawer(slip, totals, 'ESTIMASI KAS LACI:', 'expectedCash')
  return closeSummary(slip, totals, 'Petugas')
}

function writeHead(
  slip: EscPosWriter,
  totals: Fields,
  [dateLabel, personLabel, countLine]: [string, string, string],
): void {
  const cashier = totals.text('cashier', 'cashierName') || 'Kasir'
  const period = totals.text('period')
  if (period) slip.fittingRow(`Periode: ${period}`)
  else slip.fittingRow(`${dateLabel}: ${totals.text('date', 'dateStr')}`, totals.text('time', 'timeStr'))
  // Cut to 14 characters, the name leaves room for the shift: "Petugas: " and 14 make 23, and
  // "Shift: 2" brings it to 31 of the 32 columns on 58 mm paper.
  slip.fittingRow(`${personLabel}: ${cashier.slice(0, 14)}`, `Shift: ${totals.text('shift') || '1'}`)
  slip.fittingRow(countLine)
  // writeTotal draws a rule above the turnover but none below, hence the one that follows.
  writeTotal(slip, 'OMZET BERSIH:', totals.amount('totalTurnover', 'omzet'))
  slip.horizontalRule()
}

function writeDrawer(slip: EscPosWriter, totals: Fields, label: string, key: string): void {
  writeTotal(slip, label, totals.amount(key))
  writeAmountRows(slip, totals, ELSEWHERE_ROWS)
}

function closeSummary(slip: EscPosWriter, totals: Fields, nameless: string): Uint8Array {
  return closeSlip(slip, {
    leftHeader: 'Dibuat oleh,',
    rightHeader: 'Diperiksa,',
    leftRole: totals.text('cashier', 'cashierName') || nameless,
    rightRole: OFFICIAL,
    printedAt: momentOf(totals),
  })
}

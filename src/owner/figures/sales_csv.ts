/*
 * Writes the filtered sales as CSV text and, if there are debts, a second table of them below.
 * Each table is described by a record of columns: its keys make the header, and its functions read
 * one row. Credit terms and profit are worked out for each sale beforehand, so the columns only
 * pick values, and csvLines turns either table into lines.
 */
import { csvEscape, normalizeShiftLabel, type TransactionRecord } from '../../domain/index.js'
import { kasbonStatusOf } from '../../markup/kasbon_status.js'
import { getFilteredTransactions } from '../data/filters.js'
import { dashboardData } from '../data/state.js'
import { extractTerminalSlot } from '../data/terminal_slot.js'
import { type CreditTerms, creditTermsOf, type Debt, getOwnerKasbonData } from './debts.js'
import { buildProductCostMap, getTrxNetProfit, getTrxPayable, getTrxPointDiscount } from './sale_money.js'

/** A text goes between quotes, a number stands bare. */
type Columns<Row> = Readonly<Record<string, (row: Row) => string | number>>

/**
 * The order of the entries is the order of the columns in the text, so moving one moves it for
 * whoever reads the export. A sale without credit terms shows 0 for both credit amounts and an
 * empty due date.
 */
const SALE_COLUMNS: Columns<{ sale: TransactionRecord; credit: CreditTerms | undefined; profit: number }> = {
  'ID Transaksi': ({ sale }) => sale.id,
  Tanggal: ({ sale }) => sale.date,
  Jam: ({ sale }) => sale.time,
  Kasir: ({ sale }) => sale.cashier || 'Kasir',
  Shift: ({ sale }) => normalizeShiftLabel(sale.shift),
  Terminal: ({ sale }) => extractTerminalSlot(sale),
  'Metode Bayar': ({ sale }) => sale.paymentMethod || 'cash',
  'Grand Total': ({ sale }) => sale.grandTotal,
  'Potongan Poin': ({ sale }) => getTrxPointDiscount(sale),
  'Total Bayar': ({ sale }) => getTrxPayable(sale),
  'DP Kasbon': ({ credit }) => credit?.dp ?? 0,
  'Piutang Kasbon': ({ credit }) => credit?.remaining ?? 0,
  'Jatuh Tempo': ({ credit }) => credit?.dueDate ?? '',
  'Laba Bersih': ({ profit }) => profit,
}

/**
 * The amounts and the status are read from the same balance, apart from the instalments, which the
 * debt carries itself.
 */
const DEBT_COLUMNS: Columns<Debt> = {
  'ID Kasbon': ({ account }) => account.id,
  'No Struk': ({ account }) => account.trxId,
  'Tanggal Nota': ({ account }) => account.date,
  Pelanggan: ({ account }) => account.memberName,
  'No WA / HP': ({ account }) => account.memberPhone,
  'Total Tagihan': ({ balance }) => balance.principal,
  'DP Tunai': ({ balance }) => balance.dpAmount,
  'Cicilan Masuk': ({ instalments }) => instalments,
  'Total Terbayar': ({ balance }) => balance.paidTotal,
  'Sisa Piutang': ({ balance }) => balance.remaining,
  'Jatuh Tempo': ({ account }) => account.dueDate ?? '',
  Status: ({ balance }) => kasbonStatusOf(balance).label,
  Catatan: ({ account }) => account.note,
}

/** The sales that the page shows, then the debts of every period. Saving the text is the caller's affair. */
export function exportTransactionsCsv(): string {
  // Built once here; otherwise getTrxNetProfit would go through all products again for each sale.
  const costs = buildProductCostMap(dashboardData.products)
  const sales = getFilteredTransactions().map((sale) => {
    return { sale, credit: creditTermsOf(sale), profit: getTrxNetProfit(sale, costs) }
  })
  const debts = getOwnerKasbonData()
  // The empty string becomes a blank line between the tables. The debts have columns of their own,
  // so a reader has to start a new table at the title. Without debts the text ends with the last
  // sale, or with the header if there are no sales.
  const appendix = debts.length > 0 ? ['', '--- RINCIAN PIUTANG KASBON ---', ...csvLines(debts, DEBT_COLUMNS)] : []
  return [...csvLines(sales, SALE_COLUMNS), ...appendix].join('\n')
}

/**
 * Keys and values of one object come in the same order, which keeps each value under its header.
 * The header names are not escaped, so a new one must hold no comma, quote or line break. Without
 * rows the header alone remains.
 */
function csvLines<Row>(rows: readonly Row[], columns: Columns<Row>): string[] {
  const field = (value: string | number) => (typeof value === 'number' ? value : csvEscape(value))
  const line = (row: Row) => Object.values(columns).map((read) => field(read(row)))
  return [Object.keys(columns), ...rows.map(line)].map((fields) => fields.join(','))
}

/*
 * Gathers the functions of the reports tab into one object and adds a summary of a single day's
 * sales. The two sides have different sources: the filtered getters read the records in `pos` for
 * the period chosen in the tab, while the daily summary asks the transaction repository for a day
 * and ignores that period. `render` brings them together by drawing the tab first and then writing
 * the summary once its sales have arrived.
 */
import {
  formatDateIso,
  formatRupiah,
  isStockOpnameMutation,
  joinSafeHtml,
  type SafeHtml,
  safeHtml,
  sumBy,
  type TransactionModel,
} from '../../domain/index.js'
import { LOCKED_MASK } from '../../markup/masked_money.js'
import { badge } from '../../markup/records.js'
import { downloadFile } from '../../shell/files/download_file.js'
import { loadSpreadsheetLibrary, spreadsheetLibrary } from '../../shell/files/spreadsheet_library.js'
import { optional, renderInto, writeText } from '../../shell/page_elements.js'
import { hasRight } from '../../shell/rights.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { logisticsDao as goodsReceipts } from '../../store/repositories/logistics_dao.js'
import { transactionRepository } from '../../store/repositories/transaction_repository.js'
import { pos } from '../../store/state/pos.js'
import { daySalesCsv } from '../exports/day_sales_csv.js'
import { exportProductsToExcel } from '../exports/product_export.js'
import {
  executeExportTransactionsCSV,
  executeExportTransactionsToExcel,
  exportTransactionsCSV,
  exportTransactionsToExcel,
} from '../exports/sales_export.js'
import { reportPeriod, selectByPeriod } from '../period.js'
import { printCurrentTabSalesReport } from './period_print.js'
import { renderLpbReportsTable, renderReports, setReportFilter } from './reports_view.js'
import { renderValuationReport, toggleValuationReportAccordion } from './valuation_view.js'

/**
 * The totals and the count are taken from the very `transactions` that are returned with them, so
 * they agree with the rows shown.
 */
export interface DailySalesSummary {
  totalRevenue: number
  totalProfit: number
  count: number
  transactions: TransactionModel[]
}

/** Where `render` writes the day's summary: elements that an embedding page may bring. */
const SUMMARY_IDS = {
  totalRevenueLabelId: 'report-total-revenue',
  totalProfitLabelId: 'report-total-profit',
  transactionCountLabelId: 'report-transaction-count',
  transactionTableBodyId: 'report-transaction-table',
  lpbTableBodyId: 'report-lpb-table',
}

/** The reports tab under its published name. */
export class ReportsScreen {
  static readonly _loadXlsxModule = loadSpreadsheetLibrary

  readonly config: typeof SUMMARY_IDS

  /**
   * The defaults are the shared repositories. Passing others changes the daily summary and the
   * receipt history, but not the filtered getters, which read `pos` directly.
   */
  constructor(
    readonly transactionRepo = transactionRepository,
    readonly logisticsDao = goodsReceipts,
    readonly klerkRepo = klerkRepository,
    config: Partial<typeof SUMMARY_IDS> = {},
  ) {
    // Ids that are not given keep their defaults. A key passed as undefined still replaces its
    // default, so leave it out instead.
    this.config = { ...SUMMARY_IDS, ...config }
  }

  /**
   * Read from the shared period each time, so a filter changed elsewhere in the tab is seen here
   * without copying it.
   */
  get dateFilter(): string {
    return reportPeriod.chosen
  }

  readonly setReportFilter = setReportFilter
  /**
   * Arrow fields keep `this`, so these getters can be handed over as plain callbacks. They select
   * anew on each call instead of caching.
   */
  readonly getReportFilter = () => this.dateFilter
  readonly getFilteredTransactions = () => selectByPeriod(pos.transactions, this.dateFilter)
  readonly getFilteredReturns = () => selectByPeriod(pos.returns, this.dateFilter)
  readonly getFilteredLpbRecords = () => selectByPeriod(pos.lpbRecords, this.dateFilter)
  /**
   * Mutations hold other stock movements as well, so they are narrowed to stock counts before the
   * period is applied.
   */
  readonly getFilteredStockOpname = () => selectByPeriod(pos.mutations.filter(isStockOpnameMutation), this.dateFilter)
  readonly getFilteredWasteRecords = () => selectByPeriod(pos.wasteRecords, this.dateFilter)
  readonly getFilteredExpenses = () => selectByPeriod(pos.expenses, this.dateFilter)

  readonly renderReports = renderReports
  readonly renderValuationReport = renderValuationReport
  readonly toggleValuationReportAccordion = toggleValuationReportAccordion
  readonly renderLpbReportsTable = renderLpbReportsTable
  readonly printCurrentTabSalesReport = printCurrentTabSalesReport

  readonly downloadFileUniversal = downloadFile
  readonly _resolveSyncXlsx = spreadsheetLibrary
  readonly exportTransactionsCSV = exportTransactionsCSV
  readonly executeExportTransactionsCSV = executeExportTransactionsCSV
  readonly exportTransactionsToExcel = exportTransactionsToExcel
  readonly executeExportTransactionsToExcel = executeExportTransactionsToExcel
  readonly exportProductsToExcel = exportProductsToExcel

  /** The sales of the day that the text begins with; without one, of today. */
  async getDailySummary(day = formatDateIso()): Promise<DailySalesSummary> {
    // The default applies to undefined only, which is why callers can pass on their own optional
    // `day` and still get today.
    const transactions = await this.transactionRepo.getDailyTransactions(day)
    return {
      totalRevenue: sumBy(transactions, ({ grandTotal }) => grandTotal),
      totalProfit: sumBy(transactions, ({ profit }) => profit),
      count: transactions.length,
      transactions,
    }
  }

  getLpbHistory() {
    return this.logisticsDao.getAll()
  }

  async exportDailyTransactionsToCsv(day?: string): Promise<string> {
    // The right is checked after the sales have arrived, so the file follows the rights held at
    // that moment, not at the click.
    return daySalesCsv((await this.getDailySummary(day)).transactions, hasRight('VIEW_FINANCIALS'))
  }

  async render(day?: string): Promise<void> {
    // Runs before the first await, so the tab is drawn at once and doesn't wait for the
    // repository.
    renderReports()
    const { totalRevenue, totalProfit, count, transactions } = await this.getDailySummary(day)
    // The check is made per amount, and the same function is passed to the rows, so totals and
    // rows are masked alike.
    const money = (amount: number) => (hasRight('VIEW_FINANCIALS') ? formatRupiah(amount) : LOCKED_MASK)
    writeText(optional(this.config.totalRevenueLabelId), money(totalRevenue))
    writeText(optional(this.config.totalProfitLabelId), money(totalProfit))
    writeText(optional(this.config.transactionCountLabelId), `${count} Transaksi`)
    renderInto(optional(this.config.transactionTableBodyId), summaryRows(transactions, money))
  }
}

/**
 * One instance with the default repositories and ids. It stores no period or records, so sharing
 * it keeps nothing stale.
 */
export const reportsScreen = new ReportsScreen()

function summaryRows(sales: readonly TransactionModel[], money: (amount: number) => string): SafeHtml {
  // The 5 matches the cells of a summary row below.
  if (sales.length === 0) return safeHtml`<tr><td colspan="5">Belum ada transaksi hari ini</td></tr>`
  const row = ({ id, time, cashier, paymentMethod, grandTotal }: TransactionModel) =>
    safeHtml`<tr><td>${id}</td><td>${time}</td><td>${cashier}</td><td>${badge(paymentMethod)}</td><td data-figure>${money(grandTotal)}</td></tr>`
  return joinSafeHtml(sales.map(row))
}

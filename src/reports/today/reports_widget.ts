/*
 * Bundles the report dialogs, the day's slips and the downloads in one shared object. Most of it
 * hands on functions of other modules. It keeps no records of its own: sales and products are read
 * from pos at each call, and the chosen receipt method from receiptsView. The two CSV exports save
 * a file and also return its text.
 */
import { formatLocalIsoDate, type TransactionRecord } from '../../domain/index.js'
import { downloadFile } from '../../shell/files/download_file.js'
import { pos } from '../../store/state/pos.js'
import { catalogueCsv } from '../exports/product_columns.js'
import { selectByPeriod } from '../period.js'
import { reportsScreen } from '../tab/reports_screen.js'
import { computeDailyRecap, type DailyRecapSummary } from './daily_recap.js'
import { printDailyRecapReceipt, printShiftReportReceipt } from './day_prints.js'
import { initRecapModal } from './recap_dialog.js'
import { filterReceiptsByMethod, initReceiptsModal, receiptsView, renderReceiptsList } from './receipts_dialog.js'
import type { ReceiptMethod } from './receipts_rules.js'
import { initReportModal } from './shift_report_dialog.js'

export function getTodayTransactions(): TransactionRecord[] {
  return selectByPeriod(pos.transactions, 'today')
}

/** The report dialogs of the menu under their published name. */
export class ReportsAnalyticsModalWidget {
  /**
   * The instance is a constant declared further down. That works because it is read when this is
   * called, not while the class is being defined.
   */
  static getInstance(): ReportsAnalyticsModalWidget {
    return reportsAnalyticsModalWidget
  }

  readonly reportsScreen = reportsScreen
  readonly renderReports = reportsScreen.renderReports
  readonly downloadFileUniversal = downloadFile
  readonly initReportModal = initReportModal
  readonly initRecapModal = initRecapModal
  readonly initReceiptsModal = initReceiptsModal
  readonly filterReceiptsByMethod = filterReceiptsByMethod
  readonly renderReceiptsList = renderReceiptsList
  readonly printShiftReportReceipt = printShiftReportReceipt
  readonly printDailyRecapReceipt = printDailyRecapReceipt

  /**
   * A getter, because the method changes with each choice of a pill. A field would keep the value
   * from the time the instance was made.
   */
  get activeReceiptsMethod(): ReceiptMethod {
    return receiptsView.method
  }

  computeTodayDailyRecapSummary(): DailyRecapSummary {
    return computeDailyRecap(pos)
  }

  /** The short catalogue as CSV; the workbook is the screen's. */
  exportProductsToExcel(): string {
    return downloadCsv('Katalog-Produk', catalogueCsv(pos.products))
  }

  async exportTransactionsCSV(): Promise<string> {
    // The text is awaited first, so an export that fails rejects here and downloads nothing.
    return downloadCsv('Transaksi', await reportsScreen.exportDailyTransactionsToCsv())
  }
}

/**
 * The field initialisers run here, at import, so the modules whose functions they copy must have
 * been evaluated by then.
 */
export const reportsAnalyticsModalWidget = new ReportsAnalyticsModalWidget()

function downloadCsv(title: string, text: string): string {
  downloadFile(text, `${title}-${formatLocalIsoDate()}.csv`)
  return text
}

import { ReportsScreen, reportsScreen } from './tab/reports_screen.js'
import {
  getTodayTransactions,
  ReportsAnalyticsModalWidget,
  reportsAnalyticsModalWidget as widget,
} from './today/reports_widget.js'

export const reportGlobals = {
  ReportsScreen,
  reportsScreen,
  setReportFilter: reportsScreen.setReportFilter,
  getFilteredTransactions: reportsScreen.getFilteredTransactions,
  getFilteredReturns: reportsScreen.getFilteredReturns,
  getFilteredLpbRecords: reportsScreen.getFilteredLpbRecords,
  renderReports: reportsScreen.renderReports,
  renderValuationReport: reportsScreen.renderValuationReport,
  toggleValuationReportAccordion: reportsScreen.toggleValuationReportAccordion,
  renderLpbReportsTable: reportsScreen.renderLpbReportsTable,
  printCurrentTabSalesReport: reportsScreen.printCurrentTabSalesReport,

  downloadFileUniversal: reportsScreen.downloadFileUniversal,
  exportTransactionsCSV: reportsScreen.exportTransactionsCSV,
  executeExportTransactionsCSV: reportsScreen.executeExportTransactionsCSV,
  exportTransactionsToExcel: reportsScreen.exportTransactionsToExcel,
  executeExportTransactionsToExcel: reportsScreen.executeExportTransactionsToExcel,
  exportProductsToExcel: reportsScreen.exportProductsToExcel,

  ReportsAnalyticsModalWidget,
  reportsAnalyticsModalWidget: widget,
  getTodayTransactions,
  // None of these passes on an approval: only the menu and the supervisor's dialog can give one.
  printVelDailyRecapReceipt: (closing?: object): unknown => widget.printDailyRecapReceipt(closing),
  printVelShiftReportReceipt: (closing?: object): unknown => widget.printShiftReportReceipt(closing),
  initVelRecapModal: (): void => widget.initRecapModal(),
  initVelReportModal: (): void => widget.initReportModal(),
  initVelReceiptsModal: widget.initReceiptsModal,
  renderVelReceiptsList: widget.renderReceiptsList,
  filterVelReceiptsByMethod: widget.filterReceiptsByMethod,
}

/*
 * Prints the sales report for the period chosen in the reports tab. The right to see financials is
 * checked first, then the history is waited for, and only then are records selected, so the
 * printed totals don't rest on a partly loaded history.
 */
import { sanitizeStoreName, sumBy } from '../../domain/index.js'
import { printerService } from '../../printing/printer_service.js'
import { warn } from '../../shell/page_elements.js'
import { withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { periodTitle, reportPeriod, selectByPeriod } from '../period.js'
import { whenHistoryIsIn } from '../whole_history.js'

export function printCurrentTabSalesReport(): Promise<void> {
  const prompt = 'Otorisasi Cetak Laporan Penjualan (Khusus Pejabat Toko)'
  const refusal = 'Akses ditolak: cetak laporan penjualan memerlukan otorisasi data finansial.'
  return withRight({ action: 'VIEW_FINANCIALS', prompt, refusal }, () =>
    whenHistoryIsIn(executePrintCurrentTabSalesReport),
  )
}

function executePrintCurrentTabSalesReport(): void {
  const { settings, currentUser } = pos
  const transactions = selectByPeriod(pos.transactions, reportPeriod.chosen)
  // Sales alone decide this: a period with returns but no sales prints nothing.
  if (transactions.length === 0) return warn('Tidak ada data transaksi pada periode filter ini untuk dicetak!')
  // The print is not awaited, so the caller's promise doesn't tell whether it succeeded. Refunds
  // are selected from the returns themselves, not through the sales listed.
  void printerService.printSalesReportUniversal({
    storeName: sanitizeStoreName(settings.storeName, 'Toko Kasir'),
    cashier: currentUser?.name || settings.cashierName || 'Kasir',
    shift: currentUser?.shift || settings.shiftName || 'Semua Shift',
    period: periodTitle(reportPeriod.chosen),
    transactions,
    refundTotal: sumBy(selectByPeriod(pos.returns, reportPeriod.chosen), ({ totalRefund }) => totalRefund),
  })
}

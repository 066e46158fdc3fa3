/*
 * Prints the two slips of the day, the sales report and the cash recap. Both pass the money gate
 * first, then compute a new recap from pos, add a common head and repeat some figures under the
 * further names that the slip is given. The recap is made when the work runs, so records that load
 * while it waits are counted.
 */
import { formatLocalIsoDate, formatTimeIso } from '../../domain/index.js'
import { printerService } from '../../printing/printer_service.js'
import { pos } from '../../store/state/pos.js'
import { computeDailyRecap, type DailyRecapSummary } from './daily_recap.js'
import { type Approval, withMoneyRight } from './money_gate.js'

/* Both slips are of the whole day, whichever closing a caller hands in, and say what of it lies in this drawer. */

export function printShiftReportReceipt(_closing?: object | null, approval: Approval = {}): boolean {
  // The result tells only whether the right was there. True doesn't mean that the slip is printed,
  // as the work may still be waiting for the history.
  return withMoneyRight('Otorisasi Cetak Laporan Penjualan Shift', approval, () => {
    const recap = computeDailyRecap(pos)
    return printerService.printSalesReportUniversal({
      ...recap,
      ...slipHead(recap),
      cashAmount: recap.cashSales,
      kasbonDpAmount: recap.kasbonDpAmount,
      qrisAmount: recap.qrisSales,
      transferAmount: recap.transferSales,
      kasbonAmount: recap.kasbonSales,
      kasbonCashIn: recap.kasbonCashIn,
      kasbonBankIn: recap.kasbonBankIn,
      refundTotal: recap.returnAmount,
    })
  })
}

export function printDailyRecapReceipt(_closing?: object | null, approval: Approval = {}): boolean {
  return withMoneyRight('Otorisasi Cetak Rekap Kas & Transaksi Harian', approval, () => {
    const recap = computeDailyRecap(pos)
    return printerService.printDailyRecapUniversal({
      ...recap,
      ...slipHead(recap),
      edcSales: recap.transferSales,
      refundTotal: recap.returnAmount,
      expectedCash: recap.drawerCash,
    })
  })
}

/**
 * The fallbacks use || and not ??, so an empty store name, cashier or shift is replaced just like
 * a missing one.
 */
function slipHead({ trxCount, netTurnover }: DailyRecapSummary) {
  return {
    storeName: pos.settings.storeName || 'VELMORAN DUZUD',
    date: formatLocalIsoDate(),
    time: formatTimeIso().slice(0, 5),
    cashierName: pos.currentUser?.name || 'Kasir',
    shift: pos.activeShift?.shift || '1',
    trxCount,
    totalTurnover: netTurnover,
  }
}

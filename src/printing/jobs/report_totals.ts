/*
 * Gathers the figures for the sales report and for the daily recap. Both build on today's summary,
 * which comes from a widget looked up at call time, and add the store name, the current date and
 * time, the cashier and the shift. The sales report turns to that summary only when the caller
 * gave neither totals nor sales. Without a summary, the result is just the heading fields.
 */
import {
  firstPresent,
  formatDottedTimeWithSeconds,
  formatNumericDate,
  normalizeDetailedSale,
  type PlainRecord,
  toPlainRecord,
  totalsByPayment,
} from '../../domain/index.js'
import { lookup } from '../../globals.js'
import type { POSStore } from '../../store/state/pos_state.js'
import { Fields, firstFilled } from '../fields.js'

/** The caller's own totals, else the sum of the caller's sales, else today's figures. */
export function salesReportTotals(data: PlainRecord, pos: POSStore): object {
  // One of these keys is enough to take the data as finished totals; it goes back as it came, with
  // no date or store name added.
  if (firstPresent(data, 'totalTurnover', 'omzet', 'cashAmount', 'cashSales') !== undefined) return data
  const given = new Fields(data)
  const storeName = given.text('storeName') || pos.settings.storeName
  if (Array.isArray(data.transactions) && data.transactions.length > 0) {
    // The order decides: a date or time in the data beats the current one, while the sums taken
    // from the sales beat figures of the same name in the data.
    return { ...now(), ...data, storeName, ...sumSalesByMethod(data.transactions, given.amount('refundTotal')) }
  }
  const today = todaysSummary()
  if (!today) return { ...now(), storeName: pos.settings.storeName }
  // The named fields follow `...today` because the slip uses other names than the summary:
  // `totalTurnover` is its `netTurnover`, `refundTotal` its `returnAmount`.
  return {
    ...today,
    ...now(),
    storeName,
    cashier: firstFilled(given.text('cashier', 'cashierName'), pos.currentUser?.name),
    shift: firstFilled(data.shift, pos.activeShift?.shift),
    trxCount: today.trxCount,
    totalTurnover: today.netTurnover,
    cashAmount: today.cashSales,
    kasbonDpAmount: today.kasbonDpAmount,
    qrisAmount: today.qrisSales,
    transferAmount: today.transferSales,
    kasbonAmount: today.kasbonSales,
    kasbonCashIn: today.kasbonCashIn,
    kasbonBankIn: today.kasbonBankIn,
    refundTotal: today.returnAmount,
  }
}

export function dailyRecapTotals(pos: POSStore): object {
  const head = { ...now(), storeName: pos.settings.storeName, cashier: 'Kasir' }
  const today = todaysSummary()
  if (!today) return head
  return {
    ...today,
    ...head,
    cashier: pos.currentUser?.name || head.cashier,
    shift: pos.activeShift?.shift,
    totalTurnover: today.netTurnover,
    edcSales: today.transferSales,
    refundTotal: today.returnAmount,
    expectedCash: today.drawerCash,
  }
}

/** The slip calls its turnover net, so the refunds come off as they do on today's. */
function sumSalesByMethod(sales: readonly unknown[], refunds: number): object {
  const totals = totalsByPayment(sales.map((sale) => normalizeDetailedSale(sale)))
  // Refunds of 30,000 on a turnover of 100,000 leave 70,000, and refunds above the turnover give 0
  // instead of a minus. The amounts by payment method stay as they were before refunds.
  return {
    trxCount: sales.length,
    totalTurnover: Math.max(0, totals.turnover - refunds),
    cashAmount: totals.cash.amount,
    kasbonDpAmount: totals.downPayments,
    qrisAmount: totals.qris.amount,
    transferAmount: totals.transfer.amount,
    kasbonAmount: totals.kasbon.amount,
  }
}

function todaysSummary(): PlainRecord | undefined {
  // The widget may be absent or have no summary to give, so callers have to cope with undefined.
  const summary = lookup('reportsAnalyticsModalWidget')?.computeTodayDailyRecapSummary()
  return summary && toPlainRecord(summary)
}

function now(): { dateStr: string; timeStr: string } {
  return { dateStr: formatNumericDate(), timeStr: formatDottedTimeWithSeconds() }
}

import { EscPosWriter } from './escpos/escpos_writer.js'
import { layoutNativeLabel, layoutQrisSlip, layoutTestPage } from './layouts/codes.js'
import { layoutDailyRecap, layoutSalesReport } from './layouts/day_summaries.js'
import { layoutCashDropSlip, layoutKlerkSlip, layoutReturSlip } from './layouts/drawer_slips.js'
import { layoutSaleReceipt } from './layouts/sale_receipt.js'
import { layoutLpbSlip, layoutRepackSlip } from './layouts/stock_slips.js'

/** The writer, with the layout of every document: a record and a paper width in, bytes out. */
export class EscPosBuilder extends EscPosWriter {
  static buildTransactionReceipt = layoutSaleReceipt
  static buildKlerkReceipt = layoutKlerkSlip
  static buildReturReceipt = layoutReturSlip
  static buildLpbReceipt = layoutLpbSlip
  static buildCashDropReceipt = layoutCashDropSlip
  static buildSalesReport = layoutSalesReport
  static buildDailyRecap = layoutDailyRecap
  static buildNativeLabel = layoutNativeLabel
  static buildTestReceipt = layoutTestPage
  static buildQrisReceipt = layoutQrisSlip
  static buildRepackReceipt = layoutRepackSlip
}

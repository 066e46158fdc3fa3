/*
 * Hangs the layout functions of the slips, reports and labels on a subclass of the ESC/POS writer,
 * so one class offers both the single printer commands and the finished documents. Nothing is laid
 * out until a caller runs one of the static functions.
 */
import { EscPosWriter } from './escpos/escpos_writer.js'
import { layoutDailyRecap, layoutSalesReport } from './layouts/day_summaries.js'
import { layoutCashDropSlip, layoutKlerkSlip, layoutReturSlip } from './layouts/drawer_slips.js'
import { layoutNativeLabel } from './layouts/product_label.js'
import { layoutQrisSlip } from './layouts/qris_slip.js'
import { layoutSaleReceipt } from './layouts/sale_receipt.js'
import { layoutLpbSlip, layoutRepackSlip } from './layouts/stock_slips.js'
import { layoutTestPage } from './layouts/test_page.js'

/** The writer, with the layout of every document: a record and a paper width in, bytes out. */
export class EscPosBuilder extends EscPosWriter {
  /**
   * These fields hold the imported functions themselves, so they can be handed on as plain values.
   */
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

/*
 * Gathers the functions for returns, cash drops, expenses, PINs and closings into one object,
 * under the names by which they are to be reached globally. It holds no logic of its own: an entry
 * points either to a method of the one shared widget or directly to the function of a dialog or
 * history.
 */
import { executeSaveVelCashDrop, saveVelCashDrop } from '../cash_drops/cash_drop_dialog.js'
import { reprintCashDropById } from '../cash_drops/cash_drop_history.js'
import { klerkGlobals } from '../closing/klerk_globals.js'
import { saveVelSelfPin } from '../own_pin/own_pin_dialog.js'
import { processVelRetur } from '../returns/return_dialog.js'
import { printVelReturReceipt, reprintVelReturById } from '../returns/return_history.js'
import { selection } from '../returns/return_selection.js'
import { CashierOpsModalWidget, cashierOpsModalWidget as widget } from './cashier_ops_widget.js'

/**
 * Later entries win over earlier ones of the same name, so what is listed here overrides the
 * closing entries spread at the top. The widget's methods are taken off it as plain values: called
 * by these names, they don't get the widget as `this` and must work without it. Some names share a
 * function, as `openReturModal` and `executeOpenReturModal` do, so a change to it reaches both.
 */
export const cashierOpsGlobals = {
  ...klerkGlobals,

  CashierOpsModalWidget,
  cashierOpsModalWidget: widget,

  ...selection,
  openReturModal: widget.openReturModal,
  executeOpenReturModal: widget.openReturModal,
  initVelReturModal: widget.initReturModal,
  selectVelReturRecentTrx: widget.selectRecentTrx,
  searchVelTransactionForRetur: widget.searchTransactionForRetur,
  loadVelTransactionDetails: widget.loadTransactionDetails,
  toggleVelReturItemSelection: widget.toggleItemSelection,
  stepVelReturQty: widget.stepQty,
  onVelReturQtyInput: widget.onQtyInput,
  recalcVelReturRefund: widget.recalcReturRefund,
  processVelRetur,
  executeProcessVelRetur: widget.processReturFromUI,
  printVelReturReceipt,
  renderReturnsHistoryTable: widget.renderReturnsHistoryTable,
  switchVelReturTab: widget.switchVelReturTab,
  searchVelReturHistory: widget.searchVelReturHistory,
  reprintVelReturById,

  initVelCashDropModal: widget.initCashDropModal,
  setVelCashDropPreset: widget.setCashDropPreset,
  setVelCashDropAllRemaining: widget.setCashDropAllRemaining,
  switchVelCashDropTab: widget.switchCashDropTab,
  renderVelCashDropHistory: widget.renderCashDropHistory,
  reprintCashDropById,
  saveVelCashDrop,
  executeSaveVelCashDrop,
  printVelCashDropSlip: widget.printCashDropSlip,

  openVelExpenseModal: widget.openExpenseModal,
  switchVelExpenseTab: widget.switchExpenseTab,
  setVelExpensePreset: widget.setExpensePreset,
  setVelExpenseSource: widget.setExpenseSource,
  saveVelExpense: widget.saveExpenseFromUI,
  voidVelExpense: widget.voidExpenseFromUI,

  initVelPinModal: widget.initPinModal,
  saveVelSelfPin,
  saveVelPin: saveVelSelfPin,
}

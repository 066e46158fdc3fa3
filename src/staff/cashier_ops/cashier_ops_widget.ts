/*
 * Gathers the cashier dialogs behind a single object, so that callers need one import instead of
 * one for each dialog. It does no work of its own: the getters read state that lives in the dialog
 * modules, and the fields hold references to functions of those modules. Since the state stays
 * there, a call through this object and a direct call to the same module act on the same
 * selection, form and running save.
 */
import type { FundingSource, TransactionRecord } from '../../domain/index.js'
import { type ToastType, toast } from '../../shell/notices/toast.js'
import * as cashDrop from '../cash_drops/cash_drop_dialog.js'
import { printCashDropSlip, renderCashDropHistory } from '../cash_drops/cash_drop_history.js'
import { cashDropSave, saveCashDrop, saveCashDropPersisted } from '../cash_drops/cash_drop_save.js'
import * as expense from '../expenses/expense_dialog.js'
import * as ownPin from '../own_pin/own_pin_dialog.js'
import * as retur from '../returns/return_dialog.js'
import { printReturReceipt, renderReturnsHistoryTable, searchVelReturHistory } from '../returns/return_history.js'
import { processRetur, processReturPersisted, returnSave } from '../returns/return_save.js'
import * as lines from '../returns/return_selection.js'

/** One face over the dialogs for returns, cash drops, expenses and one's own PIN. */
export class CashierOpsModalWidget {
  /**
   * Filled at the first call of getInstance, then reused.
   */
  static #instance: CashierOpsModalWidget | undefined

  static getInstance(): CashierOpsModalWidget {
    CashierOpsModalWidget.#instance ??= new CashierOpsModalWidget()
    return CashierOpsModalWidget.#instance
  }

  /**
   * A getter and not a field, because the selection changes while the page runs. A field would
   * keep the value it had when the object was built.
   */
  get activeReturTransaction(): TransactionRecord | null {
    return lines.selection.activeReturTransaction
  }

  get returSelectedItems(): Record<string, lines.SelectedLine> {
    return lines.selection.returSelectedItems
  }

  /**
   * True while a return is being saved, as told by the save itself; no second flag is kept here
   * that could fall out of step.
   */
  get isReturnProcessing(): boolean {
    return returnSave.isRunning
  }

  get isCashDropProcessing(): boolean {
    return cashDropSave.isRunning
  }

  /**
   * Follows the source set on the expense form, so it may change between two reads.
   */
  get activeExpenseSource(): FundingSource {
    return expense.expenseForm.source
  }

  showToast(message: string, type: ToastType = 'info'): void {
    toast(message, type)
  }

  /**
   * These fields are filled once, at construction, with the functions as they are then. Replacing
   * one on this object changes nothing for code that imports the function from its own module.
   */
  openReturModal = retur.openReturModal
  closeReturModal = retur.closeReturModal
  initReturModal = retur.initReturModal
  selectRecentTrx = retur.selectRecentTrx
  searchTransactionForRetur = retur.searchTransactionForRetur
  loadTransactionDetails = retur.loadTransactionDetails
  toggleItemSelection = lines.toggleItemSelection
  stepQty = lines.stepQty
  onQtyInput = lines.onQtyInput
  recalcReturRefund = lines.recalcReturRefund
  processReturFromUI = retur.processReturFromUI
  /**
   * The right-hand name is the import and not this field, since a bare name in a field initializer
   * is never looked up on the object.
   */
  processRetur = processRetur
  processReturPersisted = processReturPersisted
  printReturReceipt = printReturReceipt
  switchVelReturTab = retur.switchVelReturTab
  searchVelReturHistory = searchVelReturHistory
  renderReturnsHistoryTable = renderReturnsHistoryTable

  openCashDropModal = cashDrop.openCashDropModal
  closeCashDropModal = cashDrop.closeCashDropModal
  initCashDropModal = cashDrop.initCashDropModal
  setCashDropPreset = cashDrop.setCashDropPreset
  setCashDropAllRemaining = cashDrop.setCashDropAllRemaining
  switchCashDropTab = cashDrop.switchCashDropTab
  saveCashDropFromUI = cashDrop.saveCashDropFromUI
  executeSaveCashDrop = cashDrop.executeSaveCashDrop
  saveCashDropPersisted = saveCashDropPersisted
  saveCashDrop = saveCashDrop
  renderCashDropHistory = renderCashDropHistory
  printCashDropSlip = printCashDropSlip

  openExpenseModal = expense.openExpenseModal
  closeExpenseModal = expense.closeExpenseModal
  initExpenseModal = expense.initExpenseModal
  setExpensePreset = expense.setExpensePreset
  setExpenseSource = expense.setExpenseSource
  switchExpenseTab = expense.switchExpenseTab
  saveExpenseFromUI = expense.saveExpenseFromUI
  executeSaveExpense = expense.executeSaveExpense
  voidExpenseFromUI = expense.voidExpenseFromUI
  executeVoidExpense = expense.executeVoidExpense
  renderExpenseHistory = expense.renderExpenseHistory

  openPinModal = ownPin.openPinModal
  closePinModal = ownPin.closePinModal
  initPinModal = ownPin.initPinModal
  saveSelfPin = ownPin.saveSelfPin
  saveSelfPinFromUI = ownPin.saveSelfPinFromUI
}

/**
 * Built as soon as this module loads, so the imported modules must have their exports ready by
 * then. An import cycle could break that.
 */
export const cashierOpsModalWidget = CashierOpsModalWidget.getInstance()

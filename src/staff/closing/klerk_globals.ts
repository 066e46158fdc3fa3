/*
 * Lists the closing functions under the names by which they can be reached as globals, and
 * declares the types of two shared records. The smaller table is spread into the larger one, so a
 * function added to the first appears in both. Several names lead to the same function; whoever
 * changes one changes what all its names do.
 */
import type { KlerkRecord } from '../../domain/index.js'
import * as dialog from './klerk_dialog.js'
import * as queries from './klerk_queries.js'
import * as receipt from './klerk_receipt.js'

/**
 * Adds to the interface for the type checker only. Nothing is created at run time, so either key
 * holds a record only after something has set it.
 */
declare module '../../globals.js' {
  /* The store sets both when it saves a closing. */
  interface GlobalKeys {
    activeKlerkRecord: KlerkRecord | null
    lastCompletedKlerk: KlerkRecord | null
  }
}

/**
 * Frozen, so an entry can't be replaced after loading.
 */
export const klerkModal = Object.freeze({
  executeSubmitBlindKlerk: dialog.executeSubmitBlindKlerk,
  finishKlerkSession: dialog.finishKlerkSession,
  handleKlerkInputFormat: dialog.handleKlerkInputFormat,
  initVelKlerkModal: dialog.initVelKlerkModal,
  openKlerkModal: dialog.openKlerkModal,
  renderVelKlerkHistory: dialog.renderVelKlerkHistory,
  reprintVelKlerkById: receipt.reprintVelKlerkById,
  resetKlerkForm: dialog.resetKlerkForm,
  submitBlindKlerk: dialog.submitBlindKlerk,
  switchVelKlerkTab: dialog.switchVelKlerkTab,
})

/**
 * The spread copies the entries into a new object, which isn't frozen itself. A key repeated below
 * the spread would win over the copied one.
 */
export const klerkGlobals = {
  ...klerkModal,
  calculateKlerkTotals: dialog.calculateKlerkTotals,
  saveAndPrintKlerk: dialog.saveAndPrintKlerk,
  executeSaveAndPrintKlerk: dialog.saveAndPrintKlerk,
  renderKlerkHistoryTable: dialog.renderVelKlerkHistory,

  reprintKlerkDirect: receipt.reprintVelKlerkById,
  reprintKlerkDirectById: receipt.reprintVelKlerkById,
  openKlerkReceiptModalById: receipt.reprintVelKlerkById,
  reprintKlerkWithAuth: receipt.reprintKlerkWithAuth,
  printKlerkReceipt: receipt.printKlerkReceipt,
  printKlerkReceiptSystem: receipt.printKlerkReceiptSystem,
  renderKlerkReceipt: receipt.renderKlerkReceipt,
  openKlerkReceiptModal: receipt.openKlerkReceiptModal,
  openKlerkReceiptWithAuth: receipt.openKlerkReceiptModal,
  onCloseKlerkReceiptModal: receipt.onCloseKlerkReceiptModal,

  checkCashierHasKlerkedToday: queries.checkCashierHasKlerkedToday,
  getLatestKlerkTodayForCashier: queries.getLatestKlerkTodayForCashier,
  getUnklerkedTransactionsForCashier: queries.getUnklerkedTransactionsForCashier,
  getUnklerkedReturnsForCashier: queries.getUnklerkedReturnsForCashier,
  getOtherCashierUnklerkedTransactionsOnTerminal: queries.getOtherCashierUnklerkedTransactionsOnTerminal,
  isTransactionUnklerkedOnTerminal: queries.isTransactionUnklerkedOnTerminal,
}

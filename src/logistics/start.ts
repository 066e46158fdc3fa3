/*
 * Connects the stock dialogs to the page at start-up: first the keys, clicks and scans that their
 * product searches share, then the dialogs one by one. No call here hands a result to the next.
 */
import { registerDialogOpener } from '../shell/dialogs/dialog_openers.js'
import { startOlderReceipt } from './older_receipt/older_dialog.js'
import { startCountDialog } from './opname/count_dialog.js'
import { startCountSheet } from './opname/sheet_dialog.js'
import { initVelLpbModal } from './receipt/receipt_dialog.js'
import { RECEIPT_DIALOG } from './receipt/receipt_history.js'
import { listenToReceiptKeys } from './receipt/receipt_keys.js'
import { startRepackDialog } from './repack/repack_dialog.js'
import { startWorkbench } from './repack/workbench_dialog.js'
import { takeScansInDialogs } from './search/scanned_codes.js'
import { listenToSearches } from './search/search_keys.js'
import { startWasteDialog } from './waste/waste_dialog.js'

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startLogistics(): void {
  // These listeners sit on the document, so search fields that are drawn later are covered too.
  listenToSearches()
  takeScansInDialogs()
  // The opener is handed over, not called.
  registerDialogOpener(RECEIPT_DIALOG, initVelLpbModal)
  listenToReceiptKeys()
  startOlderReceipt()
  startCountDialog()
  startCountSheet()
  startWasteDialog()
  startRepackDialog()
  startWorkbench()
}

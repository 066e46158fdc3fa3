/*
 * Puts the printer service, the slip layouts and the printer dialog's actions under the names by
 * which other code calls them. Most entries are plain references to the one shared printer
 * service, and thin wrappers adapt those whose arguments differ. The engine and fallback sets are
 * published here by one install function, while the dialog's set is spread into a further set that
 * is only exported. The types of the sets are merged into the table of global names.
 */
import { attempt } from '../attempt.js'
import { callGlobal, lookup, publish } from '../globals.js'
import { escposToSheet } from './escpos/escpos_sheet.js'
import { EscPosBuilder } from './escpos_builder.js'
import { closingSheet, printClosingSheet } from './jobs/closing_sheet.js'
import type { PrintJobMeta } from './jobs/print_job.js'
import type { labelGlobals } from './labels/globals.js'
import { fillPrintPage } from './print_page.js'
import { PrinterService, printerService as printer } from './printer_service.js'
import { openVelPrinterModal } from './status/printer_actions.js'
import {
  selectVelPaperWidth,
  selectVelPrinterDriver,
  toggleVelAutoPrintReceipt,
  updateVelPrinterModalUI,
} from './status/printer_dialog.js'

type PrintingGlobals = typeof printerEngineGlobals & typeof printingGlobals & typeof labelGlobals

/**
 * An interface can be merged into one of another module, which a type alias can't. A name added to
 * one of the three objects is thus known to the global table without a second declaration.
 */
declare module '../globals.js' {
  interface GlobalKeys extends PrintingGlobals {}
}

/**
 * A missing flag counts as the narrow paper.
 */
const paperOf = (is80mm?: boolean) => (is80mm ? '80mm' : '58mm')

/**
 * Turns a layout that takes a paper name into one that takes a flag: buildReceiptEscPos(sale,
 * true) calls the layout with '80mm', and without the flag with '58mm'.
 */
function byPaperFlag(layout: (data: object, paper: string) => Uint8Array) {
  return (data: object, is80mm?: boolean) => layout(data, paperOf(is80mm))
}

/** On both pages. */
export const printerEngineGlobals = {
  PrinterService,
  printerService: printer,

  isBluetoothSupported: printer.isBluetoothSupported,
  // The arrow looks the method up at each call and keeps the printer as its receiver. The entries
  // without an arrow take the function as it stood when this module was loaded, and are called
  // detached from the printer.
  isBluetoothConnected: () => printer.isBluetoothConnected(),
  connectBluetoothPrinter: printer.connectBluetoothPrinter,
  connectBluetoothDeviceById: printer.connectBluetoothDeviceById,
  disconnectBluetoothPrinter: printer.disconnectBluetoothPrinter,
  scanBluetoothDevicesInModal: printer.scanBluetoothDevicesInModal,
  stopBluetoothScanInModal: printer.stopBluetoothScanInModal,
  isUsbSupported: printer.isUsbSupported,
  isUsbConnected: () => printer.isUsbConnected(),
  connectUsbPrinter: printer.connectUsbPrinter,
  disconnectUsbPrinter: printer.disconnectUsbPrinter,
  promptConnectPrinterIfDisconnected: printer.promptConnectPrinterIfDisconnected,

  sendBytesToPrinter: printer.sendBytesToPrinter,
  sendBytesToUsb: printer.sendBytesToUsb,
  // Bytes go straight to Bluetooth only while it is connected. Otherwise the general sender gets
  // the same bytes and meta, so a caller of this name needn't check the connection first.
  sendBytesToBluetooth: (bytes: Uint8Array, meta?: PrintJobMeta) =>
    printer.isBluetoothConnected()
      ? printer.sendBytesToBluetooth(bytes, meta)
      : printer.sendBytesToPrinter(bytes, meta),
  cancelOrClearPrintQueue: printer.cancelOrClearPrintQueue,

  printReceiptUniversal: printer.printReceiptUniversal,
  printReturReceiptUniversal: printer.printReturReceiptUniversal,
  printKlerkReceiptUniversal: printer.printKlerkReceiptUniversal,
  printLpbReceiptUniversal: printer.printLpbReceiptUniversal,
  printRepackReceiptUniversal: printer.printRepackReceiptUniversal,
  printCashDropReceiptUniversal: printer.printCashDropReceiptUniversal,
  printSalesReportUniversal: printer.printSalesReportUniversal,
  printDailyRecapUniversal: printer.printDailyRecapUniversal,
  printSalesReport: printer.printShiftReport,
  printDailyRecapReceipt: printer.printDailyRecap,
  printLabelsNativeFast: printer.printLabelsNativeFast,
  printTestReceipt: printer.printTestReceipt,
  testPrintReceipt: printer.printTestReceipt,

  buildReceiptEscPos: byPaperFlag(EscPosBuilder.buildTransactionReceipt),
  buildReturReceiptEscPos: byPaperFlag(EscPosBuilder.buildReturReceipt),
  buildKlerkReceiptEscPos: byPaperFlag(EscPosBuilder.buildKlerkReceipt),
  buildLpbReceiptEscPos: byPaperFlag(EscPosBuilder.buildLpbReceipt),
  buildRepackReceiptEscPos: byPaperFlag(EscPosBuilder.buildRepackReceipt),
  buildCashDropEscPos: byPaperFlag(EscPosBuilder.buildCashDropReceipt),
  buildSalesReportEscPos: byPaperFlag(EscPosBuilder.buildSalesReport),
  buildDailyRecapEscPos: byPaperFlag(EscPosBuilder.buildDailyRecap),
  // This layout takes no record, so the paper is its first argument and byPaperFlag doesn't fit.
  buildTestReceiptEscPos: (is80mm?: boolean) => EscPosBuilder.buildTestReceipt(paperOf(is80mm)),
  // Written out because byPaperFlag passes on two arguments only and would lose the kind.
  buildNativeLabelEscPos: (product: object, is80mm?: boolean, kind?: string) =>
    EscPosBuilder.buildNativeLabel(product, paperOf(is80mm), kind),

  initUniversalPrinterDriver: () => printer.initUniversalPrinterDriver(),
  updatePrinterStatusBadge: () => printer.updatePrinterStatusBadge(),
  updateBluetoothUI: printer.updateBluetoothUI,
  updateQuickBluetoothModalUI: printer.updateQuickBluetoothModalUI,
  openVelPrinterModal,
  handleBluetoothIndicatorClick: printer.handleBluetoothIndicatorClick,
  // The connect function is handed over uncalled, along with the text that introduces its error.
  handleUniversalConnectClick: () =>
    attempt('[PrinterService] Universal connect error:', printer.handleUniversalConnect),
  handleUniversalDisconnectClick: printer.handleUniversalDisconnect,
  togglePrinterDriverModeQuick: printer.togglePrinterDriverModeQuick,
  switchToUsbCableMode: printer.switchToUsbCableMode,
  copyBluetoothFlagUrl: printer.copyBluetoothFlagUrl,
}

/** On both pages too, but the till's reports lay their own over these, and declare them. */
export const printerFallbackGlobals = {
  // Being async, it answers with a promise in every case, and an error thrown while choosing the
  // driver becomes a rejection.
  changePrinterDriverMode: async (mode: string) => selectVelPrinterDriver(mode),
  printVelShiftReportReceipt: printer.printShiftReport,
  printVelDailyRecapReceipt: printer.printDailyRecap,
}

/**
 * The sets are published one after the other instead of being merged, as only the first belongs to
 * PrintingGlobals and so to the declared names.
 */
export function installPrinterGlobals(): void {
  publish('engine', printerEngineGlobals)
  publish('engine', printerFallbackGlobals)
}

/**
 * The two report entries are the same functions that the engine set offers as printSalesReport and
 * printDailyRecapReceipt.
 */
export const printerModal = {
  updateVelPrinterModalUI,
  selectVelPrinterDriver,
  selectVelPaperWidth,
  toggleVelAutoPrintReceipt,
  // Prints nothing itself but opens the batch dialog in the current label mode. Both globals are
  // looked up at the call, so they may be published after this module has loaded.
  executeVelLabelPrint: (): void => callGlobal('openBatchPrintModal', lookup('currentLabelMode')),
  printShiftReportReceipt: printer.printShiftReport,
  printDailyRecapReceipt: printer.printDailyRecap,
}

/**
 * The function named here is declared further down, which works because function declarations are
 * hoisted.
 */
export const printingGlobals = {
  ...printerModal,
  EscPosBuilder,
  preparePrintableReturReceipt,
  closingSheet,
  printClosingSheet,
  preparePrintableDailyRecapReceipt: EscPosBuilder.buildKlerkReceipt,
  preparePrintableSalesReportReceipt: EscPosBuilder.buildKlerkReceipt,
}

/** Puts the slip on the print page as well: the caller opens the system's dialog next. */
function preparePrintableReturReceipt(retur: object): Uint8Array {
  // No paper is passed here or to the sheet below, so the defaults of those two functions decide
  // the width, not the printer's setting.
  const bytes = EscPosBuilder.buildReturReceipt(retur)
  // The page is made from the very bytes that are returned, so both show the same slip.
  fillPrintPage(escposToSheet(bytes))
  return bytes
}

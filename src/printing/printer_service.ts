/*
 * Joins the print jobs, the Bluetooth and USB drivers and the status actions into one object on
 * top of the inherited printer state. A document method hands its record and a small host to a
 * job, and the job can pass bytes back through the host's `sendBytesToPrinter`, which ends in
 * `sendBytes`. Drivers and actions get this object itself, so they share its connection, queue and
 * flags. Members written as arrow fields keep their `this` when passed on as callbacks.
 * Construction installs no listeners: `initUniversalPrinterDriver` has to be called for that.
 */
import { lookup } from '../globals.js'
import { waitsForBackOffice, withBackOffice } from '../shell/frame/back_office.js'
import { type ToastType, toast } from '../shell/notices/toast.js'
import { type ConnectPromptOptions, promptConnect } from './connect_prompt.js'
import {
  connectByChooser,
  connectById,
  connectDevice,
  disconnectBluetooth,
  printParkedJob,
  searchPrinters,
} from './drivers/ble_connect.js'
import type { DiscoveredBluetoothDevice } from './drivers/ble_device_list.js'
import { discoverWritableCharacteristic, readLastPrinter, saveLastPrinter } from './drivers/ble_link.js'
import { ensureBluetoothEnabledWithPrompt, isBluetoothSupported, isRadioOn } from './drivers/ble_radio.js'
import { autoReconnect, installAutoReconnect, reconnectSilently } from './drivers/ble_reconnect.js'
import { listDevice, stopScan } from './drivers/ble_scan.js'
import { sendOverBluetooth } from './drivers/ble_send.js'
import type { BleDevice, NativeBlePlugin } from './drivers/device_types.js'
import { createNativeBleDevice } from './drivers/native_ble_device.js'
import { ensureBleInitialized, getNativeBlePlugin } from './drivers/native_ble_plugin.js'
import { printViaRawBT } from './drivers/rawbt.js'
import { raceWithTimeout } from './drivers/timing.js'
import { connectUsb, disconnectUsb, sendOverUsb } from './drivers/usb_driver.js'
import { jobLabel, type PrintDispatchHost, type PrintJobMeta } from './jobs/print_job.js'
import {
  type Printable,
  printCashDropJob,
  printDailyRecapJob,
  printKlerkJob,
  printLabelsJob,
  printLpbJob,
  printReceiptJob,
  printRepackJob,
  printReturJob,
  printSalesReportJob,
  printTestJob,
} from './jobs/print_jobs.js'
import { PrinterState } from './printer_state.js'
import { resolveEffectiveCashierName, resolveEffectiveReceiptProfile } from './receipt_profile.js'
import { sendBytes } from './send_bytes.js'
import {
  cancelPrinting,
  connectByMode,
  copyBluetoothFlagUrl,
  disconnectByMode,
  openFromPill,
  switchToUsbCable,
  toggleDriverMode,
} from './status/printer_actions.js'

/** The one way from a document to the printer. A print tells the user its outcome, and answers whether it was sent. */
export class PrinterService extends PrinterState {
  /**
   * The two resolvers hang on the class and on the instance, so a caller can reach them with
   * either in hand; both names lead to the same function.
   */
  static resolveEffectiveReceiptProfile = resolveEffectiveReceiptProfile
  static resolveEffectiveCashierName = resolveEffectiveCashierName
  resolveEffectiveReceiptProfile = resolveEffectiveReceiptProfile
  resolveEffectiveCashierName = resolveEffectiveCashierName

  /* Documents */
  printReceiptUniversal = (data?: Printable, isAuto = false) =>
    printReceiptJob(this._getPrintDispatchHost(), data, isAuto)
  printReturReceiptUniversal = (record?: Printable, isAuto = false) =>
    printReturJob(this._getPrintDispatchHost(), record, isAuto)
  printKlerkReceiptUniversal = (record?: Printable) => printKlerkJob(this._getPrintDispatchHost(), record)
  printLpbReceiptUniversal = (record?: Printable, isAuto = false) =>
    printLpbJob(this._getPrintDispatchHost(), record, isAuto)
  printRepackReceiptUniversal = (record: Printable) => printRepackJob(this._getPrintDispatchHost(), record)
  printCashDropReceiptUniversal = (record?: Printable, isAuto = false) =>
    printCashDropJob(this._getPrintDispatchHost(), record, isAuto)
  /* Where the data has no totals, these two take today's from the reports. */
  printSalesReportUniversal = (data?: Printable) =>
    withBackOffice(() => printSalesReportJob(this._getPrintDispatchHost(), data))
  printDailyRecapUniversal = (data?: Printable) =>
    withBackOffice(() => printDailyRecapJob(this._getPrintDispatchHost(), data))
  printLabelsNativeFast = (products?: readonly object[], kind?: string | number, copies?: number | string) =>
    printLabelsJob(this._getPrintDispatchHost(), products, kind, copies)
  /* The day's takings go through the reports, which ask for the right to see them. A page without them prints zeros. */
  printShiftReport = (): void => {
    // A true answer ends this call. The method hands itself over and not a wrapper, and being an
    // arrow field it still has its `this` when it is called from elsewhere.
    if (waitsForBackOffice(this.printShiftReport)) return
    // The fallback runs when the lookup finds no widget, and also when the widget's method answers
    // null or undefined. That method must therefore return something else, such as a promise, or
    // the report would be printed a second time from here.
    void (lookup('reportsAnalyticsModalWidget')?.printShiftReportReceipt() ?? this.printSalesReportUniversal())
  }
  printDailyRecap = (): void => {
    if (waitsForBackOffice(this.printDailyRecap)) return
    void (lookup('reportsAnalyticsModalWidget')?.printDailyRecapReceipt() ?? this.printDailyRecapUniversal())
  }
  testPrint = () => printTestJob(this._getPrintDispatchHost())
  /**
   * The outcome is read without awaiting, so `printTestJob` must go on answering with a plain
   * object; on a promise `success` would be undefined.
   */
  printTestReceipt = (): boolean => this.testPrint().success

  /* Bytes */
  sendBytesToPrinter = (bytes: Uint8Array, meta: PrintJobMeta = {}) => sendBytes(this, { bytes, meta })
  /**
   * Sends the text as bare UTF-8, with no printer commands, line feed or cut added. A character
   * outside ASCII takes several bytes: "é" goes out as 195 and 169.
   */
  printText = (text: string, meta?: PrintJobMeta) => this.sendBytesToPrinter(new TextEncoder().encode(text), meta)
  printViaRawBT = printViaRawBT
  promptConnectPrinterIfDisconnected = (options?: ConnectPromptOptions) => promptConnect(this, options)
  cancelOrClearPrintQueue = () => cancelPrinting(this)
  _flushPendingPrintJobAfterConnect = () => printParkedJob(this)
  _getPrintJobSuccessLabel = jobLabel

  /* Bluetooth */
  isBluetoothSupported = isBluetoothSupported
  connectBluetoothPrinter = () => connectByChooser(this)
  connectBluetoothDeviceById = (deviceId: string, name?: string) => connectById(this, deviceId, name)
  disconnectBluetoothPrinter = () => disconnectBluetooth(this)
  /**
   * Goes straight to the driver, without the steps of `sendBytes`. The second parameter is taken
   * but not used, so the call has the same shape as `sendBytesToPrinter`.
   */
  sendBytesToBluetooth = (bytes: Uint8Array, _meta?: PrintJobMeta) => sendOverBluetooth(this, bytes)
  scanBluetoothDevicesInModal = () => searchPrinters(this)
  stopBluetoothScanInModal = () => stopScan(this)
  upsertDiscoveredBluetoothDevice = (seen: Partial<DiscoveredBluetoothDevice>) => listDevice(this, seen)
  ensureBluetoothEnabledWithPrompt = ensureBluetoothEnabledWithPrompt
  tryAutoReconnectSavedPrinter = (force = false) => autoReconnect(this, force)
  _connectResolvedBluetoothDevice = (device: BleDevice) => connectDevice(this, device)
  _discoverWritableCharacteristic = discoverWritableCharacteristic
  _readLastBluetoothPrinterMeta = () => readLastPrinter(this)
  _saveLastBluetoothPrinterMeta = saveLastPrinter
  _installAutoReconnectListeners = () => installAutoReconnect(this)
  _isBluetoothRadioEnabled = isRadioOn
  _trySilentBluetoothReconnect = () => reconnectSilently(this)
  _getNativeBlePlugin = getNativeBlePlugin
  _ensureBleInitialized = ensureBleInitialized
  /**
   * The driver takes a function that yields the plugin, so the given plugin is wrapped in one.
   */
  _createNativeBleDevice = (plugin: NativeBlePlugin, deviceId: string, name?: string) =>
    createNativeBleDevice(() => plugin, deviceId, name)
  _raceWithTimeout = raceWithTimeout

  /* USB */
  isUsbSupported = () => navigator.usb !== undefined
  connectUsbPrinter = () => connectUsb(this)
  disconnectUsbPrinter = () => disconnectUsb(this)
  /**
   * As with Bluetooth above, this goes straight to the driver. A failed transfer reaches the
   * caller as a rejection, not as false with a toast.
   */
  sendBytesToUsb = (bytes: Uint8Array, _meta?: PrintJobMeta) => sendOverUsb(this, bytes)

  /* The pill, the sheet and the guide */
  updateBluetoothUI = () => this.updatePrinterStatusBadge()
  /**
   * The same redraw as `updateBluetoothUI`, under a second name; a change to one has to be made to
   * the other.
   */
  updateQuickBluetoothModalUI = () => this.updatePrinterStatusBadge()
  handleBluetoothIndicatorClick = () => openFromPill(this)
  handleUniversalConnect = () => connectByMode(this)
  handleUniversalDisconnect = () => disconnectByMode(this)
  togglePrinterDriverModeQuick = () => toggleDriverMode(this)
  switchToUsbCableMode = () => switchToUsbCable(this)
  copyBluetoothFlagUrl = copyBluetoothFlagUrl

  /**
   * Draws the status first, so the page shows a state before any reconnecting starts. Each call
   * adds a new `connect` listener, because the arrow function is a new one each time; the listener
   * sets one flag to a fixed value, so running it twice leaves the same state.
   */
  initUniversalPrinterDriver(): void {
    this.updatePrinterStatusBadge()
    this._installAutoReconnectListeners()
    // A USB printer that is switched on again waits to be connected.
    navigator.usb?.addEventListener?.('connect', () => {
      // The connection fields stay as they are. With the flag cleared, a later automatic print
      // that finds no connected printer may say so again.
      this.isAbsenceTold = false
    })
  }

  _showToast(message: string, type: ToastType = 'info'): void {
    toast(message, type)
  }

  /**
   * Gives the jobs six functions instead of the whole service, which keeps them apart from
   * connection state. The functions look up mode, paper and settings when they are called, so a
   * job that has waited sees a change made in the meantime.
   */
  _getPrintDispatchHost(): PrintDispatchHost {
    return {
      getDriverMode: () => this.getDriverMode(),
      getPaperWidth: () => this.getPaperWidth(),
      isAutoPrintEnabled: () => this.isAutoPrintEnabled(),
      getPos: () => this._getPos(),
      showToast: (message, type) => this._showToast(message, type),
      sendBytesToPrinter: (bytes, meta) => this.sendBytesToPrinter(bytes, meta),
    }
  }
}

/**
 * The shared instance, with its one queue and one set of connection fields. It gets no store, so
 * `_getPos` falls back to the imported `pos`.
 */
export const printerService = new PrinterService()

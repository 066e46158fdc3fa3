/*
 * Holds the connection, scan, queue and reconnect state of the till's printer and answers
 * questions about it. Mode, paper and automatic printing are read from the store's settings at
 * each call, with fields here as fallback; their setters write both. The render functions get a
 * snapshot that is built afresh each time, so code that changes a connection field must also ask
 * for a redraw. The drivers write these fields from outside, which is why they are public.
 */
import { toTrimmedText } from '../domain/index.js'
import { pos } from '../store/state/pos.js'
import type { POSStore } from '../store/state/pos_state.js'
import type { DiscoveredBluetoothDevice } from './drivers/ble_device_list.js'
import type { BleCharacteristic, BleDevice, ListenerHandle, UsbDevice, UsbLoss } from './drivers/device_types.js'
import { hasNativeLeScan } from './drivers/native_ble_plugin.js'
import { SendQueue } from './drivers/send_queue.js'
import { type PaperWidth, toPaperWidth } from './escpos/paper.js'
import type { PendingPrintJob } from './jobs/print_job.js'
import {
  type DriverMode,
  getConnectionStatus,
  type PrinterStatusView,
  type PrinterUiSnapshot,
  toDriverMode,
} from './status/printer_status.js'
import {
  renderBluetoothDeviceList,
  renderPrinterModalStatus,
  renderPrinterStatusIndicators,
} from './status/printer_views.js'

/**
 * Lists the settings this class may touch, so that a misspelt key in `saveSettings` or `#setting`
 * fails at compile time.
 */
interface PrinterSettings {
  printerDriverMode: DriverMode
  paperWidth: PaperWidth
  autoPrintReceipt: boolean
  lastPrinterId: string
  lastPrinterName: string
  lastUsbPrinterName: string
}

/** What the till knows of its printer, and the views of it. The drivers work on this; `PrinterService` is its face. */
export class PrinterState {
  /**
   * Null stands for the shared store. `_getPos` decides at each call, so a store assigned later
   * counts from then on.
   */
  posStore: POSStore | null

  /* The mode, paper and automatic printing that hold while the settings have no value. */
  currentMode: DriverMode = 'bluetooth'
  currentPaper: PaperWidth = '58mm'
  autoPrintReceipt = true

  bluetoothPrinterDevice: BleDevice | null = null
  /**
   * Kept apart from the device because a link alone can't print: `isBluetoothConnected` wants
   * both.
   */
  bluetoothPrinterCharacteristic: BleCharacteristic | null = null
  bluetoothLossListener: (() => void) | null = null
  isConnectingBluetooth = false
  /** Nothing reconnects by itself until the user connects again. */
  isUserExplicitlyDisconnected = false
  discoveredBluetoothDevices: DiscoveredBluetoothDevice[] = []
  isScanningBluetoothDevices = false
  bleScanListenerHandle: ListenerHandle | null = null
  bleScanStopTimer: ReturnType<typeof setTimeout> | null = null

  usbPrinterDevice: UsbDevice | null = null
  usbPrinterEndpointOut: number | null = null
  isConnectingUsb = false
  isUsbExplicitlyDisconnected = false
  /** One function for all connections, so that the browser keeps it once. */
  readonly usbLossListener = ({ device }: UsbLoss): void => {
    // The event can concern another USB device, so the loss counts only for the very object in
    // use. After a disconnect the field is null and no device matches.
    if (device !== this.usbPrinterDevice) return
    // Both fields are cleared before the redraw, as the badge is drawn from what they hold at that
    // moment.
    this.usbPrinterDevice = null
    this.usbPrinterEndpointOut = null
    this.updatePrinterStatusBadge()
  }

  /**
   * The queue must not call back from inside its own constructor: the redraw reads
   * `this.sendQueue.progress`, and the field isn't assigned until the constructor returns.
   */
  readonly sendQueue = new SendQueue(() => this.updatePrinterStatusBadge())
  isPromptingPrinterConnect = false
  pendingPrintJob: PendingPrintJob | null = null
  /** The slips that have failed, which a toast offers again until `offeredUntil`. */
  offeredJobs: readonly PendingPrintJob[] = []
  offeredUntil = 0
  /** That the printer is missing is said once, and again only after one was there. */
  isAbsenceTold = false

  silentReconnect: Promise<boolean> | null = null
  _autoReconnectListenersInstalled = false
  _isAutoReconnecting = false
  _lastAutoReconnectAttemptAt = 0

  constructor(posStore: POSStore | null = null) {
    this.posStore = posStore
  }

  get isQueueCancelled(): boolean {
    return this.sendQueue.isCancelled
  }

  _getPos(): POSStore {
    return this.posStore ?? pos
  }

  /**
   * Uses `||`, so a blank setting counts as missing and gives `currentMode`, "bluetooth" at the
   * start. A stored value comes back as it is, without passing `toDriverMode`; hence the plain
   * string type.
   */
  getDriverMode(): string {
    return this.#setting('printerDriverMode') || this.currentMode
  }

  /**
   * The given mode passes through `toDriverMode` first, so go by the returned value and not by the
   * argument. The settings are changed before the redraw because the snapshot prefers them to
   * `currentMode`; the other way round the views would show the old mode.
   */
  setDriverMode(mode: string): DriverMode {
    this.currentMode = toDriverMode(mode)
    this.isAbsenceTold = false
    this.saveSettings({ printerDriverMode: this.currentMode })
    this.updateBluetoothViews()
    return this.currentMode
  }

  getPaperWidth(): string {
    return this.#setting('paperWidth') || this.currentPaper
  }

  setPaperWidth(paper: string): PaperWidth {
    this.currentPaper = toPaperWidth(paper)
    this.saveSettings({ paperWidth: this.currentPaper })
    return this.currentPaper
  }

  isAutoPrintEnabled(): boolean {
    // Needs `??` and not `||`: a stored false has to win over the field, which starts as true.
    // With `||`, switching automatic printing off would have no effect after a restart.
    return Boolean(this._getPos().settings.autoPrintReceipt ?? this.autoPrintReceipt)
  }

  setAutoPrint(value: unknown): boolean {
    this.autoPrintReceipt = Boolean(value)
    this.saveSettings({ autoPrintReceipt: this.autoPrintReceipt })
    return this.autoPrintReceipt
  }

  setAutoPrintReceipt(value: unknown): boolean {
    return this.setAutoPrint(value)
  }

  /** Printing goes on with the new values whether or not the device takes the write. */
  saveSettings(changes: Partial<PrinterSettings>): void {
    // Merges in place and at once, so a getter called on the next line sees the new values, and
    // settings not named in `changes` stay as they were.
    Object.assign(this._getPos().settings, changes)
    void this._getPos().saveSettings()
  }

  isBluetoothConnected(): boolean {
    // The comparison with true turns a missing device or a missing `gatt` into false.
    return this.bluetoothPrinterDevice?.gatt?.connected === true && this.bluetoothPrinterCharacteristic !== null
  }

  isUsbConnected(): boolean {
    // Compares the endpoint with null and not by truthiness, since it is a number.
    return this.usbPrinterDevice?.opened === true && this.usbPrinterEndpointOut !== null
  }

  /** Whether a printer of the chosen kind ought to be there: one was, and the user hasn't disconnected it. */
  get expectsPrinter(): boolean {
    // Modes other than "webusb" are all judged by the Bluetooth flag and the Bluetooth name. In
    // USB mode a Bluetooth printer that was once connected doesn't count.
    const isUsb = this.getDriverMode() === 'webusb'
    if (isUsb ? this.isUsbExplicitlyDisconnected : this.isUserExplicitlyDisconnected) return false
    return this.#setting(isUsb ? 'lastUsbPrinterName' : 'lastPrinterName') !== ''
  }

  getConnectionStatus(): PrinterStatusView {
    return getConnectionStatus(this._getUiSnapshot())
  }

  updatePrinterStatusBadge(): void {
    renderPrinterStatusIndicators(this._getUiSnapshot())
  }

  renderQuickBluetoothDeviceList(): void {
    renderBluetoothDeviceList(this._getUiSnapshot())
  }

  _updateQuickBluetoothModalElements(): void {
    renderPrinterModalStatus(this._getUiSnapshot())
  }

  updateBluetoothSheet(): void {
    this._updateQuickBluetoothModalElements()
    this.renderQuickBluetoothDeviceList()
  }

  updateBluetoothViews(): void {
    this.updatePrinterStatusBadge()
    this.renderQuickBluetoothDeviceList()
  }

  /**
   * Gathers everything the views show in one place, so that one drawing can't mix two moments. The
   * device list is passed on as the same array, not as a copy, so a view must not change it.
   */
  _getUiSnapshot(): PrinterUiSnapshot {
    return {
      mode: this.getDriverMode(),
      paper: this.getPaperWidth(),
      isBluetoothConnected: this.isBluetoothConnected(),
      isUsbConnected: this.isUsbConnected(),
      isScanningBluetoothDevices: this.isScanningBluetoothDevices,
      hasNativeLeScan: hasNativeLeScan(),
      bluetoothDeviceId: this.bluetoothPrinterDevice?.id ?? '',
      bluetoothDeviceName: this.bluetoothPrinterDevice?.name ?? '',
      usbProductName: this.usbPrinterDevice?.productName ?? '',
      lastBtName: this.#setting('lastPrinterName'),
      lastUsbName: this.#setting('lastUsbPrinterName'),
      discoveredBluetoothDevices: this.discoveredBluetoothDevices,
      expectsPrinter: this.expectsPrinter,
      progress: this.sendQueue.progress,
    }
  }

  /**
   * Callers count on '' for a setting without a value: the getters fall back with `||`, and
   * `expectsPrinter` compares with ''.
   */
  #setting(name: keyof PrinterSettings): string {
    return toTrimmedText(this._getPos().settings[name])
  }
}

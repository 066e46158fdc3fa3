/*
 * Carries out what the user asks of the printer controls: opening the sheet or dialog, connecting,
 * disconnecting, changing the driver and cancelling a print. The functions hold no state of their
 * own. They read the driver mode and connection from the PrinterState they are given, pass the
 * work to the Bluetooth or USB driver, and report by toast where the driver does not.
 */
import { callGlobal } from '../../globals.js'
import { copyText } from '../../shell/device/copy_text.js'
import { closeModal, isShown, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { optional, writeChoice } from '../../shell/page_elements.js'
import { connectByChooser, disconnectBluetooth, searchPrinters } from '../drivers/ble_connect.js'
import { resetDeviceList } from '../drivers/ble_scan.js'
import { hasNativeLeScan } from '../drivers/native_ble_plugin.js'
import { connectUsb, disconnectUsb } from '../drivers/usb_driver.js'
import type { PrinterState } from '../printer_state.js'
import { resetPrintSpoolerWidget } from './print_spooler.js'

const SHEET = 'modal-bluetooth-quick'
const FLAG_ADDRESS = 'chrome://flags/#enable-web-bluetooth'

export function openVelPrinterModal(): void {
  callGlobal('openVelModal', 'vel-modal-printer')
}

export function showBluetoothSheet(printer: PrinterState): void {
  resetDeviceList(printer)
  printer.updateBluetoothViews()
  openModal(SHEET)
}

/** The header's pill: the sheet, which in the app looks for a printer at once when there is none. */
export function openFromPill(printer: PrinterState): void {
  // A page without the sheet gets the printer dialog instead, and no search is started there.
  if (!optional(SHEET)) {
    openVelPrinterModal()
    return
  }
  showBluetoothSheet(printer)
  const lacksPrinter = printer.getDriverMode() === 'bluetooth' && !printer.isBluetoothConnected()
  // The search is not awaited, so the sheet is usable while it runs. A scan already under way is
  // left alone.
  if (lacksPrinter && hasNativeLeScan() && !printer.isScanningBluetoothDevices) void searchPrinters(printer)
}

/**
 * Any mode other than webusb takes the Bluetooth road, system and rawbt included. With the sheet
 * open the printers are searched for its list; without it there is no list to fill, so the chooser
 * is used.
 */
export function connectByMode(printer: PrinterState): Promise<boolean> {
  if (printer.getDriverMode() === 'webusb') return connectUsb(printer)
  return isShown(SHEET) ? searchPrinters(printer) : connectByChooser(printer)
}

export function disconnectByMode(printer: PrinterState): void {
  if (printer.getDriverMode() === 'webusb') disconnectUsb(printer)
  else disconnectBluetooth(printer)
}

/**
 * This is no round trip for the other two modes: system and rawbt both go to bluetooth, and from
 * there the next press leads to webusb.
 */
export function toggleDriverMode(printer: PrinterState): void {
  const mode = printer.setDriverMode(printer.getDriverMode() === 'bluetooth' ? 'webusb' : 'bluetooth')
  toast(`Driver printer dialihkan ke: ${mode.toUpperCase()}`, 'info')
}

export async function switchToUsbCable(printer: PrinterState): Promise<boolean> {
  // The mode changes before support is checked, so it stays webusb even where the browser has no
  // WebUSB and the result is false.
  printer.setDriverMode('webusb')
  // The guide lies over the settings form, which would go on showing the old driver.
  if (optional('printer-mode-webusb')) writeChoice('printer-driver-mode', 'webusb')
  closeModal('modal-printer-help')
  if (!navigator.usb) {
    toast('🔌 Mode Kabel USB (WebUSB) dipilih. Browser ini tidak mendukung WebUSB langsung.', 'warning')
    return false
  }
  toast('🔌 Mode dialihkan ke Kabel USB (Direct WebUSB). Silakan pilih printer USB.', 'info')
  return printer.isUsbConnected() || connectUsb(printer)
}

/** A page may not link to the browser's own settings, so the user pastes the address. */
export async function copyBluetoothFlagUrl(): Promise<boolean> {
  const isCopied = await copyText(FLAG_ADDRESS)
  if (isCopied) toast(`✅ Alamat ${FLAG_ADDRESS} berhasil disalin!`)
  else toast(`Salin manual alamat ini ke Chrome: ${FLAG_ADDRESS}`, 'info')
  return isCopied
}

/**
 * The queue and the pending job are dropped before the badge is updated, so that the views are not
 * redrawn with work that has just been cancelled.
 */
export function cancelPrinting(printer: PrinterState): void {
  printer.sendQueue.clear()
  printer.pendingPrintJob = null
  resetPrintSpoolerWidget()
  printer.updatePrinterStatusBadge()
  toast('🛑 Antrean cetak dibatalkan & dibersihkan.', 'info')
}

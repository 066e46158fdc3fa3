/*
 * Connects the printer that the user picks, through the browser's chooser or by an id from the
 * list, and takes it down again. Both ways run through one guarded path that lets a single attempt
 * go on at a time, reports failures and resets the connecting flag. A successful connection is
 * remembered for later silent reconnects and then prints the job that was parked while the user
 * was choosing.
 */
import { attempt } from '../../attempt.js'
import { messageOf } from '../../domain/index.js'
import { closeModal, isShown } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { jobLabel } from '../jobs/print_job.js'
import type { PrinterState } from '../printer_state.js'
import {
  findDevice,
  holdDevice,
  KNOWN_PRINTER_SERVICE_UUIDS,
  NAMELESS_PRINTER,
  openCharacteristic,
  saveLastPrinter,
} from './ble_link.js'
import { isBluetoothSupported } from './ble_radio.js'
import { startScan, stopScan } from './ble_scan.js'
import { sendOverBluetooth } from './ble_send.js'
import { type BleDevice, isChooserCancel } from './device_types.js'
import { getNativeBlePlugin } from './native_ble_plugin.js'
import { pause } from './timing.js'

/** Android refuses a connection in the moment after a scan. */
const AFTER_SCAN_MS = 120

export async function connectByChooser(printer: PrinterState): Promise<boolean> {
  if (!isBluetoothSupported()) {
    toast('Perangkat / browser belum mendukung Web Bluetooth.', 'warning')
    return false
  }
  return connectFound(printer, openChooser, 'Gagal konek Bluetooth')
}

export async function connectById(printer: PrinterState, deviceId: string, name = 'Printer Thermal'): Promise<boolean> {
  const id = deviceId.trim()
  if (id === '') return false
  // Read before `stopScan`, which clears the flag.
  const wasScanning = printer.isScanningBluetoothDevices
  await stopScan(printer)
  if (wasScanning) await pause(AFTER_SCAN_MS)
  // In a browser, an id that the user hasn't permitted opens the chooser instead. Another device
  // may be picked there, and it is that device's id that gets saved.
  const find = async () => (await findDevice(id, name)) ?? openChooser()
  return connectFound(printer, find, `Gagal menyambungkan ke ${name || id}`)
}

/** The app scans into the sheet's list; a browser has only its own chooser. */
export function searchPrinters(printer: PrinterState): Promise<boolean> {
  const plugin = getNativeBlePlugin()
  return plugin?.startScan ? startScan(printer, plugin) : connectByChooser(printer)
}

export async function connectDevice(printer: PrinterState, device: BleDevice): Promise<true> {
  // Held before it is opened, so a loss during the opening is heard. If opening fails, the device
  // stays held without a characteristic.
  holdDevice(printer, device, 'chosen')
  printer.bluetoothPrinterCharacteristic = await openCharacteristic(device)
  printer.isUserExplicitlyDisconnected = printer.isConnectingBluetooth = printer.isAbsenceTold = false
  const name = device.name || NAMELESS_PRINTER
  printer.saveSettings({ lastPrinterName: name, lastPrinterId: device.id, printerDriverMode: 'bluetooth' })
  saveLastPrinter(device.id, name)
  toast(`🟢 Terhubung ke ${device.name || 'Printer Bluetooth'}!`)
  printer.updateBluetoothViews()
  // The connection counts as made even if the parked job fails; that failure has its own toast.
  await printParkedJob(printer)
  return true
}

/** The device stays held, so that the dialogs can name it as the saved printer. */
export function disconnectBluetooth(printer: PrinterState): void {
  const gatt = printer.bluetoothPrinterDevice?.gatt
  // Set before the link is closed, because the loss listener reads it to keep quiet about a loss
  // that the user wanted.
  printer.isUserExplicitlyDisconnected = true
  if (gatt?.connected) void attempt('[PrinterService] Bluetooth disconnect:', () => gatt.disconnect())
  printer.bluetoothPrinterCharacteristic = printer.pendingPrintJob = null
  printer.isConnectingBluetooth = false
  printer.discoveredBluetoothDevices = []
  printer.updateBluetoothViews()
  toast('Printer Bluetooth telah diputuskan.', 'info')
}

export async function printParkedJob(printer: PrinterState): Promise<boolean> {
  const job = printer.pendingPrintJob
  if (!job) return false
  // Taken off before sending, so a connection made meanwhile can't print the same job twice. A
  // failed job isn't parked again.
  printer.pendingPrintJob = null
  if (isShown('modal-bluetooth-quick')) closeModal('modal-bluetooth-quick')
  try {
    const isSent = await sendOverBluetooth(printer, job.bytes)
    if (isSent) toast(`✅ ${jobLabel(job.meta.type)} berhasil dicetak otomatis!`)
    return isSent
  } catch (error) {
    toast(`Gagal melanjutkan cetak: ${messageOf(error)}`, 'error')
    return false
  }
}

async function connectFound(printer: PrinterState, find: typeof openChooser, failure: string): Promise<boolean> {
  if (printer.isConnectingBluetooth) return false
  printer.isConnectingBluetooth = true
  printer.updatePrinterStatusBadge()
  try {
    const device = await find()
    // `connectDevice` clears the connecting flag itself. The lines after the `try` serve a
    // failure, a closed chooser and a search that found nothing.
    if (device) return await connectDevice(printer, device)
  } catch (error) {
    // Closing the chooser is a choice and not an error, so it gets no toast.
    if (!isChooserCancel(error)) toast(`${failure}: ${messageOf(error)}`, 'error')
  }
  printer.isConnectingBluetooth = false
  printer.updateBluetoothViews()
  return false
}

async function openChooser(): Promise<BleDevice | null | undefined> {
  return navigator.bluetooth?.requestDevice?.({ acceptAllDevices: true, optionalServices: KNOWN_PRINTER_SERVICE_UUIDS })
}

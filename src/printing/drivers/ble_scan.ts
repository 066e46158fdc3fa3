/*
 * Runs the app's scan for nearby devices and keeps the list in the sheet. Starting first ends the
 * former scan, then wants the radio on, and a timer ends the scan after eight seconds. The
 * listener, the timer and the scanning flag sit on the printer state, so a stop from elsewhere can
 * end the scan at whatever stage it has reached.
 */
import { attempt } from '../../attempt.js'
import { messageOf } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import type { PrinterState } from '../printer_state.js'
import { type DiscoveredBluetoothDevice, withDevice } from './ble_device_list.js'
import { ensureBluetoothEnabledWithPrompt } from './ble_radio.js'
import type { NativeBleEvent, NativeBlePlugin } from './device_types.js'
import { ensureBleInitialized, getNativeBlePlugin } from './native_ble_plugin.js'

const SCAN_MS = 8000

/** Fills the sheet's list with what the app's plugin hears nearby. */
export async function startScan(printer: PrinterState, plugin: NativeBlePlugin): Promise<boolean> {
  await stopScan(printer)
  resetDeviceList(printer)
  // Set before the first wait, because a stop clears it and the check below uses that to see
  // whether the scan is still wanted.
  printer.isScanningBluetoothDevices = true
  printer.updateBluetoothSheet()
  try {
    await ensureBleInitialized(plugin)
    // The sheet may have been closed while Android asked for the radio.
    if ((await ensureBluetoothEnabledWithPrompt()) && printer.isScanningBluetoothDevices) {
      // The listener goes in before the scan starts, so early results aren't lost.
      printer.bleScanListenerHandle =
        (await plugin.addListener?.('scanResult', (result) => listResult(printer, result))) ?? null
      await plugin.startScan?.({ allowDuplicates: false })
      printer.bleScanStopTimer = setTimeout(() => stopScan(printer), SCAN_MS)
      return true
    }
  } catch (error) {
    toast(`Gagal memindai Bluetooth: ${messageOf(error)}`, 'error')
  }
  // Reached after a refusal, a closed sheet or an error, and removes a listener that was already
  // added.
  await stopScan(printer)
  return false
}

export async function stopScan(printer: PrinterState): Promise<void> {
  // Copied first, since the fields are emptied before the waits. A second stop in the meantime
  // finds nothing left to do.
  const { bleScanListenerHandle: listener, isScanningBluetoothDevices: wasScanning } = printer
  clearTimeout(printer.bleScanStopTimer ?? undefined)
  printer.bleScanStopTimer = printer.bleScanListenerHandle = null
  printer.isScanningBluetoothDevices = false
  printer.updateBluetoothSheet()
  await attempt('[Bluetooth]', () => listener?.remove())
  if (wasScanning) await attempt('[Bluetooth]', () => getNativeBlePlugin()?.stopScan?.())
}

/** Leaves only the connected printer in the list. */
export function resetDeviceList(printer: PrinterState): void {
  const device = connectedDevice(printer)
  printer.discoveredBluetoothDevices = device ? [{ deviceId: device.id, name: device.name || 'Printer Thermal' }] : []
}

export function listDevice(printer: PrinterState, seen: Partial<DiscoveredBluetoothDevice>): void {
  printer.discoveredBluetoothDevices = withDevice(
    printer.discoveredBluetoothDevices,
    seen,
    connectedDevice(printer)?.id,
  )
}

function listResult(printer: PrinterState, { device, localName, rssi }: NativeBleEvent): void {
  const name = (localName || device?.name)?.trim()
  // Devices without a name are left out, as the user couldn't tell them apart.
  if (!device?.deviceId || !name) return
  listDevice(printer, { deviceId: device.deviceId, name, rssi })
  printer.renderQuickBluetoothDeviceList()
}

function connectedDevice(printer: PrinterState) {
  return printer.isBluetoothConnected() ? printer.bluetoothPrinterDevice : null
}

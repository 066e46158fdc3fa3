import { STORAGE_KEYS } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import { readJson, writeStorageItem } from '../../store/disk/key_value.js'
import { Fields } from '../fields.js'
import type { PrinterState } from '../printer_state.js'
import {
  BLE_DISCONNECTED,
  type BleCharacteristic,
  type BleDevice,
  type BleServer,
  type BleService,
  canWrite,
} from './device_types.js'
import { createNativeBleDevice } from './native_ble_device.js'
import { ensureBleInitialized, getNativeBlePlugin } from './native_ble_plugin.js'

/** The services to try, in this order. A browser shows only the services that were named to its chooser. */
export const KNOWN_PRINTER_SERVICE_UUIDS: readonly string[] = [
  '000018f0-0000-1000-8000-00805f9b34fb',
  '0000e781-0000-1000-8000-00805f9b34fb',
  '49535343-fe7d-4ae5-8fa9-9fafd205e455',
  'e7810a71-73ae-499d-8c15-faa9aef0c3f2',
  '0000ff00-0000-1000-8000-00805f9b34fb',
  '0000ffe0-0000-1000-8000-00805f9b34fb',
  '0000fff0-0000-1000-8000-00805f9b34fb',
  '00001800-0000-1000-8000-00805f9b34fb',
  '000018f1-0000-1000-8000-00805f9b34fb',
]

export const NAMELESS_PRINTER = 'Printer Thermal BLE'

export interface LastBluetoothPrinterMeta {
  id: string
  name: string
  updatedAt?: number
}

export async function discoverWritableCharacteristic(server: BleServer): Promise<BleCharacteristic | undefined> {
  for (const uuid of KNOWN_PRINTER_SERVICE_UUIDS) {
    const found = await server.getPrimaryService(uuid).then(writableOf, () => undefined)
    if (found) return found
  }
  for (const service of await server.getPrimaryServices().catch(() => [])) {
    const found = await writableOf(service)
    if (found) return found
  }
  return undefined
}

export async function openCharacteristic({ gatt }: BleDevice): Promise<BleCharacteristic> {
  if (!gatt) throw new Error('GATT server tidak tersedia pada perangkat ini.')
  const characteristic = await discoverWritableCharacteristic(await gatt.connect())
  if (!characteristic) throw new Error('Karakteristik penulisan data printer tidak ditemukan.')
  return characteristic
}

/** Makes a device the printer and listens for its loss, which gets a toast only if the user chose the device. */
export function holdDevice(printer: PrinterState, device: BleDevice, origin: 'chosen' | 'remembered'): void {
  const former = printer.bluetoothPrinterDevice
  former?.removeEventListener(BLE_DISCONNECTED, printer.bluetoothLossListener)
  // A printer serves one till at a time, so the one that is left has to be set free.
  if (former?.gatt?.connected && former.id !== device.id) former.gatt.disconnect()
  printer.bluetoothPrinterDevice = device
  printer.bluetoothPrinterCharacteristic = null
  printer.bluetoothLossListener = () => {
    printer.bluetoothPrinterCharacteristic = null
    printer.isConnectingBluetooth = false
    printer.updateBluetoothViews()
    if (origin === 'remembered' || printer.isUserExplicitlyDisconnected) return
    toast('⚠️ Koneksi printer Bluetooth terputus/standby.', 'warning')
  }
  device.addEventListener(BLE_DISCONNECTED, printer.bluetoothLossListener)
}

/** A device that needs no chooser: any at all in the app, and in a browser one that the user has permitted. */
export async function findDevice(id: string, name: string): Promise<BleDevice | undefined> {
  const plugin = getNativeBlePlugin()
  if (!plugin) return (await navigator.bluetooth?.getDevices?.())?.find((device) => device.id === id)
  await ensureBleInitialized(plugin)
  return createNativeBleDevice(getNativeBlePlugin, id, name || undefined)
}

export function readLastPrinter(printer: PrinterState): LastBluetoothPrinterMeta | undefined {
  const { lastPrinterId, lastPrinterName } = printer._getPos().settings
  const last = [{ id: lastPrinterId, name: lastPrinterName }, readJson(STORAGE_KEYS.LAST_BT_PRINTER)]
    .map((record) => new Fields(record))
    .find((record) => record.text('id') !== '')
  return last && { id: last.text('id'), name: last.text('name') || NAMELESS_PRINTER }
}

export function saveLastPrinter(id: string, name = NAMELESS_PRINTER): void {
  if (id) writeStorageItem(STORAGE_KEYS.LAST_BT_PRINTER, JSON.stringify({ id, name, updatedAt: Date.now() }))
}

/** A service that refuses to be looked into has nothing for us. */
async function writableOf(service: BleService): Promise<BleCharacteristic | undefined> {
  return (await service.getCharacteristics().catch(() => [])).find(canWrite)
}

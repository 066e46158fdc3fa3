import { attempt } from '../../attempt.js'
import { messageOf } from '../../domain/index.js'
import type { PrinterState } from '../printer_state.js'
import { reconnectSilently, reopenHeldDevice } from './ble_reconnect.js'
import { stopScan } from './ble_scan.js'
import { chunksOf } from './send_queue.js'
import { pause, raceWithTimeout } from './timing.js'

/** What fits a packet of the smallest size, and the time that a printer's small buffer needs for it. */
const CHUNK_BYTES = 20
const CHUNK_PAUSE_MS = 18

/** Connecting to a printer that is switched off may never end, and the jobs behind this one wait. */
const RECONNECT_MS = 10_000

type Write = 'writeValueWithResponse' | 'writeValueWithoutResponse'

export function sendOverBluetooth(printer: PrinterState, bytes: Uint8Array): Promise<boolean> {
  return printer.sendQueue.add(async (signal, answered) => {
    if (printer.isScanningBluetoothDevices) await stopScan(printer)
    if (!printer.isBluetoothConnected()) await raceWithTimeout(reconnectSilently(printer), RECONNECT_MS, false)
    if (signal.aborted) return false
    const { properties } = heldCharacteristic(printer)
    const write = properties.writeWithoutResponse ? 'writeValueWithoutResponse' : 'writeValueWithResponse'
    for (const chunk of chunksOf(bytes, CHUNK_BYTES)) {
      await writeChunk(printer, write, chunk, signal)
      answered(chunk.length / bytes.length)
      await pause(CHUNK_PAUSE_MS)
      if (signal.aborted) {
        console.warn('[PrinterService] Pengiriman Bluetooth dibatalkan oleh pengguna.')
        return false
      }
    }
    return true
  })
}

/** A chunk that fails gets one more try, over a new connection. */
async function writeChunk(printer: PrinterState, write: Write, chunk: Uint8Array, signal: AbortSignal): Promise<void> {
  try {
    await heldCharacteristic(printer)[write](chunk)
  } catch (error) {
    if (signal.aborted) return
    const reopened = attempt('[PrinterService] Reconnect:', () => reopenHeldDevice(printer))
    await raceWithTimeout(reopened, RECONNECT_MS, undefined)
    printer.updateBluetoothViews()
    try {
      if (!signal.aborted) await heldCharacteristic(printer)[write](chunk)
    } catch {
      throw new Error(messageOf(error) || 'Gagal mengirim data ke printer Bluetooth.', { cause: error })
    }
  }
}

function heldCharacteristic(printer: PrinterState) {
  const characteristic = printer.bluetoothPrinterCharacteristic
  if (!characteristic || !printer.isBluetoothConnected()) throw new Error('Printer Bluetooth belum terhubung.')
  return characteristic
}

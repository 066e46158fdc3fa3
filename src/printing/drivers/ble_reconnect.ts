/*
 * Brings back the last printer without a dialog, when the page starts, when the user returns to
 * it, or when a job needs the link. Automatic callers pass the busy and throttle checks first,
 * while sending a job joins the shared attempt directly. An attempt tries the device still in
 * memory and then the saved one, and a disconnect by the user stops both.
 */
import { attempt } from '../../attempt.js'
import type { PrinterState } from '../printer_state.js'
import { findDevice, holdDevice, openCharacteristic, readLastPrinter } from './ble_link.js'
import { isRadioOn } from './ble_radio.js'

const RETURN_DELAY_MS = 350
const START_DELAY_MS = 800
const THROTTLE_MS = 4000

/** Finds the last printer again without a word. Callers that come at once share one attempt. */
export function reconnectSilently(printer: PrinterState): Promise<boolean> {
  // Cleared when the attempt ends, whether it worked or not, so the next loss starts a new one.
  printer.silentReconnect ??= reconnect(printer).finally(() => {
    printer.silentReconnect = null
  })
  return printer.silentReconnect
}

export async function autoReconnect(printer: PrinterState, force = false): Promise<boolean> {
  const isBusy = printer.isConnectingBluetooth || printer._isAutoReconnecting
  if (printer.isBluetoothConnected() || isBusy || printer.isUserExplicitlyDisconnected)
    return printer.isBluetoothConnected()
  if (printer.getDriverMode() !== 'bluetooth') return false
  if (!force && Date.now() - printer._lastAutoReconnectAttemptAt < THROTTLE_MS) return false
  // Stamped before the attempt, so failed and forced ones hold back the next unforced one too. An
  // attempt at 0 ms refuses one at 3999 and lets one at 4000 through.
  printer._lastAutoReconnectAttemptAt = Date.now()
  printer._isAutoReconnecting = true
  try {
    return await reconnectSilently(printer)
  } finally {
    printer._isAutoReconnecting = false
  }
}

/** Phones drop the link while the screen is off or another app is in front. */
export function installAutoReconnect(printer: PrinterState): void {
  if (printer._autoReconnectListenersInstalled) return
  printer._autoReconnectListenersInstalled = true
  const run = (force: boolean) => attempt('[PrinterService] Auto-reconnect:', () => autoReconnect(printer, force))
  // One return can fire several of these events; the busy flag and the throttle keep them from
  // each connecting. `hidden` is read after the delay, since `visibilitychange` also fires on
  // leaving.
  const onReturn = () => setTimeout(() => document.hidden || run(false), RETURN_DELAY_MS)
  document.addEventListener('visibilitychange', onReturn)
  window.addEventListener('pageshow', onReturn)
  window.addEventListener('focus', onReturn)
  // The third argument reaches `run` as `force`.
  setTimeout(run, START_DELAY_MS, true)
}

async function reconnect(printer: PrinterState): Promise<boolean> {
  if (printer.isBluetoothConnected()) return true
  if (printer.isUserExplicitlyDisconnected || printer.getDriverMode() !== 'bluetooth') return false
  if (!(await isRadioOn())) return false
  await attempt('[PrinterService] In-memory auto-reconnect failed:', () => reopenHeldDevice(printer))
  // Success is read from the link itself, so the saved printer is tried whenever the held one
  // didn't come back.
  if (!printer.isBluetoothConnected())
    await attempt('[PrinterService] Saved BLE auto-reconnect failed:', () => openLastPrinter(printer))
  if (!printer.isBluetoothConnected()) return false
  printer.isAbsenceTold = false
  printer.updateBluetoothViews()
  return true
}

/** Connecting takes seconds, and the user may choose another printer meanwhile: theirs stays. */
export async function reopenHeldDevice(printer: PrinterState): Promise<void> {
  const device = printer.bluetoothPrinterDevice
  if (!device || printer.isUserExplicitlyDisconnected) return
  const characteristic = await openCharacteristic(device)
  // A disconnect asked for while the link was opening wins: the new link is closed again.
  if (printer.isUserExplicitlyDisconnected) device.gatt?.disconnect()
  else if (printer.bluetoothPrinterDevice === device) printer.bluetoothPrinterCharacteristic = characteristic
}

async function openLastPrinter(printer: PrinterState): Promise<void> {
  const [held, last] = [printer.bluetoothPrinterDevice, readLastPrinter(printer)]
  // The held device has just been tried.
  if (!last || last.id === held?.id) return
  const device = await findDevice(last.id, last.name)
  if (!device) return
  const characteristic = await openCharacteristic(device)
  // If another device has been held meanwhile, this one must not replace it.
  if (printer.bluetoothPrinterDevice !== held) return
  holdDevice(printer, device, 'remembered')
  // Has to follow `holdDevice`, which empties the characteristic.
  printer.bluetoothPrinterCharacteristic = characteristic
}

/*
 * Puts an object in place of a missing `navigator.bluetooth` and passes its calls on to the app
 * shell's plugin, so that code written for Web Bluetooth runs in a web view too. Installing may be
 * tried any number of times, since a `requestDevice` that is already there ends it early. The
 * devices handed out get the plugin getter and not the plugin, so they look it up at each use.
 */
import { attempt } from '../../attempt.js'
import type { BleAccess, BleChooserOptions, BleDevice, NativeBlePlugin } from './device_types.js'
import { createNativeBleDevice } from './native_ble_device.js'
import { ensureBleInitialized, expandBleUuid, getNativeBlePlugin, isNativeRadioOn } from './native_ble_plugin.js'

const RETRY_MS = 250
const RETRIES = 16

/** The app shell may bring its plugins only a moment after the page's scripts. */
export function startNativeBluetoothBridge(): void {
  if (installNativeBluetoothBridge()) return
  document.addEventListener('DOMContentLoaded', installNativeBluetoothBridge, { once: true })
  window.addEventListener('load', installNativeBluetoothBridge, { once: true })
  let ticks = 0
  const timer = setInterval(() => {
    // The count rises only after a failed try, so the timer ends at the first success or at the
    // sixteenth failure, about four seconds in.
    if (installNativeBluetoothBridge() || ++ticks === RETRIES) clearInterval(timer)
  }, RETRY_MS)
}

/** Gives a web view, which has no Web Bluetooth, one made of the plugin. False while there is no plugin. */
export function installNativeBluetoothBridge(): boolean {
  const plugin = getNativeBlePlugin()
  if (!plugin) return false
  // True says that Bluetooth can be used, whether it is the browser's own or an earlier bridge.
  if (navigator.bluetooth?.requestDevice) return true
  console.log('[Bluetooth] Memasang jembatan Bluetooth native.')
  const access: BleAccess = {
    getAvailability: () => isNativeRadioOn(plugin),
    getDevices: () => bondedDevices(plugin).catch(() => []),
    requestDevice: (options) => chooseDevice(plugin, options),
  }
  // A plain assignment fails where the browser defines this property with a getter alone.
  Object.defineProperty(navigator, 'bluetooth', { value: access, configurable: true })
  return true
}

async function bondedDevices(plugin: NativeBlePlugin): Promise<BleDevice[]> {
  await ensureBleInitialized(plugin)
  const { devices } = await plugin.getBondedDevices()
  return devices.map(({ deviceId, name }) =>
    createNativeBleDevice(getNativeBlePlugin, deviceId, name || 'Printer Bluetooth'),
  )
}

async function chooseDevice(plugin: NativeBlePlugin, { filters = [] }: BleChooserOptions): Promise<BleDevice> {
  await ensureBleInitialized(plugin)
  if (!(await isNativeRadioOn(plugin)))
    await attempt('[Bluetooth] Request enable Bluetooth:', () => plugin.requestEnable())
  // Filters without services add nothing. If no service is left, the plugin is asked without a
  // `services` key.
  const services = filters.flatMap((filter) => filter.services ?? []).map(expandBleUuid)
  const chosen = await plugin.requestDevice(services.length > 0 ? { services } : {})
  // Browsers use this error name for a closed chooser, so callers can treat both alike.
  if (!chosen?.deviceId) throw new DOMException('Pencarian printer dibatalkan.', 'NotFoundError')
  return createNativeBleDevice(getNativeBlePlugin, chosen.deviceId, chosen.name || undefined)
}

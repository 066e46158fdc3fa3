/*
 * Tells whether Bluetooth is there and switched on, and in the app asks the user to switch it on.
 * With the app's plugin the plugin answers; otherwise the browser does, and its doubt counts as
 * yes so that connecting is still tried.
 */
import { toast } from '../../shell/notices/toast.js'
import { ensureBleInitialized, getNativeBlePlugin, isNativeRadioOn } from './native_ble_plugin.js'
import { raceWithTimeout } from './timing.js'

const AVAILABILITY_MS = 350

export function isBluetoothSupported(): boolean {
  return Boolean(navigator.bluetooth ?? getNativeBlePlugin())
}

/** A browser that doesn't say is taken to have its radio on. */
export async function isRadioOn(): Promise<boolean> {
  const plugin = getNativeBlePlugin()
  if (plugin) return isNativeRadioOn(plugin)
  const answer = navigator.bluetooth?.getAvailability?.()
  // Silence for 350 ms and a rejection both count as on.
  return answer ? raceWithTimeout(answer, AVAILABILITY_MS, true).catch(() => true) : true
}

/** Only the app can ask Android to switch Bluetooth on. `force` asks without looking first. */
export async function ensureBluetoothEnabledWithPrompt(force = false): Promise<boolean> {
  const plugin = getNativeBlePlugin()
  if (!plugin) return true
  try {
    await ensureBleInitialized(plugin)
    if (!force && (await plugin.isEnabled()).value) return true
    await plugin.requestEnable()
  } catch (error) {
    console.warn('[PrinterService] Izin menyalakan Bluetooth dibatalkan/gagal:', error)
    toast('⚠️ Izin menyalakan Bluetooth dibatalkan. Nyalakan Bluetooth untuk menyambungkan printer.', 'warning')
    return false
  }
  // A request that ends without an error doesn't prove that the radio is on, so it is looked at
  // again. If that look fails, it is taken as on.
  const { value: isOn } = await plugin.isEnabled().catch(() => ({ value: true }))
  if (!isOn) toast('⚠️ Bluetooth belum aktif. Nyalakan Bluetooth untuk menyambungkan printer.', 'warning')
  return isOn
}

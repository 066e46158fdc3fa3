/*
 * Finds the shell's Bluetooth plugin, readies it once, and converts UUIDs and bytes to the text
 * form used with it. Code that talks to the plugin calls `ensureBleInitialized` first, and
 * `isNativeRadioOn` does so by itself.
 */
import { nativeDeviceService } from '../../shell/device/device.js'
import type { NativeBlePlugin } from './device_types.js'

/**
 * Keyed by the plugin object, so another plugin object is initialized in its own right.
 */
const initialized = new WeakSet<NativeBlePlugin>()

export function getNativeBlePlugin(): NativeBlePlugin | undefined {
  return nativeDeviceService.getPlugin('bluetoothLe')
}

export function hasNativeLeScan(): boolean {
  return getNativeBlePlugin()?.startScan !== undefined
}

export async function ensureBleInitialized(plugin: NativeBlePlugin): Promise<void> {
  if (initialized.has(plugin)) return
  await plugin.initialize({ neverForLocation: true })
  // Marked only after success, so a failed start is tried again at the next call.
  initialized.add(plugin)
}

/** A plugin that can't be asked counts as switched off. */
export async function isNativeRadioOn(plugin: NativeBlePlugin): Promise<boolean> {
  try {
    await ensureBleInitialized(plugin)
    return (await plugin.isEnabled()).value
  } catch {
    return false
  }
}

/**
 * " 2AF1 " becomes "00002af1-0000-1000-8000-00805f9b34fb". Anything but four hex digits is just
 * trimmed and lowercased, and null gives an empty string.
 */
export function expandBleUuid(uuid: string | null | undefined): string {
  const text = (uuid ?? '').trim().toLowerCase()
  return /^[\da-f]{4}$/.test(text) ? `0000${text}-0000-1000-8000-00805f9b34fb` : text
}

export function bytesToHex(data: unknown): string {
  return Array.from(toBytes(data), (byte) => byte.toString(16).padStart(2, '0')).join(' ')
}

function toBytes(data: unknown): Uint8Array {
  if (ArrayBuffer.isView(data)) return new Uint8Array(data.buffer, data.byteOffset, data.byteLength)
  if (data instanceof ArrayBuffer) return new Uint8Array(data)
  return Uint8Array.from(Array.isArray(data) ? data : [])
}

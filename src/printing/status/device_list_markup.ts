/*
 * Turns a printer snapshot into the markup for the list of Bluetooth devices. Outside Bluetooth
 * mode the result is blank. With no devices it is either a scanning line or a notice on how to
 * start, and otherwise one row per device. It keeps no state, so the caller has to render again
 * after each change to the snapshot.
 */
import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { button } from '../../markup/controls.js'
import { icon } from '../../markup/icons.js'
import { badge, item, notice } from '../../markup/records.js'
import type { DiscoveredBluetoothDevice } from '../drivers/ble_device_list.js'
import type { PrinterUiSnapshot } from './printer_status.js'

export function deviceListMarkup(snapshot: PrinterUiSnapshot): SafeHtml {
  const { discoveredBluetoothDevices: devices, isScanningBluetoothDevices: isScanning } = snapshot
  if (snapshot.mode !== 'bluetooth') return safeHtml``
  if (devices.length === 0) return isScanning ? scanning('Memindai printer Bluetooth di sekitar...') : noDevices()
  // The id counts only while connected, so one left over from an ended connection marks no row as
  // connected.
  const connectedId = snapshot.isBluetoothConnected ? snapshot.bluetoothDeviceId : ''
  const rows = devices.map((device) => (device.deviceId === connectedId ? connectedRow(device) : nearbyRow(device)))
  // A running scan adds its line below the rows found so far.
  return safeHtml`${rows}${isScanning ? scanning('Memindai perangkat di sekitar...') : ''}`
}

function noDevices(): SafeHtml {
  return notice(
    safeHtml`Belum ada perangkat Bluetooth terdeteksi. Pastikan printer menyala lalu tekan <strong>Cari &amp; Hubungkan Printer</strong>.`,
    { icon: 'bluetooth' },
  )
}

function scanning(text: string): SafeHtml {
  return safeHtml`<p class="notice" data-tone="plain" role="status"><span class="spinner"></span>${text}</p>`
}

function connectedRow({ deviceId, name }: DiscoveredBluetoothDevice): SafeHtml {
  return item({
    picture: icon('printer'),
    title: safeHtml`${name} ${badge('Terhubung', { tone: 'ok' })}`,
    lines: [deviceId],
    actions: badge('Aktif', { tone: 'ok' }),
    data: { connected: 'true' },
  })
}

function nearbyRow({ deviceId, name, rssi, bonded }: DiscoveredBluetoothDevice): SafeHtml {
  // Only undefined means that no strength was measured: an rssi of -60 gives "-60 dBm", and 0
  // would still give "0 dBm". A bonded device shows "Tersimpan" instead of either.
  const signal = rssi === undefined ? 'BLE' : `${rssi} dBm`
  return item({
    picture: icon('bluetooth'),
    title: safeHtml`${name} ${badge(bonded ? 'Tersimpan' : signal)}`,
    lines: [deviceId],
    actions: button('Sambungkan', {
      click: 'connect-bluetooth-device-by-id',
      data: { 'device-id': deviceId, 'device-name': name },
    }),
  })
}

export interface DiscoveredBluetoothDevice {
  deviceId: string
  name: string
  /** The signal's strength in dBm. */
  rssi?: number | undefined
  bonded?: boolean | undefined
}

const PRINTER_LIKE = /print|thermal|rpp|ruv|eppos|panda|mpt|pos|mtp|bt-|58|80|blue/i
const NO_SIGNAL = -999

/** The list with one more sighting, the likeliest printer first. What is known of a device is never forgotten. */
export function withDevice(
  list: readonly DiscoveredBluetoothDevice[],
  seen: Partial<DiscoveredBluetoothDevice>,
  connectedId = '',
): DiscoveredBluetoothDevice[] {
  const deviceId = seen.deviceId?.trim()
  if (!deviceId) return [...list]
  const known = list.find((device) => device.deviceId === deviceId)
  const row = {
    deviceId,
    name: seen.name?.trim() || known?.name || 'Perangkat Bluetooth',
    rssi: seen.rssi ?? known?.rssi,
    bonded: Boolean(known?.bonded || seen.bonded),
  }
  const rows = known ? list.map((device) => (device === known ? row : device)) : [...list, row]
  return rows.sort(
    (a, b) =>
      Number(b.deviceId === connectedId) - Number(a.deviceId === connectedId) ||
      Number(PRINTER_LIKE.test(b.name)) - Number(PRINTER_LIKE.test(a.name)) ||
      Number(b.bonded === true) - Number(a.bonded === true) ||
      (b.rssi ?? NO_SIGNAL) - (a.rssi ?? NO_SIGNAL),
  )
}

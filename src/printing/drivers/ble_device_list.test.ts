/*
 * Feeds sightings one by one into the device list and checks the order and what is kept.
 */
import { expect, test } from 'vitest'
import { type DiscoveredBluetoothDevice, withDevice } from './ble_device_list.js'

test('the connected printer leads, then printers, bonded devices and strong signals; nothing known is forgotten', () => {
  const sightings = [
    { deviceId: 'far', name: 'TV' },
    { deviceId: 'near', name: 'HP Ani', rssi: -40 },
    { deviceId: 'bonded', name: 'Jam', rssi: -90, bonded: true },
    { deviceId: 'printer', name: 'RPP02N', rssi: -95 },
    { deviceId: 'ours' },
    { deviceId: ' bonded ', name: ' ' },
    { deviceId: ' ' },
  ]
  // Seven sightings give five rows: the blank id is dropped, and the padded ` bonded ` updates the
  // earlier row, whose name and signal outlive the blank ones.
  const list = sightings.reduce<DiscoveredBluetoothDevice[]>((rows, seen) => withDevice(rows, seen, 'ours'), [])
  expect(list.map(({ name }) => name)).toEqual(['Perangkat Bluetooth', 'RPP02N', 'Jam', 'HP Ani', 'TV'])
  expect(list[2]).toEqual({ deviceId: 'bonded', name: 'Jam', rssi: -90, bonded: true })
})

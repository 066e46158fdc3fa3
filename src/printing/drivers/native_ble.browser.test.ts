/*
 * Runs the printer service in a mounted page against a fake of the app shell's Bluetooth plugin,
 * and checks what the user sees along with what the plugin was sent. Tests that need the plugin
 * get it from `inApp`, then push events into it or set its fields to play a radio, a printer or a
 * user. The writes it records in `tries` and `received` show which route a job took and what came
 * out on paper.
 */
import { expect, test } from 'vitest'
import { answerConfirm, click, isVisible, mountPage, textOf, toastText } from '../../../test/support/page.js'
import { slipsOf } from '../../../test/support/paper.js'
import { offerToPage } from '../../../test/support/printer.js'
import { AppBluetooth } from '../../../test/support/printer_devices.js'
import { testShop } from '../../../test/support/shop.js'
import { printerService } from '../printer_service.js'
import { installNativeBluetoothBridge } from './native_ble_bridge.js'
import { bytesToHex } from './native_ble_plugin.js'

/**
 * The plugin is offered and the browser's own Bluetooth hidden before the page is mounted, so that
 * whatever the page starts already meets both. With a `requestDevice` of the browser's still
 * there, the bridge would leave it in place and the plugin would go unused.
 */
async function inApp(): Promise<AppBluetooth> {
  await testShop()
  const plugin = new AppBluetooth()
  offerToPage(globalThis, 'VelmoranShell', { bluetoothLe: plugin })
  offerToPage(navigator, 'bluetooth', undefined)
  mountPage()
  return plugin
}

test('a receipt waits while the radio is switched on and the printer is picked from the list', async () => {
  const plugin = await inApp()
  plugin.isRadioOn = false
  const printing = printerService.printReceiptUniversal({ id: 'TRX-1' })
  expect(await answerConfirm('yes')).toContain('Bluetooth perangkat masih mati')
  // False means not printed yet: the job stays pending and goes out once a printer is connected
  // below.
  expect(await printing).toBe(false)

  // AA:05 brings no name and must not be listed. MTP-II comes first at -80 dBm although HP Ani is
  // stronger at -30, so signal strength alone doesn't set the order. The tags in a name must show
  // up as plain text.
  plugin.emit('scanResult', { device: { deviceId: 'AA:09', name: '<i>HP Ani' }, rssi: -30 })
  plugin.emit('scanResult', { device: { deviceId: 'AA:05' }, rssi: -20 })
  plugin.emit('scanResult', { device: { deviceId: 'AA:01' }, localName: 'MTP-II', rssi: -80 })
  expect(textOf('modal-bt-device-list')).toBe(
    'MTP-II -80 dBm AA:01 Sambungkan <i>HP Ani -30 dBm AA:09 Sambungkan Memindai perangkat di sekitar...',
  )
  click('[data-device-id="AA:01"]')
  await expect.poll(toastText).toBe('✅ Struk transaksi berhasil dicetak otomatis!')
  expect(slipsOf(plugin.received)[0]).toContain('No: TRX-1')
  expect([plugin.isScanning, isVisible('modal-bluetooth-quick')]).toEqual([false, false])

  // The event of this one device is enough to end the connection, without the general
  // `disconnected` event.
  plugin.emit('disconnected|AA:01')
  expect(printerService.isBluetoothConnected()).toBe(false)
})

test('a refused radio or a no gives up the job that was waiting', async () => {
  const plugin = await inApp()
  // Answers whether the job is still waiting after the question. The third call shows that an
  // earlier no doesn't keep a later job from waiting.
  const print = async (answer: 'yes' | 'no') => {
    const printing = printerService.printText('A')
    await answerConfirm(answer)
    await printing
    return printerService.pendingPrintJob !== null
  }
  expect([await print('yes'), await print('no'), await print('yes')]).toEqual([true, false, true])
  Object.assign(plugin, { isRadioOn: false, userAllowsRadio: false })
  expect(await print('yes')).toBe(false)
  expect(toastText()).toContain('Izin menyalakan Bluetooth dibatalkan')
})

test('the pill starts a scan, and closing the sheet ends it', async () => {
  const plugin = await inApp()
  click('bluetooth-status-indicator')
  await expect.poll(() => plugin.isScanning).toBe(true)
  expect(textOf('btn-modal-bt-connect')).toBe('Memindai Printer di Sekitar...')
  click('#modal-bluetooth-quick footer [data-pos-action="close-modal"]')
  await expect.poll(() => plugin.isScanning).toBe(false)
})

test.for([
  ['2af1 withResponse', ['2af1 noResponse']],
  ['2af2 withResponse', ['2af1 noResponse', '2af1 withResponse', '2af2 noResponse']],
] as const)('a printer that takes only %s is found out once', async ([takes, refused]) => {
  const plugin = Object.assign(await inApp(), { takes })
  await printerService.connectBluetoothDeviceById('AA:01')
  expect(await printerService.sendBytesToPrinter(new Uint8Array(30))).toBe(true)
  // The 30 bytes go out in two writes. The first goes through the refused routes until one works,
  // and the second uses that route straight away, which is why `takes` stands there twice.
  expect(plugin.tries).toEqual([...refused, takes, takes])
})

test('a failure that is no refusal is not tried in another way', async () => {
  // The other mode would work here, but this message doesn't match the refusal pattern, so no
  // second route may be tried.
  const plugin = Object.assign(await inApp(), { takes: '2af1 withResponse', refusal: 'Not connected.' })
  await printerService.connectBluetoothDeviceById('AA:01')
  expect(await printerService.printText('A')).toBe(false)
  expect(toastText()).toBe('Dokumen cetak gagal dicetak: Sambungan ke printer terputus.')
  expect(plugin.tries).not.toContain('2af1 withResponse')
})

test('the bridge gives a web view Bluetooth, whose closed chooser is no error', async () => {
  // Must come before `inApp`, while there is no plugin to build on.
  expect(installNativeBluetoothBridge()).toBe(false)
  await inApp()
  expect(installNativeBluetoothBridge()).toBe(true)
  expect(await navigator.bluetooth?.getDevices?.()).toMatchObject([{ id: 'AA:01', name: 'Printer Bluetooth' }])
  expect([await printerService.connectBluetoothPrinter(), toastText()]).toEqual([false, ''])
})

test('a view into a larger buffer sends only its own bytes', () => {
  // The view covers 27, 64 and 10 of a five-byte buffer. Reading the whole buffer would add the 1
  // before them and the 2 after them.
  expect(bytesToHex(Uint8Array.of(1, 27, 64, 10, 2).subarray(1, 4))).toBe('1b 40 0a')
})

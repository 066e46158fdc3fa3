/*
 * Runs the printer service on a mounted page against a fake Bluetooth printer that records the
 * bytes it receives. The two helpers set up the shop and the device, one of them connecting as
 * well; the tests then cut the link, fail writes or cancel jobs and compare the recorded bytes,
 * toasts and connection counts.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import { answerConfirm, click, isVisible, mountPage, textOf, toastText } from '../../../test/support/page.js'
import { slipsOf } from '../../../test/support/paper.js'
import { offerToPage } from '../../../test/support/printer.js'
import { BluetoothPrinter } from '../../../test/support/printer_devices.js'
import { testShop } from '../../../test/support/shop.js'
import { pos } from '../../store/state/pos.js'
import { printerService } from '../printer_service.js'

const bytes = (length: number, value = 65) => new Uint8Array(length).fill(value)

async function printerNearby(options?: ShopOptions): Promise<BluetoothPrinter> {
  await testShop(options)
  const device = new BluetoothPrinter()
  // The chooser and the list of permitted devices give the same device, so a manual connection and
  // a silent one meet the same recorder.
  offerToPage(navigator, 'bluetooth', { requestDevice: async () => device, getDevices: async () => [device] })
  mountPage()
  return device
}

async function connectedPrinter(): Promise<BluetoothPrinter> {
  const device = await printerNearby()
  await printerService.connectBluetoothPrinter()
  return device
}

test('a print without a printer asks, connects, prints, and remembers the printer', async () => {
  const device = await printerNearby()
  // This name isn't among the known service UUIDs, so the writable characteristic has to be found
  // by going through all primary services.
  device.service = 'a service of its own'
  // Not awaited yet, because the print can't finish until the dialog below is answered.
  const printing = printerService.printReceiptUniversal({ id: 'TRX-1' })
  expect(await answerConfirm('yes')).toContain('Printer Bluetooth belum tersambung untuk mencetak.')
  expect(await printing).toBe(true)
  expect(slipsOf(device.received)[0]).toContain('No: TRX-1')
  expect(pos.settings).toMatchObject({
    lastPrinterId: 'BT-1',
    lastPrinterName: 'RPP02N',
    printerDriverMode: 'bluetooth',
  })
  expect(textOf('modal-bt-status-text')).toBe('Terhubung & Siap')
})

test('two prints at once come out one after the other, twenty bytes at a time', async () => {
  const device = await connectedPrinter()
  // Both jobs are queued before either is done. Each has 45 bytes, which makes chunks of 20, 20
  // and 5, and no chunk of the second may appear among those of the first.
  const sent = await Promise.all([65, 66].map((value) => printerService.sendBytesToPrinter(bytes(45, value))))
  expect(sent).toEqual([true, true])
  expect(device.writes.map((chunk) => `${chunk.length}×${chunk[0]}`)).toEqual([
    '20×65',
    '20×65',
    '5×65',
    '20×66',
    '20×66',
    '5×66',
  ])
})

test('a printer that is switched off in the middle gives an error, and prints again once it is on', async () => {
  const device = await connectedPrinter()
  // The link goes at the second write, so the job has already begun and the retry of that chunk
  // fails too.
  device.onData = () => device.writes.length === 2 && device.switchOff()
  expect(await printerService.printReceiptUniversal({ id: 'TRX-1' })).toBe(false)
  expect(toastText()).toBe('Struk transaksi gagal dicetak: Sambungan ke printer terputus.')
  // The lost device stays held, which is why its name is still shown.
  expect(printerService.getConnectionStatus()).toMatchObject({ deviceName: 'RPP02N (Siaga)', badgeText: 'TERPUTUS' })

  device.isOn = true
  // No connect call comes before this: sending finds the link closed and reopens the held device
  // by itself.
  expect(await printerService.sendBytesToPrinter(bytes(5), { isAuto: true })).toBe(true)
})

// The columns are the failures in a row, the result, and the bytes that arrive. One failure is
// mended by the retry, giving 20 + 20 + 5 = 45; two use up the retry and leave the first 20.
test.for([
  [1, true, 45],
  [2, false, 20],
] as const)('a chunk that fails %i times: sent is %s', async ([failures, isSent, printed]) => {
  const device = await connectedPrinter()
  // Runs on the first chunk and then takes itself off, so the failures begin with the second chunk
  // and are set once.
  device.onData = () => Object.assign(device, { failures, onData: () => {} })
  expect(await printerService.sendBytesToPrinter(bytes(45))).toBe(isSent)
  expect(device.received).toHaveLength(printed)
})

test('cancelling ends the job under way and the one that waits, but not the next', async () => {
  const device = await connectedPrinter()
  const jobs = [65, 66].map((value) => printerService.sendBytesToPrinter(bytes(100, value)))
  // Cancels while the first chunk arrives. The first job ends after 20 bytes, the waiting one
  // sends none, and the job added after the cancel prints its 30.
  device.onData = () => {
    device.onData = () => {}
    printerService.cancelOrClearPrintQueue()
    jobs.push(printerService.sendBytesToPrinter(bytes(30, 67)))
  }
  // The third job joins the array while the first is running, and `Promise.all` takes in just what
  // the array holds when it is called.
  await jobs[0]
  expect(await Promise.all(jobs)).toEqual([false, false, true])
  expect(device.received).toEqual([...bytes(20, 65), ...bytes(30, 67)])
})

test('after a reload, automatic receipts find the last printer by one silent connection', async () => {
  // The stored record has an id and no name, which is enough to find the printer.
  const device = await printerNearby({ storage: { drovi_pos_last_bt_printer: { id: 'BT-1' } } })
  const sent = await Promise.all([1, 2].map(() => printerService.sendBytesToPrinter(bytes(5), { isAuto: true })))
  expect([sent, device.connections, toastText()]).toEqual([[true, true], 1, ''])
})

test('a printer that the user has disconnected is left alone, and an automatic receipt asks nothing', async () => {
  const device = await connectedPrinter()
  click('bluetooth-status-indicator')
  expect(textOf('modal-bt-device-list')).toBe('RPP02N Terhubung BT-1 Aktif')
  click('btn-modal-bt-disconnect-quick')
  expect(await printerService.printReceiptUniversal({ id: 'TRX-1' }, true)).toBe(false)
  // Forcing skips the wait between attempts, but not the user's own disconnect.
  expect(await printerService.tryAutoReconnectSavedPrinter(true)).toBe(false)
  expect([device.connections, toastText()]).toEqual([1, 'Printer Bluetooth telah diputuskan.'])
  expect(isVisible('modal-bluetooth-quick')).toBe(false)
})

test('a loss is told once, however often the printer was connected', async () => {
  const device = await connectedPrinter()
  // Connecting the same device again must replace its loss listener; a second one left in place
  // would show a second toast.
  await printerService.connectBluetoothPrinter()
  // Spied on after both connections, so that their own toasts aren't counted.
  const toasts = vi.spyOn(document.getElementById('toast-container') ?? document.body, 'replaceChildren')
  device.switchOff()
  expect([toasts.mock.calls.length, toastText()]).toEqual([1, '⚠️ Koneksi printer Bluetooth terputus/standby.'])
})

test('automatic reconnects keep four seconds apart unless forced', async () => {
  const device = await connectedPrinter()
  // Only the clock is faked; the timers behind pauses and timeouts keep running.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const afterLoss = (ms: number, force = false) => {
    device.gatt.disconnect()
    vi.setSystemTime(Date.now() + ms)
    return printerService.tryAutoReconnectSavedPrinter(force)
  }
  // The second try comes 1000 ms after the first and is refused. A refusal doesn't restart the
  // wait, so 3000 ms more makes 4000, which is enough. The last comes at once and passes because
  // it is forced.
  expect([await afterLoss(5000), await afterLoss(1000), await afterLoss(3000), await afterLoss(0, true)]).toEqual([
    true,
    false,
    true,
    true,
  ])
})

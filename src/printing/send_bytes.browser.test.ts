import { expect, onTestFinished, test, vi } from 'vitest'
import { answerConfirm, element, mountPage, toastText } from '../../test/support/page.js'
import { offerToPage } from '../../test/support/printer.js'
import { UsbPrinter } from '../../test/support/printer_devices.js'
import { testShop } from '../../test/support/shop.js'
import { printerService } from './printer_service.js'

async function tillWith(printerDriverMode: string): Promise<UsbPrinter> {
  await testShop({ settings: { printerDriverMode } })
  const device = new UsbPrinter()
  offerToPage(navigator, 'usb', { requestDevice: async () => device })
  mountPage()
  return device
}

test('USB: an automatic print is skipped, one by hand asks once and prints in pieces of 1,024 bytes', async () => {
  const device = await tillWith('webusb')
  expect(await printerService.sendBytesToPrinter(new Uint8Array(3), { isAuto: true })).toBe(false)
  const jobs = [1025, 7].map((length) => printerService.sendBytesToPrinter(new Uint8Array(length)))
  expect(await answerConfirm('yes')).toContain('Printer USB belum tersambung')
  expect(await Promise.all(jobs)).toEqual([true, false])
  expect(device.transfers.map(({ length }) => length)).toEqual([1024, 1])
})

test('USB: a printer that goes off in the middle is an error, and the pill shows it', async () => {
  const device = await tillWith('webusb')
  await printerService.connectUsbPrinter()
  expect(element('printer-status-dot').dataset.tone).toBe('ok')
  device.onData = () => device.switchOff()
  expect(await printerService.printLabelsNativeFast([{ name: 'Kopi' }], 20)).toBe(false)
  expect(toastText()).toBe('Label produk gagal dicetak: The device was disconnected.')
  expect(element('printer-status-dot').dataset.tone).toBe('warn')
})

test('USB: a transfer that the printer stalls is no success', async () => {
  const device = await tillWith('webusb')
  await printerService.connectUsbPrinter()
  await device.claimInterface(0)
  await expect(printerService.sendBytesToUsb(new Uint8Array(3))).rejects.toThrow('Transfer USB gagal: stall')
})

test.for([
  ['NotFoundError', ''],
  ['SecurityError', 'Gagal konek USB: Ditolak.'],
])('USB: a chooser that ends in %s leaves the mode as it was', async ([name, said]) => {
  await tillWith('rawbt')
  offerToPage(navigator, 'usb', { requestDevice: () => Promise.reject(new DOMException('Ditolak.', name)) })
  expect(await printerService.connectUsbPrinter()).toBe(false)
  expect([toastText(), printerService.getDriverMode()]).toEqual([said, 'rawbt'])
})

test('RawBT gets the bytes in an address', async () => {
  await tillWith('rawbt')
  const addresses: string[] = []
  const intercept = (event: NavigateEvent) => {
    addresses.push(event.destination.url)
    event.preventDefault()
  }
  navigation.addEventListener('navigate', intercept)
  onTestFinished(() => navigation.removeEventListener('navigate', intercept))
  expect(await printerService.sendBytesToPrinter(Uint8Array.of(27, 64, 255, 0))).toBe(true)
  expect(addresses).toEqual(['rawbt:data:application/octet-stream;base64,G0D/AA=='])
})

test('the system dialog prints each job’s own slip, and leaves a QRIS code to its picture', async () => {
  await tillWith('system')
  const printed: string[] = []
  vi.spyOn(window, 'print').mockImplementation(
    () => void printed.push(element('printable-receipt-container').innerHTML),
  )
  await Promise.all([
    printerService.printReceiptUniversal({ id: '<TRX-1>' }, true),
    printerService.printDailyRecapUniversal(),
  ])
  expect(printed).toEqual([expect.stringContaining('No: &lt;TRX-1&gt;'), expect.stringContaining('REKAP KAS HARIAN')])
  expect(await printerService.sendBytesToPrinter(new Uint8Array(3), { type: 'qris' })).toBe(false)
})
